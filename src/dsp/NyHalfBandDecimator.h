#pragma once

// Halves the rate of a signal: a Butterworth low-pass of order 8 at a quarter of the rate, then every other
// sample. The same as NyBiquadCascade would give, in a fraction of the time.
class NyHalfBandDecimator {
public:
    void Reset() { *this = {}; }

    // Takes 2 * count samples and gives count. The target may be the source.
    void Process(const float* source, float* target, int count);

private:
    double even[5] = {}; // the latest samples, newest first, as they come in pairs
    double odd[4] = {};
    double outputs[4] = {}; // the last one of each pole
};
