#!/usr/bin/env bash
# Installs what is missing of the named lists in packages/. Where it can't, it says what is needed and goes on: the
# same things may have come another way.
set -euo pipefail
cd "$(dirname "$0")/../packages"

wanted=$(cat "${@/%/.txt}" | grep -v "^#")
missing=()
for package in $wanted; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
done
((${#missing[@]})) || exit 0

if ! command -v apt-get >/dev/null; then
    echo "There is no apt to install what these Debian packages hold: ${missing[*]}"
    exit 0
fi
install=(apt-get install -q -y --no-install-recommends "${missing[@]}")
as_root=()
if ((EUID != 0)); then
    if ! command -v sudo >/dev/null; then
        echo "Some packages are missing. To install them, run this as root: ${install[*]}"
        exit 0
    fi
    as_root=(sudo)
fi
echo "Installing what is missing: ${missing[*]}"
# One call, so that sudo asks once. Without an update the lists at hand may do.
"${as_root[@]}" sh -c 'apt-get update -q; DEBIAN_FRONTEND=noninteractive "$@"' - "${install[@]}" ||
    echo "Could not install what these Debian packages hold: ${missing[*]}"
