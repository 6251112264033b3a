/*
 * Checks the loudness meter with signals whose loudness can be worked out by hand, and with a
 * synthetic piece of music whose readings are known from another meter. Sine and Programme make
 * the audio, and Measure feeds a stretch of it to a meter in blocks and returns the reading at its
 * end. The meter keeps its state between calls, so several tests go on where the last stretch
 * ended. Readings are relative to -23, which therefore shows as 0.
 */
#include "analysis/NyLoudnessMeter.h"

#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>
#include <vector>

namespace {

struct Stereo {
    std::vector<float> left;
    std::vector<float> right;
};

Stereo Sine(double amplitude, double sampleRate, double seconds)
{
    Stereo sine;
    for (int i = 0; i < seconds * sampleRate; ++i)
        sine.left.push_back(
            static_cast<float>(amplitude * std::sin(2 * std::numbers::pi * 1000 * i / sampleRate)));
    sine.right = sine.left;
    return sine;
}

// Something like music at 48 kHz: a chord that is struck twice a second and moves between the channels, noise
// like cymbals on the offbeat, and a quieter part in the middle.
Stereo Programme(double seconds)
{
    // Measure assumes the same rate when it turns seconds into positions.
    constexpr double SampleRate = 48000;
    // The expected readings further down belong to exactly this noise, so seed and order of the
    // draws must stay. The standard fixes what minstd_rand yields, but not what its distributions
    // make of it, hence the division by hand below.
    std::minstd_rand random(1);
    Stereo programme;
    for (int i = 0; i < seconds * SampleRate; ++i) {
        const double time = i / SampleRate;
        // From second 6 to 9 of every 12 the level drops to a quarter, which is 12 dB.
        const double part = std::fmod(time, 12) > 6 && std::fmod(time, 12) < 9 ? 0.25 : 1;
        const double struck = std::exp(-6 * std::fmod(time, 0.5));
        const double cymbal = std::exp(-30 * std::fmod(time + 0.25, 0.5));
        double chord = 0;
        for (const double frequency : {55.0, 220.0, 277.18, 329.63, 1760.0, 5280.0})
            chord += std::sin(2 * std::numbers::pi * frequency * time) / std::sqrt(frequency / 55);
        const double noise = static_cast<double>(random()) / 2147483647.0 - 0.5;
        // Moves between 0.2 and 0.8, so neither channel ever loses the chord.
        const double place = 0.5 + 0.3 * std::sin(time);
        programme.left.push_back(
            static_cast<float>(part * (0.2 * struck * chord * place + 0.3 * cymbal * noise)));
        programme.right.push_back(
            static_cast<float>(part * (0.2 * struck * chord * (1 - place) + 0.2 * cymbal * noise)));
    }
    return programme;
}

// Times are in seconds at 48 kHz, whatever rate the audio has. The audio must reach as far as
// "to", since nothing checks its length.
double Measure(NyLoudnessMeter& meter, const Stereo& audio, double from, double to)
{
    constexpr int BlockLength = 700;
    const int end = static_cast<int>(std::lround(to * 48000));
    // 700 samples don't divide the stretches evenly, so the last block is usually shorter.
    for (int at = static_cast<int>(std::lround(from * 48000)); at < end; at += BlockLength) {
        const float* const channels[] = {audio.left.data() + at, audio.right.data() + at};
        meter.Process(channels, std::min(BlockLength, end - at));
    }
    return meter.GetLoudness();
}

} // namespace

TEST(NyLoudnessMeter, ASineAtTheReferenceLevelReadsZero)
{
    for (const double rate : {44100.0, 48000.0}) {
        // The same sine in both channels sums to a power of amplitude² / 2 * 2, so an amplitude of
        // -23 dB is also a loudness of -23. Four seconds at 44.1 kHz are 176400 samples, enough
        // for the 3.6 * 48000 = 172800 that Measure reads.
        const Stereo sine = Sine(std::pow(10, -23.0 / 20), rate, 4);
        for (const auto mode :
            {NyLoudnessMeter::Momentary, NyLoudnessMeter::ShortTerm, NyLoudnessMeter::Integrated}) {
            NyLoudnessMeter meter(mode);
            meter.Setup(rate, 2);
            EXPECT_NEAR(Measure(meter, sine, 0, 3.6), 0, 0.1) << "mode " << mode << " at " << rate;
        }
    }
}

// The expected values are those of the filter ebur128 of ffmpeg, which has its relative gate 2 dB lower.
TEST(NyLoudnessMeter, AgreesWithAnotherMeterOnAProgramme)
{
    struct Reading {
        double time;
        double momentary;
        double shortTerm;
        double integrated;
    };
    const Stereo programme = Programme(20);
    NyLoudnessMeter momentary(NyLoudnessMeter::Momentary);
    NyLoudnessMeter shortTerm(NyLoudnessMeter::ShortTerm);
    NyLoudnessMeter integrated(NyLoudnessMeter::Integrated);
    for (NyLoudnessMeter* const meter : {&momentary, &shortTerm, &integrated})
        meter->Setup(48000, 2);
    // Each stretch begins where the last one ended, so the meters hear the programme once, without
    // gaps.
    double from = 0;
    for (const Reading& expected : {
             Reading{5, -27.527, -25.804, -25.781},
             Reading{7.5, -39.764, -28.359, -25.871},
             Reading{10, -28.057, -30.412, -26.635},
             Reading{20, -39.705, -29.688, -26.155},
         }) {
        // The expected values are absolute, the readings relative to -23.
        EXPECT_NEAR(Measure(momentary, programme, from, expected.time) - 23, expected.momentary, 0.02);
        EXPECT_NEAR(Measure(shortTerm, programme, from, expected.time) - 23, expected.shortTerm, 0.02);
        EXPECT_NEAR(Measure(integrated, programme, from, expected.time) - 23, expected.integrated, 1);
        from = expected.time;
    }
    EXPECT_GT(momentary.GetHighest(), momentary.GetLoudness() + 10);
    momentary.Reset();
    EXPECT_EQ(NyLoudnessMeter::FormatLoudness(momentary.GetHighest()), "silence");
    EXPECT_EQ(NyLoudnessMeter::FormatLoudness(-1.26), "-1.3");
    EXPECT_EQ(NyLoudnessMeter::FormatLoudness(-0.04), "0.0");
}

TEST(NyLoudnessMeter, NewValuesBeginWithAFullWindow)
{
    NyLoudnessMeter meter(NyLoudnessMeter::ShortTerm);
    meter.Setup(48000, 2);
    Measure(meter, Sine(1, 48000, 1), 0, 1);
    const Stereo sine = Sine(std::pow(10, -23.0 / 20), 48000, 4);
    // After 3.5 s the loud second has left the window of 3 s.
    Measure(meter, sine, 0, 3.5);
    meter.ResetValues();
    // Only 0.05 s are new. Had ResetValues emptied the window too, they would fill a sixtieth of
    // it and read about -18.
    EXPECT_NEAR(Measure(meter, sine, 3.5, 3.55), 0, 0.1);
    // The full-scale sine reached about 23, so the old maximum must be gone.
    EXPECT_NEAR(meter.GetHighest(), 0, 0.1);
}

TEST(NyLoudnessMeter, OneThatStandsAloneHasBothWindowsReady)
{
    NyLoudnessMeter meter(NyLoudnessMeter::Momentary, true);
    meter.Setup(48000, 1);
    meter.prefilter = false;
    // One channel at full scale has a power of 0.5, or -3.01 dB. With the fixed offset of -0.69
    // and the reference of 23 that makes 19.3.
    EXPECT_NEAR(Measure(meter, Sine(1, 48000, 3), 0, 3), 19.3, 0.01);
    meter.AddPeak(0, 0, 72000);
    EXPECT_LT(meter.GetLoudness(), -100);
    meter.SetMode(NyLoudnessMeter::ShortTerm);
    // 72000 samples are 1.5 s, half of the 3 s, which costs 3.01 dB: 19.3 - 3.01 = 16.29. No audio
    // comes after SetMode, so this window must have been kept all along.
    EXPECT_NEAR(meter.GetLoudness(), 16.29, 0.01) << "half of its window is silent";
}

TEST(NyLoudnessMeter, QuietPartsAreLeftOutOfTheWhole)
{
    struct Case {
        double quieter; // than the first half, in dB
        double loudness;
    };
    // 4 dB less still counts: (1 + 0.398) / 2 is -1.55 dB. At 20 dB less the mean would be near
    // -3, but the quiet half is left out and the reading stays at 0.
    for (const Case& c : {Case{4, -1.55}, Case{20, 0}, Case{200, 0}}) {
        NyLoudnessMeter meter(NyLoudnessMeter::Integrated);
        meter.Setup(48000, 2);
        for (const double level : {-23.0, -23 - c.quieter})
            Measure(meter, Sine(std::pow(10, level / 20), 48000, 20), 0, 20);
        EXPECT_NEAR(meter.GetLoudness(), c.loudness, 0.05) << c.quieter << " dB quieter";
    }
}

TEST(NyLoudnessMeter, SurroundChannelsCountMore)
{
    const Stereo sine = Sine(0.1, 48000, 1);
    double loudness[2];
    for (const int loud : {0, 3}) {
        const std::vector<float> silence(sine.left.size());
        const float* channels[] = {silence.data(), silence.data(), silence.data(), silence.data()};
        channels[loud] = sine.left.data();
        NyLoudnessMeter meter(NyLoudnessMeter::Momentary);
        meter.Setup(48000, 4);
        meter.Process(channels, 48000);
        loudness[loud / 3] = meter.GetLoudness();
    }
    // A weight of 1.41 in power is 1.49 dB.
    EXPECT_NEAR(loudness[1] - loudness[0], 1.49, 0.01);
}

TEST(NyIntegratedLoudness, MeasuresEverythingSinceTheReset)
{
    constexpr int HourLength = 36000;
    NyIntegratedLoudness integrated;
    // At 10 samples per second, an hour takes just 36000 samples.
    integrated.SetSampleRate(10);
    const auto add = [&](float level, int count) {
        const std::vector<float> samples(static_cast<std::size_t>(count), level);
        const float* const channels[] = {samples.data()};
        integrated.Add(channels, 1, 1, count);
        return integrated.Power();
    };
    EXPECT_NEAR(add(1, HourLength), 1, 1e-9);
    // A plain mean of both hours would be near 0.5.
    EXPECT_NEAR(add(0.1f, HourLength + 10), 1, 1e-4) << "what is much quieter stays out, however long";
    EXPECT_GT(add(1e15f, 1), 1e29) << "a burst from a broken neighbour";
    integrated.Reset();
    // The burst left a power near 1e30. Any remainder of it in a sum would bury the 0.01.
    EXPECT_NEAR(add(0.1f, 10), 0.01, 1e-9);
}
