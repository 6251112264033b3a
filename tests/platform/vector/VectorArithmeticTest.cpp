/*
 * Holds float-array routines against plain scalar formulas and double-precision references. Noise
 * supplies repeatable input, and OnEachProcessor runs a check once with the AVX2 flag as found and
 * once with it cleared, so that both passes see the same data. The flag is global, so it has to be
 * put back before the next test. Plain arithmetic is compared for exact equality, while sums,
 * logarithms, sines and the like get a tolerance.
 */
#include "platform/vector/VectorArithmetic.h"

#include "platform/vector/ForThisProcessor.h"
#include "platform/vector/VectorMath.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <random>
#include <vector>

namespace {

constexpr float Infinity = std::numeric_limits<float>::infinity();
constexpr float NotANumber = std::numeric_limits<float>::quiet_NaN();

// The generator is static and starts from its default seed, so a run repeats its numbers as long
// as the calls come in the same order. A later call continues the sequence, which is why two
// arrays drawn in a row differ.
std::vector<float> Noise(int count, float scale = 1)
{
    static std::minstd_rand random;
    std::uniform_real_distribution<float> range(-scale, scale);
    std::vector<float> values(static_cast<std::size_t>(count));
    std::generate(values.begin(), values.end(), [&] { return range(random); });
    return values;
}

// Runs the work as every processor does it, the oldest last.
void OnEachProcessor(const std::function<void()>& work)
{
    // A failed ASSERT inside the work only returns from the work, so the second pass still runs
    // and the flag is still put back. Where the flag is false from the start, both passes are
    // alike.
    const bool hasAVX2 = NyProcessorHasAVX2;
    work();
    NyProcessorHasAVX2 = false;
    work();
    NyProcessorHasAVX2 = hasAVX2;
}

// The formula is the reference for one element. It gets the values from before the run, because
// the run overwrites its target.
struct Operation {
    const char* name;
    std::function<void(float* target, const float* source, int count)> run;
    std::function<float(float target, float source)> formula;
};

// "subtract from" and "mix" pass the target as an input too, so they also check that a routine may
// write where it reads. The clamp limits -0.5 and 0.25 lie inside the range of Noise, so values
// fall below, between and above them.
const Operation operations[] = {
    {"add", [](float* t, const float* s, int n) { VectorAdd(t, s, n); },
        [](float t, float s) { return t + s; }},
    {"subtract", [](float* t, const float* s, int n) { VectorSubtract(t, s, n); },
        [](float t, float s) { return t - s; }},
    {"subtract from", [](float* t, const float* s, int n) { VectorSubtract(t, s, t, n); },
        [](float t, float s) { return s - t; }},
    {"multiply", [](float* t, const float* s, int n) { VectorMultiply(t, s, n); },
        [](float t, float s) { return t * s; }},
    {"add constant", [](float* t, const float*, int n) { VectorAddConstant(t, n, 3); },
        [](float t, float) { return t + 3; }},
    {"scale", [](float* t, const float*, int n) { ScaleFloatArray(t, n, 0.7f); },
        [](float t, float) { return t * 0.7f; }},
    {"clamp", [](float* t, const float*, int n) { ClampFloatArray(t, n, -0.5f, 0.25f); },
        [](float t, float) { return std::clamp(t, -0.5f, 0.25f); }},
    {"copy scaled", [](float* t, const float* s, int n) { VectorCopyScaled(t, s, n, 3); },
        [](float, float s) { return s * 3; }},
    {"add scaled", [](float* t, const float* s, int n) { VectorAddScaled(t, s, n, 3); },
        [](float t, float s) { return t + s * 3; }},
    {"mix", [](float* t, const float* s, int n) { VectorMix2(t, t, 2, s, 3, n); },
        [](float t, float s) { return t * 2 + s * 3; }},
    {"larger", [](float* t, const float* s, int n) { VectorTakeLarger(t, s, n); },
        [](float t, float s) { return std::max(t, s); }},
    {"smaller", [](float* t, const float* s, int n) { VectorTakeSmaller(t, s, n); },
        [](float t, float s) { return std::min(t, s); }},
};

} // namespace

TEST(VectorArithmetic, EveryElementAndNoOtherIsChanged)
{
    OnEachProcessor([] {
        for (const Operation& operation : operations) {
            // An AVX2 register holds eight floats: 17 is two of them and one left over, 35 is four
            // and three left over, and 1 and 3 do not fill even one.
            for (const int count : {0, 1, 3, 17, 35, 1000}) {
                // Two addresses one float apart cannot both lie on a 16-byte boundary, so at least
                // one of the starts is unaligned.
                for (const int start : {0, 1}) {
                    // The ten spare elements are guards. With start 1, element 0 and the nine
                    // behind the range must keep their old values.
                    const std::vector<float> before = Noise(count + 10);
                    const std::vector<float> source = Noise(count + 10);
                    std::vector<float> after = before;
                    operation.run(after.data() + start, source.data() + start, count);
                    for (int i = 0; i < count + 10; ++i) {
                        const bool inside = i >= start && i < start + count;
                        // Equality is exact, so the vector code must round as the formula does.
                        // For "add scaled", a fused multiply-add on one side only could already
                        // differ in the last bit.
                        ASSERT_EQ(after[i], inside ? operation.formula(before[i], source[i]) : before[i])
                            << operation.name << " of " << count << " at " << i;
                    }
                }
            }
        }
    });
}

TEST(VectorArithmetic, SumsAndExtremesCoverEveryElement)
{
    for (const int count : {1, 3, 16, 17, 35, 4096}) {
        std::vector<float> values = Noise(count);
        for (const int peak : {0, count / 2, count - 1}) {
            std::vector<float> peaked = values;
            // Noise stays between -1 and 1, so 2 is sure to be the maximum, and the -3 beside it
            // both the minimum and the largest magnitude.
            peaked[peak] = 2;
            // The neighbour wraps round: when the peak is last, -3 goes to element 0. In an array
            // of one it would overwrite the peak itself.
            if (count > 1)
                peaked[(peak + 1) % count] = -3;
            double sum = 0;
            double squares = 0;
            for (const double value : peaked) {
                sum += value;
                squares += value * value;
            }
            double first = 0;
            OnEachProcessor([&] {
                const double result = VectorSum(peaked.data(), count);
                // Keeps the sum of the first pass, with 0 for none yet, so that the second pass is
                // held against it.
                first = first == 0 ? result : first;
                EXPECT_EQ(result, first) << "results depend on the processor";
                // For 4096 elements this allows about 4e-9, less than the rounding of a single
                // float near 1, so adding up in single precision would not do.
                EXPECT_NEAR(result, sum, 1e-12 * count);
                EXPECT_NEAR(VectorDotProduct(peaked.data(), peaked.data(), count), squares, 1e-12 * squares);
                EXPECT_EQ(VectorMaximum(peaked.data(), count), 2);
                EXPECT_EQ(VectorMinimum(peaked.data(), count), count > 1 ? -3 : 2);
                EXPECT_EQ(VectorMaxAbs(peaked.data(), count), count > 1 ? 3 : 2);
                EXPECT_EQ(VectorIndexOfMaximum(peaked.data(), count), peak);
            });
        }
    }
    EXPECT_EQ(VectorSum(nullptr, 0), 0);
    EXPECT_EQ(VectorMaxAbs(nullptr, 0), 0);
    // The largest value stands at 1 and at 3, and the first of them wins.
    const float twice[] = {0, 5, 1, 5};
    EXPECT_EQ(VectorIndexOfMaximum(twice, 4), 1);
}

TEST(VectorArithmetic, OneValueOutsideIsFoundAnywhere)
{
    // 37 elements are four registers of eight and five left over, so the bad value below visits
    // whole blocks and the rest.
    std::vector<float> values(37, -1.5f);
    EXPECT_TRUE(VectorIsWithin(values.data(), 37, 2));
    EXPECT_TRUE(VectorIsWithin(nullptr, 0, 2));
    for (float& value : values) {
        // The limit itself counts as outside, hence -2. NaN compares false with everything, so
        // asking only whether a value is greater than the limit would let it pass.
        for (const float bad : {NotANumber, Infinity, -2.0f}) {
            value = bad;
            EXPECT_FALSE(VectorIsWithin(values.data(), 37, 2));
        }
        // Puts a good value back, so that the next round again has a single bad one.
        value = 1;
    }
}

TEST(VectorArithmetic, WhatIsNoNumberBecomesTheFloor)
{
    // The order of a comparison matters here: std::max(value, floor) returns its first argument
    // when that is NaN.
    float values[] = {NotANumber, -Infinity, -1, 0.5f, 3};
    VectorRaiseToFloor(values, 5, 0.5f);
    EXPECT_TRUE(std::equal(values, values + 5, std::begin({0.5f, 0.5f, 0.5f, 0.5f, 3.0f})));
}

TEST(VectorArithmetic, ChannelsTurnIntoMidAndSideAndBackInPlace)
{
    float left[] = {1, 0, -0.5f};
    float right[] = {0, 1, 0.5f};
    // Half the sum goes left and half the difference right: (1, 0) becomes 0.5 and 0.5, (0, 1)
    // becomes 0.5 and -0.5. The outputs are the inputs, so both channels must be read before
    // either is written.
    SumAndDifferenceHalf(left, right, left, right, 3);
    EXPECT_EQ(left[0], 0.5f);
    EXPECT_EQ(right[1], -0.5f);
    EXPECT_EQ(left[2], 0);
    SumAndDifference(left, right, left, right, 3);
    EXPECT_EQ(left[0], 1);
    EXPECT_EQ(right[1], 1);
    EXPECT_EQ(left[2], -0.5f);
}

TEST(VectorArithmetic, NormalisedValuesSpanZeroToOne)
{
    float values[] = {3, 5, 4};
    // The smallest value maps to 0 and the largest to 1, so 4 becomes (4 - 3) / (5 - 3) = 0.5.
    VectorNormalise(values, values, 3);
    EXPECT_TRUE(std::equal(values, values + 3, std::begin({0.0f, 1.0f, 0.5f})));
    // Equal values have a range of zero, which cannot be divided by, so they stay as they are.
    float flat[] = {2, 2};
    VectorNormalise(flat, flat, 2);
    EXPECT_EQ(flat[0], 2) << "a flat line has no shape to stretch";
}

TEST(VectorArithmetic, IntegersKeepTheirSign)
{
    const std::int16_t shorts[] = {-32768, 0, 16384};
    const std::int32_t longs[] = {std::numeric_limits<std::int32_t>::min(), 0, 1 << 30};
    float values[3];
    // The factor is a power of two, which makes the results exact: 16384 / 32768 is 0.5.
    ConvertInt16ToFloat(values, shorts, 3, 1.0f / 32768);
    EXPECT_TRUE(std::equal(values, values + 3, std::begin({-1.0f, 0.0f, 0.5f})));
    ConvertInt32ToFloat(values, longs, 3, 1.0f / 2147483648);
    EXPECT_TRUE(std::equal(values, values + 3, std::begin({-1.0f, 0.0f, 0.5f})));
}

TEST(VectorMath, FunctionsAreExactToTheLastDigitsOfAFloat)
{
    struct Function {
        void (*run)(float*, const float*, int);
        double (*exact)(double);
        float scale;
        float offset;
        double tolerance; // of the value, or of 1 when it is smaller
    };
    // The source runs from offset minus scale to offset plus scale. The third row thus covers
    // 1e-40 to 2.1e-39, and a limit of 87 keeps the exponentials at both ends within the normal
    // floats.
    const Function functions[] = {
        {VectorLogarithm, std::log, 0.9f, 1, 2e-7},
        {VectorLogarithm, std::log, 1e10f, 1e10f, 2e-7},
        {VectorLogarithm, std::log, 1e-39f, 1.1e-39f, 2e-7}, // denormal numbers
        {VectorExponential, std::exp, 87, 0, 1.5e-7},
        {VectorSquareRoot, std::sqrt, 1e6f, 1e6f, 1e-7},
        {VectorSine, std::sin, 1000, 0, 1e-7},
        {VectorCosine, std::cos, 1e6f, 0, 1e-7},
    };
    for (const Function& function : functions) {
        std::vector<float> source = Noise(10001, function.scale);
        VectorAddConstant(source.data(), 10001, function.offset);
        std::vector<float> onThis;
        OnEachProcessor([&] {
            std::vector<float> result(source.size());
            function.run(result.data(), source.data(), 10001);
            for (std::size_t i = 0; i < source.size(); ++i) {
                // The reference starts from the float that was really passed, so rounding while
                // the offset was added does not count as an error.
                const double exact = function.exact(source[i]);
                ASSERT_NEAR(result[i], exact, function.tolerance * std::max(1.0, std::fabs(exact)))
                    << source[i];
            }
            if (onThis.empty())
                onThis = result;
            EXPECT_EQ(result, onThis) << "results depend on the processor";
        });
    }
}

TEST(VectorMath, TheEdgesOfTheRangeBehaveLikeTheStandardFunctions)
{
    // The logarithm reads the first four only. For the exponential, e^200 is about 7e86 and
    // exceeds the largest float of 3.4e38, while e^-200 rounds to 0.
    const float arguments[] = {0, -1, Infinity, NotANumber, -Infinity, 200, -200};
    float results[7];
    VectorLogarithm(results, arguments, 4);
    EXPECT_EQ(results[0], -Infinity);
    EXPECT_TRUE(std::isnan(results[1]));
    EXPECT_EQ(results[2], Infinity);
    EXPECT_TRUE(std::isnan(results[3]));
    VectorExponential(results, arguments, 7);
    EXPECT_EQ(results[0], 1);
    EXPECT_EQ(results[2], Infinity);
    EXPECT_TRUE(std::isnan(results[3]));
    EXPECT_EQ(results[4], 0);
    EXPECT_EQ(results[5], Infinity);
    EXPECT_EQ(results[6], 0);

    // These are the pairs (1, NaN) and (NaN, 1): a NaN in either half must reach the phase.
    const float broken[] = {1, NotANumber, NotANumber, 1};
    VectorPhase(results, broken, 2);
    EXPECT_TRUE(std::isnan(results[0]));
    EXPECT_TRUE(std::isnan(results[1]));
}

TEST(VectorMath, PairsGiveMagnitudeAndPhaseInEveryQuadrant)
{
    std::vector<float> pairs = Noise(2000);
    // The sign of a zero counts: (-1, 0) has the phase pi, but (-1, -0.0) has minus pi. The square
    // of 1e-30 vanishes in a float, and the magnitude must still be 1.
    const float edges[] = {0, 0, 1, 0, -1, 0, 0, 1, 0, -1, 1, 1, -1, -1, -1, -0.0f, 1, 1e-30f};
    pairs.insert(pairs.end(), std::begin(edges), std::end(edges));
    const int count = static_cast<int>(pairs.size()) / 2;
    OnEachProcessor([&] {
        std::vector<float> phases(pairs.size());
        std::vector<float> magnitudes(pairs.size());
        VectorPhase(phases.data(), pairs.data(), count);
        VectorMagnitude(magnitudes.data(), pairs.data(), count);
        for (int i = 0; i < count; ++i) {
            const double re = pairs[2 * i];
            const double im = pairs[2 * i + 1];
            ASSERT_NEAR(phases[i], std::atan2(im, re), 4e-7) << re << ' ' << im;
            ASSERT_NEAR(magnitudes[i], std::hypot(re, im), 2e-7);
        }
    });
}
