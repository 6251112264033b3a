/*
 * Moves plug-in parameters from MIDI controllers, notes and pitch bend, and steps through presets
 * by MIDI. Each event runs through the records that are switched on and take its channel; a record
 * maps the event to a value between its own limits, and Move sets its target by index. The target
 * is stored by name, and the index is found again from it after loading or when the set of
 * parameters changes. Some settings of the records are themselves host parameters, so
 * AddParameters has to run before their adapters can report changes.
 */
#include "plugin/NyControllers.h"

#include "core/text/Quantities.h"
#include "effect/ParameterFactory.h"
#include "plugin/StoredValues.h"

#include <cmath>

namespace {

// Stored channels run from 0 to 16. In NyPresetSwitch, 0 takes every channel and 1 to 16 stand for
// the MIDI channels 0 to 15.
constexpr int LastChannel = 16;
constexpr int LastNote = 127;
constexpr int LastSource = NyMIDISource::NoteOnVelocity;

constexpr char ControllerList[] = "Controllers";
constexpr char NoteControllerList[] = "NoteControllers";

// Stores a record of a list as the child with its name. One that is off and has no target needs no child.
template <class Record>
void StoreRecord(
    NyXmlItem& list, const NyString& name, bool isStoring, Record& record, const HostParameters& parameters)
{
    if (isStoring) {
        // Children from an earlier save go first, so storing twice into one document leaves no
        // second record of that name.
        list.DeleteSubItemsNamed(name);
        if (record.enabled.GetNormalised() > 0 || !record.parameterName.IsEmpty())
            record.Store({true, list.AddSubItem(name)}, parameters);
    } else if (NyXmlItem* const item = list.FindSubItem(name)) {
        record.Store({false, *item}, parameters);
    } else {
        // A state without this child switches the record off. Its other settings keep their values
        // and do nothing until it is switched on.
        record.enabled.SetNormalised(0);
    }
}

} // namespace

void NyMIDIAssignment::FindTarget(const HostParameters& parameters)
{
    // The index is derived from the name and goes stale when parameters are added or removed, so
    // this must run again then.
    parameterIndex = parameters.FindByStoredName(parameterName);
}

void NyMIDIAssignment::StoreTarget(const NyStoreContext& context, const HostParameters& parameters)
{
    if (context.isStoring) {
        context.item.SetAttribute("ParameterName", parameterName);
    } else {
        parameterName = context.GetAttribute("ParameterName");
        FindTarget(parameters);
    }
}

// Takes a controller position from 0 to 1 and gives the target's value. With settings between 0
// and 1, the result stays there in each mode.
double NyControllerRecord::MapControllerValue(double moved) const
{
    // Inverting comes before the modes, so they all turn round alike: a controller at 0.2 counts
    // as 0.8.
    const double up = invert.GetNormalised() > 0 ? 1 - moved : moved;
    const double swing = 2 * up - 1; // -1 to 1
    const double center = value.GetNormalised();
    const double whole = range.GetNormalised();
    const double half = whole / 2;
    switch (rangeMode) {
    case NyRangeMode::UpAndDown:
        // The swing shrinks to the nearer end, so the center stays in the middle: center 0.3 with
        // the whole range gives 0 to 0.6.
        return center + swing * std::min({half, center, 1 - center});
    case NyRangeMode::FullRange:
        // Here the center gives way and the range stays whole: center 0.1 with range 0.5 moves to
        // 0.25 and gives 0 to 0.5.
        return std::max(std::min(center, 1 - half), half) + swing * half;
    case NyRangeMode::UpOnly:
        // The range is cut at the top: from 0.8 with range 0.5 it reaches 1, not 1.3.
        return center + up * std::min(whole, 1 - center);
    case NyRangeMode::DownOnly:
        return center - up * std::min(whole, center);
    case NyRangeMode::Interval:
        // The range setting plays no part here. With 0.8 and a maximum of 0.2, the value falls as
        // the controller rises.
        return center + up * (maxValue.GetNormalised() - center);
    }
    return center;
}

void NyControllerRecord::Store(const NyStoreContext& context, const HostParameters& parameters)
{
    StoreValue(context, "Enabled", enabled, 0);
    StoreTarget(context, parameters);
    StoreValue(context, "Value", value, 0);
    StoreValue(context, "MaxValue", maxValue, 0);
    StoreValue(context, "Range", range, 1);
    StoreValue(context, "Channel", channel, 0, LastChannel);
    StoreValue(context, "Controller", controller, 1, LastSource);
    StoreValue(context, "Invert", invert, 0);
    // The mode is kept as a number, so the order of NyRangeMode is part of the stored format. The
    // clamp holds on to known modes and needs UpAndDown first and Interval last.
    if (context.isStoring)
        context.item.SetAttribute("FullRange", static_cast<int>(NyRangeMode{rangeMode}));
    else
        rangeMode = std::clamp(ReadValue(context.item, "FullRange", NyRangeMode::UpOnly),
            NyRangeMode::UpAndDown, NyRangeMode::Interval);
}

// Turns a note into its frequency, finds the place of that between 20 and 20000 Hz, and lays the
// place between the two values. At 200 Hz the logarithmic place is 1/3, the linear one about
// 0.009.
double NyNoteControllerRecord::NoteToValue(int played, double pitchBend) const
{
    constexpr double Lowest = 20;
    constexpr double Highest = 20000;
    // The bend counts in semitones, so 12 more double the frequency.
    const double frequency = FrequencyOfNote60 * std::exp2((played + pitchBend - 60) / 12);
    const double place = mode == NyNoteControllerMode::Logarithmic
        ? std::log(frequency / Lowest) / std::log(Highest / Lowest)
        : (frequency - Lowest) / (Highest - Lowest);
    return value.GetNormalised() + place * (maxValue.GetNormalised() - value.GetNormalised());
}

bool NyNoteControllerRecord::IsForNote(int played) const
{
    constexpr int Octave = 12;
    const bool isForAllOctaves =
        mode == NyNoteControllerMode::OnOffAllOctaves || mode == NyNoteControllerMode::SwitchAllOctaves;
    // With note 48 set, a played 60 matches in the modes for all octaves, as both leave 0 when
    // divided by 12.
    return isForAllOctaves ? played % Octave == note % Octave : played == note;
}

void NyNoteControllerRecord::Store(const NyStoreContext& context, const HostParameters& parameters)
{
    StoreValue(context, "Enabled", enabled, 0);
    StoreTarget(context, parameters);
    StoreValue(context, "Channel", channel, 0, LastChannel);
    StoreValue(context, "Note", note, 48, LastNote);
    StoreValue(context, "Value", value, 0);
    StoreValue(context, "MaxValue", maxValue, 1);
    const NyNoteControllerMode usual = NyNoteControllerMode::Logarithmic;
    if (context.isStoring) {
        context.item.SetAttribute("Mode", GetIdentifier(NyNoteControllerMode{mode}));
        return;
    }
    // GetAttribute without a name reads the attribute that HasAttribute has just found, so no
    // other lookup may come between the two.
    mode = context.item.HasAttribute("Mode")
        ? ParseIdentifier<NyNoteControllerMode>(context.item.GetAttribute())
        : usual;
    // Read after the mode, so it wins where a document has both.
    if (context.item.HasAttribute("Logarithmic")) // of older versions
        mode = NyStringUtils::TextToInt64(context.item.GetAttribute()) != 0 ? usual
                                                                            : NyNoteControllerMode::Linear;
}

NyControllers::NyControllers(NyAudioPlugin& owner)
    : plugin(owner)
{
    for (int i = 0; i < Count; ++i) {
        const auto head = [](NyRelaxed<bool>& flag) {
            return NyPluginParameter("Enabled", "Enabled", {}, NyPluginParameter::Group{&flag, false});
        };
        // The switch works on a flag in a separate array, which lets ForEnabled pass over idle
        // records without reading them. The parameter holds the flag's address, so the flags must
        // not move while it lives.
        records[i].enabled = head(enabledRecords[i]);
        noteRecords[i].enabled = head(enabledNoteRecords[i]);
    }
}

// Gives the host those settings that are values or switches. Channel, source, note, mode and
// target are not among them and live in the state alone. RemoveAutomated lists the same settings
// by their stored names, so the two must change together.
void NyControllers::AddParameters()
{
    for (int i = 0; i < Count; ++i) {
        NyControllerRecord& record = records[i];
        for (NyPluginParameter* const parameter :
            {&record.enabled, &record.value, &record.maxValue, &record.range, &record.invert})
            Add(*parameter, "MIDI controllers", FormatText("Controller {0} ", i + 1));
    }
    for (int i = 0; i < Count; ++i) {
        NyNoteControllerRecord& record = noteRecords[i];
        for (NyPluginParameter* const parameter : {&record.enabled, &record.value, &record.maxValue})
            Add(*parameter, "MIDI note controllers", FormatText("Note controller {0} ", i + 1));
    }
}

void NyControllers::Add(NyPluginParameter& parameter, const NyString& group, const NyString& record)
{
    // Writes the longer name back into the parameter, so a second call would put the prefix before
    // it twice.
    parameter.name = record + parameter.name;
    auto adapter = CreateCustomParameterAdapters(parameter, plugin, group, CompatibilityOrder);
    // The plain pointer is taken before the adapter is moved away. The plug-in's parameters own
    // the adapter from then on, and the pointer is good as long as they keep it.
    adapters.emplace_back(&parameter, adapter.get());
    plugin.parameters.Add(std::move(adapter));
}

void NyControllers::FindTargets()
{
    for (NyControllerRecord& record : records)
        record.FindTarget(plugin.parameters);
    for (NyNoteControllerRecord& record : noteRecords)
        record.FindTarget(plugin.parameters);
}

NyString NyControllers::GetTargetName(const NyMIDIAssignment& assignment) const
{
    // The name is a string that SetTarget may replace meanwhile, so both hold the editor's lock.
    const NyLockGuard guard(plugin.editorLock);
    return assignment.parameterName;
}

void NyControllers::SetTarget(NyMIDIAssignment& assignment, int parameterIndex)
{
    const NyLockGuard guard(plugin.editorLock);
    assignment.parameterIndex = parameterIndex;
    // An index that no parameter has gives an empty name, which leaves the record without a
    // target.
    assignment.parameterName = plugin.GetParameterID(parameterIndex);
}

void NyControllers::SetValue(NyPluginParameter& parameter, double normalised)
{
    // An unchanged value is not sent, so a control that sets what it has just read causes no
    // automation.
    if (parameter.GetNormalised() == normalised)
        return;
    parameter.SetNormalised(normalised);
    for (const auto& [shown, adapter] : adapters) {
        if (shown == &parameter)
            adapter->SendAllAutomation();
    }
}

void NyControllers::SendAllAutomation()
{
    for (const auto& [shown, adapter] : adapters)
        adapter->SendAllAutomation();
}

void NyControllers::ConnectToChanges(NyEventTarget* target, const std::function<void()>& handler)
{
    for (const auto& [shown, adapter] : adapters)
        adapter->ChangeEvent.Connect(target, handler);
}

void NyControllers::Move(const NyMIDIAssignment& assignment, double value)
{
    // Not silent, unlike a caller that passes true. An index that no parameter has is ignored.
    plugin.SetParameter(assignment.parameterIndex, value, false);
}

template <class Record, class Body>
void NyControllers::ForEnabled(const Flags& flags, std::array<Record, Count>& records, int channel, Body body)
{
    // Several records may take the same event; each of them moves its own target, in the order of
    // the records.
    for (int i = 0; i < Count; ++i) {
        if (flags[i] && records[i].TakesChannel(channel))
            body(records[i]);
    }
}

void NyControllers::ApplyController(int channel, int source, double value)
{
    if (!controllersEnabled)
        return;
    ForEnabled(enabledRecords, records, channel, [&](const NyControllerRecord& record) {
        if (record.controller == source)
            Move(record, record.MapControllerValue(value));
    });
}

void NyControllers::ApplyNote(const NyMIDINoteEvent& event)
{
    if (controllersEnabled) {
        // Velocity serves as one more controller position here, with separate sources for the
        // start and the end of a note.
        ForEnabled(enabledRecords, records, event.channel, [&](const NyControllerRecord& record) {
            if (NyMIDISource::IsNote(record.controller, event.isOn))
                Move(record, record.MapControllerValue(event.velocity));
        });
    }
    if (!noteControllersEnabled)
        return ForgetNotes(); // nobody counts their ends

    // A note held by the pedal ends twice: the sustained end leaves the count at 1, the real one
    // brings it to 0. The check for 0 covers notes that began before counting did, whose ends
    // would make the count negative.
    if (event.isOn)
        soundingNotes = soundingNotes + 1;
    else if (!event.isSustained && soundingNotes > 0) // under the pedal it ends once more
        soundingNotes = soundingNotes - 1;
    ForEnabled(enabledNoteRecords, noteRecords, event.channel,
        [&](NyNoteControllerRecord& record) { ApplyNoteTo(record, event); });
}

// The pitch modes set a value when a note starts and leave it there when it ends. The on and off
// modes follow both, and the switch modes change sides at each start.
void NyControllers::ApplyNoteTo(NyNoteControllerRecord& record, const NyMIDINoteEvent& event)
{
    const double low = record.value.GetNormalised();
    const double high = record.maxValue.GetNormalised();
    switch (record.mode) {
    case NyNoteControllerMode::Linear:
    case NyNoteControllerMode::Logarithmic:
        if (event.isOn) {
            Move(record, record.NoteToValue(event.note, plugin.pitchBend));
            // Kept for ApplyPitchBend, which has no note of its own.
            record.followedNote = event.note;
        }
        break;
    case NyNoteControllerMode::OnOff:
    case NyNoteControllerMode::OnOffAllOctaves:
        if (record.IsForNote(event.note))
            Move(record, event.isOn ? high : low);
        break;
    case NyNoteControllerMode::Switch:
    case NyNoteControllerMode::SwitchAllOctaves:
        if (event.isOn && record.IsForNote(event.note)) {
            // Asks for the target's present value instead of remembering the last switch, so moves
            // by the user or the host count. Between 0 and 1, a target at 0.3 goes to 1; one at
            // exactly 0.5 goes to 0.
            const double now = plugin.GetParameter(record.parameterIndex);
            Move(record, std::abs(now - low) < std::abs(now - high) ? high : low);
        }
        break;
    }
}

void NyControllers::ApplyPitchBend(int channel)
{
    // Bending without a sounding note would move targets for nobody. The count spans all channels,
    // and a record still follows its last note after that has ended, while another one sounds.
    if (!noteControllersEnabled || soundingNotes == 0)
        return;
    ForEnabled(enabledNoteRecords, noteRecords, channel, [&](const NyNoteControllerRecord& record) {
        if (record.FollowsPitch() && record.followedNote != NyNoteControllerRecord::NoNote)
            Move(record, record.NoteToValue(record.followedNote, plugin.pitchBend));
    });
}

void NyControllers::Store(const NyStoreContext& context)
{
    // Loading adds a missing list as an empty one. StoreRecord then finds no children in it and
    // switches each record off.
    NyXmlItem& controllerList = context.item.GetOrAddSubItem(ControllerList);
    NyXmlItem& noteControllerList = context.item.GetOrAddSubItem(NoteControllerList);
    for (int i = 0; i < Count; ++i) {
        StoreRecord(
            controllerList, FormatText("Controller{0}", i), context.isStoring, records[i], plugin.parameters);
        StoreRecord(noteControllerList, FormatText("NoteController{0}", i), context.isStoring, noteRecords[i],
            plugin.parameters);
    }
}

bool NyControllers::HasEnabled(const NyXmlItem& settings)
{
    const auto isEnabled = [](const auto& record) {
        // A record that is on but has no target moves nothing and does not count.
        return ReadValue(*record, "Enabled", 0) != 0 && !record->GetAttribute("ParameterName", {}).IsEmpty();
    };
    for (const NyXmlItem* const list :
        {settings.FindSubItem(ControllerList), settings.FindSubItem(NoteControllerList)}) {
        if (list && std::ranges::any_of(list->children, isEnabled))
            return true;
    }
    return false;
}

// An assignment that nobody has set up is stored only while it is switched on, and hosts can do that.
void NyControllers::RemoveAutomated(NyXmlItem& settings)
{
    constexpr int AlwaysStored = 2; // the name of the target and the mode
    // What AddParameters gives to the host, under the names used in the state.
    const NyString values[] = {"Enabled", "Value", "MaxValue", "Range", "Invert"};
    for (const NyXmlItem* const list :
        {&settings.GetRequiredSubItem(ControllerList), &settings.GetRequiredSubItem(NoteControllerList)}) {
        // Runs backwards, since deleting a child shifts the ones after it.
        for (int i = list->children.Count() - 1; i >= 0; --i) {
            NyXmlItem& record = *list->children[i];
            for (const NyString& value : values)
                record.DeleteAttribute(value);
            // More than two attributes left, such as a channel besides the name and the mode, mean
            // that somebody has set the record up, and it stays.
            if (record.GetAttribute("ParameterName", {}).IsEmpty()
                && record.attributes.Count() == AlwaysStored)
                record.Delete();
        }
    }
}

bool NyPresetSwitch::TakesChannel(int midiChannel) const
{
    // MIDI channels count from 0 here and the setting from 1, so a setting of 3 takes channel 2.
    return channel == 0 || channel == midiChannel + 1;
}

int NyPresetSwitch::ApplyController(int midiChannel, int source, double value)
{
    constexpr double Low = 1.0 / 3;
    constexpr double High = 2.0 / 3;
    if (!TakesChannel(midiChannel) || controller != source)
        return 0;
    // Where a controller was before its first value is unknown. Only a button jumps to the end.
    if (std::exchange(lastSource, source) != source)
        lastValue = value < 1 ? value : 0;
    const double before = std::exchange(lastValue, value);
    // Asked after lastValue was updated, so what the controller does while this is false is not
    // taken for a jump afterwards.
    if (!Steps())
        return 0;
    if (before >= Low && value < Low)
        return -1;
    return before < High && value >= High ? 1 : 0;
}

int NyPresetSwitch::ApplyNote(const NyMIDINoteEvent& event) const
{
    // A note has no direction, so it can step forward but not back.
    return Steps() && TakesChannel(event.channel) && NyMIDISource::IsNote(controller, event.isOn) ? 1 : 0;
}

void NyPresetSwitch::Store(const NyStoreContext& context)
{
    StoreValue(context, "Enabled", enabled, false);
    StoreValue(context, "Controller", controller, 0, LastSource);
    StoreValue(context, "Channel", channel, 0, LastChannel);
}
