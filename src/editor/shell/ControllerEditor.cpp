/*
 * Builds a window with one panel for controllers, one for notes and one for the preset switch, and
 * connects them to the plug-in's state. Edits go through bindings into that state, and incoming
 * MIDI can write channels and numbers there while something is learning. Learnt values and changed
 * parameters do not refresh the window directly but start a timer, whose tick calls Actualise for
 * the three panels. The panels must exist before the events are connected, since the handlers use
 * the panel pointers. Presets are written and read by one routine under the editor lock.
 */
#include "editor/shell/ControllerEditor.h"

#include "controls/buttons/NyButton.h"
#include "dialogs/presets/PresetButtons.h"
#include "editor/shell/AssignmentPanel.h"
#include "gui/layouts/Layouts.h"
#include "io/NyModule.h"
#include "values/NyValueList.h"
#include "values/NyValueNumber.h"

namespace {

constexpr char WindowHelp[] =
    "<name>MIDI settings</name> window lets you configure, how the plugin reacts to various MIDI messages. "
    "You can use MIDI controllers, MIDI notes and you can also configure a controller to switch between "
    "presets, which is especially useful for realtime performances.";

constexpr char ControllersHelp[] = "<name>Controllers panel</name> contains settings of MIDI controllers.";
constexpr char ValueHelp[] = "<name>Value</name> defines center value (or minimum in case "
                             "<reference>interval mode</reference> is used).";
constexpr char MaxValueHelp[] =
    "<name>Max value</name> defines maximum value in case <reference>interval mode</reference> is used.";
constexpr char DepthHelp[] =
    "<name>Depth</name> defines the value range, size of the interval from which the values are used.";
constexpr char RangeModeHelp[] =
    "<name>Range mode</name> defines which values the controller reaches."
    "<p><b>Up and down</b> moves equally far to both sides of the value, and less far where an end is near: "
    "a value of 10% and a depth of 100% give 0% to 20%."
    "<p><b>Full range</b> always uses the whole depth, as near to the value as it fits: with a depth of 50%, "
    "a value of 10% gives 0% to 50%, and a value of 50% gives 25% to 75%."
    "<p><b>Up only</b> goes up from the value: a value of 10% and a depth of 50% give 10% to 60%."
    "<p><b>Down only</b> goes down from the value in the same way."
    "<p><b>Interval</b> goes from the value to the max value, whatever the depth.";
constexpr char InvertHelp[] =
    "<name>Invert</name> checkbox inverts the controller shape, so minimum becomes maximum etc.";

constexpr char NotesHelp[] = "<name>Notes panel</name> contains settings of MIDI note controllers, thus if "
                             "you want to control parameters using MIDI keys.";
constexpr char NoteHelp[] =
    "<name>Note</name> defines controller's target MIDI note. It is used only in On/off mode.";
constexpr char ModeHelp[] =
    "<name>Mode</name> controls how the controller works."
    "<p><b>Linear</b> and <b>Logarithmic</b> follow the note that is played, with 20 Hz at the min value and "
    "20 kHz at the max value. The logarithmic one makes each semitone an equal step, as most frequency "
    "parameters do."
    "<p><b>On/Off</b> sets the max value while the note is held, and the min value when it is released."
    "<p><b>Switch</b> changes between the two values each time the note is played."
    "<p>The modes for <b>all octaves</b> take the note in whichever octave it is played.";
constexpr char NoteMinValueHelp[] = "<name>Min value</name> defines minimum value for the target parameter.";
constexpr char NoteMaxValueHelp[] = "<name>Max value</name> defines maximum value for the target parameter.";

constexpr char PresetSwitchHelp[] =
    "<name>Preset switch trigger panel</name> lets you select a MIDI controller, which will switch presets. "
    "It provides the same action as clicking the arrows next to the main preset button. When the controller "
    "value gets below 33%, previous preset is loaded. When the controller value gets above 66%, next preset "
    "is loaded.";

constexpr int MinimalWidth = 600;
constexpr int LastNote = 127;

// Reaches into the record that is selected in a panel at the time.
template <class Record>
struct Selection {
    // Both functions copy the Selection, and with it only a reference to the panel. The Selection
    // may thus be a local variable, but the panel must outlive the bindings. The inner T{} reads
    // the field's plain value, which is then cast to the int that the value classes work with.
    template <class T>
    NyValueBinding<int> Field(NyRelaxed<T> Record::*field) const
    {
        return {[*this, field] { return static_cast<int>(T{Get().*field}); },
            [*this, field](int value) { Get().*field = static_cast<T>(value); }};
    }
    // The return type is spelled out because a lambda would otherwise return a copy of the
    // parameter, and changes would never reach the record.
    AssignmentPanel::GetParameter Parameter(NyPluginParameter Record::*parameter) const
    {
        return [*this, parameter]() -> NyPluginParameter& { return Get().*parameter; };
    }
    // The cast holds only if the panel was built from records of this same type, so the Record of
    // a Selection must match the list given to its panel.
    Record& Get() const { return static_cast<Record&>(panel.GetSelected()); }

    const AssignmentPanel& panel;
};

// Gives pointers to the records themselves, which must therefore stay where they are while a panel
// uses them. There must be exactly NyControllers::Count records: more would run past the array,
// and fewer would leave pointers without a value.
AssignmentPanel::Assignments ListAssignments(auto& records)
{
    AssignmentPanel::Assignments assignments;
    std::ranges::transform(records, assignments.begin(), [](auto& record) { return &record; });
    return assignments;
}

// Serves both directions: the first member of the context is true for writing the preset and false
// for reading it. The lock is released on return, so whatever follows in the callers runs without
// it.
void StoreControllers(NyAudioEffectPluginToAudioPluginAdapter& plugin, const NyStoreContext& context)
{
    const NyLockGuard guard(plugin.editorLock);
    plugin.controllers.Store(context);
}

} // namespace

ControllerEditor::ControllerEditor(
    NyAudioEffectPluginToAudioPluginAdapter& ofPlugin, int controller, bool learns)
    : NyWindow(nullptr, "MIDISettings", Translate("MIDI settings"))
    , presetManager(*this, ofPlugin.presets.prefix + "Controllers")
    , plugin(ofPlugin)
{
    SetHelp(Translate(WindowHelp));
    saving.saveSubControlState = false; // what the controls show belongs to the plug-in
    geometry.minClientSize.x = MinimalWidth;

    AddPresetButtons(presetManager, *this);
    AddControllersPanel();
    AddNotesPanel();
    AddPresetSwitchPanel();
    NyDialogButtonBar::CreateOkCancel(*this, false);

    plugin.MIDIActivityEvent.Connect(this, &ControllerEditor::OnMIDIActivity);
    plugin.SettingsChangedEvent.Connect(this, &ControllerEditor::Actualise);
    plugin.controllers.ConnectToChanges(this, [this] { OnControllerParameterChanged(); });

    // NoController, being -1, fails this test, as does an index of NyControllers::Count or more.
    // The selection then stays as it is and nothing starts to learn.
    if (controller >= 0 && controller < NyControllers::Count) {
        controllersPanel->SelectRow(controller);
        controllersPanel->learning[controller] = learns;
    }
    // Follows the selection, so that the details show the requested controller from the start.
    Actualise();
}

ControllerEditor::~ControllerEditor()
{
    // Hides the window while this class is still whole. Once the base destructor runs, virtual
    // calls no longer reach overrides such as OnBecameHidden.
    Hide();
}

void ControllerEditor::AddControllersPanel()
{
    using enum AssignmentPanel::Units;
    using Record = NyControllerRecord;
    auto& panel = Add<AssignmentPanel>("Controllers", "Controllers", plugin.controllers.controllersEnabled,
        plugin, ListAssignments(plugin.controllers.records));
    const Selection<Record> selected{panel};

    panel.AddSourceSwitcher(panel.GetSourceForm(), selected.Field(&Record::controller));
    panel.AddTracker("Value", "Value", ValueHelp, OfTarget, selected.Parameter(&Record::value));
    panel.AddTracker("MaxValue", "Max value", MaxValueHelp, OfTarget, selected.Parameter(&Record::maxValue));
    // The depth is the size of an interval and not a position on the target's scale, so it stays
    // in percent while the two values take the target's units.
    panel.AddTracker("Depth", "Depth", DepthHelp, Percent, selected.Parameter(&Record::range));
    panel.AddSwitcher(panel.GetValuesForm(), "RangeMode", "Range mode", RangeModeHelp,
        std::make_unique<NyValueEnum<NyRangeMode>>(selected.Field(&Record::rangeMode)));
    panel.AddCheckBox("Invert", InvertHelp, selected.Parameter(&Record::invert));

    AddPanel(panel, ControllersHelp);
    controllersPanel = &panel;
}

void ControllerEditor::AddNotesPanel()
{
    using enum AssignmentPanel::Units;
    using Record = NyNoteControllerRecord;
    auto& panel = Add<AssignmentPanel>("Notes", "NoteControllers", plugin.controllers.noteControllersEnabled,
        plugin, ListAssignments(plugin.controllers.noteRecords));
    const Selection<Record> selected{panel};

    panel.AddSwitcher(panel.GetSourceForm(), "Note", "Note", NoteHelp,
        std::make_unique<NyValueNumber<int>>(selected.Field(&Record::note), 0, LastNote, &NyUnit::Note));
    panel.AddSwitcher(panel.GetValuesForm(), "Mode", "Mode", ModeHelp,
        std::make_unique<NyValueEnum<NyNoteControllerMode>>(selected.Field(&Record::mode)));
    // The lower value of a note record is kept in its field named value; there is no separate
    // minimum to bind.
    panel.AddTracker("MinValue", "Min value", NoteMinValueHelp, OfTarget, selected.Parameter(&Record::value));
    panel.AddTracker(
        "MaxValue", "Max value", NoteMaxValueHelp, OfTarget, selected.Parameter(&Record::maxValue));

    AddPanel(panel, NotesHelp);
    notesPanel = &panel;
}

void ControllerEditor::AddPresetSwitchPanel()
{
    auto& panel = Add<MIDIPanel>("PresetSwitchTrigger", plugin.presetSwitch.enabled);
    panel.SetCaption(Translate("Preset switch trigger"), NyCaptionType::Normal);
    // There is just one preset switch, so its fields are bound by address, without a Selection
    // that looks up a row.
    panel.AddLearnButton(panel, &plugin.presetSwitch.isLearning);
    panel.AddLayout<NyLayoutGrid>(4); // two switchers with their labels
    panel.AddChannelSwitcher(panel, &plugin.presetSwitch.channel);
    panel.AddSourceSwitcher(panel, &plugin.presetSwitch.controller);

    AddPanel(panel, PresetSwitchHelp);
    presetSwitchPanel = &panel;
}

void ControllerEditor::AddPanel(MIDIPanel& panel, const NyString& help)
{
    panel.SetHelp(Translate(help));
    AddLayout<NyLayoutTop>().Add(panel);
}

void ControllerEditor::Actualise()
{
    controllersPanel->Actualise();
    notesPanel->Actualise();
    presetSwitchPanel->Actualise();
}

// A window that was closed learns nothing: nobody would see what becomes of the assignments.
void ControllerEditor::OnMIDIActivity(const NyOnItemParams<NyMIDIActivity>& heard)
{
    if (!IsWindowVisible())
        return;
    const auto& [channel, source, note] = heard.item;
    // Stores the channel together with the number, then asks for a refresh, as these fields are
    // written directly and not through controllers.SetValue.
    const auto learn = [&](NyRelaxed<int>& learntChannel, NyRelaxed<int>& learnt, int number) {
        learntChannel = channel;
        learnt = number;
        OnControllerParameterChanged();
    };

    // One message serves all rows that are learning, in both lists. The flags stay set, so a later
    // message overwrites an earlier one: source 7 followed by source 10 leaves 10 in the record.
    for (int i = 0; i < NyControllers::Count; ++i) {
        if (NyControllerRecord& record = plugin.controllers.records[i]; controllersPanel->learning[i])
            learn(record.channel, record.controller, source);
        // Messages without a note are passed over here, so moving a controller cannot overwrite
        // the note or channel of a learning note row.
        if (NyNoteControllerRecord& record = plugin.controllers.noteRecords[i];
            notesPanel->learning[i] && note != NyMIDIActivity::NoNote)
            learn(record.channel, record.note, note);
    }
    if (plugin.presetSwitch.isLearning)
        learn(plugin.presetSwitch.channel, plugin.presetSwitch.controller, source);
}

// Changes come by the hundred. They are shown together, when the events are through.
void ControllerEditor::OnControllerParameterChanged()
{
    // A running timer means that a refresh is already due. Of a hundred changes in a row the first
    // starts it and the other ninety-nine do nothing.
    if (IsWindowVisible() && !IsTimerRunning())
        StartTimer(1);
}

void ControllerEditor::OnTimer()
{
    // Stopped first, which makes the timer fire once per start and lets a change that arrives
    // during Actualise start it again.
    StopTimer();
    Actualise();
}

bool ControllerEditor::StorePreset(NyXmlItem& preset, const PresetStoring& storing)
{
    // The window may be gone once the question for a name returns, so the watch is tested before
    // plugin is used. False tells the caller that nothing was stored.
    const NyWatched watched(this);
    if (!AskNewPresetName(preset, storing) || !watched)
        return false;
    StoreControllers(plugin, {true, preset});
    return true;
}

bool ControllerEditor::LoadPreset(NyXmlItem& preset, NyObject*)
{
    StoreControllers(plugin, {false, preset});
    // The records must be loaded before their values are sent out. The guard in StoreControllers
    // has ended by now, so the sending happens outside that lock.
    plugin.controllers.SendAllAutomation();
    Actualise();
    return true;
}
