/*
 * Checks how the plug-in shell keeps settings apart: by slot, by saved state, by the defaults for
 * new plug-ins, and by what belongs to the session and not to a plug-in. Most tests change one
 * shell, move its settings by a slot, a state or the defaults, and read them back, often from a
 * second shell. The rest deal with MIDI, allocations, loudness and the list of parameters.
 * SettingsFolder and the global NyTrackList are shared by the shells of a test, so the order in
 * which these are made and destroyed matters.
 */
#include "plugin/shell/NyVeltraneAudioEffectPlugin.h"

#include "analysis/QuellmereAudioEffectPlugin.h"
#include "io/xml/NyXmlItem.h"
#include "tests/support/Allocations.h"
#include "tests/support/GUIThread.h"
#include "tests/support/GainEffect.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/SettingsFolder.h"

#include <gtest/gtest.h>

#include <map>
#include <numbers>

namespace {

using Effect = QuellmereAudioEffectPlugin;

// The effect belongs to plugin, so plugin has to be declared first. The cast is unchecked and
// holds because the shell is made with the interface of that very effect.
struct Track {
    NyVeltraneAudioEffectPlugin plugin{"Quellmere", "Veltrane", QuellmereAudioEffectPluginInterface};
    Effect& effect = static_cast<Effect&>(plugin.GetEffect());
};

class ShellTest : public testing::Test {
protected:
    // Only for shells made with GainEffect::Factory, since neither this cast nor the one in
    // SetGain is checked.
    static double GainOf(NyVeltraneAudioEffectPlugin& shell)
    {
        return static_cast<GainEffect&>(shell.GetEffect()).GetDecibels();
    }
    static void SetGain(NyVeltraneAudioEffectPlugin& shell, double decibels)
    {
        static_cast<GainEffect&>(shell.GetEffect()).SetDecibels(decibels);
    }

    // Declared before plugin, so that the folder is there when the shell is made and goes only
    // after it.
    SettingsFolder folder;
    NyVeltraneAudioEffectPlugin plugin{"Gain", "Veltrane", GainEffect::Factory};
};

} // namespace

TEST_F(ShellTest, EachSlotKeepsItsSettings)
{
    EXPECT_EQ(plugin.GetPreviousSlot(), NyVeltraneAudioEffectPlugin::NoSlot);
    SetGain(plugin, 3);
    plugin.SelectSlot(2);
    EXPECT_EQ(GainOf(plugin), 0);
    SetGain(plugin, -2);
    plugin.SelectSlot(0);
    EXPECT_EQ(GainOf(plugin), 3);
    EXPECT_EQ(plugin.GetPreviousSlot(), 2);
    // 8 and -1 lie just outside the slots 0 to 7 and are ignored, so slot 0 stays current.
    plugin.SelectSlot(8);
    plugin.SelectSlot(-1);
    EXPECT_EQ(plugin.GetCurrentSlot(), 0);

    // The state is saved from a slot that was never changed, so the gains of slots 0 and 2 can
    // reach the other shell only by way of the stored slots.
    plugin.SelectSlot(3);
    const NySharedMemory state = plugin.SaveState();
    NyVeltraneAudioEffectPlugin other("Gain", "Veltrane", GainEffect::Factory);
    other.LoadState(state.Bytes());
    EXPECT_EQ(other.GetCurrentSlot(), 3);
    for (const auto& [slot, gain] : {std::pair(0, 3), std::pair(2, -2), std::pair(3, 0)}) {
        other.SelectSlot(slot);
        EXPECT_EQ(GainOf(other), gain) << slot;
    }
}

TEST_F(ShellTest, TheHostHearsOfTheValuesOfTheOtherSlot)
{
    struct Host final : NyAudioPluginAdapter {
        void SendAutomation(int index, double value) override { values[index] = value; }
        void SendBypassAutomation(bool) override { }
        void GenerateMIDIEvent(int, const NyMIDIMessage&) override { }
        void ReportLatency() override { }
        void ReportChange() override { }
        std::map<int, double> values;
    } host;
    plugin.hostAdapter = &host;
    plugin.SelectSlot(1);
    // The map has one entry for each index heard, so equal sizes mean that no parameter was left
    // out by the change of slot.
    EXPECT_EQ(std::ssize(host.values), plugin.GetParameterCount());
    for (const auto& [index, value] : host.values)
        EXPECT_EQ(value, plugin.GetParameter(index)) << index;
    // The host is local to this test while the shell belongs to the fixture and outlives it, so
    // the pointer must be cleared here.
    plugin.hostAdapter = nullptr;
}

TEST_F(ShellTest, AStateHasAllSlotsButTheCurrentOne)
{
    plugin.SelectSlot(3);
    NyXmlItem state("settings");
    plugin.Store({true, state});
    EXPECT_EQ(state.GetRequiredAttribute("PresetIndex"), "3");
    for (int i = 0; i < 8; ++i)
        EXPECT_EQ(state.HasSubItem(FormatText("Preset{0}", i)), i != 3);

    // The true and false passed to Store choose between writing the item and reading it. An index
    // outside 0 to 7 must leave the current slot at 3.
    for (const int noSlot : {8, -1, 99999}) {
        state.SetAttribute("PresetIndex", noSlot);
        plugin.Store({false, state});
        EXPECT_EQ(plugin.GetCurrentSlot(), 3) << noSlot;
    }
}

TEST_F(ShellTest, NewPluginsHaveTheDefaultSettingsInAllSlots)
{
    plugin.SelectSlot(5);
    SetGain(plugin, 7);
    plugin.SetDefaultSettingsToCurrent();
    NyVeltraneAudioEffectPlugin other("Gain", "Veltrane", GainEffect::Factory);
    // The defaults were taken in slot 5, yet a new shell starts in slot 0: the settings carry
    // over, the choice of slot does not.
    EXPECT_EQ(other.GetCurrentSlot(), 0);
    for (int i = 0; i < 8; ++i) {
        other.SelectSlot(i);
        EXPECT_EQ(GainOf(other), 7) << i;
    }
}

TEST_F(ShellTest, NewTracksKeepTheirOwnNamesUnderTheDefaultSettings)
{
    {
        Track track;
        const Track other;
        track.effect.GetTrack().SetLooks({"Kick in", NyColor::FromRGB(0, 0, 255), false, true});
        track.effect.view = Effect::Octaves;
        track.effect.SetShown(track.effect.GetTrack(), false);
        track.effect.SetShown(other.effect.GetTrack(), false);
        track.plugin.isBypassed = true;
        NyTrackList::Global().disabled = true;
        track.plugin.SetDefaultSettingsToCurrent();
    }
    Track tracks[3];
    EXPECT_FALSE(tracks[0].plugin.isBypassed);
    EXPECT_FALSE(NyTrackList::Global().disabled);
    for (int slot = 0; slot < NyVeltraneAudioEffectPlugin::SlotCount; ++slot) {
        for (int i = 0; i < 3; ++i) {
            tracks[i].plugin.SelectSlot(slot);
            const NyAnalyzedTrack& track = tracks[i].effect.GetTrack();
            const NyTrackLooks own = NyTrackLooks::Default(i);
            EXPECT_EQ(track.nameIndex, i) << slot;
            // Name and colour come from the number of the track, as several tracks called Kick in
            // could not be told apart. The two flags, false and true, come from the saved looks.
            EXPECT_EQ(track.GetLooks(), (NyTrackLooks{own.name, own.color, false, true})) << slot;
            EXPECT_EQ(tracks[i].effect.view, Effect::Octaves) << slot;
            // Both tracks were hidden when the defaults were saved, but such marks refer to tracks
            // of that session, so the new ones all show each other.
            for (const Track& other : tracks)
                EXPECT_TRUE(tracks[i].effect.IsShown(other.effect.GetTrack())) << slot;
        }
    }
}

TEST_F(ShellTest, SurroundsAreAsLoudWhicheverOtherChannelsAreAnalysed)
{
    float samples[ChannelLayout::GroupStride][20000] = {};
    float* channels[ChannelLayout::GroupStride];
    // The lambda takes each row by reference, so what it returns is a pointer into samples and not
    // into a copy.
    std::transform(std::begin(samples), std::end(samples), channels, [](auto& channel) { return channel; });
    for (int i = 0; i < 20000; ++i)
        samples[4][i] = static_cast<float>(0.1 * std::sin(2 * std::numbers::pi * 1000 * i / 44100));

    // The character at index 4 is 1 in all three, so the channel with the tone is always analysed.
    // The other channels are silent, and leaving them out must not make the tone count as a
    // different channel.
    for (const std::string_view analysed : {"11111111", "11101111", "00001100"}) {
        NyVeltraneAudioEffectPlugin analyser("Quellmere", "Veltrane", QuellmereAudioEffectPluginInterface);
        analyser.channels = ChannelLayout(1, true);
        for (std::size_t i = 0; i < analysed.size(); ++i)
            analyser.surroundChannels[i] = analysed[i] == '1';
        analyser.SetChannelMode(ChannelMode::Surround);
        NyAnalyzedTrack& track = static_cast<QuellmereAudioEffectPlugin&>(analyser.GetEffect()).GetTrack();
        for (const auto mode : {NyLoudnessMeter::Momentary, NyLoudnessMeter::Integrated}) {
            NyLoudnessMeter meter(mode);
            track.Attach(meter);
            // The 20000 frames last 0.45 s at 44100 Hz, enough for a momentary window of 0.4 s.
            // They are processed in place and used again, so the analyser has to pass them on
            // unchanged.
            analyser.ProcessAudio(channels, channels, 20000, true);
            // A sine of amplitude 0.1 has a mean square of 0.005, or -23.01 dB. The weight of 1.41
            // for surround channels adds 1.49 dB, which gives -21.52, or 1.48 above the reference
            // of -23.
            EXPECT_NEAR(meter.GetLoudness(), 1.48, 0.05) << analysed << ", mode " << mode;
            // The meter ends with this round while the track lives on into the next, so it has to
            // be detached first.
            track.Detach(meter);
        }
    }
}

TEST_F(ShellTest, SlotsAndPresetsLeaveAloneWhatBelongsToTheSession)
{
    Track track;
    const Track other;
    NyXmlItem preset;
    // Copied while the other track is still shown and the list enabled, so a preset that carried
    // either of them would undo the two changes below.
    track.plugin.CopySettingsTo(preset);
    track.effect.SetShown(other.effect.GetTrack(), false);
    NyTrackList::Global().disabled = true;
    track.plugin.LoadPreset(preset, nullptr);
    EXPECT_FALSE(track.effect.IsShown(other.effect.GetTrack()));
    EXPECT_TRUE(NyTrackList::Global().disabled);
    track.plugin.SelectSlot(1);
    EXPECT_TRUE(track.effect.IsShown(other.effect.GetTrack())) << "slots have check marks of their own";
    EXPECT_TRUE(NyTrackList::Global().disabled);
}

TEST_F(ShellTest, ProgramsSelectSlotsOnceThereWasAnEditor)
{
    const GUIThread gui;
    constexpr std::uint8_t program11[] = {0xC0, 11};
    plugin.ProcessMIDIEvent(0, program11);
    plugin.StartEditorUpdates();
    // Gives RunNext something to run. That the slot is still 0 after it shows that the program
    // sent before StartEditorUpdates was not kept for later.
    plugin.SetParameter(0, 1, false);
    ASSERT_TRUE(gui.RunNext());
    EXPECT_EQ(plugin.GetCurrentSlot(), 0);

    plugin.ProcessMIDIEvent(0, program11);
    EXPECT_EQ(plugin.GetCurrentSlot(), 0) << "not on the thread of the audio";
    ASSERT_TRUE(gui.RunNext());
    // There are 8 slots, and program 11 wraps around to 11 - 8 = 3.
    EXPECT_EQ(plugin.GetCurrentSlot(), 3);
}

TEST_F(ShellTest, TheThreadOfTheAudioAllocatesNothing)
{
    plugin.StartEditorUpdates();
    plugin.MIDIActivityEvent.Connect(&plugin, [] {});
    plugin.controllers.controllersEnabled = true;
    plugin.controllers.noteControllersEnabled = true;
    plugin.controllers.records[3].enabled.SetNormalised(1);
    plugin.controllers.noteRecords[3].enabled.SetNormalised(1);
    // Comes after the records are enabled, so that the messages below find controllers with their
    // targets already looked up.
    plugin.controllers.FindTargets();
    plugin.presetSwitch.enabled = true;
    // Looked up before the counting starts, so a search by name does not count against the audio
    // thread.
    const int trigger = plugin.parameters.FindByID("Preset trigger - next");

    float samples[2][64] = {};
    float* channels[] = {samples[0], samples[1]};
    // One block goes ahead of the counter, so whatever is set up only once is not counted.
    plugin.ProcessAudio(channels, channels, 64, true);
    const AllocationCounter allocations;
    for (int i = 0; i < 200; ++i) {
        for (const int status : {0x90, 0xB0, 0xC0, 0xD0, 0xE0}) {
            // The alternating 0 and 1 change the data from round to round, so no message merely
            // repeats the last one of its kind. The statuses are note on, controller, program,
            // channel pressure and pitch bend.
            const std::uint8_t message[] = {
                static_cast<std::uint8_t>(status), static_cast<std::uint8_t>(i % 2), 100};
            plugin.ProcessMIDIEvent(0, message);
        }
        plugin.SetParameter(trigger, i % 2, false);
        plugin.ProcessAudio(channels, channels, 64, true);
    }
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(ShellTest, TheAnalyserShowsHostsTheControllers)
{
    NyVeltraneAudioEffectPlugin analyser("Quellmere", "Veltrane", QuellmereAudioEffectPluginInterface);
    // An assertion, as the last index asked for below, 257, exists only if there are 258
    // parameters.
    ASSERT_EQ(analyser.GetParameterCount(), 258);
    EXPECT_EQ(analyser.GetParameterID(0), "MIDI controllers - Controller 1 Enabled");
    EXPECT_EQ(analyser.GetParameterID(160), "MIDI note controllers - Note controller 1 Enabled");
    EXPECT_EQ(analyser.GetParameterID(257), "Preset trigger - next");
    EXPECT_EQ(analyser.GetLatency(), 0);

    auto& effect = static_cast<QuellmereAudioEffectPlugin&>(analyser.GetEffect());
    effect.SetMode(QuellmereAudioEffectPlugin::Loudness);
    NyVeltraneAudioEffectPlugin other("Quellmere", "Veltrane", QuellmereAudioEffectPluginInterface);
    // The temporary from SaveState lives until the end of this statement, so its bytes stay valid
    // while they are loaded.
    other.LoadState(analyser.SaveState().Bytes());
    EXPECT_EQ(static_cast<QuellmereAudioEffectPlugin&>(other.GetEffect()).GetMode(), effect.GetMode());
}
