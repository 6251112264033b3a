/*
 * Sends raw MIDI messages to a plugin with one gain and checks where the gain goes. Send passes a
 * message to ProcessMIDIEvent, the records that are enabled and fit its source and channel turn it
 * into a value, and parameter 0 shows the result. Control and ControlByNotes have to set up a
 * record before it can follow anything. NyControllerRecord and NyPresetSwitch are also tested
 * alone, without a plugin. The last test follows the messages on to the editor.
 */
#include "plugin/NyAudioEffectPluginToAudioPluginAdapter.h"
#include "tests/support/GUIThread.h"
#include "tests/support/GainEffect.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/SettingsFolder.h"

#include <gmock/gmock.h>

namespace {

using testing::DoubleNear;

class NyControllersTest : public testing::Test {
protected:
    // Channels of a record count from 1, those in a status byte from 0, so a record for channel 3
    // answers to PitchBend | 2. With 0 a record is not tied to one channel.
    NyControllerRecord& Control(int index, int source, int channel = 0)
    {
        NyControllerRecord& record = plugin.controllers.records[index];
        SetUp(record, channel);
        record.controller = source;
        return record;
    }
    // Calling it again for the same index changes mode and note but keeps the record's value and
    // maxValue.
    NyNoteControllerRecord& ControlByNotes(int index, NyNoteControllerMode mode, int note = 48)
    {
        NyNoteControllerRecord& record = plugin.controllers.noteRecords[index];
        SetUp(record, 0);
        record.mode = mode;
        record.note = note;
        return record;
    }
    void Send(int status, int first, int second)
    {
        const std::uint8_t message[] = {static_cast<std::uint8_t>(status), static_cast<std::uint8_t>(first),
            static_cast<std::uint8_t>(second)};
        plugin.ProcessMIDIEvent(0, message);
    }
    double Gain() const { return plugin.GetParameter(0); }

    // Constructed before the plugin and destroyed after it.
    SettingsFolder folder;
    NyAudioEffectPluginToAudioPluginAdapter plugin{"Gain", "Veltrane", GainEffect::Factory};

private:
    void SetUp(NyMIDIAssignment& record, int channel)
    {
        plugin.controllers.controllersEnabled = true;
        plugin.controllers.noteControllersEnabled = true;
        record.enabled.SetNormalised(1);
        record.channel = channel;
        record.parameterName = "Gain";
        // Looks up the name set just above. A test that changes the name later has to have the
        // targets looked up again.
        record.FindTarget(plugin.parameters);
    }
};

constexpr int NoteOn = 0x90;
constexpr int NoteOff = 0x80;
constexpr int ControlChange = 0xB0;
constexpr int PitchBend = 0xE0;

} // namespace

TEST(NyControllerRecord, MovesWithinItsRange)
{
    struct Case {
        NyRangeMode mode;
        double value;
        double range;
        double atStart;
        double inTheMiddle;
        double atEnd;
    };
    // UpAndDown keeps the value in the middle and shrinks to fit: 0.9 is 0.1 from the end, which
    // leaves 0.8 to 1. FullRange keeps its width and moves instead: 0.9 with 0.4 would be 0.7 to
    // 1.1 and becomes 0.6 to 1. UpOnly and DownOnly start at the value. Interval goes from the
    // value to maxValue and ignores the range. An unknown mode stays at the value.
    const Case cases[] = {
        {NyRangeMode::UpAndDown, 0.9, 1, 0.8, 0.9, 1},
        {NyRangeMode::UpAndDown, 0.5, 0.4, 0.3, 0.5, 0.7},
        {NyRangeMode::FullRange, 0.9, 0.4, 0.6, 0.8, 1},
        {NyRangeMode::FullRange, 0.1, 0.4, 0, 0.2, 0.4},
        {NyRangeMode::UpOnly, 0.5, 1, 0.5, 0.75, 1},
        {NyRangeMode::DownOnly, 0.3, 1, 0.3, 0.15, 0},
        {NyRangeMode::Interval, 0.2, 0, 0.2, 0.45, 0.7},
        {static_cast<NyRangeMode>(9), 0.2, 1, 0.2, 0.2, 0.2},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(static_cast<int>(c.mode));
        NyControllerRecord record;
        record.rangeMode = c.mode;
        record.value.SetNormalised(c.value);
        record.range.SetNormalised(c.range);
        record.maxValue.SetNormalised(0.7);
        EXPECT_NEAR(record.MapControllerValue(0), c.atStart, 1e-12);
        EXPECT_NEAR(record.MapControllerValue(0.5), c.inTheMiddle, 1e-12);
        EXPECT_NEAR(record.MapControllerValue(1), c.atEnd, 1e-12);
        // Inverting swaps the two ends and moves neither.
        record.invert.SetNormalised(1);
        EXPECT_NEAR(record.MapControllerValue(0), c.atEnd, 1e-12);
        EXPECT_NEAR(record.MapControllerValue(1), c.atStart, 1e-12);
    }
}

TEST_F(NyControllersTest, EachSourceMovesItsTargets)
{
    // All three move the same gain, so each step below also shows that the other two keep still.
    Control(7, 7);
    Control(8, NyMIDISource::PitchBend, 3);
    Control(9, NyMIDISource::NoteOnVelocity);
    plugin.SetParameter(0, 0, true);

    Send(ControlChange, 7, 64);
    EXPECT_NEAR(Gain(), 64 / 127.0, 1e-6);
    Send(ControlChange, 8, 127);
    EXPECT_NEAR(Gain(), 64 / 127.0, 1e-6) << "another controller";
    Send(PitchBend, 127, 127);
    EXPECT_NEAR(Gain(), 64 / 127.0, 1e-6) << "another channel";
    Send(PitchBend | 2, 0, 0);
    EXPECT_EQ(Gain(), 0);
    Send(PitchBend | 2, 127, 127);
    EXPECT_EQ(Gain(), 1);
    Send(NoteOn, 60, 64);
    // Velocities count from 1, as 0 means the end of a note: (64 - 1) / 127.
    EXPECT_NEAR(Gain(), 63 / 127.0, 1e-12);
    // The velocity of a release moves nothing.
    Send(NoteOff, 60, 127);
    EXPECT_NEAR(Gain(), 63 / 127.0, 1e-12);

    plugin.controllers.controllersEnabled = false;
    Send(ControlChange, 7, 0);
    EXPECT_NEAR(Gain(), 63 / 127.0, 1e-12);
}

TEST_F(NyControllersTest, TheLastRecordWinsAndOneWithoutTargetMovesNothing)
{
    Control(0, 1).value.SetNormalised(1);
    Control(31, 1).value.SetNormalised(0.25);
    // Still has the gain as its target until FindTargets looks again.
    Control(2, 1).parameterName = "Resonance";
    plugin.controllers.FindTargets();
    Send(ControlChange, 1, 0);
    // Both records follow controller 1. The one with the higher index is applied last, so its 0.25
    // replaces the 1.
    EXPECT_EQ(Gain(), 0.25);
    EXPECT_EQ(plugin.controllers.records[2].parameterIndex, -1);
    // The name is kept though nothing bears it, so that it can be found if such a parameter
    // appears.
    EXPECT_EQ(plugin.controllers.records[2].parameterName, "Resonance");
}

TEST_F(NyControllersTest, NotesGiveTheirPitch)
{
    struct Case {
        NyNoteControllerMode mode;
        int note;
        double value;
    };
    // The values fit a scale from 20 Hz to 20 kHz on which key 60, with the record's note at 48,
    // is 523.25 Hz. Logarithmic gives log10(523.25 / 20) / 3 = 0.47256, and linear gives (523.25 -
    // 20) / 19980 = 0.02519.
    const Case cases[] = {
        {NyNoteControllerMode::Logarithmic, 60, 0.47256},
        {NyNoteControllerMode::Logarithmic, 48, 0.37222},
        {NyNoteControllerMode::Logarithmic, 96, 0.77359},
        {NyNoteControllerMode::Linear, 60, 0.02519},
        {NyNoteControllerMode::Linear, 69, 0.04304},
    };
    for (const Case& c : cases) {
        ControlByNotes(0, c.mode);
        Send(NoteOn, c.note, 100);
        EXPECT_NEAR(Gain(), c.value, 1e-5) << c.note;
        // Ends the note, so that none is left sounding for the bends below.
        Send(NoteOff, c.note, 0);
    }

    // The bend follows as long as a note sounds, the pedal included.
    constexpr int pedal = 64;
    // A twelfth of an octave: log10(2) / 3 / 12. A full bend moves the note by this much.
    constexpr double semitone = 0.0083619; // of the logarithmic range
    NyNoteControllerRecord& record = ControlByNotes(0, NyNoteControllerMode::Logarithmic);
    Send(NoteOn, 60, 100);
    Send(ControlChange, pedal, 127);
    Send(NoteOff, 60, 0);
    Send(PitchBend, 127, 127);
    EXPECT_NEAR(Gain(), 0.47256 + semitone, 1e-5);
    // Lifting the pedal ends the note, so the next bend moves nothing.
    Send(ControlChange, pedal, 0);
    Send(PitchBend, 0, 0);
    EXPECT_NEAR(Gain(), 0.47256 + semitone, 1e-5);
    Send(NoteOn, 60, 100);
    // The bend was remembered all the same, and the new note starts with it.
    EXPECT_NEAR(Gain(), record.NoteToValue(60, -1), 1e-12);
    Send(PitchBend, 0, 64);
    EXPECT_NEAR(Gain(), 0.47256, 1e-5);
}

TEST_F(NyControllersTest, EachRecordBendsTheNoteThatItFollowed)
{
    NyNoteControllerRecord& first = ControlByNotes(0, NyNoteControllerMode::Logarithmic);
    NyNoteControllerRecord& second = ControlByNotes(1, NyNoteControllerMode::Logarithmic);
    first.channel = 1;
    second.channel = 2;
    Send(NoteOn, 60, 100);
    const double unbent = Gain();
    // Channel 2, which only the second record hears.
    Send(PitchBend | 1, 127, 127);
    EXPECT_EQ(Gain(), unbent) << "the second has no note yet";
    Send(NoteOn | 1, 72, 100);
    Send(PitchBend, 127, 127);
    // The bend on channel 1 starts from key 60, though key 72 came later on the other channel.
    EXPECT_NEAR(Gain(), first.NoteToValue(60, 1), 1e-12);

    // The releases arrive while the records are off and have to be counted even so. Otherwise the
    // bend below would still find a note to follow.
    plugin.controllers.noteControllersEnabled = false;
    Send(NoteOff, 60, 0);
    Send(NoteOff | 1, 72, 0);
    plugin.controllers.noteControllersEnabled = true;
    Send(PitchBend, 0, 0);
    EXPECT_NEAR(Gain(), first.NoteToValue(60, 1), 1e-12) << "no note sounds";
}

TEST_F(NyControllersTest, NotesSwitch)
{
    plugin.SetParameter(0, 0, true);
    ControlByNotes(0, NyNoteControllerMode::OnOffAllOctaves, 50).value.SetNormalised(0.125);
    const auto gainAfter = [&](int status, int note) {
        Send(status, note, 100);
        return Gain();
    };
    EXPECT_EQ(gainAfter(NoteOn, 51), 0);
    // 62 is an octave above 50. Pressing it gives maxValue, and releasing it gives the value.
    EXPECT_EQ(gainAfter(NoteOn, 62), 1);
    EXPECT_EQ(gainAfter(NoteOff, 62), 0.125);

    NyNoteControllerRecord& record = ControlByNotes(0, NyNoteControllerMode::Switch, 50);
    EXPECT_EQ(gainAfter(NoteOn, 50), 1);
    EXPECT_EQ(gainAfter(NoteOff, 50), 1);
    // In this mode another octave does not count, and a release does nothing either. Only the next
    // press of the same key goes back.
    EXPECT_EQ(gainAfter(NoteOn, 62), 1);
    EXPECT_EQ(gainAfter(NoteOn, 50), 0.125);
    // The second value may lie above or below the first, or be equal to it.
    for (const auto& [first, second] : {std::pair(0.0, 0.375), {0.625, 0.875}, {0.75, 0.25}, {0.5, 0.5}}) {
        record.value.SetNormalised(first);
        record.maxValue.SetNormalised(second);
        // Starts at the first value, so the next press has to lead to the second.
        plugin.SetParameter(0, first, true);
        EXPECT_EQ(gainAfter(NoteOn, 50), second);
        EXPECT_EQ(gainAfter(NoteOn, 50), first);
    }
}

TEST(NyPresetSwitch, StepsOnceWhenAThirdIsCrossed)
{
    NyPresetSwitch presetSwitch;
    presetSwitch.controller = 20;
    presetSwitch.channel = 2;
    EXPECT_EQ(presetSwitch.ApplyController(1, 20, 0), 0);
    presetSwitch.enabled = true;
    EXPECT_EQ(presetSwitch.ApplyController(0, 20, 0), 0);
    // 0.5 only tells where the controller rests. Entering the lower third steps down, entering the
    // upper third steps up, and returning to the middle does nothing. 2/3 already belongs to the
    // upper third, but 1/3 is still in the middle. A jump from 0.1 to 1 is one step, not two.
    const std::pair<double, int> moves[] = {{0.5, 0}, {0.2, -1}, {0.25, 0}, {0.5, 0}, {0.7, 1}, {0.9, 0},
        {0.5, 0}, {2.0 / 3, 1}, {1.0 / 3, 0}, {0.1, -1}, {1, 1}, {0, -1}};
    for (const auto& [value, step] : moves)
        EXPECT_EQ(presetSwitch.ApplyController(1, 20, value), step) << value;

    // The first value of a controller tells where it rests. Only a button jumps to the end.
    const std::pair<double, int> touches[] = {{0.9, 0}, {0, 0}, {0.3, 0}, {1, 1}};
    for (const auto& [value, step] : touches) {
        // A new number each time makes each value the first of its controller.
        presetSwitch.controller = presetSwitch.controller + 1;
        EXPECT_EQ(presetSwitch.ApplyController(1, presetSwitch.controller, value), step) << value;
    }
    presetSwitch.enabled = false;
    EXPECT_EQ(presetSwitch.ApplyController(1, presetSwitch.controller, 0), 0);
    presetSwitch.enabled = true;
    EXPECT_EQ(presetSwitch.ApplyController(1, presetSwitch.controller, 0.1), 0) << "it went there unheard";

    presetSwitch.controller = NyMIDISource::NoteOnVelocity;
    // The velocity is 0, so it is the start of the note that steps, not its strength.
    NyMIDINoteEvent note{{0, 0}, 1, 60, 0, true};
    EXPECT_EQ(presetSwitch.ApplyNote(note), 1);
    note.isOn = false;
    EXPECT_EQ(presetSwitch.ApplyNote(note), 0);
}

TEST_F(NyControllersTest, TheEditorHearsWhatArrives)
{
    std::vector<std::array<int, 3>> heard;
    const auto listen = [&](const NyOnItemParams<NyMIDIActivity>& params) {
        heard.push_back({params.item.channel, params.item.source, params.item.note});
    };
    // Nobody listens yet, so this one must not turn up in the list.
    Send(ControlChange, 1, 0);
    plugin.MIDIActivityEvent.Connect(&plugin, listen);
    plugin.StartEditorUpdates();
    const GUIThread gui;
    Send(ControlChange | 4, 7, 0);
    Send(NoteOn | 15, 60, 100);
    for (int i = 0; i < 1000; ++i) // a full mailbox loses the rest
        Send(PitchBend, 0, 0);
    ASSERT_TRUE(gui.RunNext());
    // How many got through is left open. The first three must be there in the order they were
    // sent.
    ASSERT_GT(heard.size(), 2u);
    // Channels are reported from 1, and the note is -1 for whatever is not a note.
    EXPECT_THAT(heard[0], testing::ElementsAre(5, 7, -1));
    EXPECT_THAT(heard[1], testing::ElementsAre(16, NyMIDISource::NoteOnVelocity, 60));
    EXPECT_THAT(heard[2], testing::ElementsAre(1, NyMIDISource::PitchBend, -1));
}
