/*
 * Supplies what the MIDI panels have in common: the switch in the caption that enables them, and
 * methods that add labelled rows to a given form. The controls read and write through bindings, so
 * Actualise copies no values; it sets whether the children are enabled and refreshes the whole
 * tree below the panel. Channels and sources are chosen from lists of names in which the position
 * is the stored number, so the order of these lists must not change.
 */
#include "editor/shell/MIDIPanel.h"

#include "controls/containers/AddLabeledControl.h"
#include "controls/values/NySwitcher.h"
#include "gui/NyCaptionButton.h"
#include "io/NyModule.h"
#include "plugin/NyControllers.h"
#include "values/NyValueList.h"

namespace {

constexpr char LearnHelp[] = "<name>Learn</name> enables or disables MIDI learn.";
constexpr char ChannelHelp[] = "<name>Channel</name> defines controller MIDI channel.";
constexpr char SourceHelp[] = "<name>Controller</name> defines source controller.";

// Numbers without an entry, such as 3 and 9, are shown bare. Each number is used as an index in
// ListSources and must stay below NyMIDISource::Aftertouch.
constexpr struct {
    int number;
    const char* name;
} controlChanges[]{{0, "Bank select"}, {1, "Modulation wheel"}, {2, "Breath controller"},
    {4, "Foot controller"}, {5, "Portamento time"}, {6, "Data entry MSB"}, {7, "Main volume"}, {8, "Balance"},
    {10, "Pan"}, {12, "Effect control 1"}, {13, "Effect control 2"}, {16, "General purpose 1"},
    {17, "General purpose 2"}, {18, "General purpose 3"}, {19, "General purpose 4"}, {64, "Damper pedal"},
    {65, "Portamento"}, {66, "Sostenuto"}, {67, "Soft pedal"}, {68, "Legato footswitch"}, {69, "Hold 2"},
    {70, "Sound variation"}, {71, "Timbre/harmonic content"}, {72, "Release time"}, {73, "Attack time"},
    {74, "Brightness"}, {80, "General purpose 5"}, {81, "General purpose 6"}, {82, "General purpose 7"},
    {83, "General purpose 8"}, {84, "Portamento control"}, {91, "Effects 1 depth"}, {92, "Effects 2 depth"},
    {93, "Effects 3 depth"}, {94, "Effects 4 depth"}, {95, "Effects 5 depth"}, {96, "Data increment"},
    {97, "Data decrement"}, {121, "Reset controllers"}, {122, "Local control"}, {123, "All notes off"},
    {124, "Omni off"}, {125, "Omni on"}, {126, "Mono on"}, {127, "Poly on"}};

// In the order of NyMIDISource.
NyStringList ListSources()
{
    NyStringList names;
    for (int number = 0; number < NyMIDISource::Aftertouch; ++number)
        names.Append(FormatText("{0}", number));
    // Replaces names in place, so positions do not move: entry 7 becomes "7 - Main volume", while
    // entry 3 remains "3".
    for (const auto& [number, name] : controlChanges)
        names[number] = FormatText("{0} - {1}", number, NyString::FromConstant(name));
    // These follow the numbered controllers, the first of them at index NyMIDISource::Aftertouch.
    for (const char* const name : {"Aftertouch", "Pitch-bend", "Velocity (on & off)", "Velocity (on)"})
        names.Append(NyString::FromConstant(name));
    return names;
}

NyStringList ListChannels()
{
    constexpr int Count = 16;
    NyStringList names;
    // "All" takes index 0, so that index and channel number agree from 1 to 16.
    names.Append(Translate("All"));
    for (int channel = 1; channel <= Count; ++channel)
        names.Append(FormatText("{0}", channel));
    return names;
}

NyCaptionButton& AddCaptionSwitch(NyControl& panel, const NyString& name, NyValueBinding<bool> isOn)
{
    return panel.AddCaptionButton(std::make_unique<NyCaptionButton>(
        name, NyContentHandle::FromString(Translate(name)), true, std::move(isOn)));
}

// Goes down through all levels, so that controls inside nested forms are refreshed too, a parent
// before its children.
void ActualiseChildren(const NyControl& control)
{
    for (NyControl* const child : control.GetChildren()) {
        child->Actualise();
        ActualiseChildren(*child);
    }
}

} // namespace

MIDIPanel::MIDIPanel(NyControl* parent, const NyString& id, NyRelaxed<bool>& isEnabled)
    : NyPanel(parent, id)
    , enabled(isEnabled)
{
    // Actualise is virtual, so a click on the switch also runs the override of a derived panel.
    AddCaptionSwitch(*this, "Enable", &enabled).ClickEvent.Connect(this, &MIDIPanel::Actualise);
}

void MIDIPanel::Actualise()
{
    // Set before the children are refreshed, so that they already find the new state.
    handling.childrenEnabled = enabled;
    ActualiseChildren(*this);
    NyPanel::Actualise();
}

void MIDIPanel::AddLearnButton(NyControl& form, NyValueBinding<bool> isLearning)
{
    AddCaptionSwitch(form, "Learn", std::move(isLearning)).help = Translate(LearnHelp);
}

void MIDIPanel::AddChannelSwitcher(NyControl& form, NyValueBinding<int> channel)
{
    auto value = std::make_unique<NyValueList>(std::move(channel), ListChannels());
    // Makes "All" the default channel.
    value->defaultIndex = 0;
    AddSwitcher(form, "Channel", "Channel", ChannelHelp, std::move(value));
}

void MIDIPanel::AddSourceSwitcher(NyControl& form, NyValueBinding<int> source)
{
    AddSwitcher(form, "Controller", "Controller", SourceHelp,
        std::make_unique<NyValueList>(std::move(source), ListSources()));
}

// The switcher takes over the value, so a caller that needs it later must keep a plain pointer
// beforehand.
void MIDIPanel::AddSwitcher(NyControl& form, const NyString& id, const NyString& label, const NyString& help,
    std::unique_ptr<NyValue> value)
{
    constexpr int Width = 150; // for the longest name of a source
    auto& switcher = form.Add<NySwitcher>(id, std::move(value));
    switcher.geometry.minClientSize.x = Width;
    AddRow(form, label, help, switcher);
}

void MIDIPanel::AddRow(NyControl& form, const NyString& label, const NyString& help, NyControl& control)
{
    control.SetHelp(Translate(help));
    AddLabeledControl(form, NyContentHandle::FromString(Translate(label)), control);
}
