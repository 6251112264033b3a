/*
 * Tests the picture of an audio sample, the table of extremes behind it, and the graph that shows
 * it in an editor. The picture tests render a made-up signal into a transparent image and look for
 * the trace by its alpha, in one column or, for an upright image, one row. The table is compared
 * with a direct search over the same samples. The last test goes through the editor and judges
 * pixels by their colour.
 */
#include "audiofiles/NyAudioSample.h"
#include "graphs/NyAudioImageGraph.h"
#include "graphs/NyGraphEditor.h"
#include "tests/support/GuiTest.h"

#include <random>

namespace {

using Stroke = std::pair<int, int>;
// Stands for a column without a trace; no pixel has the index -1.
constexpr Stroke Nothing{-1, -1};

// Fills the first channel only, however many there are.
NyAudioSample MakeSample(int count, const std::function<float(int)>& valueAt, int channels = 1)
{
    NyAudioSample sample;
    sample.SetSize(channels, count);
    for (int i = 0; i < count; ++i)
        sample.Channel(0)[i] = valueAt(i);
    return sample;
}

// 200 pixels along the time, 100 across.
NyBitmap Render(const NyAudioSample& sample, NyAudioImageView view = {})
{
    NyBitmap image(view.vertical ? NySize{100, 200} : NySize{200, 100});
    image.Fill(NyColor::FromRGB(255, 255, 255, 0));
    // Overrides the end of the view that was passed in, so the whole sample is always shown.
    view.last = sample.SampleCount() - 1;
    RenderAudioImage(NyAudioPeaks(sample), image, view);
    return image;
}

// The first and the last pixel of the trace in a column, or in a row.
Stroke FindTrace(const NyBitmap& image, int along, bool vertical = false)
{
    Stroke stroke = Nothing;
    for (int i = 0; i < 100; ++i) {
        // Keeps the first and last hit only, so a hole within the trace would go unnoticed.
        if ((vertical ? image.Row(along)[i] : image.Row(i)[along]).alpha > 128)
            stroke = {stroke == Nothing ? i : stroke.first, i};
    }
    return stroke;
}

} // namespace

TEST(AudioImage, ALevelStandsWhereItsScalePutsIt)
{
    using enum NyAmplitudeScale;
    // A linear scale puts 1 at pixel 0 and -1 at the far end, so -0.25 lies at 1.25 / 2 * 100 =
    // 62. The magnitudes of 0.25 and -0.5 reach down to 99 because the signal crosses zero between
    // them. As power, 0.5 is 0.25 and lies at 75. For 90 decibels, 0.01 is -40 dB and lies at 40 /
    // 90 * 100 = 44. Silence has no finite level and leaves no trace.
    const struct {
        NyAmplitudeScale scale;
        int samples;
        float even, odd;
        Stroke expected;
    } cases[]{
        {Linear, 1000, 0.5, 0.5, {25, 25}},
        {Linear, 1000, 0.5, -0.25, {25, 62}},
        {Linear, 1000, 7, -7, {0, 99}},
        {Linear, 20, -0.5, -0.5, {75, 75}},
        {Linear, 20, 1e30F, 1e30F, Nothing},
        {Linear, 1, 0.5, 0, {25, 25}},
        {Magnitude, 1000, -0.25, -0.5, {50, 75}},
        {Magnitude, 1000, 0.25, -0.5, {50, 99}},
        {Power, 1000, 0.5, 0.5, {75, 75}},
        {Decibels90, 1000, 0.01F, -0.01F, {44, 99}},
        {Decibels120, 1000, 0.01F, 0.01F, {33, 33}},
        {Decibels120, 1000, 0, 0, Nothing},
    };
    for (const auto& one : cases) {
        const NyAudioSample sample =
            MakeSample(one.samples, [&](int i) { return i % 2 ? one.odd : one.even; });
        for (const bool vertical : {false, true}) {
            const NyBitmap image = Render(sample,
                {.amplitudes = {one.scale == Linear ? -1.0 : 0.0, 1},
                    .scale = one.scale,
                    .vertical = vertical});
            // With 1000 samples a pixel covers about five, so both the even and the odd value fall
            // into it.
            EXPECT_EQ(FindTrace(image, 77, vertical), one.expected)
                << "case " << &one - cases << ", " << vertical;
        }
    }
}

TEST(AudioImage, TheTraceIsConnectedAndRunsRightwardOrUpward)
{
    const NyAudioSample step = MakeSample(1000, [](int i) { return i < 250 ? 0.5F : -0.5F; });
    const NyBitmap lying = Render(step);
    const NyBitmap standing = Render(step, {.vertical = true});
    // The level changes at sample 250, which is pixel 50. That column is drawn from 25 to 75 to
    // stay joined to the one before, and column 0 is joined to the zero line at 50.
    const std::pair<int, Stroke> cases[]{{0, {25, 50}}, {49, {25, 25}}, {50, {25, 75}}, {199, {75, 75}}};
    for (const auto& [time, expected] : cases) {
        EXPECT_EQ(FindTrace(lying, time), expected) << time;
        // Upright, the time runs from the bottom to the top, so the row is counted from the other
        // end.
        EXPECT_EQ(FindTrace(standing, 199 - time, true), expected) << time;
    }

    const NyAudioSample ramp = MakeSample(3, [](int i) { return 0.5F * i; });
    // The samples 0, 0.5 and 1 lie at the pixels 0, 100 and 200. Pixel 40 therefore has the value
    // 0.2, and (1 - 0.2) / 2 * 100 is 40.
    EXPECT_EQ(FindTrace(Render(ramp), 40), Stroke(40, 40));
    EXPECT_EQ(FindTrace(Render(ramp, {.vertical = true}), 160, true), Stroke(40, 40));
}

TEST(AudioImage, ThePeaksOfBlocksGiveExactExtremes)
{
    // A fixed seed gives the same noise in each run, so a failing range can be repeated.
    std::mt19937 random(1);
    const NyAudioSample noise =
        MakeSample(1300, [&](int) { return std::normal_distribution<float>()(random); });
    const NyAudioPeaks peaks(noise);
    // The step is odd, so the starts keep shifting against blocks of an even length. The end is
    // exclusive, as for the standard algorithm.
    for (int begin = 0; begin < 1300; begin += 17) {
        for (int end = begin + 1; end <= 1300; ++end) {
            const auto [low, high] = std::minmax_element(noise.Channel(0) + begin, noise.Channel(0) + end);
            const NyVectorRange found = peaks.GetExtremes(0, begin, end);
            ASSERT_EQ(std::pair(found.minimum, found.maximum), std::pair(*low, *high))
                << begin << ".." << end;
        }
    }
}

TEST_F(GuiTest, AnAudioGraphFollowsTheViewAndItsSample)
{
    NyAudioSample sample = MakeSample(
        200'000, [](int i) { return i > 150'000 ? (i % 2 ? 1.F : -1.F) : 0; }, 2);
    NyAudioImageGraph graph;
    graph.SetAudio(&sample);
    auto& editor = Open(window.Add<NyGraphEditor>(), {300, 200});
    editor.AddGraph(graph);
    const auto pointAt = [&](double x) {
        // Five pixels below the middle, so that the line of a silent signal isn't taken for ink.
        return NyPoint{RoundToPixel(editor.GetArea().left + x * editor.GetArea().Width()),
            (editor.GetArea().top + editor.GetArea().bottom) / 2 + 5};
    };
    const auto isInked = [&](double x) {
        editor.Invalidate();
        const NyColor seen = Pixel(editor, pointAt(x));
        return seen.blue > seen.red + 60; // the colour of the first channel
    };
    EXPECT_FALSE(isInked(0.7));
    EXPECT_TRUE(isInked(0.8));

    // If 0.99 stays in place and 0.8 of the range remains, 0.7 now shows 0.99 - 0.29 * 0.8 =
    // 0.758, just behind the start of the loud part at 0.75.
    editor.ZoomInAt(pointAt(0.99));
    EXPECT_TRUE(isInked(0.7));

    sample = MakeSample(400'000, [](int) { return 0.F; });
    // The address is the same as before, so the graph has to be told again that the content is
    // new.
    graph.SetAudio(&sample);
    EXPECT_FALSE(isInked(0.8));
    sample.Clear();
    graph.SetAudio(&sample);
    EXPECT_FALSE(isInked(0.8));
}
