#include "io/NyModule.h"

// The resource pack that the build makes from data/resources/, as a part of the library's own file.
asm(".pushsection .rodata\n"
    "builtInResources: .incbin \"" BUILT_IN_RESOURCES "\"\n"
    "builtInResourcesEnd:\n"
    ".popsection");
extern "C" [[gnu::visibility("hidden")]] const std::uint8_t builtInResources[];
extern "C" [[gnu::visibility("hidden")]] const std::uint8_t builtInResourcesEnd[];

static const NyBuiltInResources resources({builtInResources, builtInResourcesEnd});
