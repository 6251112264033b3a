#pragma once

#include "bitmaps/NyBitmap.h"

#include <optional>

class NyXmlItem;

// What a list shows for a preset: a text, or a picture in its place.
struct PresetLabel {
    NyString text;
    NyBitmap picture = {};
};

// The circumstances in which settings are stored.
struct PresetStoring {
    int presetsInFolder = 0;     // the proposed name counts on from them
    NyObject* control = nullptr; // over which the user is asked
    bool isReplacing = false;    // the preset has its name already
};

// An object whose settings can be kept as presets. Only the owner knows what is in one: a "preset" element in
// which it stores its settings, and from which it loads them.
class PresetOwner {
public:
    // Whom listeners see as the sender when a preset was loaded.
    virtual NyObject* GetPresetSender() = 0;
    // Nothing for a preset that is not listed. This shows the name.
    virtual std::optional<PresetLabel> DisplayPreset(const NyXmlItem& preset, NyObject* window);
    // An owner whose presets have names starts with AskNewPresetName. False when the user gave up.
    virtual bool StorePreset(NyXmlItem& preset, const PresetStoring& storing) = 0;
    // Takes the locks that the settings need: without a control, the caller may be any thread but that of the
    // audio. False when nothing was loaded.
    virtual bool LoadPreset(NyXmlItem& preset, NyObject* control) = 0;

protected:
    ~PresetOwner() = default;
};

// Whether a list would seem to show nothing for the name. Then the user is asked for another one.
bool IsBlankName(NyString name);

// Asks for the name of a new preset and sets it. False when the user gave up.
bool AskNewPresetName(NyXmlItem& preset, const PresetStoring& storing);

// The dialog that asks for a text, beginning with a proposal; it answers nothing when the user gives up. The
// GUI names it here. While there is none, each proposal is taken.
using TextQuestion = std::optional<NyString> (*)(
    const NyString& question, const NyString& proposal, NyObject* control);
void SetTextQuestion(TextQuestion question);
