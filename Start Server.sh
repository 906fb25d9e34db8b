#!/bin/sh
# Starts a dedicated server with the settings in server/server.json.
exec node "$(dirname "$0")/tools/server.mjs" "$@"
