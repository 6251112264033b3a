/*
 * Measures the filters and compares them with results found another way: analogue formulas, the
 * Butterworth curve, published coefficients or a second filter. One ResponseOf evaluates the taps
 * of a single section directly, the other runs an impulse through a cascade and gives the gain in
 * dB. Further tests split signals into blocks to check that state carries over, and the last one
 * feeds a gain matcher block by block through its hold time.
 */
#include "core/NyException.h"
#include "dsp/NyAutoGainMatch.h"
#include "dsp/NyBiquadCascade.h"
#include "dsp/NyHalfBandDecimator.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <functional>
#include <limits>
#include <numbers>
#include <vector>

namespace {

constexpr double SampleRate = 48000;

using Complex = std::complex<double>;

double Decibels(double amplitude)
{
    return 20 * std::log10(amplitude);
}

// Here z stands for a delay by one sample. The feedback taps are subtracted in the denominator, so
// they are added in the recursion: y0 = b0 x0 + b1 x1 + b2 x2 + a1 y1 + a2 y2.
Complex ResponseOf(const NyFilterTaps& taps, double frequency)
{
    const Complex z = std::polar(1.0, -2 * std::numbers::pi * frequency / SampleRate);
    return (taps.b0 + z * (taps.b1 + z * taps.b2)) / (1.0 - z * (taps.a1 + z * taps.a2));
}

// The gain in dB of a whole cascade, measured by its impulse response.
double ResponseOf(const NyBiquadCascade& cascade, double frequency)
{
    // Two seconds at this rate, so that the response has died away before it is cut off; a longer
    // tail would be missing from the sum.
    std::vector<float> response(96000);
    response[0] = 1;
    NyChannelFilter filter;
    cascade.Process(filter, response.data(), response.data(), static_cast<int>(response.size()));
    const Complex turn = std::polar(1.0, -2 * std::numbers::pi * frequency / SampleRate);
    Complex sum;
    // Horner's scheme from the last sample back: three samples give x0 + turn * (x1 + turn * x2),
    // with no powers to compute.
    for (auto sample = response.rbegin(); sample != response.rend(); ++sample)
        sum = sum * turn + static_cast<double>(*sample);
    return Decibels(std::abs(sum));
}

} // namespace

TEST(NyBiquadDesign, FollowsTheAnalogueFilterOnABentAxis)
{
    constexpr double Corner = 3000;
    constexpr double Q = 1.5;
    // The formulas use the square root of the gain: a is about 1.413, and at the corner the peak
    // reaches a * a, about 1.995 or 6 dB.
    const double a = std::pow(10, 6.0 / 40);
    const double root = std::sqrt(a) / Q;
    struct Prototype {
        NyFilterType type;
        std::function<Complex(Complex s)> response;
    };
    const Prototype prototypes[] = {
        {NyFilterType::Peaking,
            [=](Complex s) { return (s * s + s * a / Q + 1.0) / (s * s + s / (a * Q) + 1.0); }},
        {NyFilterType::LowShelf,
            [=](Complex s) { return a * (s * s + root * s + a) / (a * s * s + root * s + 1.0); }},
        {NyFilterType::HighShelf,
            [=](Complex s) { return a * (a * s * s + root * s + 1.0) / (s * s + root * s + a); }},
        {NyFilterType::LowPass, [=](Complex s) { return 1.0 / (s * s + s / Q + 1.0); }},
        {NyFilterType::HighPass, [=](Complex s) { return s * s / (s * s + s / Q + 1.0); }},
        {NyFilterType::BandPass, [=](Complex s) { return s / Q / (s * s + s / Q + 1.0); }},
        {NyFilterType::Notch, [=](Complex s) { return (s * s + 1.0) / (s * s + s / Q + 1.0); }},
        {NyFilterType::AllPass, [=](Complex s) { return (s * s - s / Q + 1.0) / (s * s + s / Q + 1.0); }},
    };
    // The bilinear transform bends frequencies by this tangent, and dividing by the bent corner
    // puts s = i there. So 23000 Hz lies about 76.7 corners up, not 7.7; at 24000 Hz the tangent
    // would have its pole.
    const auto bent = [](double frequency) { return std::tan(std::numbers::pi * frequency / SampleRate); };
    for (const Prototype& prototype : prototypes) {
        const NyFilterTaps taps = NyBiquadDesign{prototype.type, 6, Corner, SampleRate, Q}.Taps();
        for (const double frequency : {20.0, 2000.0, 3000.0, 4000.0, 23000.0}) {
            const Complex exact = prototype.response({0, bent(frequency) / bent(Corner)});
            EXPECT_LT(std::abs(ResponseOf(taps, frequency) - exact), 1e-9)
                << "type " << static_cast<int>(prototype.type) << " at " << frequency;
        }
    }
    EXPECT_THROW((NyBiquadDesign{static_cast<NyFilterType>(11), 0, 1, 4}.Taps()), NyException);
}

TEST(NyBiquadDesign, OnePoleTurnsAtItsCorner)
{
    const auto gainOf = [](NyFilterType type, double frequency) {
        return Decibels(std::abs(ResponseOf(NyBiquadDesign{type, 0, 500, SampleRate}.Taps(), frequency)));
    };
    EXPECT_NEAR(gainOf(NyFilterType::OnePoleLowPass, 5), 0, 0.01);
    EXPECT_NEAR(gainOf(NyFilterType::OnePoleLowPass, 500), -3.01, 0.01);
    // A decade below the corner the gain is 0.1 / sqrt(1.01), which is -20.04 dB; at the corner it
    // is 1 / sqrt(2), or -3.01 dB.
    EXPECT_NEAR(gainOf(NyFilterType::OnePoleHighPass, 50), -20.04, 0.01);
    EXPECT_NEAR(gainOf(NyFilterType::OnePoleHighPass, 500), -3.01, 0.01);
    EXPECT_NEAR(gainOf(NyFilterType::OnePoleAllPass, 500), 0, 0.01);
}

TEST(NyBiquadCascade, ButterworthFiltersAreFlatAndFallSteeply)
{
    NyBiquadCascade cascade;
    for (const int sections : {1, 4, 10}) {
        cascade.DesignButterworth(NyFilterType::LowPass, 6000, SampleRate, sections);
        for (const double frequency : {100.0, 3000.0, 6000.0, 9000.0}) {
            // The order is twice the number of sections; the bilinear transform bends the axis.
            const double ratio =
                std::tan(std::numbers::pi * frequency / SampleRate) / std::tan(std::numbers::pi / 8);
            // The exponent is twice the order as this is a power. At the corner the ratio is 1 and
            // the loss 3.01 dB for each number of sections; ten sections at 9000 Hz lose about 83
            // dB.
            const double exact = -10 * std::log10(1 + std::pow(ratio, 4 * sections));
            EXPECT_NEAR(ResponseOf(cascade, frequency), exact, 0.01)
                << sections << " sections at " << frequency;
        }
    }
}

TEST(NyBiquadCascade, KWeightingFollowsTheStandard)
{
    // The coefficients that ITU-R BS.1770-4 gives for 48 kHz.
    const NyFilterTaps shelf{
        1.53512485958697, -2.69169618940638, 1.19839281085285, 1.69065929318241, -0.73248077421585};
    const NyFilterTaps highPass{1, -2, 1, 1.99004745483398, -0.99007225036621};
    NyBiquadCascade cascade;
    cascade.DesignKWeighting(SampleRate);
    for (double frequency = 20; frequency <= 20000; frequency *= 1.25) {
        const double exact =
            Decibels(std::abs(ResponseOf(shelf, frequency) * ResponseOf(highPass, frequency)));
        EXPECT_NEAR(ResponseOf(cascade, frequency), exact, 0.05) << frequency;
    }
}

TEST(NyBiquadCascade, ChannelsGoOnThroughANewDesign)
{
    std::vector<float> signals[3];
    std::vector<float> together[3];
    for (int channel = 0; channel < 3; ++channel) {
        for (int i = 0; i < 1000; ++i)
            signals[channel].push_back(std::sin(0.01f * static_cast<float>((channel + 1) * i)));
        together[channel] = signals[channel];
    }
    float* const all[] = {together[0].data(), together[1].data(), together[2].data()};
    float* const rest[] = {all[0] + 500, all[1] + 500, all[2] + 500};

    NyBiquadCascade cascade;
    NyChannelFilter filters[3];
    cascade.DesignKWeighting(SampleRate);
    cascade.ProcessChannels(filters, all, all, 3, 500);
    cascade.DesignKWeighting(SampleRate * 1.01);
    cascade.ProcessChannels(filters, rest, rest, 3, 500);
    for (int channel = 0; channel < 3; ++channel) {
        // The input moves by at most 0.01, 0.02 or 0.03 from one sample to the next, so a larger
        // step here would point to lost filter history.
        EXPECT_NEAR(together[channel][500], together[channel][499], 0.05f)
            << "a break in channel " << channel;
        NyChannelFilter alone;
        // Goes back to the first design, which the channels had for these 500 samples, so the
        // results can be equal to the bit.
        cascade.DesignKWeighting(SampleRate);
        cascade.Process(alone, signals[channel].data(), signals[channel].data(), 500);
        EXPECT_EQ(signals[channel][499], together[channel][499]);
    }
}

TEST(NyHalfBandDecimator, GivesEveryOtherSampleOfTheFilteredSignal)
{
    std::vector<float> signal(2000);
    // A sine that speeds up to 2 radians per sample, so it passes the half band at pi / 2 near
    // sample 1571.
    for (int i = 0; i < 2000; ++i)
        signal[i] = std::sin(0.0005f * static_cast<float>(i * i));
    std::vector<float> decimated = signal;
    NyHalfBandDecimator decimator;
    for (int at = 0, count = 0; at < 1000; at += count) {
        count = std::min(1000 - at, at / 3 + 1);
        // Works within one buffer: the output at index at + k never overtakes the input at 2 * at
        // + 2 * k. The blocks have 1, 1, 1, 2, 2, 3 and more output samples.
        decimator.Process(decimated.data() + 2 * at, decimated.data() + at, count);
    }

    NyBiquadCascade cascade;
    NyChannelFilter filter;
    cascade.DesignButterworth(NyFilterType::LowPass, 1, 4, 4);
    cascade.Process(filter, signal.data(), signal.data(), 2000);
    for (int i = 0; i < 1000; ++i)
        ASSERT_NEAR(decimated[i], signal[2 * i], 1e-6) << i;
}

TEST(NyAutoGainMatch, BringsTheOutputBackToTheInputAfterItsHold)
{
    constexpr int BlockLength = 480;
    constexpr int Latency = 100;
    NyAutoGainMatch match;
    match.Setup(SampleRate, 1, Latency);
    float firstPeak = 0;
    float lastPeak = 0;
    // A block lasts 10 ms, so block 150 lies at 1.5 s within the hold, block 250 at 2.5 s after
    // it, and the last one ends at 3 s.
    for (int block = 0; block < 300; ++block) {
        std::vector<float> samples(BlockLength);
        for (int i = 0; i < BlockLength; ++i)
            samples[i] = std::sin(0.13f * static_cast<float>((block * BlockLength + i) % 10000));
        if (block == 250)
            samples[0] = std::numeric_limits<float>::quiet_NaN();
        float* const channel = samples.data();
        // The input is measured before the loss of 20 dB is applied; the second call then changes
        // the samples, so the peak is taken after it.
        match.MeasureInput(&channel, BlockLength, 1);
        for (float& sample : samples)
            sample *= 0.1f;
        match.MeasureOutputAndMatch(&channel, BlockLength, 1);
        lastPeak = *std::max_element(samples.begin(), samples.end());
        if (block == 150)
            firstPeak = lastPeak;
    }
    EXPECT_NEAR(firstPeak, 0.1f, 0.001f) << "the first two seconds are never amplified";
    EXPECT_NEAR(lastPeak, 1, 0.02f) << "even after a sample that is no number";
}
