#!/usr/bin/env bash
# Installs what is missing, then builds and runs every test: plain, and under the sanitisers.
# With the name of a preset (release, debug, address, thread) it runs that one alone.
set -euo pipefail
cd "$(dirname "$0")"

run_preset() {
    cmake --preset "$1" -DQUELLMERE_STRICT="${CI:-OFF}" >/dev/null
    cmake --build --preset "$1"
    ctest --preset "$1" -j "$(nproc)"
}

tools/install-packages.sh build tests
(($#)) || set -- release address thread
for preset in "$@"; do
    echo "== $preset"
    run_preset "$preset"
done
