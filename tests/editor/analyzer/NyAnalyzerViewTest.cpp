/*
 * Plays sines through one or more plug-in instances and judges the analyser by the pixels it
 * draws. AddTrack creates the instances, and OpenAnalyzer shows the editor of the first with plain
 * settings. Play feeds every track and then lets the editor's timer run, after which FindInk
 * returns the bounds of what is drawn, to be compared with positions from ColumnOf and RowOf. The
 * instances meet in the global track list, so a pause or the settings of the showing editor also
 * shape the tracks of others. Settings are written directly and need a Play or Pass before they
 * can be seen.
 */
#include "editor/analyzer/NyAnalyzerView.h"

#include "controls/buttons/NyButton.h"
#include "controls/buttons/NyCheckBox.h"
#include "controls/containers/NyStatic.h"
#include "controls/containers/NyTabSet.h"
#include "controls/edits/NyEdit.h"
#include "controls/menus/NyMenu.h"
#include "controls/scrolling/NyScroller.h"
#include "controls/values/NySelector.h"
#include "dialogs/colours/NyColorButton.h"
#include "editor/analyzer/NyCutLabel.h"
#include "editor/analyzer/NyLoudnessPage.h"
#include "graphs/NyGraphEditor.h"
#include "graphs/NyStaticAxis.h"
#include "tests/support/EditorTest.h"

#include <numbers>

namespace {

using Effect = QuellmereAudioEffectPlugin;

constexpr int SampleRate = 48000;
// 48000 / 4096 is 11.71875 Hz. The tones are whole multiples of it, so each completes a whole
// number of periods in 4096 samples, 400 for the high one, and does not smear over its neighbours.
constexpr double BinWidth = SampleRate / 4096.0;
constexpr double HighTone = 400 * BinWidth; // 4687.5 Hz
constexpr double MiddleTone = 180 * BinWidth;
constexpr double LowTone = 40 * BinWidth;

// Plug-ins through which sines play, and the editor of the first, with a plain picture: no slope, smoothing
// or normalisation.
class AnalyzerView : public EditorTest {
protected:
    struct Track {
        NyVeltraneAudioEffectPlugin plugin{"Quellmere", "Veltrane", QuellmereAudioEffectPluginInterface};
        Effect& effect = static_cast<Effect&>(plugin.GetEffect());
        // Declared after the plug-in it shows, and therefore destroyed before it.
        std::optional<NyCustomEditor> editor;
        std::vector<double> frequencies;
        double amplitude = 0.5;
    };

    Track& AddTrack(std::vector<double> frequencies, double amplitude = 0.5)
    {
        // Each track has its own allocation, so references to it stay valid when the vector grows;
        // tests keep them while adding dozens more.
        Track& track = *tracks.emplace_back(std::make_unique<Track>());
        track.frequencies = std::move(frequencies);
        track.amplitude = amplitude;
        track.plugin.SetSampleRate(SampleRate);
        return track;
    }
    Effect& Own() { return tracks[0]->effect; }
    void Set(Effect::Parameter parameter, double value)
    {
        Own().GetParameter(parameter).As<NyPluginParameter::Float>().value = value;
    }

    NyCustomEditor& OpenEditor(Track& track)
    {
        ShowInHostWindow(track.editor.emplace(track.plugin));
        return *track.editor;
    }
    void OpenAnalyzer(Effect::Mode mode)
    {
        Set(Effect::Slope, 0);
        Set(Effect::Smoothness, 0);
        Own().normalize = false;
        OpenEditor(*tracks[0]);
        Choose(mode);
    }
    void Choose(Effect::Mode mode)
    {
        auto& tabs = Find<NyTabSet>();
        // The value of the mode serves as the index of its tab.
        Click(tabs, NyPoint{tabs.GetTabRect(mode).left + 20, 10});
    }
    void Pick(const NyString& selectorID, int index)
    {
        auto& selector = Find<NySelector>(selectorID);
        Click(selector, NyPoint{selector.GetItemRect(index).left + 5, 5});
    }

    // Then the editor's timer brings one picture.
    void Play(double seconds)
    {
        constexpr int BlockLength = SampleRate / 10;
        // Play(0.5) makes five blocks of 4800 samples; Play(0) makes none and only lets the timer
        // run. The time goes on from call to call, so the sines continue without a jump in phase.
        for (int block = 0; block < std::lround(seconds * 10); ++block, time += BlockLength) {
            for (const auto& track : tracks) {
                std::vector<float> samples(BlockLength);
                for (const double frequency : track->frequencies) {
                    for (int i = 0; i < BlockLength; ++i)
                        samples[i] += static_cast<float>(track->amplitude
                            * std::sin(2 * std::numbers::pi * frequency * (time + i) / SampleRate));
                }
                std::vector<float> right = samples;
                // Both channels carry the same sound. The remaining pointers of the array are
                // null, and input and output use the same buffers.
                float* const channels[ChannelLayout::GroupStride] = {samples.data(), right.data()};
                track->plugin.ProcessAudio(channels, channels, BlockLength, true);
            }
        }
        // This comes once, after the last block, however long the sound was. Tests that need the
        // timer to run during the sound call Play(0.1) in a loop.
        Pass(50);
    }

    // The axes, as somebody with a ruler would read them.
    const NyRect& Area() { return Find<NyGraphEditor>().GetArea(); }
    double ColumnOf(double frequency)
    {
        // Three decades from 20 Hz to 20 kHz fill the width. For 4687.5 Hz, log10(234.375) / 3 =
        // 0.79, so the high tone stands at 79 percent of it.
        return Area().left + std::log10(frequency / 20) / 3 * (Area().Width() - 1);
    }
    double RowOf(double decibels, double floor = -60)
    {
        // 0 dB is the top row and the floor the bottom one: -12.04 over a floor of -60 lies 20
        // percent down. A smaller row is therefore a higher level, which turns the comparisons in
        // the tests round.
        return Area().top + decibels / floor * (Area().Height() - 1);
    }
    int RowAt(double share) { return Area().top + static_cast<int>(share * Area().Height()); }

    // Around the pixels of the area, above its axis line, that are clearly darker than the ground.
    NyRect FindInk(std::optional<int> onlyRow = {})
    {
        const NyBitmap picture = Picture(Find<NyGraphEditor>());
        const NyRect area = Area();
        // The ground is sampled just above the area, where no curve is drawn, so the threshold
        // follows the colour of the background. If nothing is darker by more than 30, the result
        // is empty.
        const int ground = picture.Row(area.top - 2)[area.right].GetLuminance();
        NyRect ink;
        for (int y = onlyRow.value_or(area.top); y <= onlyRow.value_or(area.bottom - 3); ++y) {
            for (int x = area.left + 1; x <= area.right; ++x) {
                if (picture.Row(y)[x].GetLuminance() < ground - 30)
                    ink.Unite(ink, {x, y, x, y});
            }
        }
        return ink;
    }
    void ExpectInkOnlyAt(const NyRect& ink, double frequency)
    {
        // Both edges are checked because ink at any other frequency would widen the rectangle and
        // move one of them away.
        EXPECT_NEAR(ink.left, ColumnOf(frequency), 4) << frequency << " Hz";
        EXPECT_NEAR(ink.right, ColumnOf(frequency), 4) << frequency << " Hz";
    }

    NyControl& RowOfTrack(int index)
    {
        return *Find<NyScroller>("GraphList").GetContainer().GetChildren()[index];
    }
    NyString Reading() { return Find<NyButton>("text").GetContent()->GetText(); }

    std::vector<std::unique_ptr<Track>> tracks;
    int time = 0;
};

} // namespace

TEST_F(AnalyzerView, ASineStandsAtItsFrequencyAndLevelInEveryViewType)
{
    AddTrack({HighTone});
    OpenAnalyzer(Effect::Spectrum);
    Play(0.5);
    ExpectInkOnlyAt(FindInk(), HighTone);
    // An amplitude of 0.5 shows as 20 * log10(0.5 / 2) = -12.04 dB. With 0.05 it is 20 dB less,
    // the -32.04 of later tests.
    EXPECT_NEAR(FindInk().top, RowOf(-12.04), 1);

    for (const auto& [view, bands] : {std::pair(Effect::ThirdOctaves, 30), std::pair(Effect::Octaves, 10)}) {
        Pick("View", view);
        Play(0.1);
        // The band that holds the tone, counted from 20 Hz: 0.79 * 30 gives band 23 of 30, from
        // about 3991 to 5024 Hz, and 0.79 * 10 gives band 7 of 10, from about 2518 to 5024 Hz. The
        // ink must fill the band from edge to edge.
        const double band = std::floor(std::log10(HighTone / 20) / 3 * bands);
        const NyRect ink = FindInk();
        EXPECT_NEAR(ink.left, ColumnOf(20 * std::pow(1000, band / bands)), 2.5) << bands;
        EXPECT_NEAR(ink.right, ColumnOf(20 * std::pow(1000, (band + 1) / bands)), 2.5) << bands;
        EXPECT_NEAR(ink.top, RowOf(-12.04), 1) << bands;
    }

    Pick("View", Effect::Curve);
    auto& graph = Find<NyGraphEditor>();
    // The wheel turns over the peak itself, 20 percent down, so that zooming keeps it in view.
    const NyPoint tone{static_cast<int>(ColumnOf(HighTone)), RowAt(0.2)};
    for (int notch = 0; notch < 4; ++notch)
        Wheel(graph, 1, tone);
    MoveTo(Find("Pause")); // what the pointer reads is ink too
    // RowOf holds only for the full range, so the zoomed position comes from the graph's own
    // scale, where -12.04 dB is 1 - 12.04 / 60 = 0.80 of the range.
    EXPECT_NEAR(FindInk().top, graph.GetScaleY().ToPixel(1 - 12.04 / 60), 1) << "zoomed in";
}

TEST_F(AnalyzerView, TheSettingsOfTheShowingInstanceShapeTheTracksOfOthers)
{
    AddTrack({});
    Track& other = AddTrack({HighTone});
    OpenAnalyzer(Effect::Spectrum);
    // These go to the first track, which is silent; the sound is on the second. The level expected
    // of it is -12.04 - 20 = -32.04 dB, on a scale that now reaches down to -120.
    Set(Effect::Resolution, -120);
    Set(Effect::Gain, -20);
    Set(Effect::Decay, 1);
    Play(0.5);
    EXPECT_NEAR(FindInk().top, RowOf(-32.04, -120), 1);

    other.amplitude = 0.05;
    Play(0.5);
    EXPECT_NEAR(FindInk().top, RowOf(-32.04, -120), 1) << "is held";
    Set(Effect::Decay, 0.01);
    Play(0.1);
    EXPECT_NEAR(FindInk().top, RowOf(-52.04, -120), 1) << "has lost 20 dB in one picture";

    Click(Find("Normalize"));
    Play(0.1);
    // Normalising lifts the strongest peak to the top whatever the gain is.
    EXPECT_NEAR(FindInk().top, Area().top, 1);
    Click(Find<NyCheckBox>({}, &RowOfTrack(1)));
    EXPECT_TRUE(FindInk().IsEmpty());
}

TEST_F(AnalyzerView, HeldPeaksStandStillInAPauseAndGoWhenTheUserBeginsAnew)
{
    AddTrack({});
    Track& other = AddTrack({HighTone});
    OpenAnalyzer(Effect::Spectrum);
    Set(Effect::Decay, 0.9);
    Play(0.5);
    other.amplitude = 0.05;
    Play(0.5);
    Click(Find("Pause"));
    const int held = FindInk().top;
    EXPECT_LT(held, RowOf(-20));
    Pass(5000);
    EXPECT_EQ(FindInk().top, held);
    // A changed averaging has the paused sound analysed again. The held peak goes, and the quiet
    // tone of amplitude 0.05 remains.
    Set(Effect::Averaging, 0.2);
    Pass(50);
    EXPECT_NEAR(FindInk().top, RowOf(-32.04), 1) << "what was analysed otherwise does not stay";
    ClickCaption(TopWindow(), "Panic");
    Pass(50);
    EXPECT_NEAR(FindInk().top, RowOf(-32.04), 1) << "the picture of the pause stays";
    Click(Find("Pause"));

    Set(Effect::Decay, 1);
    Set(Effect::Averaging, 5);
    other.amplitude = 0.5;
    Play(0.5);
    other.amplitude = 0.05;
    Play(0.5);
    // Makes sure that the loud peak is really held, or its absence after the button would prove
    // nothing.
    EXPECT_LT(FindInk().top, RowOf(-20));
    ClickCaption(TopWindow(), "Panic");
    Play(0.5);
    EXPECT_NEAR(FindInk().top, RowOf(-32.04), 1);
}

TEST_F(AnalyzerView, HeldPeaksOutlastAnAbsenceOnlyWhereTheyStandStill)
{
    AddTrack({});
    Track& other = AddTrack({HighTone});
    OpenAnalyzer(Effect::Spectrum);
    NyCustomEditor& editor = *tracks[0]->editor;
    NyWindowId host = 0;
    // Each function leaves when called with false and comes back with true. The first one must
    // stay first: its return stores the host window that the second hides and shows.
    const std::pair<const char*, std::function<void(bool)>> absences[] = {
        {"closed", [&](bool isBack) { isBack ? void(host = ShowInHostWindow(editor)) : editor.Detach(); }},
        {"hidden", [&](bool isBack) { isBack ? display.Map(host) : display.Unmap(host); }},
        {"another tab", [&](bool isBack) { Choose(isBack ? Effect::Spectrum : Effect::Loudness); }},
    };
    for (const auto& [absence, setBack] : absences) {
        for (const auto& [decay, isPaused] : {std::pair(0.99, false), {0.99, true}, {1.0, false}}) {
            Set(Effect::Decay, decay);
            other.amplitude = 0.5;
            Play(0.5);
            other.amplitude = 0.05;
            Play(0.5);
            NyTrackList::Global().paused = isPaused;
            Pass(50);
            setBack(false);
            // Six seconds of the quiet tone in short steps, so that timers run in between. That is
            // long enough for a decay of 0.99 to bring the peak down to it, unless the pause holds
            // the peak.
            for (int i = 0; i < 60; ++i)
                Play(0.1);
            NyTrackList::Global().paused = true; // what it shows is of another moment
            setBack(true);
            Pass(100);
            const bool stays = isPaused || decay == 1;
            EXPECT_NEAR(FindInk().top, RowOf(stays ? -12.04 : -32.04), 2)
                << absence << ", decay " << decay << ", paused " << isPaused;
            // Ends the pause and drops the peaks, so that the next round does not start with those
            // of this one.
            NyTrackList::Global().paused = false;
            ClickCaption(TopWindow(), "Panic");
        }
    }
}

TEST_F(AnalyzerView, ANewStartLetsGoOfThePeaksInEveryViewAndEmptiesNoPicture)
{
    Track& own = AddTrack({HighTone});
    OpenAnalyzer(Effect::Spectrum);
    Set(Effect::Decay, 1);
    Set(Effect::Averaging, 5);
    for (const Effect::Mode mode :
        {Effect::Spectrum, Effect::Sonogram, Effect::Collisions, Effect::Loudness}) {
        own.amplitude = 0.5;
        Play(0.5);
        Choose(mode);
        Play(0.5);
        own.amplitude = 0.05;
        Play(0.5);
        // The button is pressed in the view under test, but its effect is read in the spectrum,
        // where held peaks have a level that can be measured.
        ClickCaption(TopWindow(), "Panic");
        Play(0.5);
        Choose(Effect::Spectrum);
        Pass(50);
        EXPECT_NEAR(FindInk().top, RowOf(-32.04), 1) << "mode " << mode;
    }

    for (const bool isPaused : {false, true}) {
        NyTrackList::Global().paused = isPaused;
        ClickCaption(TopWindow(), "Panic");
        own.plugin.longestBlock = 64;
        // Processing starts anew with another block size and no Play follows. The last picture has
        // to stay, paused or not.
        own.plugin.InitProcessing();
        Pass(100);
        EXPECT_NEAR(FindInk().top, RowOf(-32.04), 1) << "no sound comes";
    }
}

TEST_F(AnalyzerView, ThePointerReadsFrequencyAndNoteAndTheLevelWhereThereIsOne)
{
    AddTrack({});
    OpenAnalyzer(Effect::Spectrum);
    auto& graph = Find<NyGraphEditor>();
    // A point of the graph has the decimal logarithm of the frequency as x and decibels as y.
    const NyVector2DT<double> point{std::log10(440.0), -12};
    MoveTo(graph, NyPoint{Area().left + 100, RowAt(0.5)});
    // No sound is playing, so the only ink is the text of the reading, which begins about 25
    // pixels right of the pointer.
    EXPECT_NEAR(FindInk().left, Area().left + 125, 5);
    EXPECT_EQ(graph.FormatPoint(point), "440 Hz\nA4 (0 cents)\n-12.00 dB");

    Choose(Effect::Sonogram);
    EXPECT_TRUE(FindInk().IsEmpty());
    EXPECT_EQ(graph.FormatPoint(point), "440 Hz\nA4 (0 cents)");
}

TEST_F(AnalyzerView, ASonogramRisesFromTheBottomAndOutlastsOtherTracks)
{
    Track& track = AddTrack({HighTone});
    OpenAnalyzer(Effect::Spectrum);
    Click(Find("Pause"));
    Choose(Effect::Sonogram);
    EXPECT_TRUE(Find("Pause").IsVisible()) << "to end the pause";
    Click(Find("Pause"));
    // Brings no sound, only the tick in which the button disappears.
    Play(0);
    EXPECT_FALSE(Find("Pause").IsVisible());
    const NyColor ground = Pixel(Find<NyGraphEditor>(), NyPoint{Area().left + 7, RowAt(0.5)});
    Play(2);
    ExpectInkOnlyAt(FindInk(), HighTone);
    // One row is drawn per 1024 samples, so two seconds give 96000 / 1024, about 94 rows.
    EXPECT_NEAR(FindInk().Height(), 2.0 * SampleRate / 1024, 8);

    for (int i = 0; i < 40; ++i)
        AddTrack({});
    Play(0.1);
    // Drops from 41 tracks to 20. The first is among those that stay, so the reference to it
    // remains valid.
    tracks.resize(20);
    track.frequencies = {MiddleTone};
    Play(1.5);
    Play(2); // past the end of the ring
    // New rows enter at the bottom and push older ones up: the earlier tone is found near the top,
    // the present one near the bottom.
    ExpectInkOnlyAt(FindInk(RowAt(0.1)), HighTone);
    ExpectInkOnlyAt(FindInk(RowAt(0.9)), MiddleTone);
    EXPECT_EQ(Pixel(Find<NyGraphEditor>(), NyPoint{Area().left + 7, RowAt(0.5)}), ground)
        << "under 20 layers";

    // -12.04 - 48 = -60.04 dB, just below the floor of -60, so even rows drawn before the change
    // must vanish.
    Set(Effect::Gain, -48);
    Play(0);
    EXPECT_TRUE(FindInk().IsEmpty()) << "old rows follow the settings too";
}

TEST_F(AnalyzerView, ASonogramThatOpensAgainShowsThePresentAndWhatLedToIt)
{
    Track& track = AddTrack({});
    Track& watching = AddTrack({});
    OpenEditor(watching);
    OpenAnalyzer(Effect::Sonogram);
    // Closes the first editor, plays the tones one after another in steps of a tenth of a second,
    // and opens it again. The editor must be attached when this is called.
    const auto playUnseen = [&](std::initializer_list<std::pair<double, int>> tones) {
        track.editor->Detach();
        for (const auto& [frequency, seconds] : tones) {
            track.frequencies = {frequency};
            for (int i = 0; i < 10 * seconds; ++i)
                Play(0.1);
        }
        ShowInHostWindow(*track.editor);
        Play(0);
    };
    playUnseen({{HighTone, 8}, {LowTone, 1}});
    Play(0.5);
    // Here the second editor stayed open meanwhile. No trace of the high tone may show, although
    // it ended only 1.5 seconds ago.
    ExpectInkOnlyAt(FindInk(), LowTone);

    // From here on no editor is open while the tones play, and the history must be there all the
    // same.
    watching.editor->Detach();
    for (const int seconds : {5, 20}) {
        playUnseen({{HighTone, seconds}, {MiddleTone, 3}});
        ExpectInkOnlyAt(FindInk(RowAt(0.9)), MiddleTone);
        ExpectInkOnlyAt(FindInk(RowAt(0.1)), HighTone);
    }
}

TEST_F(AnalyzerView, TwoTracksCollideAtTheToneTheyShareAndNowhereElse)
{
    AddTrack({LowTone, MiddleTone});
    AddTrack({MiddleTone, HighTone});
    OpenAnalyzer(Effect::Collisions);
    Play(0.5);
    // The picture is stacked in bands: the first track at 10 percent of the height, the second at
    // 35, nothing at 60, and the collisions at 90.
    EXPECT_NEAR(FindInk(RowAt(0.1)).left, ColumnOf(LowTone), 5);
    EXPECT_NEAR(FindInk(RowAt(0.35)).right, ColumnOf(HighTone), 4);
    EXPECT_TRUE(FindInk(RowAt(0.6)).IsEmpty());
    ExpectInkOnlyAt(FindInk(RowAt(0.9)), MiddleTone);

    Click(Find<NyCheckBox>({}, &RowOfTrack(0)));
    // A single track has nothing to collide with, so the lowest band empties while the second
    // track takes the place of the first.
    EXPECT_TRUE(FindInk(RowAt(0.9)).IsEmpty());
    EXPECT_NEAR(FindInk(RowAt(0.1)).right, ColumnOf(HighTone), 4) << "the other band has moved up";

    Click(Find<NyCheckBox>({}, &RowOfTrack(0)));
    Set(Effect::Decay, 1); // of the spectra only
    Play(0.5);
    tracks[0]->frequencies = {};
    Play(0.5);
    EXPECT_TRUE(FindInk(RowAt(0.9)).IsEmpty()) << "they do not sound together any more";
}

TEST_F(AnalyzerView, ACollisionIsAsBlackAsTheTracksAreStrongAtAnyFrequency)
{
    AddTrack({LowTone, HighTone});
    AddTrack({LowTone, HighTone});
    OpenAnalyzer(Effect::Collisions);
    Set(Effect::Slope, 3);
    Set(Effect::Gain, -18);
    Play(0.5);
    const NyBitmap picture = Picture(Find<NyGraphEditor>());
    const NyColor* const row = picture.Row(RowAt(0.9));
    const double ground = row[Area().left + 7].GetLuminance();
    for (const double tone : {LowTone, HighTone}) {
        // The slope adds 3 dB per octave above 20 Hz. The low tone comes to -16.4 dB and a
        // blackness of 0.73, the high one to -6.4 dB and 0.89. Without the gain of -18 the high
        // tone would exceed 0 dB and could not be told from a stronger one.
        const double level = -12.04 - 18 + 3 * std::log2(tone / 20);
        int darkest = 255;
        // A few columns around the tone are searched, since its darkest pixel may lie beside the
        // computed one.
        for (int x = -3; x <= 3; ++x)
            darkest = std::min<int>(darkest, row[std::lround(ColumnOf(tone)) + x].GetLuminance());
        EXPECT_NEAR(1 - darkest / ground, 1 + level / 60, 0.02) << tone;
    }
}

TEST_F(AnalyzerView, TheReferenceToneReadsZeroInEveryLoudnessMode)
{
    // Readings are relative to a level of -23: this tone reads 0.0, the one at -17 in the next
    // tests 6.0, and a tenth of that amplitude, at -37, reads -14.0.
    AddTrack({1000}, std::pow(10, -23.0 / 20));
    OpenAnalyzer(Effect::Loudness);
    const auto& axis = Find<NyStaticAxis>();
    const NyRect scale = axis.geometry.contentRect;
    // The scale spans 54 units with zero 36 from its left end, so the bar has to end at two thirds
    // of the width.
    const double zero = axis.ToWindow({scale.left, 0}).x + (scale.Width() - 1) * 36.0 / 54;
    for (int mode = 0; mode < 3; ++mode) {
        Pick("LoudnessMode", mode);
        Play(3.5);
        EXPECT_EQ(Reading(), "0.0") << "mode " << mode;

        const auto& bar = Find<NyBarMeter>();
        const NyBitmap picture = Picture(bar);
        int end = bar.GetClientRect().right;
        // Walks left from the right end to the first dark pixel, which is where the bar stops.
        while (end > 0 && picture.Row(picture.Height() / 2)[end].GetLuminance() > 150)
            --end;
        EXPECT_NEAR(bar.ToWindow({end, 0}).x, zero, 2) << "mode " << mode;
        EXPECT_GT(
            picture.Row(picture.Height() / 2)[end].green, picture.Row(picture.Height() / 2)[end].red + 50);
    }
}

TEST_F(AnalyzerView, AMeterKeepsItsMeasurementUntilItsValueIsClicked)
{
    Track& track = AddTrack({1000}, std::pow(10, -17.0 / 20));
    Own().loudnessMode = NyLoudnessMeter::Integrated;
    OpenAnalyzer(Effect::Loudness);
    Play(2);
    // With 71 tracks the list is cut at 64 rows. Neither the new tracks nor the renaming may
    // disturb the running measurement.
    for (int i = 0; i < 70; ++i)
        AddTrack({});
    Click(Find<NyEdit>());
    Type(U"!");
    EXPECT_EQ(Reading(), "6.0");
    EXPECT_EQ(Find<NyScroller>("Meters").GetContainer().GetChildren().Count(), 2 + 64)
        << "with selector and axis";

    tracks.resize(2);
    track.amplitude /= 10;
    Play(0.1);
    // The click starts the integration anew; otherwise the two loud seconds would still count.
    Click(Find<NyButton>("text"));
    Play(1);
    EXPECT_EQ(Reading(), "-14.0");
}

TEST_F(AnalyzerView, AWindowListsItsOwnLoudnessHoweverManyTracksThereAre)
{
    for (int i = 0; i < 67; ++i)
        AddTrack({});
    Effect& own = tracks.back()->effect;
    own.SetMode(Effect::Loudness);
    OpenEditor(*tracks.back());
    const auto listed = [&] {
        std::vector<const NyAnalyzedTrack*> found;
        // The cast passes over the selector and the axis, which are children of the same
        // container.
        for (const auto& child : Find<NyScroller>("Meters").GetContainer().GetChildren()) {
            if (const auto* const row = dynamic_cast<const LoudnessMeterITU1770*>(child))
                found.push_back(row->track.get());
        }
        return found;
    };
    EXPECT_EQ(std::ssize(listed()), 64);
    // The window's own track was added last, as number 67, so simply taking the first 64 would
    // leave it out. It must also not appear twice.
    EXPECT_EQ(std::ranges::count(listed(), &own.GetTrack()), 1);

    tracks.erase(tracks.begin(), tracks.begin() + 5);
    Settle();
    EXPECT_EQ(std::ssize(listed()), 62);
    EXPECT_EQ(std::ranges::count(listed(), &own.GetTrack()), 1);
}

TEST_F(AnalyzerView, WhileTheWindowIsClosedOnlyAnIntegrationGoesOn)
{
    Track& track = AddTrack({1000}, std::pow(10, -17.0 / 20));
    Own().SetMode(Effect::Loudness); // by a state that is loaded before
    NyCustomEditor& editor = track.editor.emplace(track.plugin);
    NyWindowId host = 0;
    // Plays while no window is shown and only then opens one. The editor must therefore be
    // detached, or not yet shown, when this is called.
    const auto readAfterASecondWithoutWindow = [&] {
        Play(1);
        host = ShowInHostWindow(editor);
        Pass(50);
        return Reading();
    };
    // The sound ended before the window opened, and this mode does not measure unseen.
    EXPECT_EQ(readAfterASecondWithoutWindow(), "silence");
    Play(3);
    EXPECT_EQ(Reading(), "6.0");

    display.Unmap(host); // all that some hosts do when the user closes it
    track.amplitude /= 10;
    for (int i = 0; i < 20; ++i)
        Play(0.1);
    display.Map(host);
    Pass(100);
    EXPECT_EQ(Reading(), "silence");
    track.amplitude *= 10;
    editor.Detach();
    EXPECT_EQ(readAfterASecondWithoutWindow(), "silence");
    Pick("LoudnessMode", NyLoudnessMeter::Integrated);
    editor.Detach();
    // The same second without a window now counts, because an integration covers everything since
    // its start.
    EXPECT_EQ(readAfterASecondWithoutWindow(), "6.0");
}

TEST_F(AnalyzerView, EditorsShareLooksAndSwitchesAndFollowALoadedState)
{
    AddTrack({});
    Effect& other = AddTrack({}).effect;
    NyControl& otherWindow = OpenEditor(*tracks[1]);
    OpenAnalyzer(Effect::Spectrum);
    const int width = Find("Visuals").geometry.size.x;

    Click(Find<NyEdit>());
    // Selects the old name, so that typing replaces it.
    Key('A', NyModifier::Ctrl);
    Type(U"A name that is much too long for any of its rows");
    auto& rows = Find<NyScroller>("GraphList", &otherWindow);
    EXPECT_EQ(TextOf("Name", &rows), "A name that is much too long for any of its rows");
    TopWindow().InvalidateMinimalSize();
    EXPECT_EQ(Find("Visuals").geometry.size.x, width);

    Click(Find("ThickLine", &RowOfTrack(1)));
    EXPECT_TRUE(other.GetTrack().GetLooks().thickLine);
    EXPECT_TRUE(Find<NyCheckBox>("ThickLine", &otherWindow).IsChecked());

    // Handed over before the click that opens the dialogue, since it has to run while the dialogue
    // is open. The other window must show the colour even before it is confirmed.
    Then([&] {
        Click(Find<NyColorButton>());
        EXPECT_EQ(Find<NyColorButton>("Color", &otherWindow).GetColor().ToHexString(), "808080FF");
        Click(Find("buttonok"));
    });
    Click(Find("Color", &RowOfTrack(1)));
    EXPECT_EQ(other.GetTrack().GetLooks().color.ToHexString(), "808080FF");

    NyControl& presets = Find("presetbutton", &Find("Visuals"));
    Click(presets); // there are none yet: the window opens
    Click(Find("add", &Find("listbox")));
    Key(NyKey::Escape);
    const NyTrackLooks looks = Own().GetTrack().GetLooks();
    // Changes the looks after they were stored, so that choosing the preset has something to bring
    // back.
    Own().GetTrack().SetLooks(NyTrackLooks::Default(7));
    Then([&] { ClickMenuItem(0); });
    Click(presets);
    EXPECT_EQ(Own().GetTrack().GetLooks(), looks);
    EXPECT_EQ(TextOf("Name", &rows), looks.name);

    const NyColor off = Pixel(Find("Super-resolution"), NyPoint{3, 3});
    NyXmlItem state;
    other.SaveParameters(state);
    // The state is loaded into the second instance, but the switch is looked at in the window of
    // the first, because they share it.
    state.SetAttribute("SuperResolution", 1);
    other.LoadParameters(state);
    Play(0);
    EXPECT_NE(Pixel(Find("Super-resolution"), NyPoint{3, 3}), off);

    state.SetAttribute("Mode", int{Effect::Loudness});
    Own().LoadParameters(state);
    Settle();
    EXPECT_TRUE(Find<NyBarMeter>().IsVisible());
    EXPECT_EQ(Find<NyEdit>().GetText(), "Drumset");
}

TEST_F(AnalyzerView, TheMenusOfAMeterChooseItsModeAndTheChannels)
{
    AddTrack({});
    NyPeakMeter set;
    const auto row = std::make_unique<LoudnessMeterITU1770>(
        &window, set, NyTrackList::Global().GetTracks()[0], NyLoudnessMeter::Momentary, true);
    Open(*row, {400, 30});
    RightClick(Find<NyBarMeter>(), NyPoint{10, 10});
    Find<NyMenu>().GetItem(2).OnChosen.Send(row.get());
    EXPECT_EQ(row->GetMeter().GetMode(), NyLoudnessMeter::Integrated);

    // Both cases fit a window of eight channels. Ten channels allow three positions, 0 to 2, and
    // the requested 7 is limited to 2. With eight there is nothing to choose, so the menu stays
    // empty.
    for (const auto& [channels, windowCount, first] : {std::tuple(10, 3, 2), std::tuple(8, 0, 0)}) {
        NyMenu menu;
        set.SetFirstChannel(7);
        set.SetChannelCount(channels);
        set.BuildChannelMenu(menu);
        EXPECT_EQ(menu.GetItemCount(), windowCount);
        EXPECT_EQ(row->GetMeter().firstChannel, first);
    }
}

TEST_F(GuiTest, ALongNameIsCutBetweenItsLetters)
{
    NyStatic& label = Open(window.Add<NyCutLabel>("Name"), {80, 20});
    // Each round puts one more narrow letter in front, from 12 letters to 23, which shifts the
    // wide ones so that the edge of the label falls on different parts of them.
    for (std::string name = "Mmmmmmmmmmmm"; name.size() < 24; name.insert(0, "i")) {
        label.SetContent(NyContentHandle::FromString(NyString::FromCString(name.c_str())));
        const NyBitmap picture = Picture(label);
        // The last column must have the colour of the corner in every row; a letter cut in its
        // middle would leave ink there.
        for (int y = 0; y < picture.Height(); ++y)
            EXPECT_EQ(picture.Row(y)[picture.Width() - 1], picture.Row(0)[0]) << name;
    }
}
