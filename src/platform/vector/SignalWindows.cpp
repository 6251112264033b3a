#include "platform/vector/SignalWindows.h"

#include <cmath>
#include <numbers>

namespace {

// The shape is a function of the position between 0 and 1. A single value has no ends and stays as it is.
template <class Shape>
void ApplyWindow(float* values, int count, Shape shape)
{
    if (count < 2)
        return;
    for (int i = 0; i < count; ++i)
        values[i] = static_cast<float>(values[i] * shape(static_cast<double>(i) / (count - 1)));
}

constexpr double Turn = 2 * std::numbers::pi;

} // namespace

void ApplyHannWindow(float* values, int count)
{
    ApplyWindow(values, count, [](double x) { return 0.5 - 0.5 * std::cos(Turn * x); });
}

void ApplyBlackmanWindow(float* values, int count)
{
    ApplyWindow(values, count,
        [](double x) { return 0.42 - 0.5 * std::cos(Turn * x) + 0.08 * std::cos(2 * Turn * x); });
}

void ApplyBartlettWindow(float* values, int count)
{
    ApplyWindow(values, count, [](double x) { return 1 - std::fabs(2 * x - 1); });
}
