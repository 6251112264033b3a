/*
 * Checks the oversampler against results worked out without it. ThereAndBack sends a signal up and
 * straight down again in blocks of changing length, so what the oversampler keeps between calls is
 * tested too. For linear phase the reference is a plain convolution at the fast rate, for the
 * other filter the formula of a Butterworth response.
 */
#include "plugin/NyOversampler.h"

#include "dsp/NyWindowedSincDesign.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>
#include <random>

namespace {

std::vector<float> ThereAndBack(const NyOversampler::Design& design, const std::vector<float>& input)
{
    NyOversampler oversampler;
    oversampler.SetDesign(design);
    const int total = static_cast<int>(input.size());
    std::vector<float> output(input.size());
    std::vector<float> fast(input.size() * static_cast<std::size_t>(design.factor));
    // The default seed repeats the same block lengths, 1 to 900, in each run. Each block uses fast
    // from its start, so it must come down before the next one goes up.
    std::minstd_rand random;
    for (int done = 0; done < total;) {
        const int count = std::min(1 + static_cast<int>(random() % 900), total - done);
        oversampler.Upsample(&input[done], fast.data(), count);
        oversampler.Downsample(fast.data(), &output[done], count);
        done += count;
    }
    return output;
}

// Sample by sample, as a definition would have it.
std::vector<double> Convolve(const std::vector<double>& signal, const std::vector<float>& taps)
{
    std::vector<double> result(signal.size());
    for (std::size_t i = 0; i < signal.size(); ++i) {
        for (std::size_t k = 0; k <= std::min(i, taps.size() - 1); ++k)
            result[i] += signal[i - k] * static_cast<double>(taps[k]);
    }
    return result;
}

} // namespace

TEST(NyOversampler, LinearPhaseDelaysAsItSays)
{
    struct Case {
        NyOversampler::Design design;
        int latency;
        int tapCount;
    };
    // The two filters together delay by tapCount - 1 fast samples, and waiting for whole blocks
    // adds twice that. With 513 taps and factor 2 this makes 256 + 512 = 768 samples, with factor
    // 4 it makes 128 + 256 = 384.
    const Case cases[] = {
        {{48000, 2}, 768, 513},
        {{44100, 4}, 384, 513},
        {{48000, 8}, 768, 2049},
    };
    constexpr int Count = 2000;
    std::vector<float> input(Count);
    std::minstd_rand random;
    for (float& sample : input)
        sample = std::uniform_real_distribution<float>(-1, 1)(random);

    for (const Case& c : cases) {
        SCOPED_TRACE(c.latency);
        const auto factor = static_cast<std::size_t>(c.design.factor);
        EXPECT_EQ(c.design.Latency(), c.latency);
        std::vector<float> impulse(Count);
        impulse[0] = 1;
        const std::vector<float> response = ThereAndBack(c.design, impulse);
        EXPECT_EQ(std::ranges::max_element(response) - response.begin(), c.latency);

        const double rate = c.design.sampleRate * c.design.factor;
        const std::vector<float> taps =
            NyWindowedSincDesign{0.49 * c.design.sampleRate, rate, c.tapCount}.Taps();
        std::vector<double> fast(Count * factor);
        // The zeros between the samples divide the level by the factor, which the multiplication
        // makes up for.
        for (std::size_t i = 0; i < Count; ++i)
            fast[i * factor] = static_cast<double>(input[i]) * c.design.factor;
        const std::vector<double> expected = Convolve(Convolve(fast, taps), taps);
        const std::vector<float> output = ThereAndBack(c.design, input);
        const int waiting = 2 * (c.tapCount - 1) / c.design.factor; // for whole blocks
        // The expected signal already holds the delay of the filters, so only the waiting shifts
        // the index.
        for (int i = 0; i < Count - waiting; ++i)
            ASSERT_NEAR(output[i + waiting], expected[static_cast<std::size_t>(i) * factor], 2e-6) << i;
    }
}

TEST(NyOversampler, BothFiltersLeaveWhatIsHeard)
{
    for (const bool hasLinearPhase : {false, true}) {
        const NyOversampler::Design design{48000, 2, hasLinearPhase};
        for (const int frequency : {100, 5000, 15000, 19000, 20000, 21500}) {
            constexpr int Count = 9600;
            const double step = 2 * std::numbers::pi * frequency / design.sampleRate;
            std::vector<float> sine(Count);
            for (int i = 0; i < Count; ++i)
                sine[i] = static_cast<float>(std::sin(i * step));
            const std::vector<float> output = ThereAndBack(design, sine);
            std::complex<double> found;
            // The second half leaves out the onset. Its 4800 samples hold whole periods of these
            // frequencies, 10 of them at 100 Hz, so a sine of amplitude 1 adds up to 2400, a
            // quarter of Count, whatever its delay.
            for (int i = Count / 2; i < Count; ++i)
                found += static_cast<double>(output[i]) * std::polar(1.0, -i * step);
            const double level = 20 * std::log10(std::abs(found) / (Count / 4));

            // A Butterworth filter of order 20, twice.
            const auto warp = [](double hertz) { return std::tan(std::numbers::pi * hertz / 96000); };
            const double ratio = warp(frequency) / warp(20000 / 44100.0 * 48000);
            // Two passes make the usual factor of 10 a 20. At 21500 Hz the ratio is about 0.982,
            // its 40th power 0.49 and the level about -3.5 dB.
            const double expected = hasLinearPhase ? 0 : -20 * std::log10(1 + std::pow(ratio, 40));
            EXPECT_NEAR(level, expected, 0.05) << frequency << (hasLinearPhase ? " linear" : "");
        }
    }
}
