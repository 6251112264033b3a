#pragma once

#include "presets/PresetOwner.h"

// The TextQuestion of the GUI, by which new presets get their names.
std::optional<NyString> AskForPresetName(
    const NyString& question, const NyString& proposal, NyObject* control);
