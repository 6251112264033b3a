#!/usr/bin/env bash
# Installs what is missing, then builds and runs every test: plain, and under the sanitisers.
# With the name of a preset (release, debug, address, thread) it runs that one alone.
set -euo pipefail
cd "$(dirname "$0")"

install_missing_packages() {
    local missing=()
    while read -r package; do
        dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
    done < <(grep -v '^#' packages.txt)
    ((${#missing[@]})) || return 0

    local as_root=()
    ((EUID == 0)) || as_root=(sudo)
    "${as_root[@]}" apt-get update -q
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get install -q -y --no-install-recommends "${missing[@]}"
}

run_preset() {
    cmake --preset "$1" -DQUELLMERE_STRICT="${CI:-OFF}" >/dev/null
    cmake --build --preset "$1"
    ctest --preset "$1" -j "$(nproc)"
}

install_missing_packages
(($#)) || set -- release address thread
for preset in "$@"; do
    echo "== $preset"
    run_preset "$preset"
done
