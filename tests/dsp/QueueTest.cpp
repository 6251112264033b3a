/*
 * Checks the queue, the delay line and the running average against plain models or hand-made
 * values. Several signals are split into blocks of uneven length, so that state has to carry over
 * from one call to the next. Reads of too many samples and a value that is no number are tried
 * too.
 */
#include "core/NyException.h"
#include "dsp/NyArrayQueue.h"
#include "dsp/NyDelayLine.h"
#include "dsp/NyRunningAverage.h"

#include <gtest/gtest.h>

#include <cmath>
#include <deque>
#include <limits>
#include <numeric>
#include <random>
#include <vector>

TEST(NyArrayQueue, GivesBackWhatCameInItsOrder)
{
    NyArrayQueue queue;
    std::deque<float> expected;
    std::minstd_rand random;
    float next = 0;
    for (int step = 0; step < 2000; ++step) {
        std::vector<float> samples(random() % 50);
        std::iota(samples.begin(), samples.end(), next);
        // Each sample has a value of its own, so a lost, doubled or swapped one shows; below 2 to
        // the 24th a float counts exactly.
        next += static_cast<float>(samples.size());
        queue.Write(samples.data(), static_cast<int>(samples.size()));
        expected.insert(expected.end(), samples.begin(), samples.end());

        // Reads ask for up to 54 samples against writes of up to 49, so the queue runs empty again
        // and again.
        std::vector<float> read(std::min<std::size_t>(random() % 55, expected.size()));
        queue.Read(read.data(), static_cast<int>(read.size()));
        ASSERT_TRUE(std::equal(read.begin(), read.end(), expected.begin())) << "in step " << step;
        expected.erase(expected.begin(), expected.begin() + static_cast<std::ptrdiff_t>(read.size()));
        ASSERT_EQ(queue.Count(), static_cast<int>(expected.size()));
    }
}

TEST(NyArrayQueue, AReadOfMoreThanItHoldsTakesNothing)
{
    NyArrayQueue queue;
    queue.WriteCopies(0.5f, 3);
    float samples[4] = {};
    EXPECT_THROW(queue.Read(samples, 4), NyException);
    EXPECT_EQ(queue.Count(), 3);
    queue.Skip(1);
    queue.Read(samples, 2);
    EXPECT_EQ(samples[1], 0.5f);
    EXPECT_THROW(queue.Read(samples, 1), NyException);
}

TEST(NyDelayLine, DelaysByItsLengthInPlaceToo)
{
    for (const int length : {1, 5, 100}) {
        NyDelayLine delay;
        delay.SetLength(length);
        std::vector<float> samples(300);
        std::iota(samples.begin(), samples.end(), 1.0f);
        delay.Process(samples.data(), samples.data(), 7);
        delay.Process(samples.data() + 7, samples.data() + 7, 293);
        for (int i = 0; i < 300; ++i)
            ASSERT_EQ(samples[i], i < length ? 0 : static_cast<float>(i - length + 1));
    }
}

TEST(NyDelayLine, ANewLengthStretchesWhatIsUnderWay)
{
    NyDelayLine delay;
    EXPECT_TRUE(delay.SetLength(4));
    EXPECT_FALSE(delay.SetLength(4));
    std::vector<float> samples{9, 9, 1, 2, 3, 4};
    delay.Process(samples.data(), samples.data(), 6);
    // The line holds 1, 2, 3, 4 by now, and eight values spread over the same range with a step of
    // 3 / 7.
    EXPECT_TRUE(delay.SetLength(8));
    std::vector<float> held(8);
    delay.Process(held.data(), held.data(), 8);
    for (int i = 0; i < 8; ++i)
        EXPECT_NEAR(held[i], 1 + 3 * static_cast<float>(i) / 7, 1e-6);
}

TEST(NyDelayLine, AFittedLengthKeepsThePaceOfWhatIsUnderWay)
{
    // Shortening to 2 keeps the newest samples, and lengthening to 6 puts zeros behind the ones
    // held instead of stretching them.
    const std::vector<float> expected[] = {{5, 6}, {3, 4, 5, 6}, {3, 4, 5, 6, 0, 0}};
    for (const std::vector<float>& held : expected) {
        NyDelayLine delay;
        delay.FitLength(4);
        std::vector<float> samples{1, 2, 3, 4, 5, 6};
        delay.Process(samples.data(), samples.data(), 6);
        const int length = static_cast<int>(held.size());
        delay.FitLength(length);
        delay.Process(samples.data(), samples.data(), length);
        samples.resize(held.size());
        EXPECT_EQ(samples, held);
    }
}

TEST(NyRunningAverage, CoversTheLatestValuesAndForgetsTheOthers)
{
    NyRunningAverage average;
    average.SetLength(100.9);
    std::vector<float> values(1000);
    // The first half is up to a billion times louder, so rounding left over from it would swamp
    // the second.
    for (int i = 0; i < 1000; ++i)
        values[i] = std::sin(static_cast<float>(i)) * (i < 500 ? 1e6f : 1e-3f);
    for (int at = 0, count = 0; at < 1000; at += count) {
        count = std::min(1000 - at, at % 130 + 1);
        average.AddSquares(values.data() + at, count);
        double sum = 0;
        for (int i = std::max(0, at + count - 100); i < at + count; ++i)
            sum += static_cast<double>(values[i]) * static_cast<double>(values[i]);
        // Values not yet given count as 0, so the divisor stays at 100. From 700 on the loud
        // values have left the window and only the relative tolerance remains.
        ASSERT_NEAR(average.Mean(), sum / 100, 1e-6 * sum + (at < 700 ? 1e-3 : 0)) << at;
    }

    const float broken = std::numeric_limits<float>::quiet_NaN();
    average.Add(&broken, 1);
    // 200 values fill the window of 100 twice, after which the bad one must be gone.
    for (int i = 0; i < 4; ++i)
        average.Add(values.data(), 50);
    EXPECT_TRUE(std::isfinite(average.Mean())) << "one bad value must not stay for good";
}
