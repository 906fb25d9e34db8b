#!/bin/sh
# Installs Zembrick VERSION for the current user: sh zembrick-VERSION-linux.sh
fail() {
  grep -qsxF "${folder##*/}" "$root/current" || rm -rf "$folder"
  rmdir "$root" 2>/dev/null
  echo "Zembrick could not be installed in $root" >&2
  exit 1
}
unpack() {
  mkdir -p "$1" || return
  # On a full disk, tar complains about every file.
  problems=$(tail -n +FIRST_PACKED_LINE "$0" | tar -xJ -C "$1" 2>&1) || {
    echo "$problems" | head -n 5 >&2
    return 1
  }
  "$1/node" --version >/dev/null
}

# A game that updates itself only lets it unpack, and installs the version when it restarts.
if [ -n "$ZEMBRICK_UNPACK_TO" ]; then
  unpack "$ZEMBRICK_UNPACK_TO"
  exit
fi
root="${XDG_DATA_HOME:-$HOME/.local/share}/zembrick"
trap fail HUP INT TERM
mkdir -p "$root" && folder=$(mktemp -d "$root/update-XXXXXX") && unpack "$folder/program" || fail
version="$root/VERSION-${folder##*-}"
mv "$folder/program" "$version" && rmdir "$folder" && folder=$version || fail
"$version/node" "$version/tools/package/installed/install.mjs" || fail
echo "Zembrick is installed. Start it from the menu, or with $root/zembrick"
exit
