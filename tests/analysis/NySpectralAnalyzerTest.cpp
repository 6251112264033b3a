/*
 * Checks the way from samples to a drawn spectrum: NySpectralAnalyzer turns samples into spectra,
 * NySpectrumSummary sums these up over time, NyCurveShaper shapes the curve and NyCurveSampler
 * fits it to a width in columns. AddSamples only hands samples over, and Update analyses what has
 * gathered and calls the listeners, so the tests call it before they read a curve. Helpers convert
 * between frequencies, points of the curve and decibels. The noise has a fixed seed, so runs are
 * repeatable.
 */
#include "analysis/NySpectralAnalyzer.h"
#include "analysis/NyCurveSampler.h"
#include "analysis/NyCurveShaper.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>
#include <vector>

namespace {

constexpr int PointCount = NySpectralAnalyzer::PointCount;
using Curve = std::vector<float>;
using Settings = NySpectralAnalyzer::Settings;

double Decibels(double magnitude)
{
    return 20 * std::log10(magnitude);
}

// The axis spans three decades from 20 Hz to 20 kHz, in equal steps of the logarithm. The half is
// there because a point stands for the middle of its step: 200 Hz, a third of the way, lies at
// PointCount / 3 - 0.5.
double PointOf(double frequency)
{
    return std::log10(frequency / 20) / 3 * PointCount - 0.5;
}

std::vector<float> Sine(double frequency, double amplitude, double sampleRate, int count)
{
    std::vector<float> samples(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i)
        samples[i] =
            static_cast<float>(amplitude * std::sin(2 * std::numbers::pi * frequency * i / sampleRate));
    return samples;
}

std::vector<float> WhiteNoise(int count)
{
    // The seed is the same in each call, so two calls give the same noise from its beginning, not
    // a continuation.
    std::minstd_rand random(7);
    std::uniform_real_distribution<float> level(-0.5f, 0.5f);
    std::vector<float> samples(static_cast<std::size_t>(count));
    std::generate(samples.begin(), samples.end(), [&] { return level(random); });
    return samples;
}

// A negative count means everything from first on.
void Add(NySpectralAnalyzer& analyzer, const std::vector<float>& samples, int first = 0, int count = -1)
{
    analyzer.AddSamples(samples.data() + first, count < 0 ? static_cast<int>(samples.size()) - first : count);
}

Curve ReadCurve(NySpectralAnalyzer& analyzer, const Settings& settings, double deharmonize = 0,
    NySpectrumSummary::Kind kind = NySpectrumSummary::Average)
{
    Curve curve(PointCount);
    // Must come before GetDisplayCurve, or samples added since the last Update would be missing
    // from the curve.
    analyzer.Update(settings);
    analyzer.GetDisplayCurve(curve.data(), deharmonize, kind);
    return curve;
}

// Where bins are wide, a peak may stand a little beside its frequency.
double DecibelsAt(const Curve& curve, double frequency)
{
    // Takes the highest of five points around the frequency. It must lie at least two points
    // inside both ends of the axis, as the range isn't checked.
    const auto point = curve.begin() + std::lround(PointOf(frequency));
    return Decibels(*std::max_element(point - 2, point + 3));
}

struct SpectrumCounter final : NySpectralAnalyzer::Listener {
    void SpectrumAdded(NySpectralAnalyzer&) override { ++count; }
    int count = 0;
};

} // namespace

TEST(NySpectralAnalyzer, ASineStandsAtItsLevelAndFrequency)
{
    struct Case {
        double rate;
        double frequency;
        double amplitude;
        bool multiResolution;
        double tolerance;
    };
    for (const Case& c : {
             // At 48 kHz a frame of 4096 samples has bins 48000 / 4096 = 11.71875 Hz apart, and
             // 400 of them are 4687.5 Hz. A tone on the centre of a bin loses nothing to its
             // neighbours, which allows the narrow tolerance.
             Case{48000, 4687.5, 0.5, false, 0.1}, // the centre of bin 400
             Case{192000, 4687.5, 0.5, false, 0.1}, Case{44100, 44100.0 / 4096 * 1000, 0.01, false, 0.1},
             Case{48000, 12000, 1, true, 0.1}, Case{8000, 3000, 1, true, 0.1},
             Case{48000, 140.625, 1, true, 1.5}, // lies between two points
         }) {
        NySpectralAnalyzer analyzer;
        const Settings settings{0.1, c.multiResolution};
        analyzer.Setup(c.rate, settings);
        Add(analyzer, Sine(c.frequency, c.amplitude, c.rate, static_cast<int>(3 * c.rate)));
        const Curve curve = ReadCurve(analyzer, settings);
        const double highest = Decibels(*std::max_element(curve.begin(), curve.end()));
        // A sine shows at half its amplitude: 0.5 gives 0.25, which is -12.04 dB. The tests below
        // expect the same.
        EXPECT_NEAR(highest, Decibels(c.amplitude / 2), c.tolerance) << c.frequency << " Hz at " << c.rate;
        // Equality is exact here because both sides read the same point if the peak is where it
        // belongs.
        EXPECT_EQ(highest, DecibelsAt(curve, c.frequency)) << c.frequency << " Hz at " << c.rate;
    }
}

TEST(NySpectralAnalyzer, NoToneFallsBetweenTwoLevels)
{
    for (const double rate : {48000, 96000}) {
        // Steps of 6% are about a semitone, so the tones fall on ever different places between
        // bins and between the resolutions.
        for (double frequency = 200; frequency < 18000; frequency *= 1.06) {
            NySpectralAnalyzer analyzer;
            analyzer.Setup(rate, {0, true});
            Add(analyzer, Sine(frequency, 0.5, rate, 120000));
            const Curve curve = ReadCurve(analyzer, {0, true});
            const auto highest = std::max_element(curve.begin(), curve.end());
            // A tone of 0.5 should show at -12.04 dB, and wherever it falls it may lose at most
            // 2.7 dB.
            EXPECT_GT(Decibels(*highest), -12.04 - 2.7) << frequency << " Hz at " << rate;
            EXPECT_NEAR(static_cast<double>(highest - curve.begin()), PointOf(frequency), 1.5)
                << frequency << " Hz at " << rate;
        }
    }
}

TEST(NySpectralAnalyzer, AShorterWindowWidensAToneAndKeepsItsLevel)
{
    NySpectralAnalyzer analyzer;
    analyzer.Setup(48000, {});
    analyzer.SetWindowLength(1);
    // 468.75 Hz is the centre of bin 40. 515 Hz is 46.25 Hz above it, or 3.95 bins.
    Add(analyzer, Sine(468.75, 0.5, 48000, 24000));
    const Curve curve = ReadCurve(analyzer, {});
    EXPECT_NEAR(DecibelsAt(curve, 468.75), -12.04, 0.2);
    EXPECT_GT(DecibelsAt(curve, 515), -20) << "four bins away";
}

TEST(NySpectralAnalyzer, ListenersGetWholeSpectraAlsoAfterALongWait)
{
    struct BassWatcher final : NySpectralAnalyzer::Listener {
        void SpectrumAdded(NySpectralAnalyzer& analyzer) override
        {
            Curve curve(PointCount);
            analyzer.GetDisplayCurve(curve.data());
            // Point 100 is near 39 Hz, where the longest frames are needed. An empty spectrum
            // would show the floor of -200 dB, so this proves that each one reported has its bass
            // too, also the first.
            EXPECT_GT(Decibels(curve[100]), -120) << "spectrum " << count;
            ++count;
        }
        int count = 0;
    };
    for (const bool multiResolution : {false, true}) {
        const Settings settings{0.1, multiResolution};
        NySpectralAnalyzer analyzer;
        BassWatcher watcher;
        analyzer.Setup(48000, settings);
        analyzer.AddListener(watcher);
        // Hops are 1024 samples at this rate. Filling the first frame takes four of them for one
        // spectrum, so this start is kept out of the counts below.
        Add(analyzer, WhiteNoise(1024 * 100));
        analyzer.Update(settings);
        for (const int hops : {234, 2000}) {
            watcher.count = 0;
            Add(analyzer, WhiteNoise(1024 * hops));
            analyzer.Update(settings);
            // After a long wait old spectra may be skipped, but at least LongestBacklog of them
            // must arrive, or all if there are fewer. 234 hops are 5 s, 2000 are 43 s.
            EXPECT_GE(watcher.count, std::min(hops, BassWatcher::LongestBacklog));
            EXPECT_LE(watcher.count, hops);
        }
        analyzer.ResetSummaries();
        watcher.count = 0;
        Add(analyzer, WhiteNoise(1024 * 100));
        analyzer.Update(settings);
        // One spectrum for each hop. If ResetSummaries also dropped the samples, a new frame would
        // have to fill first and only 97 would come.
        EXPECT_EQ(watcher.count, 100) << "without a gap";
    }
}

TEST(NySpectralAnalyzer, PinkNoiseIsLevelAtThreeDecibelsPerOctave)
{
    // White noise through a filter that falls by 3 dB per octave: a row of poles and zeros, half a decade
    // apart.
    std::vector<float> samples = WhiteNoise(48000 * 20);
    // Each pass adds one pole and, a quarter of a decade above it, one zero (1.7783 is 10^0.25).
    // Between them the level falls by 6 dB per octave, then it stays flat up to the next pole,
    // which makes 3 dB on average.
    for (const double corner : {4.0, 12.65, 40.0, 126.5, 400.0, 1265.0, 4000.0, 12650.0}) {
        const double pole = std::exp(-2 * std::numbers::pi * corner / 48000);
        const double zero = std::exp(-2 * std::numbers::pi * corner * 1.7783 / 48000);
        double input = 0;
        double output = 0;
        for (float& sample : samples) {
            output = pole * output + sample - zero * input;
            // The unfiltered sample must be saved before it is overwritten, since the next step
            // needs it. The filtered one is the input of the next pass.
            input = sample;
            sample = static_cast<float>(output);
        }
    }
    NySpectralAnalyzer analyzer;
    analyzer.Setup(48000, {5, false});
    Add(analyzer, samples);
    Curve curve = ReadCurve(analyzer, {5, false});
    // A slope of 3 lifts the curve by as much per octave as the filter lowered it, so what is left
    // is nearly flat.
    NyCurveShaper().Shape(curve.data(), {.slope = 3, .gain = 0, .smoothness = 0.1, .bands = 0});
    const auto [lowest, highest] = std::minmax_element(curve.begin(), curve.end());
    EXPECT_LT(Decibels(*highest / *lowest), 2.5);
}

TEST(NySpectralAnalyzer, ASpectrumComesWithEveryQuarterFrame)
{
    struct Case {
        double rate;
        int samples;
        int spectra;
    };
    // The first spectrum needs 4096 samples and each further one 1024: 10000 give 1 + 5904 / 1024,
    // rounded down, which is 6. At 192 kHz the numbers fit a frame twice as long: 8192 + 2048 =
    // 10240 give 2.
    for (const Case& c :
        {Case{44100, 4095, 0}, Case{44100, 4096, 1}, Case{44100, 10000, 6}, Case{192000, 10240, 2}}) {
        NySpectralAnalyzer analyzer;
        SpectrumCounter counter;
        analyzer.Setup(c.rate, {});
        analyzer.AddListener(counter);
        const std::vector<float> samples = WhiteNoise(c.samples);
        // 513 doesn't divide a hop, so spectra fall due in the middle of a block.
        for (int at = 0; at < c.samples; at += 513) {
            Add(analyzer, samples, at, std::min(513, c.samples - at));
            analyzer.Update({});
        }
        analyzer.Update({5, true}); // looks at the past again, but that is no news
        EXPECT_EQ(counter.count, c.spectra) << c.samples << " samples at " << c.rate;
    }
}

// However long nobody has looked: the picture is the same as if the analysis had run all along.
TEST(NySpectralAnalyzer, WhoLooksLateSeesTheSamePicture)
{
    std::vector<float> samples = WhiteNoise(48000 * 12);
    // The level swings slowly through nearly a full period in 12 s. An analysis that took its
    // spectra from the wrong moment would thus show another level.
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] *= std::sin(1e-5f * static_cast<float>(i));
    for (const Settings& settings :
        {Settings{0.1, false}, Settings{0, true}, Settings{0.1, true}, Settings{5, true}}) {
        NySpectralAnalyzer watched;
        NySpectralAnalyzer forgotten;
        watched.Setup(48000, settings);
        // Gets other settings than it is asked for later and no Update until all samples are in,
        // while the watched one is updated every 2000 samples.
        forgotten.Setup(48000, {5, true});
        for (int at = 0; at < 48000 * 12; at += 2000) {
            Add(watched, samples, at, 2000);
            watched.Update(settings);
            Add(forgotten, samples, at, 2000);
        }
        const Curve expected = ReadCurve(watched, settings);
        // This works off the backlog, so the next Update has only the stored past to build the
        // wanted curve from.
        forgotten.Update({4, true}); // then other settings, but no new samples
        const Curve curve = ReadCurve(forgotten, settings);
        for (int i = 0; i < PointCount; ++i)
            ASSERT_NEAR(Decibels(curve[i]), Decibels(expected[i]), 0.01)
                << "point " << i << ", " << settings.averagingTime << " s";
    }
}

// Also in a pause, when nothing new comes.
TEST(NySpectralAnalyzer, NewSettingsShowWhatIsStillThere)
{
    // The first case averages over 5 s but has only 3 s of sound: if the missing time counted as
    // silence, the level would fall short by more than 0.5 dB. The second tone lies at 4.5 bins of
    // a 4096 frame, halfway between two, and at exactly 9 of one twice as long.
    for (const auto& [frequency, settings] :
        {std::pair(4687.5, Settings{5, false}), std::pair(52.734375, Settings{0.1, true})}) {
        NySpectralAnalyzer analyzer;
        analyzer.Setup(48000, {});
        Add(analyzer, Sine(frequency, 0.5, 48000, 48000 * 3));
        EXPECT_NEAR(DecibelsAt(ReadCurve(analyzer, settings), frequency), -12.04, 0.5) << frequency;
    }
}

// A host may render faster than its sound can be analysed.
TEST(NySpectralAnalyzer, ALookEndsWhileSamplesKeepComing)
{
    struct FastHost final : NySpectralAnalyzer::Listener {
        void SpectrumAdded(NySpectralAnalyzer& analyzer) override
        {
            // Each spectrum brings samples for two more, so an Update that went on until nothing
            // was left would never catch up. The limit of 100 makes such a test fail instead of
            // hang.
            if (++spectra < 100)
                Add(analyzer, WhiteNoise(2048));
        }
        int spectra = 0;
    } host;
    NySpectralAnalyzer analyzer;
    analyzer.Setup(48000, {});
    analyzer.AddListener(host);
    Add(analyzer, WhiteNoise(4096));
    analyzer.Update({});
    // 4096 samples are exactly one spectrum. What the listener added waits for the next Update.
    EXPECT_EQ(host.spectra, 1);
}

TEST(NySpectralAnalyzer, MaximaStayUntilTheResetOrANewRate)
{
    const auto highest = [](NySpectralAnalyzer& analyzer) {
        const Curve curve = ReadCurve(analyzer, {}, 0, NySpectrumSummary::MaximumSinceReset);
        return *std::max_element(curve.begin(), curve.end());
    };
    // Stands for a round that keeps the rate and only resets the summaries.
    constexpr double SameRate = 0;
    NySpectralAnalyzer analyzer;
    for (const double rate : {48000.0, SameRate, 22050.0}) {
        if (rate == SameRate)
            analyzer.ResetSummaries();
        else
            analyzer.Setup(rate, {});
        // In the second round the samples are still there, but the last 10000 were silent, so the
        // tone can't come back into the maximum.
        EXPECT_LT(highest(analyzer), 1e-9f);
        // With 4096 as the rate, 400 Hz is 400 periods per frame, the centre of bin 400 whatever
        // rate the analyzer runs at.
        Add(analyzer, Sine(400, 1, 4096, 10000));
        // Pushes the tone out of the frame before anyone looks, so the maximum has to come from a
        // spectrum in between, not from the latest.
        Add(analyzer, std::vector<float>(10000));
        EXPECT_NEAR(highest(analyzer), 0.5f, 0.01f);
        Add(analyzer, std::vector<float>(10000));
        EXPECT_NEAR(highest(analyzer), 0.5f, 0.01f);
    }
}

TEST(NySpectralAnalyzer, LevelsMeetWithoutASeam)
{
    for (const double rate : {8000, 48000}) {
        NySpectralAnalyzer analyzer;
        analyzer.Setup(rate, {0, true});
        Add(analyzer, std::vector<float>(120000));
        // Silence shows as 1e-10, or -200 dB, at every point. The narrow tolerance would reveal a
        // point that two resolutions both fill, or neither.
        for (const float silence : ReadCurve(analyzer, {0, true}))
            ASSERT_NEAR(silence, 1e-10f, 1e-14f) << rate;
    }
}

TEST(NySpectralAnalyzer, TheAxisIsSilentAboveHalfTheRate)
{
    for (const bool multiResolution : {false, true}) {
        NySpectralAnalyzer analyzer;
        analyzer.Setup(22050, {});
        Add(analyzer, WhiteNoise(22050));
        const Curve curve = ReadCurve(analyzer, {0.1, multiResolution});
        EXPECT_GT(DecibelsAt(curve, 10800), -60);
        // Half the rate is 11025 Hz. The five points around 11300 Hz stay above 11100, so all must
        // be at the floor of -200 dB.
        EXPECT_LT(DecibelsAt(curve, 11300), -199);
    }
}

TEST(NySpectralAnalyzer, DeharmonizingLeavesTheFundamental)
{
    // On the centre of bin 480. The fourth harmonic is at 22500 Hz, above the 20 kHz where the
    // axis ends but below half the rate. Each part has an amplitude of 0.2 and so stands at -20
    // dB.
    constexpr double Fundamental = 5625; // its fourth harmonic lies beyond the axis, but counts
    NySpectralAnalyzer analyzer;
    analyzer.Setup(48000, {});
    std::vector<float> samples(48000);
    for (const int harmonic : {1, 2, 3, 4}) {
        const std::vector<float> part = Sine(Fundamental * harmonic, 0.2, 48000, 48000);
        std::transform(part.begin(), part.end(), samples.begin(), samples.begin(), std::plus<>());
    }
    Add(analyzer, samples);
    const Curve plain = ReadCurve(analyzer, {});
    const Curve curve = ReadCurve(analyzer, {}, 1);
    EXPECT_NEAR(DecibelsAt(plain, 3 * Fundamental), -20, 0.1);
    EXPECT_LT(DecibelsAt(curve, 3 * Fundamental), -60);
    EXPECT_NEAR(DecibelsAt(curve, Fundamental), -20, 0.1);

    const Curve weakened = ReadCurve(analyzer, {}, 0.2);
    EXPECT_NEAR(DecibelsAt(weakened, Fundamental), -20, 0.1);
    // The second harmonic falls by 25.9 dB, the third by 38.9. The fourth is an octave above the
    // second and supports it, while the octave of the third would be at 33750 Hz, beyond half the
    // rate.
    EXPECT_NEAR(DecibelsAt(weakened, 2 * Fundamental), -45.9, 0.1) << "has a harmonic of its own";
    EXPECT_NEAR(DecibelsAt(weakened, 3 * Fundamental), -58.9, 0.1);
}

// Wherever a note lies between two bins.
TEST(NySpectralAnalyzer, DeharmonizingLeavesTheFundamentalOfEveryNote)
{
    // They lie at 16.7, 50.1, 59.6 and 84.3 bins of a 4096 frame.
    for (const double fundamental : {196.0, 587.3, 698.5, 987.8}) {
        std::vector<float> saw(96000);
        // std::remainder gives -0.5 to 0.5, so this is a saw between -0.25 and 0.25, with all
        // harmonics.
        for (int i = 0; i < 96000; ++i)
            saw[i] = static_cast<float>(0.5 * std::remainder(fundamental * i / 48000, 1));
        for (const bool multiResolution : {false, true}) {
            NySpectralAnalyzer analyzer;
            analyzer.Setup(48000, {0.1, multiResolution});
            Add(analyzer, saw);
            const Curve curve = ReadCurve(analyzer, {0.1, multiResolution}, 0.5);
            const double highest = Decibels(*std::max_element(curve.begin(), curve.end()));
            // Only the place is checked: no harmonic may stand higher than the fundamental.
            EXPECT_EQ(highest, DecibelsAt(curve, fundamental)) << fundamental << ' ' << multiResolution;
        }
    }
}

TEST(NyCurveShaper, MakesHeightsOfMagnitudes)
{
    Curve curve(PointCount, 1e-12f);
    curve[600] = 0.25f;
    // 6.0206 dB double the 0.25 to 0.5. Ten bands of 102.4 points each put point 600 into the
    // sixth, from 512 to 613, and the whole band takes its highest value.
    NyCurveShaper().Shape(curve.data(), {.slope = 0, .gain = 6.0206, .smoothness = 0, .bands = 10});
    EXPECT_NEAR(curve[512], 0.5f, 1e-4f) << "the first point of the sixth band";
    EXPECT_NEAR(curve[613], 0.5f, 1e-4f) << "the last one";
    EXPECT_LT(curve[614], 1e-6f);

    NyCurveShaper::Normalize(curve.data());
    curve[0] = 0.1f;
    // The range of 80 dB maps to heights from 0 to 1: the 0.1 is 20 dB below the top, which gives
    // 1 - 20 / 80 = 0.75.
    NyCurveShaper::ToHeights(curve.data(), -80);
    EXPECT_NEAR(curve[600], 1, 1e-5f);
    EXPECT_NEAR(curve[0], 0.75f, 1e-5f);
    // Its magnitude is about 4e-12 by now, which would be 228 dB below, but the depth ends at 200:
    // 1 - 200 / 80 = -1.5.
    EXPECT_NEAR(curve[1], -1.5f, 1e-5f) << "200 dB below";

    Curve silence(PointCount, 1e-7f);
    NyCurveShaper::Normalize(silence.data());
    // Normalize leaves a curve as faint as this alone. Otherwise silence would be lifted to full
    // height.
    EXPECT_EQ(silence[0], 1e-7f);
}

TEST(NyCurveShaper, SmoothingKeepsWhatLiesFarBelowATone)
{
    Curve curve(PointCount, 1e-9f);
    curve[900] = 1;
    // A smoothness of 0.04 is about 41 points, and the points checked are more than 50 from the
    // tone. A leak of just a billionth of it would double their 1e-9 and lift them by 6 dB.
    NyCurveShaper().Shape(curve.data(), {.slope = 0, .gain = 0, .smoothness = 0.04, .bands = 0});
    const auto [lowest, highest] = std::minmax_element(curve.begin(), curve.begin() + 850);
    EXPECT_NEAR(Decibels(*lowest), -180, 0.01);
    EXPECT_NEAR(Decibels(*highest), -180, 0.01);
}

TEST(NyCurveShaper, SmoothingMayKeepPeaks)
{
    Curve curve(PointCount, 0);
    curve[500] = 0.5f;
    // The width is a share of the axis, here 10 points. Five points off, the peak has fallen to
    // 1/e, and at 11 it has no effect at all.
    NyCurveShaper().Shape(curve.data(), {.smoothness = 10.0 / PointCount, .keepsPeaks = true});
    EXPECT_NEAR(curve[500], 0.5f, 1e-6f);
    EXPECT_NEAR(curve[505], 0.5f * std::exp(-1.0f), 1e-6f);
    EXPECT_EQ(curve[511], 0);
}

TEST(NyCurveShaper, ACollisionIsTheWeakerOneOfTheStrongestPair)
{
    const Curve curves[] = {Curve(PointCount, 0.2f), Curve(PointCount, 0.9f), Curve(PointCount, 0.5f)};
    const float* const compared[] = {curves[0].data(), curves[1].data(), curves[2].data()};
    // One entry for each count. Fewer than two curves make no pair and give 0. With two, the
    // weaker is 0.2, and with three the strongest pair is 0.9 and 0.5. Each result lies 0.003
    // below the weaker one.
    const float expected[] = {0, 0, 0.197f, 0.497f};
    for (std::size_t count = 0; count <= 3; ++count) {
        // Filled with -1, so the zeros expected for no curve or one must really have been written.
        Curve collisions(PointCount, -1);
        NyCurveShaper::FindCollisions(collisions.data(), {compared, count});
        EXPECT_FLOAT_EQ(collisions[7], expected[count]) << count << " curves";
    }
}

TEST(NyCurveSampler, APeakKeepsItsPlaceAndHeightAtAnyWidthAndZoom)
{
    for (const double low : {0.0, 0.45}) {
        // Both fewer and more columns than points, as well as widths close to their number.
        for (const int width : {50, 300, 345, 400, 530, 1024, 1040, 3000}) {
            NyCurveSampler sampler;
            sampler.SetView(low, 1, width);
            Curve values(static_cast<std::size_t>(width));
            // Heights above 1 are cut to 1. The temporary curve lives until the end of the
            // statement, long enough for the call.
            sampler.Sample(Curve(PointCount, 9).data(), values.data());
            ASSERT_EQ(values[0], 1);
            // Begins with the first point inside the view: with low at 0.45 that is 461, since
            // 0.45 * 1023 = 460.35.
            for (int point = static_cast<int>(low * 1023) + 1; point < PointCount; ++point) {
                Curve heights(PointCount, -2);
                heights[point] = 0.75f;
                sampler.Sample(heights.data(), values.data());
                const auto highest = std::max_element(values.begin(), values.end());
                // Exact equality means that a column shows the highest of its points. A mean or a
                // value between two points would flatten the peak.
                ASSERT_EQ(*highest, 0.75f) << "point " << point << " of " << width << " columns";
                ASSERT_NEAR(static_cast<double>(highest - values.begin()),
                    (point / 1023.0 - low) / (1 - low) * (width - 1), 1.5);
            }
        }
    }
}

TEST(NySpectrumSummary, EachKindSumsUpInItsWay)
{
    struct Case {
        NySpectrumSummary::Kind kind;
        float empty;
        float afterTwo;
        float afterSix;
    };
    const float spectra[][2] = {{8, 1}, {2, 1}, {0.5f, 1}, {0.5f, 1}, {0.5f, 1}, {0.25f, 1}};
    // The first average covers four spectra, or as many as there are: (8 + 2) / 2 = 5, then (3 *
    // 0.5 + 0.25) / 4 = 0.4375. The one since the reset is geometric: the root of 8 * 2 is 4. The
    // falling maximum loses a factor of exp(-0.5) with each spectrum after the 8, five times in
    // the end.
    for (const Case& c : {
             Case{NySpectrumSummary::Average, 1e-10f, 5, 0.4375f},
             Case{NySpectrumSummary::AverageSinceReset, 1e-10f, 4, std::pow(0.5f, 1 / 6.0f)},
             Case{NySpectrumSummary::FallingMaximum, 0, 8 * std::exp(-0.5f), 8 * std::exp(-2.5f)},
             Case{NySpectrumSummary::MaximumSinceReset, 0, 8, 8},
         }) {
        const auto summary = NySpectrumSummary::Make(c.kind, 2, 4, 2);
        // The second round must give the same values, which proves that Reset clears everything.
        for (int round = 0; round < 2; ++round) {
            float read[2];
            summary->Read(read);
            EXPECT_EQ(read[0], c.empty);
            for (int i = 0; i < 6; ++i) {
                summary->Add(spectra[i]);
                summary->Read(read);
                if (i == 1) {
                    EXPECT_FLOAT_EQ(read[0], c.afterTwo) << "kind " << c.kind;
                }
            }
            EXPECT_FLOAT_EQ(read[0], c.afterSix) << "kind " << c.kind;
            EXPECT_FLOAT_EQ(read[1], 1);
            summary->Reset();
        }
    }
}

TEST(NySpectrumSummary, AnAverageForgetsABurst)
{
    constexpr float Burst = 1e15f;
    constexpr float Quiet = 1e-10f;
    const auto summary = NySpectrumSummary::Make(NySpectrumSummary::Average, 1, 4, 2);
    // Five spectra per round against a memory of four move the burst on by one place each time, so
    // four rounds bring it to every place.
    for (int round = 0; round < 4; ++round) {
        // Four quiet spectra push the burst out. In a running sum of floats, 1e15 would swallow
        // the 1e-10, and taking it off again would leave 0.
        for (const float* const spectrum : {&Burst, &Quiet, &Quiet, &Quiet, &Quiet})
            summary->Add(spectrum);
        float read;
        summary->Read(&read);
        EXPECT_FLOAT_EQ(read, Quiet) << "round " << round;
    }
}
