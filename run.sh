#!/usr/bin/env bash
# Builds the plug-in and opens its window while a little song plays through it, or one track for each audio
# file. Without a display it writes a picture of each view.
#
#     ./run.sh [FILE...]
#     ./run.sh install    puts the plug-in where this user's hosts look for it
#     ./run.sh gallery [OPTION...]    shows every control and dialog; --help lists the options
set -euo pipefail
here=$(dirname "$(realpath "$0")")
built=$here/build/run

build() (
    "$here/tools/install-packages.sh" build
    cd "$here"
    mkdir -p "$built"
    exec {lock}<"$built"
    flock "$lock" # a second call waits
    cmake --preset run >/dev/null
    cmake --build --preset run --target "$@"
)

if [[ ${1-} == gallery ]]; then
    build Gallery
    options=()
    [[ -n ${DISPLAY-} ]] || options=(--pictures "$built/gallery")
    "$built/Gallery" "${options[@]}" "${@:2}"
elif [[ ${1-} == -* ]]; then
    sed -n '2,/^set/s/^# \{0,1\}//p' "$0" >&2
    exit 2
elif [[ ${1-} == install ]]; then
    build Quellmere
    mkdir -p ~/.vst3 ~/.vst
    rm -rf ~/.vst3/Quellmere.vst3
    cp -r "$built/Quellmere.vst3" ~/.vst3
    library=~/.vst3/Quellmere.vst3/Contents/x86_64-linux/Quellmere.so
    strip --strip-debug "$library"
    ln -sf "$library" ~/.vst/Quellmere.so
    echo "Installed: ~/.vst3/Quellmere.vst3 for VST 3, ~/.vst/Quellmere.so for VST 2.4."
    echo "Let your host scan for plug-ins to see it."
else
    build Quellmere PluginHost
    options=()
    if [[ -z ${DISPLAY-} ]]; then
        echo "There is no display. These are pictures of the four views:"
        options=(--pictures "$built/pictures")
    fi
    "$built/PluginHost" show "$built/Quellmere.vst3/Contents/x86_64-linux/Quellmere.so" "${options[@]}" "$@"
fi
