/*
 * Wraps a transform that exists just while the size is above 0; Forward and Inverse need one. A
 * copy takes over the settings and builds its own transform of the same size.
 */
#include "dsp/NyFFT.h"

#include "platform/vector/VectorArithmetic.h"

NyFFT::NyFFT(const NyFFT& other)
{
    *this = other;
}

NyFFT& NyFFT::operator=(const NyFFT& other)
{
    normaliseInverse = other.normaliseInverse;
    inverseScale = other.inverseScale;
    SetSize(other.Size());
    return *this;
}

void NyFFT::SetSize(int size)
{
    if (size == Size())
        return;
    transform.reset();
    if (size > 0)
        transform.emplace(size);
}

void NyFFT::Inverse(float* values)
{
    transform->Inverse(values);
    // With size 1024 and inverseScale 1, normalising gives 1/1024.
    const float scale = normaliseInverse ? inverseScale / static_cast<float>(Size()) : inverseScale;
    if (scale != 1)
        ScaleFloatArray(values, Size(), scale);
}
