#include "platform/vector/FFTPlan.h"

// What stands above serves every processor, what follows only those with AVX2.
#pragma GCC target("avx2")
#define FFT_LANES 8
#include "platform/vector/FFTPasses.h"

void ForwardFFTWithAVX2(const NyFFTPlan& plan, float* values, float* const work[2])
{
    Forward(plan, values, work);
}

void InverseFFTWithAVX2(const NyFFTPlan& plan, float* values, float* const work[2])
{
    Inverse(plan, values, work);
}
