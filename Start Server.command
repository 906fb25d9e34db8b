#!/bin/sh
# Starts a dedicated server with the settings in server/server.json.
command -v node >/dev/null || { echo 'Please install Node from https://nodejs.org first.'; exit 1; }
exec node --max-semi-space-size=64 "$(dirname "$(readlink -f "$0" 2>/dev/null || echo "$0")")/tools/server.mjs" "$@"
