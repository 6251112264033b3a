#pragma once

#include "core/text/NyString.h"

#include <array>
#include <span>

// The built-in waves of signal generators and the shapes of their steps, computed once for the process.

inline constexpr int SignalPeriodLength = 8192;
using SignalPeriod = std::array<float, SignalPeriodLength>;

// Their names are SignalShapeNames.
inline constexpr int SignalShapeCount = 16;
const SignalPeriod& GetSignalShapeTable(int shape);

// A position between two shapes: the first of them, and the share that the next one has in the mix.
struct SignalShapeMix {
    int index;
    double fraction;
};
SignalShapeMix SignalShapeIndex(double position);

// From 0 to 1. Some names stand for two types.
inline constexpr int StepTypeCount = 37;
inline constexpr int StepTypeLength = 1024;
std::span<const float, StepTypeLength> GetStepTypeTable(int type);
inline constexpr std::string_view StepTypeNames[StepTypeCount]{"Default", "Linear up", "Linear down",
    "Sqr up", "Sqr down", "4th up", "4th down", "SqrRoot up", "SqrRoot down", "1/4th up", "1/4th down",
    "Sine up", "Sine down", "Step left smooth", "Step right smooth", "Step left", "Step right", "Saw",
    "Saw down", "Sine saw", "Sine saw down", "Wobble 1", "Wobble 2", "Wobble 3", "Wobble 4", "Wobble 1",
    "Wobble 2", "Wobble 3", "Wobble 4", "Wobble 1 mirror", "Wobble 2 mirror", "Wobble 3 mirror",
    "Wobble 4 mirror", "Wobble 1 mirror", "Wobble 2 mirror", "Wobble 3 mirror", "Wobble 4 mirror"};
