#!/bin/sh
# Opens the Studio.
command -v node >/dev/null || { echo 'Please install Node from https://nodejs.org first.'; exit 1; }
exec node "$(dirname "$0")/tools/start.mjs" --studio "$@"
