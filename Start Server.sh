#!/bin/sh
# Starts a dedicated server with the settings in server/server.json.
exec node --max-semi-space-size=64 "$(dirname "$0")/tools/server.mjs" "$@"
