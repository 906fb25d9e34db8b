#!/bin/sh
# Opens the Studio.
command -v node >/dev/null || { echo 'Please install Node from https://nodejs.org first.'; exit 1; }
exec node "$(dirname "$(readlink -f "$0" 2>/dev/null || echo "$0")")/tools/start.mjs" --studio "$@"
