#pragma once

#include "core/text/NyString.h"
#include "values/NyScale.h"

// How the numbers of a unit are shown, typed and moved.
struct NyUnit {
    NyString (*toText)(double number);
    double (*fromText)(const NyString& text); // not a finite number when the text says none
    NyScale scale = NyScale::Linear;
    double step = 0; // 0: the range decides
    double largeStep = 0;
    const char* format = nullptr; // where the texts are no more than a format, which a value may then change

    static const NyUnit Percent;         // 1 is 100%
    static const NyUnit Frequency;       // in hertz, on a logarithmic scale
    static const NyUnit FrequencyLinear; // in hertz
    static const NyUnit FrequencyLog;    // the decimal logarithm of hertz
    static const NyUnit Volume;          // 1 is 0 dB
    static const NyUnit Pan;             // from -1, left, to 1, right
    static const NyUnit Pitch;           // a number with its sign
    static const NyUnit Milliseconds;    // in seconds
    static const NyUnit Degrees;         // 1 is a full turn
    static const NyUnit Note;            // 60 is C5
    static const NyUnit SignalShape;     // from 0 to 15, each whole number a shape
};
