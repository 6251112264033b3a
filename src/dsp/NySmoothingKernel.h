#pragma once

#include "dsp/NyFFT.h"

#include <vector>

// Smooths a curve with a bell of the given radius.
class NySmoothingKernel {
public:
    NySmoothingKernel() { SetRadius(1); }

    // Nothing changes as long as the radius, rounded up, stays the same.
    void SetRadius(double radius);
    int Radius() const { return radius; }

    // The target may be the source.
    void ConvolveCircular(float* target, const float* source, int count); // one period of a curve without end
    void ConvolveExtended(float* target, const float* source, int count); // the ends go on as level lines
    // Each value becomes the highest of its neighbours, seen through a bell of height 1: peaks stay as they
    // are.
    void MaximizeExtended(float* target, const float* source, int count);

private:
    void Extend(const float* source, int count);
    void ConvolveDirectly(float* target, int count) const;
    void ConvolveBySpectrum(float* target, int count);
    void PrepareSpectrum(int size);

    int radius = 0;
    std::vector<float> taps; // they add up to 1
    float total = 1;         // of the taps when the middle one is 1
    std::vector<float> work; // the curve with `radius` values more at either end
    NyFFT fft;
    std::vector<float> spectrum; // of the taps, for the size of the FFT
};
