/*
 * Elementwise arithmetic, conversions and reductions over arrays, without state between calls. A
 * function that writes an array hands ForEachIndex a formula for one index, and the short in-place
 * overloads forward to the longer ones with the target as a source. A function that returns a
 * value goes through Reduce, which gathers the values in sixteen lanes and then folds these into
 * one. VectorNormalise and VectorIndexOfMaximum first need the extremes from those reductions and
 * then pass over the values again.
 */
#include "platform/vector/VectorArithmetic.h"

#include "platform/vector/ForThisProcessor.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>

namespace {

// Start value for the extremes: no number is below -Infinity or above Infinity, so the first
// number compared replaces it or equals it.
constexpr float Infinity = std::numeric_limits<float>::infinity();

constexpr auto Sum = [](double first, double second) { return first + second; };

// Both pass over what is not a number, when it comes second.
constexpr auto Larger = [](float first, float second) { return second > first ? second : first; };
// When `first` is not a number, the comparison is false as well and it stays. The order of the
// arguments therefore decides whether such a value survives.
constexpr auto Smaller = [](float first, float second) { return second < first ? second : first; };

// Combines the values of all indexes below count. The sixteen lanes are the same on every processor, and so
// is the rounding.
template <class Number, class Value, class Combine>
Number Reduce(int count, Number neutral, Value value, Combine combine)
{
    return ForThisProcessor([=] {
        constexpr int Lanes = 16;
        Number lanes[Lanes];
        // `neutral` must not change what it is combined with, because unused lanes are folded in
        // too: with a count of 3, thirteen lanes still hold it at the end.
        std::fill_n(lanes, Lanes, neutral);
        int i = 0;
        // Whole blocks only. A count of 35 takes 0 to 15 and 16 to 31 here, and leaves 32 to 34 to
        // lanes 0 to 2 below.
        for (; i + Lanes <= count; i += Lanes) {
            for (int lane = 0; lane < Lanes; ++lane)
                lanes[lane] = combine(lanes[lane], value(i + lane));
        }
        for (int lane = 0; i < count; ++i, ++lane)
            lanes[lane] = combine(lanes[lane], value(i));
        // Folds the upper half onto the lower one, with 8, 4, 2 and then 1 lanes, until lane 0
        // holds everything.
        for (int half = Lanes / 2; half > 0; half /= 2) {
            for (int lane = 0; lane < half; ++lane)
                lanes[lane] = combine(lanes[lane], lanes[lane + half]);
        }
        return lanes[0];
    });
}

} // namespace

void VectorAdd(float* target, const float* source, int count)
{
    VectorAdd(target, target, source, count);
}

void VectorAdd(float* target, const float* first, const float* second, int count)
{
    ForEachIndex(count, [=](int i) { target[i] = first[i] + second[i]; });
}

void VectorSubtract(float* target, const float* source, int count)
{
    VectorSubtract(target, target, source, count);
}

void VectorSubtract(float* target, const float* first, const float* second, int count)
{
    ForEachIndex(count, [=](int i) { target[i] = first[i] - second[i]; });
}

void VectorMultiply(float* target, const float* source, int count)
{
    VectorMultiply(target, target, source, count);
}

void VectorMultiply(float* target, const float* first, const float* second, int count)
{
    ForEachIndex(count, [=](int i) { target[i] = first[i] * second[i]; });
}

void VectorAddConstant(float* values, int count, float constant)
{
    VectorAddConstant(values, values, count, constant);
}

void VectorAddConstant(float* target, const float* source, int count, float constant)
{
    ForEachIndex(count, [=](int i) { target[i] = source[i] + constant; });
}

void ScaleFloatArray(float* values, int count, float gain)
{
    ForEachIndex(count, [=](int i) { values[i] *= gain; });
}

void ClampFloatArray(float* values, int count, float minimum, float maximum)
{
    // A value that is not a number stays, as it comes first in both comparisons. If minimum is
    // above maximum, the result is maximum.
    ForEachIndex(count, [=](int i) { values[i] = Smaller(Larger(values[i], minimum), maximum); });
}

void VectorRaiseToFloor(float* values, int count, float floor)
{
    // The floor comes first here, unlike in ClampFloatArray, so that a value that is not a number
    // loses the comparison.
    ForEachIndex(count, [=](int i) { values[i] = Larger(floor, values[i]); });
}

void VectorCopyScaled(float* target, const float* source, int count, float gain)
{
    ForEachIndex(count, [=](int i) { target[i] = source[i] * gain; });
}

void VectorAddScaled(float* target, const float* source, int count, float gain)
{
    ForEachIndex(count, [=](int i) { target[i] += source[i] * gain; });
}

void VectorMix2(
    float* target, const float* first, float firstGain, const float* second, float secondGain, int count)
{
    ForEachIndex(count, [=](int i) { target[i] = first[i] * firstGain + second[i] * secondGain; });
}

void VectorTakeLarger(float* target, const float* source, int count)
{
    // Something that is not a number is ignored in the source but stays in the target;
    // VectorTakeSmaller does the same.
    ForEachIndex(count, [=](int i) { target[i] = Larger(target[i], source[i]); });
}

void VectorTakeSmaller(float* target, const float* source, int count)
{
    ForEachIndex(count, [=](int i) { target[i] = Smaller(target[i], source[i]); });
}

void VectorCopyRamped(float* target, const float* source, int count, float start, float step)
{
    // The gain is computed from the index, not added up, so rounding errors do not pile up. With
    // start 0.5 and step 0.25 the third value gets 1.0.
    ForEachIndex(count, [=](int i) { target[i] = source[i] * (start + step * static_cast<float>(i)); });
}

void VectorNormalise(float* target, const float* source, int count)
{
    if (count <= 0)
        return;
    // Both extremes are known before the first write, so the target may be the source.
    const auto [minimum, maximum] = VectorMinMax(source, count);
    const float span = maximum - minimum;
    // Negated so that a span that is not a number, as from infinity minus infinity, also returns.
    // The bound keeps the gain at about 1e20 or less.
    if (!(span >= 1e-20f))
        return;
    const float gain = 1 / span;
    // The values 2, 4 and 6 have a gain of 0.25 and become 0, 0.5 and 1.
    ForEachIndex(count, [=, lowest = minimum](int i) { target[i] = (source[i] - lowest) * gain; });
}

void SumAndDifference(float* sum, float* difference, const float* first, const float* second, int count)
{
    ForEachIndex(count, [=](int i) {
        // Both inputs are read before either output is written; otherwise, with sum and first the
        // same array, the difference would use the new sum.
        const float a = first[i];
        const float b = second[i];
        sum[i] = a + b;
        difference[i] = a - b;
    });
}

void SumAndDifferenceHalf(float* sum, float* difference, const float* first, const float* second, int count)
{
    ForEachIndex(count, [=](int i) {
        const float a = first[i];
        const float b = second[i];
        // The half undoes SumAndDifference: 3 and 1 became 4 and 2, and these become 3 and 1
        // again.
        sum[i] = (a + b) * 0.5f;
        difference[i] = (a - b) * 0.5f;
    });
}

void ConvertInt16ToFloat(float* target, const std::int16_t* source, int count, float scale)
{
    ForEachIndex(count, [=](int i) { target[i] = static_cast<float>(source[i]) * scale; });
}

void ConvertInt32ToFloat(float* target, const std::int32_t* source, int count, float scale)
{
    // A float holds 24 significant bits, so larger integers are rounded before scaling: 16777217
    // becomes 16777216.
    ForEachIndex(count, [=](int i) { target[i] = static_cast<float>(source[i]) * scale; });
}

double VectorSum(const float* values, int count)
{
    return Reduce(
        count, 0.0, [=](int i) { return static_cast<double>(values[i]); }, Sum);
}

double VectorDotProduct(const float* first, const float* second, int count)
{
    // Widened before multiplying: the product of two floats fits a double exactly, so only the
    // additions round.
    return Reduce(
        count, 0.0, [=](int i) { return static_cast<double>(first[i]) * static_cast<double>(second[i]); },
        Sum);
}

float VectorMaxAbs(const float* values, int count)
{
    return Reduce(
        count, 0.0f, [=](int i) { return std::fabs(values[i]); }, Larger);
}

bool VectorIsWithin(const float* values, int count, float limit)
{
    // The comparison is strict, so a value equal to the limit fails, and so does one that is not a
    // number. There is no early exit: one 0 in a lane clears the final result.
    const int within = Reduce(
        count, 1, [=](int i) { return static_cast<int>(std::fabs(values[i]) < limit); }, std::bit_and<>());
    return within != 0;
}

float VectorMaximum(const float* values, int count)
{
    return Reduce(
        count, -Infinity, [=](int i) { return values[i]; }, Larger);
}

float VectorMinimum(const float* values, int count)
{
    return Reduce(
        count, Infinity, [=](int i) { return values[i]; }, Smaller);
}

NyVectorRange VectorMinMax(const float* values, int count)
{
    return {VectorMinimum(values, count), VectorMaximum(values, count)};
}

int VectorIndexOfMaximum(const float* values, int count)
{
    // The maximum is one of the values unchanged, so an exact comparison finds it. If no value is
    // a number, the maximum is -Infinity, nothing matches and the index is 0.
    const float* const found = std::find(values, values + count, VectorMaximum(values, count));
    return found == values + count ? 0 : static_cast<int>(found - values);
}
