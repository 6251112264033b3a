/*
 * Changes the number of values in a curve by linear interpolation, in place or into another array,
 * and spreads a signal out for a higher sample rate. Both interpolations map the first and last
 * index of one array onto those of the other.
 */
#include "dsp/Resampling.h"

#include "platform/vector/FilterSections.h"

#include <algorithm>

namespace {

float ValueAt(const float* values, double position)
{
    // Reads the value after the index even if the fraction is 0, so the position must lie below
    // the last index.
    const int index = static_cast<int>(position);
    const double fraction = position - index;
    return static_cast<float>((1 - fraction) * values[index] + fraction * values[index + 1]);
}

double StepBetween(int fromCount, int toCount)
{
    return (fromCount - 1.0) / (toCount - 1.0);
}

} // namespace

void ResampleLinear(float* values, int fromCount, int toCount)
{
    if (toCount < 2 || fromCount < 1 || fromCount == toCount)
        return;
    if (fromCount == 1) {
        std::fill_n(values + 1, toCount - 1, values[0]);
        return;
    }
    // In the order that reads every value before it is written over.
    const double step = StepBetween(fromCount, toCount);
    // Growing writes over this value: from 3 to 5 values, index 2 is overwritten by the old value
    // 1. Shrinking reads ahead of where it writes, growing behind it, hence the two directions.
    const float last = values[fromCount - 1];
    if (fromCount > toCount) {
        for (int i = 1; i < toCount - 1; ++i)
            values[i] = ValueAt(values, i * step);
    } else {
        for (int i = toCount - 2; i > 0; --i)
            values[i] = ValueAt(values, i * step);
    }
    values[toCount - 1] = last;
}

void ResampleLinearCopy(float* target, int targetCount, const float* source, int sourceCount)
{
    if (targetCount < 1 || sourceCount < 1)
        return;
    if (sourceCount == 1 || targetCount == 1) {
        std::fill_n(target, targetCount, source[0]);
        return;
    }
    const double step = StepBetween(sourceCount, targetCount);
    for (int i = 0; i < targetCount - 1; ++i)
        target[i] = ValueAt(source, i * step);
    // Set directly, since ValueAt would read past the end of the source here.
    target[targetCount - 1] = source[sourceCount - 1];
}

void ZeroStuff(const float* source, int count, float* target, int factor)
{
    for (int i = 0; i < count; ++i) {
        *target++ = (source[i] + NyTinyOffset) * static_cast<float>(factor);
        target = std::fill_n(target, factor - 1, NyTinyOffset);
    }
}
