/*
 * Gives presets a text to show in lists and asks for the name of a new one. The question goes
 * through a function pointer that can be replaced; until then the proposal is the answer.
 */
#include "presets/PresetOwner.h"

#include "core/NyException.h"
#include "presets/PresetTree.h"

#include <atomic>

namespace {

std::optional<NyString> TakeProposal(const NyString&, const NyString& proposal, NyObject*)
{
    return proposal;
}

// Atomic, as one thread may set it while another asks; constinit makes it ready before any
// constructor of a global runs.
constinit std::atomic<TextQuestion> askForText{TakeProposal};

} // namespace

void SetTextQuestion(TextQuestion question)
{
    askForText = question ? question : TakeProposal;
}

std::optional<PresetLabel> PresetOwner::DisplayPreset(const NyXmlItem& preset, NyObject*)
{
    if (!preset.HasAttribute(PresetXml::Name))
        return std::nullopt;
    const NyString& name = preset.GetAttribute();
    return PresetLabel{name.IsEmpty() ? Translate("Unnamed preset") : name};
}

bool IsBlankName(NyString name)
{
    name.Trim();
    return name.IsEmpty();
}

bool AskNewPresetName(NyXmlItem& preset, const PresetStoring& storing)
{
    if (storing.isReplacing)
        return true;
    const NyString question = Translate("Enter name of the new preset");
    const NyString proposal = Translate("Preset ") + NyString::FromInt64(storing.presetsInFolder + 1);
    std::optional<NyString> name;
    // A blank answer brings the same question again. The name is set as typed, since IsBlankName
    // trims a copy.
    do {
        name = askForText.load()(question, proposal, storing.control);
        if (!name)
            return false;
    } while (IsBlankName(*name));
    preset.SetAttribute(PresetXml::Name, *name);
    return true;
}
