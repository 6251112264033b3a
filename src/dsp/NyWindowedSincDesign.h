#pragma once

#include <vector>

// The taps of a low-pass filter with linear phase. Their number is made odd. A transition width, in Hz,
// leaves taps that it does not need at 0. The window keeps the stop band down.
struct NyWindowedSincDesign {
    double cutoff;
    double sampleRate;
    int length;
    double transitionWidth = 0;
    bool applyWindow = true;

    std::vector<float> Taps() const;
};
