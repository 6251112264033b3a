#include "io/NyModule.h"

// The resource pack that the build makes from data/resources/, as a part of the library's own file. The labels
// are global because link-time optimisation may assemble them apart from the code that uses them.
asm(".pushsection .rodata\n"
    ".globl builtInResources, builtInResourcesEnd\n"
    ".hidden builtInResources, builtInResourcesEnd\n"
    "builtInResources: .incbin \"" BUILT_IN_RESOURCES "\"\n"
    "builtInResourcesEnd:\n"
    ".popsection");
extern "C" [[gnu::visibility("hidden")]] const std::uint8_t builtInResources[];
extern "C" [[gnu::visibility("hidden")]] const std::uint8_t builtInResourcesEnd[];

static const NyBuiltInResources resources({builtInResources, builtInResourcesEnd});
