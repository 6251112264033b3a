#pragma once

#include "presets/PresetOwner.h"

// Asks in a dialog what a new preset is called. This is the TextQuestion that the presets floor is given.
std::optional<NyString> AskForPresetName(
    const NyString& question, const NyString& proposal, NyObject* control);
