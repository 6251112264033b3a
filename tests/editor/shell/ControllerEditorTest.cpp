/*
 * Operates the window that assigns MIDI controllers, notes and a preset pedal, with its plug-in in
 * a VST2 host that consists of one callback. Tests click and type in the window, and send MIDI
 * with Play, which also plays a block and brings the editor up to date. They then compare the
 * texts in the window, the records of the plug-in and what the host has heard. That last map is
 * shared by the tests, so the fixture empties it before it makes a plug-in.
 */
#include "editor/shell/ControllerEditor.h"

#include "controls/buttons/NyButton.h"
#include "controls/lists/NyListBox.h"
#include "controls/values/NySwitcher.h"
#include "controls/values/NyTracker.h"
#include "plugin/vst2/NyAudioPluginVSTAdapter.h"
#include "tests/support/GainEffect.h"
#include "tests/support/GuiTest.h"

#include <map>

namespace {

struct Plugin : NyAudioEffectPluginToAudioPluginAdapter {
    Plugin()
        : NyAudioEffectPluginToAudioPluginAdapter("Louder", "Somebody", GainEffect::Factory)
    {
    }
    using NyAudioEffectPluginToAudioPluginAdapter::UpdateEditor; // else a thread asks for it, some time
};

std::map<int, float> automated; // what the host has heard

// Does not ask which plug-in calls, so the map suits one plug-in in the host at a time. The
// version it answers, 2400, is VST 2.4.
std::intptr_t CallHost(AEffect*, std::int32_t opcode, std::int32_t index, std::intptr_t, void*, float value)
{
    if (opcode == audioMasterAutomate)
        automated[index] = value;
    return opcode == audioMasterVersion ? 2400 : 0;
}

constexpr int Gain = 0; // the first parameter

// The window of a plug-in that lies in a host.
class ControllerEditorTest : public GuiTest {
protected:
    ControllerEditorTest()
    {
        automated.clear();
        auto made = std::make_unique<Plugin>();
        // Kept before the adapter takes ownership. The pointer is good until effClose.
        plugin = made.get();
        effect = (new NyAudioPluginVSTAdapter(CallHost, std::move(made)))->getAeffect();
    }
    ~ControllerEditorTest() override
    {
        // The window works on the plug-in, so it has to go before effClose ends that.
        editor.reset();
        effect->dispatcher(effect, effClose, 0, 0, nullptr, 0);
    }

    // Can be called again in a test. The new window is then built before the old one is destroyed.
    void OpenEditor(int controller = ControllerEditor::NoController, bool learns = false)
    {
        editor = std::make_unique<ControllerEditor>(*plugin, controller, learns);
        editor->ShowWindow();
        Settle();
    }
    // The same ID occurs in several panels, "Controller" for one in both "Controllers" and
    // "PresetSwitchTrigger", so the panel is found first and searched alone.
    template <class Control = NyControl>
    Control& In(const NyString& panel, const NyString& id)
    {
        NyControl& within = Find(panel, editor.get());
        return Find<Control>(id, &within);
    }
    NyString TextOf(const NyString& panel, const NyString& id)
    {
        return In<NyControlContent>(panel, id).GetContent()->GetText();
    }

    // The host plays a block, and the editor catches up.
    void PlayBlock()
    {
        // One silent sample on two channels is enough to make the plug-in process what is waiting.
        float samples[2]{};
        float* channels[] = {&samples[0], &samples[1]};
        effect->processReplacing(effect, channels, channels, 1);
        plugin->UpdateEditor();
        Pass(10);
    }
    void Play(std::uint8_t status, std::uint8_t first, std::uint8_t second)
    {
        VstMidiEvent event{.midiData = {status, first, second}};
        // Laid out like VstEvents, which ends in an array of pointers to the events. The second
        // pointer stays null, as the count is 1.
        struct {
            std::int32_t count = 1;
            std::intptr_t reserved = 0;
            VstMidiEvent* events[2];
        } list{.events = {&event}};
        effect->dispatcher(effect, effProcessEvents, 0, 0, &list, 0);
        // Events belong to the block that follows them, so it is played at once, while event and
        // list still exist.
        PlayBlock();
    }

    Plugin* plugin = nullptr;
    AEffect* effect = nullptr;
    std::unique_ptr<ControllerEditor> editor;
};

} // namespace

TEST_F(ControllerEditorTest, ALearntControllerMovesItsTargetAndIsInTheSavedState)
{
    OpenEditor();
    auto& list = In<NyListBox>("Controllers", "Controllers");
    // Rows and records count from 0, names from 1: row 2 is "Controller 3".
    Click(list, CenterOf(list.GetCheckBoxRect(2)));
    EXPECT_EQ(plugin->controllers.records[2].enabled.GetNormalised(), 0) << "the panel is off";

    ClickCaption(Find("Controllers"), "Enable");
    Click(list, CenterOf(list.GetCheckBoxRect(2)));
    Click(list, CenterOf(list.GetItemRect(2)));
    // Queued before the click on "Parameter", because that opens a dialog and the queued click has
    // to confirm it. The dialog then gives the first parameter, Gain.
    Then([&] { Click(Find("okbutton")); });
    Click(In("Controllers", "Parameter"));
    ClickCaption(In("Controllers", "MIDI"), "Learn");
    // 0xB1 is a control change on the second channel: the low half of the byte counts from 0, the
    // window from 1.
    Play(0xB1, 74, 0);
    EXPECT_EQ(list.GetItem(2).GetText(), "Gain");
    EXPECT_EQ(TextOf("Controllers", "Channel"), "2");
    EXPECT_EQ(TextOf("Controllers", "Controller"), "74 - Brightness");

    Play(0xB1, 74, 64);
    EXPECT_NEAR(plugin->GetParameter(Gain), 64 / 127.0, 1e-6);
    EXPECT_EQ(automated[plugin->parameters.FindByID("MIDI controllers - Controller 3 Enabled")], 1)
        << "the host would switch it off again with its next session";

    Plugin restored;
    NyXmlItem state("settings");
    // True writes the settings into the item, false in the next line reads them from it.
    plugin->Store({true, state});
    restored.Store({false, state});
    // The channel counts from 0 here, so 1 is the channel 2 that was learnt.
    restored.ProcessMIDIController({}, 1, 74, 0.25);
    EXPECT_NEAR(restored.GetParameter(Gain), 0.25, 1e-6);
}

TEST_F(ControllerEditorTest, EachRowThatLearnsFollowsTheLastMessageUntilTheWindowIsClosed)
{
    NyControllers& controllers = plugin->controllers;
    controllers.controllersEnabled = controllers.noteControllersEnabled = true;
    // Row 20 learns from the start. Selecting row 1 does not end that, so after the next click on
    // "Learn" both rows follow the messages.
    OpenEditor(20, true);
    In<NyListBox>("Controllers", "Controllers").SelectItem(1, true);
    ClickCaption(In("Controllers", "MIDI"), "Learn");
    ClickCaption(In("Notes", "MIDI"), "Learn");
    ClickCaption(Find("PresetSwitchTrigger"), "Learn");

    // A controller or the pitch-bend leaves the note row as it was, so 16 and 69 stay in the last
    // case. The note-on 0x9F on channel 16 changes both: the rows take its velocity as their
    // source and the note row takes key 69.
    const struct {
        std::uint8_t message[3];
        int channel, source, noteChannel, note;
        const char* shown;
    } cases[] = {
        {{0xB4, 3, 1}, 5, 3, 0, 48, "3"},
        {{0x9F, 69, 100}, 16, 131, 16, 69, "Velocity (on)"},
        {{0xE0, 0, 70}, 1, 129, 16, 69, "Pitch-bend"},
    };
    for (const auto& c : cases) {
        Play(c.message[0], c.message[1], c.message[2]);
        EXPECT_EQ(TextOf("PresetSwitchTrigger", "Controller"), NyString::FromConstant(c.shown));
        for (const int row : {1, 20}) {
            EXPECT_EQ(controllers.records[row].channel, c.channel);
            EXPECT_EQ(controllers.records[row].controller, c.source);
        }
        // Row 0 was never told to learn and keeps its controller.
        EXPECT_EQ(controllers.records[0].controller, 1);
        EXPECT_EQ(controllers.noteRecords[0].channel, c.noteChannel);
        EXPECT_EQ(controllers.noteRecords[0].note, c.note);
    }

    Click(Find("okbutton"));
    Play(0xB0, 7, 1);
    // Still the pitch-bend of the last case: with the window closed, controller 7 is no longer
    // learnt.
    EXPECT_EQ(controllers.records[1].controller, 129);
}

TEST_F(ControllerEditorTest, APedalThatIsBeingLearntStepsThroughNoPresets)
{
    plugin->presetSwitch.enabled = true;
    OpenEditor();
    ClickCaption(Find("PresetSwitchTrigger"), "Learn");
    constexpr int Pedal = 64;
    Play(0xB0, Pedal, 127);
    const auto press = [&](double value) { return plugin->presetSwitch.ApplyController(0, Pedal, value); };
    // Neither pressing nor releasing may step while the pedal is being learnt. Once the window is
    // closed, the same press answers one step.
    EXPECT_EQ(press(1), 0);
    EXPECT_EQ(press(0), 0);
    Click(Find("okbutton"));
    EXPECT_EQ(press(1), 1);
}

TEST_F(ControllerEditorTest, ATickSelectsItsRow)
{
    plugin->controllers.controllersEnabled = true;
    plugin->controllers.records[5].controller = 74;
    OpenEditor();
    auto& list = In<NyListBox>("Controllers", "Controllers");
    // Hits the box and not the row, yet the panel has to change to row 5.
    Click(list, CenterOf(list.GetCheckBoxRect(5)));
    EXPECT_EQ(list.GetCurrentIndex(), 5);
    EXPECT_EQ(TextOf("Controllers", "Controller"), "74 - Brightness");
}

TEST_F(ControllerEditorTest, ValuesAreThoseOfTheSelectedRowInTheUnitsOfItsTarget)
{
    NyControllers& controllers = plugin->controllers;
    controllers.controllersEnabled = true;
    controllers.SetTarget(controllers.records[1], Gain);
    OpenEditor();
    // Row 0 is selected at first and has no target, so its values are percentages.
    EXPECT_EQ(TextOf("Controllers", "MaxValue"), "100.0%");

    auto& list = In<NyListBox>("Controllers", "Controllers");
    Click(list, CenterOf(list.GetItemRect(1)));
    EXPECT_EQ(TextOf("Controllers", "MaxValue"), "+20.0 dB");
    // Gain runs from -20 to +20 dB, so -10 lies at 10 / 40 = 0.25. 99 is beyond the end and
    // becomes 1.
    for (const auto& [typed, place] : {std::pair(U"-10", 0.25), {U"99", 1}}) {
        In<NyTracker>("Controllers", "Value").EnterValueAsText();
        Type(typed);
        Key(NyKey::Enter);
        EXPECT_EQ(controllers.records[1].value.GetNormalised(), place);
    }

    // "Controller 2" is records[1]. 0.75 * 40 - 20 gives the +10.0 dB expected below.
    effect->setParameter(
        effect, plugin->parameters.FindByID("MIDI controllers - Controller 2 MaxValue"), 0.75f);
    PlayBlock();
    EXPECT_EQ(TextOf("Controllers", "MaxValue"), "+10.0 dB");

    // What the window remembers of itself is no setting of the plug-in.
    Click(list, CenterOf(list.GetCheckBoxRect(1)));
    Click(Find("okbutton"));
    OpenEditor();
    EXPECT_EQ(controllers.records[1].enabled.GetNormalised(), 1);
    // Row 0 was only shown, so opening the window again must not have written a value into it.
    EXPECT_EQ(controllers.records[0].value.GetNormalised(), 0);
}

TEST_F(ControllerEditorTest, APresetHoldsTheAssignmentsAndNothingElse)
{
    NyControllerRecord& record = plugin->controllers.records[0];
    plugin->controllers.SetTarget(record, Gain);
    record.enabled.SetNormalised(1);
    record.controller = 7;
    OpenEditor();
    // Queued first, as AppendPreset opens a dialog that has to be confirmed.
    Then([&] { Key(NyKey::Enter); });
    editor->presetManager.AppendPreset(editor.get());
    EXPECT_FALSE(plugin->presets.StepPreset(1)) << "it is no preset of the plug-in";

    record.controller = 1;
    NyXmlItem empty("settings");
    plugin->Store({false, empty});
    // A value that the stored assignments know nothing of. It has to survive the step to the
    // preset.
    plugin->SetParameter(Gain, 0.9, false);
    PlayBlock();
    EXPECT_EQ(TextOf("Controllers", "Controller"), "1 - Modulation wheel");

    // Emptied so that the entry checked at the end can come only from the preset.
    automated.clear();
    ASSERT_TRUE(editor->presetManager.StepPreset(1, editor.get()));
    EXPECT_EQ(TextOf("Controllers", "Controller"), "7 - Main volume");
    EXPECT_NEAR(plugin->GetParameter(Gain), 0.9, 1e-6);
    PlayBlock();
    EXPECT_EQ(automated[plugin->parameters.FindByID("MIDI controllers - Controller 1 Enabled")], 1);
}
