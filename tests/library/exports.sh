#!/bin/sh
# The library gives its entry points to the outside and nothing else: exports.sh LIBRARY
expected="GetPluginFactory
ModuleEntry
ModuleExit
NyLibraryDLLInitialize
QuellmereAudioEffectPluginInterface
VSTPluginMain
main"
found=$(nm -D --defined-only "$1" | awk '{ print $3 }' | LC_ALL=C sort)
[ "$found" = "$expected" ] || { echo "$found"; exit 1; }
