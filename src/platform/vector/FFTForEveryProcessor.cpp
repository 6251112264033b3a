// Builds the transform passes with vectors of four floats each.
#define FFT_LANES 4
#include "platform/vector/FFTPasses.h"

const NyFFTPasses NyFFTForEveryProcessor = {Forward, Inverse, Power};
