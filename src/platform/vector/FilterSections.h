#pragma once

#include <cmath>

// Second-order filter sections, computed in double precision:
// y[n] = b0 x[n] + b1 x[n-1] + b2 x[n-2] + a1 y[n-1] + a2 y[n-2]
struct NyFilterTaps {
    double b0 = 1;
    double b1 = 0;
    double b2 = 0;
    double a1 = 0;
    double a2 = 0;
};

// What one section remembers of one signal: its shares in the next two outputs. New taps go on with it.
struct NyFilterMemory {
    double next = 0;
    double afterNext = 0;
};

// Silence must not end in denormal numbers, which are slow: every section adds a tiny offset to its output,
// and what it remembers becomes 0 when it is too small to matter. So it does when it is no number, or one bad
// sample would silence the filter for good.
inline constexpr float NyTinyOffset = 1e-15f;
inline double WithoutTraces(double value)
{
    const double size = std::fabs(value);
    return size > 1e-30 && size < 1e300 ? value : 0;
}

// A signal on its way through some sections, with one memory for each. The target may be the source.
struct NyFilteredSignal {
    NyFilterMemory* memory;
    const float* source;
    float* target;
};

// Filters through the sections one after the other. Two signals cost no more than one.
void FilterThroughSections(const NyFilterTaps* taps, int sections, const NyFilteredSignal& signal, int count);
void FilterThroughSections(const NyFilterTaps* taps, int sections, const NyFilteredSignal& first,
    const NyFilteredSignal& second, int count);
