/*
 * Asks the processor for AVX2, which decides the code that runs.
 */
#include "platform/vector/ForThisProcessor.h"

bool NyProcessorHasAVX2 = __builtin_cpu_supports("avx2");
