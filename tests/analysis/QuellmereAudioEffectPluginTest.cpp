/*
 * Plays synthetic sines through QuellmereAudioEffectPlugin instances and checks the output, the
 * spectra, the meters and what saved states restore. Instances meet in the process-wide
 * NyTrackList::Global(), so some settings made through one effect reach the others until the last
 * instance goes. Play feeds a block, after which HighestMagnitude reads the spectrum of the
 * effect's track. Session takes several effects through saving, destruction and loading in
 * different orders. The last test does audio, state and GUI work on separate threads at once.
 */
#include "analysis/QuellmereAudioEffectPlugin.h"

#include "effect/NyAudioEffectPluginHost.h"
#include "io/xml/NyXmlItem.h"
#include "tests/support/Allocations.h"
#include "tests/support/GUIThread.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <limits>
#include <numbers>
#include <thread>
#include <vector>

namespace {

using Effect = QuellmereAudioEffectPlugin;
using Channels = std::vector<std::vector<float>>;

// At the centre of bin 200, which is 2343.75 Hz at 48 kHz.
Channels Sines(std::initializer_list<float> amplitudes, int count)
{
    // The sine makes 200 whole turns in 4096 samples, so wrapping the index at 4096 repeats it
    // without a jump and keeps the argument small enough for a float in long signals.
    constexpr float step = 200 * 2 * std::numbers::pi_v<float> / 4096;
    Channels channels;
    for (const float amplitude : amplitudes) {
        std::vector<float>& samples = channels.emplace_back();
        for (int i = 0; i < count; ++i)
            samples.push_back(amplitude * std::sin(step * static_cast<float>(i % 4096)));
    }
    return channels;
}

// Needs at least one channel, and all of them as long as the first. The outputs begin at -1, so
// that samples Process leaves unwritten do not pass for copied ones in the comparisons.
Channels Play(Effect& effect, Channels inputs)
{
    Channels outputs(inputs.size(), std::vector<float>(inputs[0].size(), -1));
    std::vector<float*> sources;
    std::vector<float*> targets;
    for (std::size_t i = 0; i < inputs.size(); ++i) {
        sources.push_back(inputs[i].data());
        targets.push_back(outputs[i].data());
    }
    // Held for the whole block, because the last test loads states into the same effect on another
    // thread while it plays.
    const NyLockGuard guard(effect.effectLock);
    effect.Process({}, sources.data(), targets.data(), static_cast<int>(inputs[0].size()));
    return outputs;
}

// Update must come first, so that the curve covers the audio played last. The result is the peak
// over all points, whatever its frequency; a sine of amplitude 1 gives about 0.5.
float HighestMagnitude(const Effect& effect)
{
    float curve[NySpectralAnalyzer::PointCount];
    effect.GetTrack().spectrum.Update(effect.GetSpectrumSettings());
    effect.GetTrack().spectrum.GetDisplayCurve(curve);
    return *std::max_element(std::begin(curve), std::end(curve));
}

// The value is written straight into the parameter, so ParameterChanged has to follow for the
// effect and the other instances to take it up.
void SetAveraging(Effect& effect, double seconds)
{
    effect.GetParameter(Effect::Averaging).As<NyPluginParameter::Float>().value = seconds;
    effect.ParameterChanged(Effect::Averaging);
}

// The tracks of a session, as a host plays, copies, saves and loads them.
struct Session {
    // The one sample played at the end matters: the table of origins below shows that an effect
    // which has played takes a state as an undo, and a fresh one as a template.
    Effect& Add(NyXmlItem* state = nullptr)
    {
        Effect& effect = *tracks.emplace_back(std::make_unique<Effect>());
        if (state)
            effect.LoadParameters(*state);
        Play(effect, Sines({1}, 1));
        return effect;
    }
    // All tracks are saved and destroyed before a new one is made, so nothing but the states
    // carries over. The flags choose whether all instances exist before the first load, and
    // whether loading runs backwards, which is 3, 2, 1, 0 for four tracks.
    void Reopen(bool makesAllFirst, bool isBackwards)
    {
        std::vector<NyXmlItem> states(tracks.size());
        for (std::size_t i = 0; i < states.size(); ++i)
            tracks[i]->SaveParameters(states[i]);
        for (auto& track : tracks)
            track.reset();
        for (auto& track : tracks) {
            if (makesAllFirst)
                track = std::make_unique<Effect>();
        }
        for (std::size_t i = 0; i < states.size(); ++i) {
            const std::size_t next = isBackwards ? states.size() - 1 - i : i;
            if (!makesAllFirst)
                tracks[next] = std::make_unique<Effect>();
            tracks[next]->LoadParameters(states[next]);
        }
        for (const auto& track : tracks)
            Play(*track, Sines({1}, 1));
    }
    std::vector<bool> ShownBy(const Effect& window) const
    {
        std::vector<bool> shown;
        for (const auto& track : tracks)
            shown.push_back(window.IsShown(track->GetTrack()));
        return shown;
    }

    std::vector<std::unique_ptr<Effect>> tracks;
};

} // namespace

TEST(QuellmereAudioEffectPlugin, PassesAudioThroughAndAnalysesItsMeanOverTheChannels)
{
    struct Case {
        Channels audio;
        float magnitude;
    };
    for (const Case& c : {
             // Half the absolute mean of the amplitudes is expected: 0.5, 0 and 1 have the mean
             // 0.5 and give 0.25, while 1 and -1 cancel.
             Case{Sines({1}, 20000), 0.5f},
             Case{Sines({1, 1}, 20000), 0.5f},
             Case{Sines({1, -1}, 20000), 0},
             Case{Sines({0.5f, 0, 1}, 20000), 0.25f},
         }) {
        Effect effect;
        effect.PrepareProcessing(static_cast<int>(c.audio.size()), 48000);
        EXPECT_EQ(Play(effect, c.audio), c.audio);
        EXPECT_NEAR(HighestMagnitude(effect), c.magnitude, 0.01f);
    }
}

// One bad sample goes into each short block. It must reach the output as it was, yet leave nothing
// behind in the spectrum or the meter when a second of good audio follows.
TEST(QuellmereAudioEffectPlugin, WhatIsNoNumberCountsAsSilence)
{
    Effect effect;
    NyLoudnessMeter meter(NyLoudnessMeter::Integrated);
    effect.PrepareProcessing(2, 192000); // with a filter before the analysis, which would remember
    effect.GetTrack().Attach(meter);
    for (const float bad :
        {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(), 1e38f}) {
        Channels audio = Sines({1, 1}, 64);
        audio[0][10] = bad;
        const Channels outputs = Play(effect, audio);
        EXPECT_TRUE(std::isnan(bad) ? std::isnan(outputs[0][10]) : outputs[0][10] == bad);
    }
    Play(effect, Sines({1, 1}, 192000));
    EXPECT_NEAR(HighestMagnitude(effect), 0.5f, 0.01f);
    EXPECT_NEAR(meter.GetLoudness(), 26.3, 0.2);
    // The meter was declared after the effect and is destroyed before it, so the track has to let
    // go of it first.
    effect.GetTrack().Detach(meter);
}

TEST(QuellmereAudioEffectPlugin, InstancesShareTheirTracksAndSomeSettings)
{
    std::vector<std::unique_ptr<Effect>> effects;
    for (int i = 0; i < 43; ++i)
        effects.push_back(std::make_unique<Effect>());
    EXPECT_EQ(effects[2]->GetTrack().GetLooks().name, "Bass");
    EXPECT_EQ(effects[41]->GetTrack().GetLooks().name, "Z");
    EXPECT_EQ(effects[42]->GetTrack().GetLooks().name, "Lead vocal");
    EXPECT_EQ(effects[4]->GetTrack().GetLooks().color, NyColor::FromRGB(106, 0, 0));

    effects.erase(effects.begin() + 1);
    // The list keeps the order of creation, so after the erasure position 1 holds the instance
    // that was third in both containers, still with index 2.
    const NyTrackList::Tracks tracks = NyTrackList::Global().GetTracks();
    ASSERT_EQ(tracks.Count(), 42);
    EXPECT_EQ(tracks[1].get(), &effects[1]->GetTrack());
    EXPECT_EQ(tracks[1]->nameIndex, 2) << "who stays keeps its name";

    SetAveraging(*effects[5], 2);
    EXPECT_EQ(effects[30]->GetValue(Effect::Averaging), 2);
    const Effect late;
    EXPECT_EQ(late.GetValue(Effect::Averaging), 2);
    // The erased instance gave index 1 back, and the next one made takes it.
    EXPECT_EQ(late.GetTrack().nameIndex, 1);

    {
        NyAudioEffectPluginHost host(QuellmereAudioEffectPluginInterface);
        EXPECT_EQ(host.Effect().CountParameters(), Effect::ParameterCount);
        // 42 after the erasure, late and the host's own effect make 44; the last goes with the
        // host.
        EXPECT_EQ(NyTrackList::Global().GetTracks().Count(), 44);
    }
    EXPECT_EQ(NyTrackList::Global().GetTracks().Count(), 43);
}

TEST(QuellmereAudioEffectPlugin, TellsItsControlsWhatTheyCannotKnow)
{
    NyAudioEffectPluginHost host(QuellmereAudioEffectPluginInterface);
    auto& effect = static_cast<Effect&>(host.Effect());
    int enablings = 0;
    std::vector<std::intptr_t> changed;
    host.SetHook(NyPlugin::ParametersEnabled, [&](auto) { ++enablings; });
    host.SetHook(NyPlugin::ControlsChanged, [&](std::intptr_t index) { changed.push_back(index); });
    effect.SetMode(Effect::Loudness);
    effect.SetMode(Effect::Loudness);
    EXPECT_EQ(enablings, 1);

    // A change made through the effect itself is not reported to its controls, but one from
    // another instance is, and once only although ProcessUpdate runs twice.
    SetAveraging(effect, 1);
    effect.ProcessUpdate();
    EXPECT_TRUE(changed.empty());
    Effect other;
    SetAveraging(other, 2);
    effect.ProcessUpdate();
    effect.ProcessUpdate();
    EXPECT_EQ(changed, std::vector<std::intptr_t>{Effect::Averaging});
}

TEST(QuellmereAudioEffectPlugin, ALoadedAveragingLengthensThePastOfAllTracks)
{
    Effect unwatched;
    unwatched.PrepareProcessing(1, 48000);
    Effect loaded;
    NyXmlItem state;
    SetAveraging(loaded, 5);
    loaded.SaveParameters(state);
    loaded.LoadParameters(state);
    // 4096 * 47 samples are about 4 s and 96000 are 2 s, so an average over 5 s holds 3 s at
    // amplitude 1 and 2 s at 0.01: 0.5 * 3.02 / 5 = 0.302. A past of only 0.1 s would hold the
    // quiet part alone and give about 0.005.
    Play(unwatched, Sines({1}, 4096 * 47));
    Play(unwatched, Sines({0.01f}, 96000));
    EXPECT_NEAR(HighestMagnitude(unwatched), 0.5 * (3 + 2 * 0.01) / 5, 0.01);
}

TEST(QuellmereAudioEffectPlugin, KeepsItsStateAndTakesNothingImpossible)
{
    NyXmlItem stored;
    NyXmlItem storedOther;
    NyTrackLooks looks{"My track", NyColor::FromRGB(1, 2, 3, 4), false, true};
    {
        Effect effect;
        Effect other;
        effect.SetMode(Effect::Collisions);
        effect.view = Effect::Octaves;
        effect.normalize = false;
        effect.GetTrack().SetLooks(looks);
        effect.SetShown(other.GetTrack(), false);
        EXPECT_FALSE(effect.IsShown(other.GetTrack()));
        effect.SaveParameters(stored);
        other.SaveParameters(storedOther);
    }
    // Made before the states are loaded and never given one itself, so it stays visible. Hiding
    // follows second, which loaded the hidden track's state, and loaded gets its stored index 0
    // back.
    const Effect first;
    Effect second;
    second.LoadParameters(storedOther);
    Effect loaded;
    loaded.LoadParameters(stored);
    EXPECT_EQ(loaded.GetMode(), Effect::Collisions);
    EXPECT_EQ(loaded.view, Effect::Octaves);
    EXPECT_FALSE(loaded.normalize);
    EXPECT_EQ(loaded.GetTrack().GetLooks(), looks);
    EXPECT_EQ(loaded.GetTrack().nameIndex, 0);
    EXPECT_TRUE(loaded.IsShown(first.GetTrack()));
    EXPECT_FALSE(loaded.IsShown(second.GetTrack()));
    EXPECT_FALSE(loaded.GetParameter(Effect::Decay).enabled) << "not in this mode";

    // A negative number, one beyond 64 bits and a word go into all these attributes at once; what
    // loading makes of them has to stay within the ranges.
    for (const char* const number : {"-3", "99999999999999999999", "x"}) {
        for (const char* const key : {"Mode", "LoudnessMode", "ViewType", "NameIndex", "EnableDefaults"})
            stored.SetAttribute(NyString::FromConstant(key), NyString::FromConstant(number));
        loaded.LoadParameters(stored);
        EXPECT_GE(loaded.GetTrack().nameIndex, 0);
        EXPECT_LT(loaded.GetTrack().nameIndex, NyTrackLooks::IndexCount);
        EXPECT_LT(loaded.GetMode(), Effect::ModeCount);
        EXPECT_LT(loaded.view, Effect::ViewCount);
        EXPECT_LE(loaded.loudnessMode, NyLoudnessMeter::Integrated);
        loaded.GetCurveSettings();
    }
}

TEST(QuellmereAudioEffectPlugin, WhatIsLoadedLeavesAloneWhatBelongsToOthers)
{
    using Origin = NyStoreContext::Origin;
    NyTrackList& all = NyTrackList::Global();
    NyXmlItem stored;
    {
        Effect effect;
        SetAveraging(effect, 2);
        effect.SaveParameters(stored);
    }
    for (const char* const key : {"SuperResolution", "GlobalDisable"})
        stored.SetAttribute(NyString::FromConstant(key), 1);
    stored.SetAttribute("NameIndex", 7);
    // The first character stands for the track with index 0, which is first in each round, and "0"
    // hides it.
    stored.SetAttribute("EnableDefaults", "0");

    struct Case {
        const char* name;
        Origin origin;
        bool hasPlayed;
        // Covers the averaging, the super resolution and the end of a pause, which are taken
        // together or not at all.
        bool setsAnalysis;
        bool disables;
        bool hidesFirst;
        int nameIndex;
    };
    for (const Case& c : {
             Case{"a host's undo", Origin::State, true, true, true, true, 7},
             Case{"a track template", Origin::State, false, false, false, true, 7},
             Case{"the defaults", Origin::Defaults, false, false, false, false, 1},
             Case{"a slot", Origin::Slot, true, true, false, true, 1},
             Case{"a preset", Origin::Preset, true, true, false, false, 1},
         }) {
        // Both effects go at the end of a round and the shared values with them, so an averaging
        // of 0.1 can be expected after a round that set 2.
        Effect first;
        Effect loaded;
        Play(first, Sines({1}, 1));
        if (c.hasPlayed)
            Play(loaded, Sines({1}, 1));
        all.paused = true;
        loaded.LoadParameters({false, stored, c.origin});
        for (const Effect* const any : {&first, &loaded})
            EXPECT_EQ(any->GetValue(Effect::Averaging), c.setsAnalysis ? 2 : 0.1) << c.name;
        EXPECT_EQ(all.superResolution, c.setsAnalysis) << c.name;
        EXPECT_EQ(all.paused, !c.setsAnalysis) << c.name;
        EXPECT_EQ(all.disabled, c.disables) << c.name;
        EXPECT_EQ(loaded.IsShown(first.GetTrack()), !c.hidesFirst) << c.name;
        EXPECT_EQ(loaded.GetTrack().nameIndex, c.nameIndex) << c.name;
    }
}

TEST(QuellmereAudioEffectPlugin, AHiddenTrackStaysHiddenAlsoWhenItIsACopy)
{
    // Bit 0 makes all instances before the first load and bit 1 loads backwards, so 2 makes each
    // instance just before its own load, the last track first.
    for (const int order : {0, 1, 2, 3}) {
        Session session;
        session.Add();
        NyXmlItem state;
        Effect& original = session.Add();
        original.GetTrack().SetLooks({}); // an erased name
        original.SaveParameters(state);
        // Tracks 1, 2 and 3 now stem from one state and share its name index, so the index alone
        // cannot tell which is hidden.
        session.Add(&state);
        session.Add(&state);
        session.tracks[0]->SetShown(session.tracks[2]->GetTrack(), false);

        const std::vector<bool> onlyOneHidden{true, true, false, true};
        for (int time = 0; time < 2; ++time) {
            EXPECT_EQ(session.ShownBy(*session.tracks[0]), onlyOneHidden) << order << time;
            session.Reopen(order & 1, order & 2);
        }
        for (const int copy : {2, 3})
            EXPECT_EQ(session.tracks[copy]->GetTrack().GetLooks().name, "Drumset") << order;

        session.tracks[2]->SaveParameters(state);
        session.tracks.pop_back();
        session.tracks.pop_back();
        session.Add(&state);
        EXPECT_FALSE(session.ShownBy(*session.tracks[0])[2]) << "a host's undo brings it back";

        // The 57 tracks added here all load the state of the hidden one, yet only one may be
        // hidden.
        while (session.tracks.size() < 60)
            session.Add(&state);
        session.Reopen(order & 1, order & 2);
        const std::vector<bool> shown = session.ShownBy(*session.tracks[0]);
        EXPECT_EQ(std::ranges::count(shown, false), 1) << "with more tracks than name indexes";
    }
}

TEST(QuellmereAudioEffectPlugin, CopiesThatAnOldSessionHidesTogetherStayHidden)
{
    NyXmlItem window;
    NyXmlItem copy;
    // The second character hides index 1. Both copies have that index and nothing else to tell
    // them apart, so both are hidden, whether the window is loaded before, between or after them.
    window.SetAttribute("EnableDefaults", "10");
    copy.SetAttribute("NameOverride", "Copy");
    copy.SetAttribute("NameIndex", 1);
    for (const int windowComes : {0, 1, 2}) {
        Session session;
        for (int i = 0; i < 3; ++i)
            session.tracks.push_back(std::make_unique<Effect>());
        for (int i = 0; i < 3; ++i)
            session.tracks[i]->LoadParameters(i == windowComes ? window : copy);
        EXPECT_EQ(std::ranges::count(session.ShownBy(*session.tracks[windowComes]), false), 2) << windowComes;
    }
}

// Each block is a session.
TEST(QuellmereAudioEffectPlugin, AStateHidesTheTracksThatWereHiddenAndNoNewOnes)
{
    // Lives through all blocks, so the shared list is not emptied between them.
    const Effect other;
    NyXmlItem state;
    NyXmlItem stateOfHidden;
    const auto loadHidden = [&] {
        auto hidden = std::make_unique<Effect>();
        hidden->LoadParameters(stateOfHidden);
        return hidden;
    };
    {
        Effect effect;
        Effect hidden;
        effect.SetShown(hidden.GetTrack(), false);
        effect.SaveParameters(state);
        hidden.SaveParameters(stateOfHidden);
    }
    {
        Effect effect;
        effect.LoadParameters(state);
        // A choice for one track must not make the window forget a hidden one that is not loaded
        // yet; the state saved next has to carry it on.
        effect.SetShown(other.GetTrack(), true);
        effect.SaveParameters(state);
        EXPECT_FALSE(effect.IsShown(loadHidden()->GetTrack())) << "loaded after the user's choice";
    }
    NyXmlItem withoutHidden;
    {
        Effect effect;
        effect.LoadParameters(state);
        EXPECT_FALSE(effect.IsShown(loadHidden()->GetTrack())) << "saved before it was loaded";
        // The hidden track has come and gone by now, so a new track must not be hidden by this
        // state.
        effect.SaveParameters(withoutHidden);
        effect.SetShown(other.GetTrack(), true);
        EXPECT_TRUE(effect.IsShown(Effect().GetTrack())) << "new, in place of the hidden one";
    }
    {
        Effect effect;
        effect.LoadParameters(state);
        effect.SetShown(loadHidden()->GetTrack(), true);
        effect.SaveParameters(state);
    }
    for (NyXmlItem* const last : {&withoutHidden, &state}) {
        Effect effect;
        effect.LoadParameters(*last);
        EXPECT_TRUE(effect.IsShown(Effect().GetTrack())) << "new since the hidden one was removed";
    }
}

TEST(QuellmereAudioEffectPlugin, UnderstandsStatesOfOldVersions)
{
    NyXmlItem stored;
    stored.SetAttribute("Name", "5");
    // Character i stands for index i and "0" means hidden, so 0 and 2 are hidden, while 41 lies
    // beyond the ten characters and counts as shown.
    stored.SetAttribute("EnableDefaults", "0101111111");
    Effect effect;
    effect.LoadParameters(stored);
    EXPECT_EQ(effect.GetTrack().nameIndex, 5);
    EXPECT_EQ(effect.GetTrack().GetLooks().name, "5");

    NyAnalyzedTrack track;
    for (const int hidden : {0, 2}) {
        track.loadedIndex = hidden;
        EXPECT_FALSE(effect.IsShown(track));
    }
    track.loadedIndex = 41;
    EXPECT_TRUE(effect.IsShown(track));
}

TEST(QuellmereAudioEffectPlugin, GlobalDisableStopsTheAnalysisOfAll)
{
    NyXmlItem stored;
    stored.SetAttribute("GlobalDisable", 1);
    const Channels audio = Sines({1}, 20000);
    {
        Effect effect;
        Effect other;
        other.PrepareProcessing(1, 48000);
        effect.LoadParameters(stored);
        Play(effect, audio);
        EXPECT_EQ(Play(other, audio), audio);
        EXPECT_LT(HighestMagnitude(other), 1e-9f);
        stored.SetAttribute("GlobalDisable", 0);
        effect.LoadParameters(stored);
        Play(other, audio);
        EXPECT_GT(HighestMagnitude(other), 0.4f);
        // Left on while the last instances go, to see that the next session does not begin
        // disabled.
        NyTrackList::Global().disabled = true;
    }
    Effect nextSession;
    nextSession.PrepareProcessing(1, 48000);
    Play(nextSession, audio);
    EXPECT_GT(HighestMagnitude(nextSession), 0.4f);
}

TEST(QuellmereAudioEffectPlugin, APauseStopsTheSpectraButNotTheMeters)
{
    Effect effect;
    NyLoudnessMeter meter(NyLoudnessMeter::Momentary);
    effect.PrepareProcessing(1, 48000);
    effect.GetTrack().Attach(meter);
    NyTrackList::Global().paused = true;
    Play(effect, Sines({1}, 20000));
    EXPECT_LT(HighestMagnitude(effect), 1e-9f);
    EXPECT_GT(meter.GetLoudness(), 20);
    effect.GetTrack().Detach(meter);

    NyXmlItem state;
    effect.SaveParameters(state);
    // As the effect has played, its own state is taken like an undo, which ends the pause.
    effect.LoadParameters(state);
    Play(effect, Sines({1}, 20000));
    EXPECT_GT(HighestMagnitude(effect), 0.4f) << "a loaded state ends the pause";
}

TEST(QuellmereAudioEffectPlugin, EditorsHearOfTracksAndLooksOnTheirOwnThread)
{
    using Change = NyTrackList::Change;
    const GUIThread gui;
    NyEventTarget editor;
    std::vector<Change> changes;
    NyTrackList::Global().changedEvent.Connect(
        &editor, [&](const NyOnItemParams<Change>& params) { changes.push_back(params.item); });
    // A report may not arrive inside the action; it waits until the GUI thread's queue is run, and
    // one step has to deliver it.
    const auto heardAfter = [&](auto action) {
        changes.clear();
        action();
        EXPECT_TRUE(changes.empty());
        EXPECT_TRUE(gui.RunNext());
        return changes;
    };
    const std::vector<Change> tracks{Change::Tracks};
    auto effect = std::make_unique<Effect>();
    NyXmlItem looks;
    effect->StoreVisuals({true, looks});
    EXPECT_EQ(heardAfter([] {}), tracks);
    EXPECT_EQ(heardAfter([&] { effect->StoreVisuals({false, looks}); }), tracks);
    EXPECT_EQ(heardAfter([&] { effect.reset(); }), tracks);
}

TEST(QuellmereAudioEffectPlugin, ProcessingAllocatesNothing)
{
    Effect effect;
    effect.PrepareProcessing(2, 192000);
    NyLoudnessMeter meters[] = {
        NyLoudnessMeter(NyLoudnessMeter::ShortTerm), NyLoudnessMeter(NyLoudnessMeter::Integrated)};
    for (NyLoudnessMeter& meter : meters)
        effect.GetTrack().Attach(meter);
    Channels audio = Sines({1, 1}, 4096);
    float* const channels[] = {audio[0].data(), audio[1].data()};
    const AllocationCounter allocations;
    // The lengths run from 0 to 499 * 8 = 3992 and fit the 4096 samples. The same pointers serve
    // as input and output, so processing in place is covered too.
    for (int block = 0; block < 500; ++block)
        effect.Process({}, channels, channels, block * 8);
    EXPECT_EQ(allocations.Count(), 0);
    for (NyLoudnessMeter& meter : meters)
        effect.GetTrack().Detach(meter);
}

TEST(QuellmereAudioEffectPlugin, AWindowIsMadeByWhoeverHasThem)
{
    static int refreshes;
    struct Editor final : NyAnalyzerEditor {
        void Refresh() override { ++refreshes; }
        void Reset() override { }
        void ProcessingChanged() override { }
        // A hundred marks the destruction: 101 means one refresh and one destroyed editor, and
        // that the last ProcessUpdate reached nobody.
        ~Editor() override { refreshes += 100; }
    };
    refreshes = 0;
    NyObject parent;
    Effect effect;
    effect.CreateGUI(&parent);
    effect.ProcessUpdate();
    EXPECT_EQ(refreshes, 0);
    Effect::editorFactory = [](Effect&, NyObject&) -> std::unique_ptr<NyAnalyzerEditor> {
        return std::make_unique<Editor>();
    };
    effect.CreateGUI(&parent);
    effect.ProcessUpdate();
    EXPECT_EQ(refreshes, 1);
    effect.DestroyGUI(&parent);
    effect.ProcessUpdate();
    EXPECT_EQ(refreshes, 101);
    // The factory is static and would otherwise serve the tests that follow.
    Effect::editorFactory = nullptr;
}

// Several hosts' audio threads, a GUI that looks at everything, and instances that come, change and go.
TEST(QuellmereAudioEffectPlugin, InstancesComeAndGoWhileAudioRuns)
{
    struct Sonogram final : NySpectralAnalyzer::Listener {
        explicit Sonogram(NyAnalyzedTrack& shown)
            : track(shown)
        {
            track.spectrum.AddListener(*this);
        }
        ~Sonogram() { track.spectrum.RemoveListener(*this); }
        void SpectrumAdded(NySpectralAnalyzer&) override { EXPECT_FALSE(track.GetLooks().name.IsEmpty()); }
        NyAnalyzedTrack& track;
    };
    std::atomic<bool> done = false;
    std::vector<std::thread> threads;
    for (int t = 0; t < 3; ++t) {
        threads.emplace_back([t] {
            for (int life = 0; life < 15; ++life) {
                Effect effect;
                effect.PrepareProcessing(2, 48000);
                // Works on the effect that the loop below plays, and is joined before that effect
                // ends with its round.
                std::thread host([&effect, life] {
                    NyXmlItem state;
                    for (int i = 0; i < 5; ++i) {
                        effect.SaveParameters(state);
                        effect.LoadParameters(state);
                        effect.PrepareProcessing(1 + i % 2, life % 2 ? 192000 : 44100);
                    }
                });
                const Channels audio = Sines({1, 0.5f}, 700 + t);
                for (int block = 0; block < 40; ++block) {
                    const Channels outputs = Play(effect, audio);
                    ASSERT_EQ(outputs[0], audio[0]);
                }
                host.join();
            }
        });
    }
    std::thread gui([&done] {
        Effect own;
        while (!done) {
            SetAveraging(own, own.GetValue(Effect::Averaging) > 0.5 ? 0.1 : 1);
            NyTrackList::Global().superResolution = !NyTrackList::Global().superResolution;
            // A shared pointer keeps the track usable here when its effect goes on another thread
            // in the meantime.
            for (const std::shared_ptr<NyAnalyzedTrack>& track : NyTrackList::Global().GetTracks()) {
                NyLoudnessMeter meter(NyLoudnessMeter::Momentary);
                track->Attach(meter);
                NyTrackLooks looks = track->GetLooks();
                looks.name.Append(u'!');
                track->SetLooks(looks);
                NyTrackList::Global().Report(NyTrackList::Change::Tracks);
                float curve[NySpectralAnalyzer::PointCount];
                const Sonogram sonogram(*track);
                track->spectrum.Update(own.GetSpectrumSettings());
                track->spectrum.GetDisplayCurve(curve);
                // Amplitudes 1 and 0.5 have the mean 0.75, which gives about 0.375, and the first
                // channel alone 0.5, so 0.6 leaves some room.
                ASSERT_LT(*std::max_element(std::begin(curve), std::end(curve)), 0.6f);
                meter.Reset();
                track->Detach(meter);
            }
        }
    });
    for (std::thread& thread : threads)
        thread.join();
    done = true;
    gui.join();
    // own ended with the GUI thread, so after the joins no instance is left to hold a track in the
    // list.
    EXPECT_TRUE(NyTrackList::Global().GetTracks().IsEmpty());
}
