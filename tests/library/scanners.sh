#!/bin/sh
# Real hosts find the plug-in in both standards: scanners.sh BUNDLE
set -eu
scanners=$(echo /usr/lib/ardour*/)
export HOME="${TMPDIR:-/tmp}" # the scanners keep notes there

scan() {
    LD_LIBRARY_PATH=$scanners timeout 60 "$scanners/$1" -f -v "$2" 2>&1 | tee /dev/stderr
}
found=$(scan ardour-vst-scanner "$1/Contents/x86_64-linux/Quellmere.so")
echo "$found" | grep -q 'id="1366707320" name="Quellmere" creator="Veltrane".* n_inputs="2" n_outputs="2"'
found=$(scan ardour-vst3-scanner "$1")
echo "$found" | grep -q 'name="Quellmere" vendor="Veltrane" category="Fx|Tools".* n_inputs="2" n_outputs="2"'
