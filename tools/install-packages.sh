#!/usr/bin/env bash
# Installs what is missing of the named lists in packages/.
set -euo pipefail

missing=()
while read -r package; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
done < <(for list in "$@"; do grep -v "^#" "$(dirname "$0")/../packages/$list.txt"; done)
((${#missing[@]})) || exit 0

echo "Installing what is missing: ${missing[*]}"
as_root=()
((EUID == 0)) || as_root=(sudo)
"${as_root[@]}" apt-get update -q
"${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends "${missing[@]}"
