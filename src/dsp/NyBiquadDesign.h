#pragma once

#include "platform/vector/FilterSections.h"

enum class NyFilterType {
    Peaking,
    LowShelf,
    HighShelf,
    LowPass,
    HighPass,
    OnePoleLowPass,
    OnePoleHighPass,
    BandPass, // 0 dB at its peak
    Notch,
    AllPass,
    OnePoleAllPass,
};

// A second-order filter as people speak of it. The gain counts for shelves and peaks only.
struct NyBiquadDesign {
    NyFilterType type;
    double gainDb;
    double frequency;
    double sampleRate;
    double q = 1; // quality; the one-pole types have none

    NyFilterTaps Taps() const;
};
