#!/bin/sh
# Starts the installed version of Zembrick: see the options in start.mjs
root=$(dirname "$(readlink -f "$0")")
version="$root/$(cat "$root/current")"
# As in a checkout, servers get a larger young generation of the heap.
[ "$1" = --server ] && heap=--max-semi-space-size=64
exec "$version/node" $heap "$version/tools/package/installed/start.mjs" "$@"
