/*
 * Checks the transform, the windows, the smoothing, the resampling and the filter design by values
 * that can be worked out by hand, such as known integrals, symmetric results and taps that must be
 * zero. The last test joins several of them: a signal is stuffed with zeros, filtered twice and
 * thinned out again, and must come back delayed but otherwise unchanged within a tolerance.
 */
#include "core/NyException.h"
#include "dsp/NyFFT.h"
#include "dsp/NyFFTBlockFilter.h"
#include "dsp/NySignalWindow.h"
#include "dsp/NySmoothingKernel.h"
#include "dsp/NyWindowedSincDesign.h"
#include "dsp/Resampling.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

TEST(NyFFT, TheInverseIsScaledAsAsked)
{
    NyFFT fft;
    fft.SetSize(1024);
    fft.normaliseInverse = true;
    // The copy takes over the size and the scaling flag; its own scale afterwards must leave the
    // first object as it was.
    NyFFT copy = fft;
    copy.inverseScale = 0.5f;
    EXPECT_EQ(copy.Size(), 1024);

    std::vector<float> values(1024);
    values[7] = 1;
    fft.Forward(values.data());
    // Kept before the inverse runs, since it overwrites the spectrum in place.
    std::vector<float> halved = values;
    fft.Inverse(values.data());
    copy.Inverse(halved.data());
    EXPECT_NEAR(values[7], 1, 1e-6);
    EXPECT_NEAR(halved[7], 0.5, 1e-6);
}

TEST(NySignalWindow, ShapesHaveTheirKnownSumsAndEnds)
{
    constexpr int Length = 4001; // odd, so that one value is the middle
    // The sum is divided by the steps between the ends, not by the length, so the rectangle gives
    // 4001 / 4000 = 1.00025, within the tolerance of 0.0003.
    constexpr double Steps = Length - 1;
    struct Shape {
        NySignalWindow::Type type;
        double sum; // divided by the steps, for a smooth shape its integral
        double first;
    };
    const Shape shapes[] = {
        {NySignalWindow::Rectangular, 1, 1},
        {NySignalWindow::Hamming, 0.53836, 0.07672},
        {NySignalWindow::Hann, 0.5, 0},
        {NySignalWindow::Blackman, 0.42, 0},
        {NySignalWindow::Cosine, 2 / std::numbers::pi, 0},
        {NySignalWindow::Lanczos, 0.946083, 0.841471}, // the sine integral of 1
        {NySignalWindow::Bartlett, 0.5, 0},
        {NySignalWindow::Gauss, 0.495102, 0.043937},
    };
    NySignalWindow window;
    for (const Shape& shape : shapes) {
        const char* const name = NySignalWindow::TypeNames[shape.type];
        window.Generate(Length, shape.type);
        ASSERT_EQ(window.Length(), Length);
        EXPECT_NEAR(window.Sum() / Steps, shape.sum, 3e-4) << name;
        EXPECT_NEAR(window.Values()[0], shape.first, 1e-6) << name;
        EXPECT_NEAR(window.Values()[Length / 2], 1, 1e-6) << name;
        for (int i = 0; i < Length; ++i)
            ASSERT_NEAR(window.Values()[i], window.Values()[Length - 1 - i], 1e-6) << name;
    }
    EXPECT_THROW(window.Generate(16, 9), NyException);
}

TEST(NySignalWindow, KaiserRisesToItsTopAtHalfTheLength)
{
    NySignalWindow window;
    window.kaiserAttenuation = 80;
    window.Generate(64, NySignalWindow::Kaiser);
    const double beta = 0.1102 * (80 - 8.7);
    EXPECT_NEAR(window.Values()[0], 1 / std::cyl_bessel_i(0, beta), 1e-8);
    // A quarter of the way in lies half way from the middle to the end, hence sqrt(1 - 0.5 * 0.5);
    // the middle itself is at 32, not 31.5.
    EXPECT_NEAR(window.Values()[16], std::cyl_bessel_i(0, beta * std::sqrt(0.75)) * window.Values()[0], 1e-6);
    EXPECT_EQ(window.Values()[32], 1);

    window.kaiserAttenuation = 10;
    window.Generate(64, NySignalWindow::Kaiser);
    EXPECT_EQ(window.Sum(), 64) << "so little needs no window";
}

TEST(NySignalWindow, ComplementaryHalvesAddUpToOne)
{
    NySignalWindow window;
    window.Generate(512, NySignalWindow::Hann, true);
    // Holds only if the window repeats after 512 values: then the halves are the squared sine and
    // cosine of the same angle. With its end at 511 the sum would be off by up to about 0.003.
    for (int i = 0; i < 256; ++i)
        EXPECT_NEAR(window.Values()[i] + window.Values()[i + 256], 1, 1e-6);
}

TEST(NySmoothingKernel, BothWaysOfSmoothingSpreadAPeakEvenly)
{
    NySmoothingKernel kernel;
    std::vector<float> values{0, 0, 0, 1};
    kernel.ConvolveCircular(values.data(), values.data(), 4);
    EXPECT_NEAR(values[3], 0.964663, 1e-6);
    EXPECT_NEAR(values[0], 0.017668, 1e-6) << "the end feeds the start";
    EXPECT_NEAR(values[2], 0.017668, 1e-6);

    for (const double radius : {20.0, 40.0}) { // added up, and over the spectrum
        kernel.SetRadius(radius);
        for (const int count : {10, 1000}) { // shorter than the kernel, and longer
            std::vector<float> peak(count);
            peak[1] = 1;
            std::vector<float> round(count);
            kernel.ConvolveCircular(round.data(), peak.data(), count);
            float sum = 0;
            for (int i = 0; i < count; ++i) {
                sum += round[i];
                // Mirrors around the peak at index 1: with a count of 10, index 3 is compared with
                // 9 and index 0 with 2.
                EXPECT_NEAR(round[i], round[(count + 2 - i) % count], 1e-6) << "on both sides alike";
            }
            EXPECT_NEAR(sum, 1, 1e-5);

            std::vector<float> step(count, 1.0f);
            step[0] = 3;
            kernel.ConvolveExtended(step.data(), step.data(), count);
            // With 3 going on to the left and 1 to the right, the first value is 2 plus the
            // kernel's middle weight, as its own sample counts with the 3s.
            EXPECT_NEAR(step[0], 2, 0.06) << "as if the ends went on";
            EXPECT_GT(step[1], step[5]);
        }
    }
}

TEST(Resampling, StretchingKeepsBothEnds)
{
    std::vector<float> values{0, 1, 2, 0, 0};
    // Resampling in place needs room for the longer result; the positions lie (3 - 1) / (5 - 1) =
    // 0.5 apart.
    ResampleLinear(values.data(), 3, 5);
    EXPECT_EQ(values, (std::vector<float>{0, 0.5f, 1, 1.5f, 2}));
    std::vector<float> copy(3);
    ResampleLinearCopy(copy.data(), 3, values.data(), 5);
    EXPECT_EQ(copy, (std::vector<float>{0, 1, 2}));
    ResampleLinearCopy(copy.data(), 1, values.data() + 2, 3);
    EXPECT_EQ(copy[0], 1) << "of two ends, the first";
    const std::vector<float> single{7};
    ResampleLinearCopy(copy.data(), 3, single.data(), 1);
    EXPECT_EQ(copy, (std::vector<float>{7, 7, 7}));
    // Shrinking leaves what lies behind the new end untouched, here 1.5 and 2.
    ResampleLinear(values.data(), 5, 3);
    EXPECT_EQ(values, (std::vector<float>{0, 1, 2, 1.5f, 2}));
    ResampleLinear(values.data(), 1, 2);
    EXPECT_EQ(values[1], 0);
}

TEST(NyWindowedSincDesign, ATransitionLeavesTheOuterTapsAtZero)
{
    const std::vector<float> all = NyWindowedSincDesign{1000, 48000, 100}.Taps();
    EXPECT_EQ(all.size(), 101);
    EXPECT_NE(all[1], 0);

    const double width = 48000 * 180 / 14.357078426905355 / 51.5;
    // The width is set for 51 taps, which leaves 25 to 75 around the middle tap at 50 and zeros
    // outside.
    const std::vector<float> narrow = NyWindowedSincDesign{1000, 48000, 101, width}.Taps();
    EXPECT_TRUE(std::all_of(narrow.begin(), narrow.begin() + 25, [](float tap) { return tap == 0; }));
    EXPECT_NE(narrow[25], 0);
    EXPECT_NE(narrow[75], 0);
    EXPECT_TRUE(std::all_of(narrow.begin() + 76, narrow.end(), [](float tap) { return tap == 0; }));
}

// Twice the rate and back, as a plug-in that needs room above its signal does it.
TEST(NyFFTBlockFilter, OversamplingDelaysASignalAndChangesNothingElse)
{
    constexpr int Count = 6000;
    // That is (2 * 512 + 2 * 256) / 2 = 768 samples at the lower rate.
    constexpr int Delay = 768; // two blocks of 512 and two halves of the taps, at twice the rate
    const std::vector<float> taps = NyWindowedSincDesign{0.49 * 48000, 96000, 513}.Taps();
    NyFFTBlockFilter up;
    NyFFTBlockFilter down;
    up.SetTaps(taps);
    down.SetTaps(taps);

    std::vector<float> signal(Count);
    for (int i = 0; i < Count; ++i)
        signal[i] = std::sin(0.3f * static_cast<float>(i)) + 0.5f * std::sin(2.0f * static_cast<float>(i));
    std::vector<float> result;
    for (int at = 0, count = 0; at < Count; at += count) {
        count = std::min(Count - at, at % 701 + 1);
        std::vector<float> twice(static_cast<std::size_t>(2 * count));
        // No factor is applied here for the zeros put in, yet the result is compared at full
        // level, so these calls must make up for the loss.
        ZeroStuff(signal.data() + at, count, twice.data(), 2);
        up.Process(twice.data(), twice.data(), 2 * count);
        down.Process(twice.data(), twice.data(), 2 * count);
        for (int i = 0; i < count; ++i)
            result.push_back(twice[2 * i]);
    }
    // The two filters together spread a sample by 256 to each side at the lower rate, so a margin
    // of 300 leaves out what the start of the signal disturbs.
    for (int i = 0; i < Delay - 300; ++i)
        ASSERT_NEAR(result[i], 0, 1e-4);
    for (int i = Delay + 300; i < Count; ++i)
        ASSERT_NEAR(result[i], signal[i - Delay], 2e-3) << i;
}
