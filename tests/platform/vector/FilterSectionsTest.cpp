/*
 * Checks a chain of second-order filter sections that takes one channel or two, block by block,
 * and keeps its state between calls in the caller's NyFilterMemory, one for each section. The
 * output is compared with the plain difference equation in double precision. The other tests look
 * at what remains in that state after a non-finite sample and after a long silence.
 */
#include "platform/vector/FilterSections.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

namespace {

// The feedback taps are added, not subtracted. So 1.9 and -0.91 put the poles of the second
// section at a radius of sqrt(0.91), about 0.95, and it still dies away.
const NyFilterTaps taps[] = {
    {0.2, 0.4, 0.2, 0.6, -0.3},
    {1, -2, 1, 1.9, -0.91},
    {0.5, 0, -0.5, 0.1, 0.2},
    {1, 0.3, 0, 0, -0.5},
    {0.7, 0.1, 0, 0.9, 0},
};

// One section after the other by the equation itself.
std::vector<double> Filtered(const std::vector<float>& signal, int sections)
{
    std::vector<double> x(signal.begin(), signal.end());
    for (int s = 0; s < sections; ++s) {
        std::vector<double> y(x.size());
        // What lies before the signal counts as 0, like fresh memory. The condition also keeps the
        // unsigned i - delay from wrapping.
        const auto past = [](const std::vector<double>& values, std::size_t i, std::size_t delay) {
            return i < delay ? 0 : values[i - delay];
        };
        for (std::size_t i = 0; i < x.size(); ++i) {
            y[i] = taps[s].b0 * x[i] + taps[s].b1 * past(x, i, 1) + taps[s].b2 * past(x, i, 2)
                + taps[s].a1 * past(y, i, 1) + taps[s].a2 * past(y, i, 2);
        }
        x = y;
    }
    return x;
}

std::vector<float> Sweep(double speed)
{
    std::vector<float> signal(500);
    for (std::size_t i = 0; i < signal.size(); ++i)
        signal[i] = static_cast<float>(std::sin(speed * static_cast<double>(i * i)));
    return signal;
}

} // namespace

TEST(FilterSections, FollowTheirEquationInBlocksOfAnyLength)
{
    for (int sections = 1; sections <= 5; ++sections) {
        std::vector<float> left = Sweep(0.001);
        std::vector<float> right = Sweep(0.0007);
        std::vector<float> alone = left;
        const std::vector<double> expectedLeft = Filtered(left, sections);
        const std::vector<double> expectedRight = Filtered(right, sections);

        NyFilterMemory leftMemory[5];
        NyFilterMemory rightMemory[5];
        NyFilterMemory aloneMemory[5];
        // The blocks grow as 1, 1, 2, 3, 4, 6, 9 and so on, so odd lengths occur and the memory
        // has to carry the state over every border. Input and output are the same buffer.
        for (int at = 0, count = 0; at < 500; at += count) {
            count = std::min(500 - at, at / 2 + 1);
            float* const l = left.data() + at;
            float* const r = right.data() + at;
            float* const a = alone.data() + at;
            FilterThroughSections(taps, sections, {leftMemory, l, l}, {rightMemory, r, r}, count);
            FilterThroughSections(taps, sections, {aloneMemory, a, a}, count);
        }
        for (std::size_t i = 0; i < 500; ++i) {
            ASSERT_NEAR(left[i], expectedLeft[i], 1e-5) << sections << " sections at " << i;
            ASSERT_NEAR(right[i], expectedRight[i], 1e-5) << sections << " sections at " << i;
            ASSERT_EQ(left[i], alone[i]);
        }
    }
}

TEST(FilterSections, OneBadSampleIsForgottenWithItsBlock)
{
    for (const float bad :
        {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity()}) {
        NyFilterMemory memory[5];
        std::vector<float> block = Sweep(0.001);
        // As the last sample of the block, it is still in the feedback when the call ends. Kept
        // there, it would spoil every block that follows.
        block[499] = bad;
        FilterThroughSections(taps, 5, {memory, block.data(), block.data()}, 500);
        EXPECT_FALSE(std::isfinite(block[499])) << "what is broken sounds so";
        block = Sweep(0.001);
        FilterThroughSections(taps, 5, {memory, block.data(), block.data()}, 500);
        EXPECT_TRUE(std::ranges::all_of(block, [](float value) { return std::isfinite(value); }));
    }
}

TEST(FilterSections, SilenceLeavesNoTraces)
{
    NyFilterMemory memory[2];
    std::vector<float> block(4800);
    block[0] = 1;
    // The impulse rings through the first block and two silent ones follow. After them the state
    // has to be exactly 0, not merely tiny.
    for (int i = 0; i < 3; ++i) {
        FilterThroughSections(taps, 2, {memory, block.data(), block.data()}, 4800);
        std::fill(block.begin(), block.end(), 0.0f);
    }
    EXPECT_EQ(memory[0].next, 0);
    EXPECT_EQ(memory[0].afterNext, 0);

    FilterThroughSections(taps, 2, {memory, block.data(), block.data()}, 4800);
    EXPECT_GT(block[4799], 0.9e-15f) << "a tiny offset keeps what follows away from denormal numbers";
}
