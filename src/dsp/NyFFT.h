#pragma once

#include "platform/vector/NyRealFFT.h"

#include <optional>

// The real Fourier transform of a size that may change. The order of a spectrum is that of NyRealFFT.
class NyFFT {
public:
    NyFFT() = default;
    NyFFT(const NyFFT& other);
    NyFFT& operator=(const NyFFT& other);

    // A power of two. Costs nothing when the size stays the same.
    void SetSize(int size);
    int Size() const { return transform ? transform->Size() : 0; }

    void Forward(float* values) { transform->Forward(values); }
    void Inverse(float* values);

    bool normaliseInverse = false; // divides by the size, so that there and back changes nothing
    float inverseScale = 1;        // on top of that

private:
    std::optional<NyRealFFT> transform;
};
