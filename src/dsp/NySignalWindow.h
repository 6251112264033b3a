#pragma once

#include <vector>

// A table of window coefficients, with what it does to the level of a signal.
class NySignalWindow {
public:
    enum Type { Rectangular, Hamming, Hann, Blackman, Cosine, Lanczos, Bartlett, Gauss, Kaiser };
    static constexpr const char* TypeNames[] = {
        "Rectangular", "Hamming", "Hann", "Blackman", "Cosine", "Lanczos", "Bartlett", "Gauss", "Kaiser"};

    // With complementHalves, the first half becomes 1 minus the second.
    void Generate(int length, int type, bool complementHalves = false);

    int Length() const { return static_cast<int>(values.size()); }
    const float* Values() const { return values.data(); }
    float Sum() const { return sum; }
    float Energy() const { return energy; } // the sum of the squares

    double kaiserAttenuation = 170; // of the side lobes, in dB

private:
    std::vector<float> values;
    float sum = 0;
    float energy = 0;
};

// The modified Bessel function of the first kind, order 0.
double BesselI0(double x);
