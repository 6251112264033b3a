/*
 * Checks a generator that builds one period of a signal either from a shape with layers and
 * operations upon it or from a series of harmonics, and that keeps its settings in XML. Tests that
 * set fields call Compute before they read Output or ValueAt; after Load and AnalyzeWaveform they
 * read the output at once, so these two have to refresh it themselves. Results are compared with
 * formulas scaled to the same peak, or taken apart into harmonics again by HarmonicOf.
 */
#include "modulation/NySignalGenerator.h"

#include "presets/PresetCommands.h"
#include "presets/PresetsFile.h"
#include "tests/io/xml/XmlOutline.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/SettingsFolder.h"

#include <gmock/gmock.h>

#include <complex>
#include <functional>
#include <numbers>
#include <random>

namespace {

using Generator = NySignalGenerator;
constexpr int Length = SignalPeriodLength;

double Sine(double turns)
{
    return std::sin(2 * std::numbers::pi * turns);
}

// Amplitude and phase of a harmonic, as of a sine, by the plain sum.
std::complex<double> HarmonicOf(const SignalPeriod& period, int number)
{
    std::complex<double> sum;
    for (int i = 0; i < Length; ++i) {
        const double turns = 1.0 * number * i / Length;
        // For a sine that is ahead by a phase p, the sine part of the sum is proportional to cos p
        // and the cosine part to sin p, so the angle of the complex result is p itself. Half the
        // length is the sum of a squared sine and turns the size into the amplitude.
        sum += std::complex(Sine(turns), Sine(turns + 0.25)) * double{period[i]};
    }
    return sum / (Length / 2.0);
}

NyAudioSample Record(int count, const std::function<double(double seconds)>& signal)
{
    NyAudioSample sample;
    sample.SetFormat(1, 44100, count, false);
    for (int i = 0; i < count; ++i)
        sample.Channel(0)[i] = static_cast<float>(signal(i / 44100.0));
    return sample;
}

} // namespace

TEST(NySignalGenerator, LayersAndOperationsShapeThePeriod)
{
    const auto triangle = [](double t) { return 1 - 4 * std::abs(std::remainder(t - 0.25, 1)); };
    const auto square = [](double t) { return static_cast<int>(8 * t) % 2 == 0 ? 1 : -1; };
    // Layers do not simply fade one after the other: "all halves" expects sine, triangle and
    // square in equal parts, where successive fades would give 1 : 1 : 2. A shape between whole
    // numbers is a mix, here of the sine and its signed square. harmonicLevel[1] belongs to the
    // third harmonic, and phases count in turns.
    const struct {
        const char* name;
        std::function<void(Generator&)> set;
        std::function<double(double t)> expected; // but for its scale
    } cases[]{
        {"fresh", [](Generator&) {}, Sine},
        {"morph", [](Generator& g) { g.shape = 4.5; },
            [](double t) { return Sine(t) * (1 + std::abs(Sine(t))); }},
        {"saw", [](Generator& g) { g.shape = 13; }, [](double t) { return 1 - 2 * t; }},
        {"drawn", [](Generator& g) { g.envelopeDepth = 1; }, triangle},
        {"steps", [](Generator& g) { g.stepDepth = 1; }, square},
        {"steps on drawn", [](Generator& g) { g.envelopeDepth = 1, g.stepDepth = 0.5; },
            [=](double t) { return triangle(t) + square(t); }},
        {"all halves", [](Generator& g) { g.envelopeDepth = g.stepDepth = 0.5; },
            [=](double t) { return Sine(t) + triangle(t) + square(t); }},
        {"sample on steps",
            [](Generator& g) {
                // The constant 0.1 counts as a full 1, so a recording is brought to full level
                // before it is mixed. Three quarters of the steps plus one quarter, times four,
                // makes 3 * square + 1.
                g.SetCustomSample(Record(10, [](double) { return 0.1; }));
                g.stepDepth = 1, g.customSampleDepth = 0.25;
            },
            [=](double t) { return 3 * square(t) + 1; }},
        {"rising step",
            [](Generator& g) {
                // Type 1 climbs to the step's value instead of holding it, here from -1 to 0.5
                // over the whole period.
                g.stepDepth = 1, g.steps.count = 1, g.steps.types[0] = 1, g.steps.values[0] = 0.5;
            },
            [](double t) { return 1.5 * t - 1; }},
        {"phase", [](Generator& g) { g.operations.phase = -0.25; }, [](double t) { return Sine(t + 0.25); }},
        {"skew", [](Generator& g) { g.operations.skew = 1; },
            [](double t) { return Sine(((4 * t - 6) * t + 3) * t); }},
        {"full skew", [](Generator& g) { g.operations.fullSkew = -std::log10(2); },
            [](double t) { return Sine(t * (2 - t)); }},
        {"halve", [](Generator& g) { g.operations.halve = 0.5; },
            [](double t) { return Sine(t < 0.75 ? t / 1.5 : 2 * t - 1); }},
        {"third harmonic",
            [](Generator& g) { g.operations.harmonicLevel[1] = 0.5, g.operations.harmonicPhase[1] = 0.3; },
            [](double t) { return Sine(t) + 0.5 * Sine(3 * t + 0.3); }},
        {"time", [](Generator& g) { g.operations.transformEnable = true, g.transform.points[1].y = 0.5; },
            [](double t) { return Sine(t / 2); }},
        {"amplitude",
            [](Generator& g) {
                g.operations.amplitudeTransformEnable = true;
                g.amplitudeTransform.points = {{.x = -1, .y = 1}, {}, {.x = 1, .y = 1}};
            },
            [](double t) { return std::abs(Sine(t)); }},
        {"smoothed sine", [](Generator& g) { g.smoothness = 1; }, Sine},
    };
    for (const auto& [name, set, expected] : cases) {
        Generator generator;
        set(generator);
        generator.Compute();
        double peak = 0;
        // The output has a peak of 1 whatever the settings add up to, so each formula is divided
        // by its own peak. Asking for t + 2 shows that whole turns make no difference.
        for (int i = 0; i < Length; ++i)
            peak = std::max(peak, std::abs(expected(1.0 * i / Length)));
        for (double t = 0.003; t < 1; t += 0.0101)
            ASSERT_NEAR(generator.ValueAt(t + 2), expected(t) / peak, 0.004) << name << " at " << t;
    }
}

TEST(NySignalGenerator, AQuietPeriodIsRaisedTenfoldAtMost)
{
    Generator generator;
    generator.stepDepth = 1;
    generator.steps.count = 3;
    // A peak of 0.05 would need a gain of 20, but the limit of ten leaves 0.5 and -0.2. Each
    // step's start is rounded down by itself: the second begins at 2730 and the third at 5461, not
    // at twice 2730.
    generator.steps.values = {0.05f, 0, -0.02f};
    generator.Compute();
    for (const auto& [index, value] : {std::pair{2729, 0.5f}, {2730, 0}, {5460, 0}, {5461, -0.2f}})
        EXPECT_FLOAT_EQ(generator.Output()[index], value);
}

TEST(NySignalGenerator, HarmonicsAreSummedAndFoundAgain)
{
    Generator generator;
    generator.mode = Generator::Mode::Harmonics;
    generator.harmonics.magnitudes = {1, 0.5f, 0, 0.8f};
    generator.harmonics.phases = {0, 0.25f, 0, 0.7f};
    generator.harmonics.magnitudes[32] = 1; // beyond the count
    generator.Compute();
    const auto fundamental = HarmonicOf(generator.Output(), 1);
    // The amplitude is the square of the magnitude: 0.5 gives 0.25 and 0.8 gives 0.64. Dividing by
    // the fundamental removes the scaling of the output.
    for (const auto& [number, amplitude, phase] :
        {std::tuple{2, 0.25, 0.25}, {3, 0, 0}, {4, 0.64, 0.7}, {33, 0, 0}}) {
        const auto expected = std::polar(amplitude, 2 * std::numbers::pi * phase);
        EXPECT_LT(std::abs(HarmonicOf(generator.Output(), number) / fundamental - expected), 1e-5) << number;
    }

    Generator other;
    other.AnalyzeWaveform(generator.Output());
    EXPECT_THAT(other.Output(), testing::Pointwise(testing::FloatNear(1e-3f), generator.Output()));
}

TEST(NySignalGenerator, TheSeedAndTheSettingsDecideTheGeneratedSeries)
{
    Generator generator;
    NySignalHarmonics& harmonics = generator.harmonics;
    const auto generate = [&] { return generator.GenerateHarmonics(), harmonics.magnitudes; };
    harmonics.seed = 7;
    harmonics.harmonicity = harmonics.slope = 0;
    harmonics.fullness = harmonics.fundamentalMinimum = 1;
    const auto plain = generate();
    EXPECT_EQ(generate(), plain);

    harmonics.harmonicity = 1;
    // Index k holds harmonic k + 1. Full harmonicity leaves the fourth harmonic, two octaves above
    // the fundamental, as it was, but takes the third down to about a third.
    EXPECT_FLOAT_EQ(generate()[3], plain[3]); // an octave
    EXPECT_NEAR(generate()[2] / plain[2], 0.325, 0.001);
    harmonics.harmonicity = 0;
    harmonics.slope = -1;
    EXPECT_FLOAT_EQ(generate()[128], plain[128] / 1024);
    // Harmonicity and slope are both 0 again, so the cases below start from the plain series.
    harmonics.slope = 0;

    using Post = NySignalHarmonics::PostProcess;
    // The pieces of each formula meet without a jump: clean is 0 up to 0.45 and rises to 0.5 at
    // 0.5, and the two lines of compress cross at m = 0.2, where both give 0.8.
    const std::pair<Post, std::function<double(double m, int k)>> cases[]{
        {{.sharpen = 0.5}, [](double m, int) { return m * m; }},
        {{.clean = 0.5}, [](double m, int) { return m < 0.5 ? std::max(10 * (m - 0.45), 0.0) : m; }},
        {{.compress = 0.3 / 0.499}, [](double m, int) { return std::min(4 * m, 0.75 + m / 4); }},
        {{.harmonize = 0.5},
            [&](double m, int k) {
                // Each halving of the harmonic's number adds a lower harmonic with half the weight
                // of the one before: the eighth gets 1/2 of the fourth, 1/4 of the second and 1/8
                // of the first. Odd harmonics gain nothing.
                for (int below = k + 1, divisor = 2; below % 2 == 0; divisor *= 2)
                    m += plain[(below /= 2) - 1] / divisor;
                return std::min(m, 1.0);
            }},
    };
    for (const auto& [post, expected] : cases) {
        harmonics.postProcess = post;
        const auto processed = generate();
        for (int k = 0; k < NySignalHarmonics::MaxCount; ++k)
            ASSERT_NEAR(processed[k], expected(plain[k], k), 1e-4) << k;
    }
}

TEST(NySignalGenerator, TakesOnePeriodFromARecording)
{
    const auto tone = [](double t) { return Sine(100 * t) + 0.25 * Sine(300 * t); };
    // One generator serves all cases, and the checks after the loop read what the last one left,
    // so the plain tone must stay last. The wave with an offset of 2 never crosses zero, and its
    // 8192 samples count as one period. In the 220 Hz case the 440 Hz partial is the strongest,
    // yet "pitch 2" asks for the fundamental.
    const std::pair<NyAudioSample, const char*> cases[]{
        {Record(8191, tone), "too short"},
        {Record(50000, [](double) { return 0; }), "Unable to detect"},
        {Record(8192, [](double t) { return 2 + Sine(100 * t); }), "length of a period 8192 samples"},
        {Record(8192, tone), "length of a period 442 samples"},
        {Record(50000, [](double t) { return 0.3 * Sine(220 * t) + Sine(440 * t) + 0.5 * Sine(660 * t); }),
            "pitch 2"},
        {Record(50000, [&](double t) { return t > 0.232 && t < 0.233 ? NAN : tone(t); }), "successfuly"},
        {Record(50000, tone), "length of a period 442 samples"},
    };
    Generator generator;
    for (const auto& [sample, message] : cases) {
        generator.harmonics.sample = std::make_shared<NyAudioSample>(sample);
        generator.GenerateHarmonics();
        EXPECT_THAT(generator.harmonics.analysisMessage.ToUTF8String(), testing::HasSubstr(message));
        EXPECT_THAT(generator.harmonics.magnitudes, testing::Each(testing::Le(1)));
        EXPECT_THAT(generator.Output(), testing::Each(testing::Not(testing::IsNan())));
    }
    const NyString& message = generator.harmonics.analysisMessage;
    EXPECT_NEAR(NyStringUtils::TextToDouble(message.Mid(message.FindNoCase("pitch") + 5, 10)), 100, 0.05);
    EXPECT_NEAR(generator.harmonics.magnitudes[1], 0, 0.05);
    // The third harmonic of the tone has an amplitude of 0.25, and the magnitude is its square
    // root.
    EXPECT_NEAR(generator.harmonics.magnitudes[2], 0.5, 0.01);
}

TEST(NySignalGenerator, BothModesSurviveSavingAndCopying)
{
    Generator generator;
    generator.shape = 7.25;
    generator.envelope.points[1].c = 0.5;
    generator.envelopeDepth = generator.stepDepth = generator.customSampleDepth = generator.smoothness = 0.25;
    generator.steps.types[2] = 30;
    generator.steps.baseLowest = false;
    generator.SetCustomSample(Record(441, [](double t) { return Sine(500 * t); }));
    generator.operations = {0.1, 0.2, 0.3, 0.4, {0.5}, {0.6}, true, true};
    generator.transform.points[0].c = generator.amplitudeTransform.points[0].c = -0.5;
    generator.harmonics.count = 200;
    // A double cannot hold this number exactly, so a seed stored by way of one would come back
    // changed and generate another series below.
    generator.harmonics.seed = -1234567890123456789;
    generator.harmonics.postProcess.noise = 0.5;
    // A lone surrogate has no valid UTF-8 form, so an ordinary conversion would lose this
    // character of the path.
    generator.harmonics.sampleFilePath = u"/caf\xDCE9.wav";
    generator.GenerateHarmonics();

    Generator loaded;
    for (const auto mode : {Generator::Mode::Normal, Generator::Mode::Harmonics}) {
        generator.mode = mode;
        generator.Compute();
        NyXmlItem item("value"), content;
        generator.Save(item);
        EXPECT_EQ(item.HasSubItem("Step"), mode == Generator::Mode::Normal);
        content.StoreXmlContent(item, NyPayload::Plain);
        content.LoadXmlContent(item, NyPayload::Plain);
        loaded.Load(item);
        EXPECT_EQ(loaded.Output(), generator.Output());
    }
    EXPECT_EQ(loaded.harmonics.sampleFilePath, generator.harmonics.sampleFilePath);
    loaded.GenerateHarmonics();
    EXPECT_EQ(loaded.harmonics.magnitudes, generator.harmonics.magnitudes);

    // The source is gone before Compute runs, so the copy must not refer to it. Copying a fresh
    // generator also has to clear all that was loaded before.
    auto source = std::make_unique<Generator>();
    loaded.CopyFrom(*source);
    source.reset();
    loaded.Compute();
    EXPECT_EQ(loaded.Output(), Generator().Output());
}

TEST(NySignalGenerator, TheLargestPresetTravelsInAFile)
{
    const SettingsFolder folder;
    Generator generator;
    std::mt19937 noise;
    // Noise hardly compresses, which keeps the stored sample large. The values run from -2 to
    // about 2.3.
    generator.SetCustomSample(Record(Length, [&](double) { return 1e-9 * noise() - 2; }));
    for (NyEnvelope* const drawn :
        {&generator.envelope, &generator.transform, &generator.amplitudeTransform}) {
        // Inserting before the last point keeps x ascending.
        for (int i = 1; i < 1000; ++i)
            drawn->points.insert(drawn->points.end() - 1, {.x = i / 1000.0, .y = 1e-10 * noise()});
    }
    generator.presets.AppendPreset();

    PresetsFile& file = PresetsFile::Get(generator.presets.prefix);
    NyXmlItem exported;
    PresetCommands(file).LoadExportedFolder(file.path, true, exported);
    Generator other;
    other.presets.LoadPreset(exported.GetRequiredSubItem("preset"));
    EXPECT_EQ(other.customSample, generator.customSample);
    EXPECT_EQ(other.transform.Count(), generator.transform.Count());
}

TEST(NySignalGenerator, OlderAndAbsurdSettingsLoadWithinTheLimits)
{
    NyXmlItem item;
    item.SetAttribute("value", "1e999");
    item.SetAttribute("Smoothness", 50);
    NyXmlItem& steps = item.AddSubItem("Step");
    for (const auto& [key, text] : {std::pair<NyString, NyString>{"StepItemCount", "100000"},
             {"StepDepth", "0.5"}, {"Item0", "-1e30"}, {"Types31", "-3"}})
        steps.SetAttribute(key, text);
    // A step's value may also come as a child item, not only as an attribute like Item0 above.
    steps.AddSubItem("Item1").SetAttribute("value", 0.5);
    NyXmlItem& operations = item.AddSubItem("Operations");
    for (const NyString& key : std::vector<NyString>{"Phase", "Skew", "Halve", "Harmonic2", "HarmonicPhase2"})
        operations.SetAttribute(key, "-1e300");
    const std::vector<float> rubbish(Length, std::numeric_limits<float>::quiet_NaN());
    item.AddSubItem("CustomSample")
        .SetBinaryContent(rubbish.data(), Length * sizeof(float), NyPayload::Compressed);

    Generator generator;
    generator.customSampleDepth = 0.5;
    generator.Load(item);
    // FloatNear fails for NaN as well, so this covers both the range and the rubbish in the
    // sample.
    EXPECT_THAT(generator.Output(), testing::Each(testing::FloatNear(0, 1.0001f)));
    EXPECT_EQ(generator.steps.count, 32);
    EXPECT_EQ(generator.steps.values[1], 0.5);

    item.SetAttribute("Mode", "harmonics");
    NyXmlItem& harmonics = item.AddSubItem("Harmonics");
    harmonics.SetAttribute("Count", 5000);
    // X1 is the second harmonic. With no others in the item it peaks at an eighth of the period,
    // where a fundamental would have reached only 0.71.
    harmonics.SetAttribute("X1", 9);
    generator.Load(item);
    EXPECT_NEAR(generator.ValueAt(0.125), 1, 1e-6);
    harmonics.AddSubItem("Magnitudes").text = "00";
    EXPECT_EQ(ErrorOf([&] { generator.Load(item); }), "Source compressed stream has invalid content.");
}

TEST(NySignalGenerator, AMixOfPresetsMayHaveMoreHarmonicsThanItsSeries)
{
    const float series[] = {0.5f, 1};
    NyXmlItem item;
    item.SetAttribute("Mode", "Harmonics");
    NyXmlItem& harmonics = item.AddSubItem("Harmonics");
    harmonics.SetAttribute("Count", 5);
    for (const NyString& name : std::vector<NyString>{"Magnitudes", "Phases"})
        harmonics.AddSubItem(name).SetBinaryContent(series, sizeof series, NyPayload::Compressed);

    Generator generator;
    // Marks what Load leaves alone: the two stored values are followed by zeros up to the count of
    // 5, and index 5 keeps its 0.25.
    generator.harmonics.magnitudes.fill(0.25f);
    generator.Load(item);
    EXPECT_THAT(
        std::span(generator.harmonics.magnitudes).first(6), testing::ElementsAre(0.5f, 1, 0, 0, 0, 0.25f));
    // Amplitudes of 0.25 and 1 add up to 1.25 at most, so at a peak of 1 the second harmonic keeps
    // at least 0.8.
    EXPECT_GT(std::abs(HarmonicOf(generator.Output(), 2)), 0.5) << "is computed";
}
