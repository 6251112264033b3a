#define FFT_LANES 4
#include "platform/vector/FFTPasses.h"

void ForwardFFT(const NyFFTPlan& plan, float* values, float* const work[2])
{
    Forward(plan, values, work);
}

void InverseFFT(const NyFFTPlan& plan, float* values, float* const work[2])
{
    Inverse(plan, values, work);
}
