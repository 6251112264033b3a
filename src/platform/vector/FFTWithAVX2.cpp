#include "platform/vector/FFTPlan.h"

// What stands above serves every processor, what follows only those with AVX2.
#pragma GCC target("avx2")
#define FFT_LANES 8
#include "platform/vector/FFTPasses.h"

const NyFFTPasses NyFFTWithAVX2 = {Forward, Inverse, Power};
