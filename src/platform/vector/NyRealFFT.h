#pragma once

#include <memory>

// The Fourier transform of `size` real values, a power of two, in place. A spectrum holds the real bins 0 and
// size / 2 first, then real and imaginary part of the bins from 1 to size / 2 - 1. Neither direction scales:
// there and back multiplies by the size.
class NyRealFFT {
public:
    explicit NyRealFFT(int size);
    ~NyRealFFT();
    NyRealFFT(NyRealFFT&&) noexcept;
    NyRealFFT& operator=(NyRealFFT&&) noexcept;

    int Size() const;

    // All work in memory of this object: one thread at a time.
    void Forward(float* values);
    void Inverse(float* values);

    // The squared magnitudes of the bins 0 to size / 2 - 1 of signal times window. Faster than their
    // transform and what would follow.
    void PowerSpectrum(const float* signal, const float* window, float* power);

private:
    struct Plan;
    std::unique_ptr<Plan> plan;
};
