#pragma once

#include "gui/content/NyContentHandle.h"
#include "presets/PresetOwner.h"

// What a list or a menu shows for a preset. The content keeps the picture alive.
NyContentHandle ToContent(PresetLabel label);

// The TextQuestion of the GUI, by which new presets get their names.
std::optional<NyString> AskForPresetName(
    const NyString& question, const NyString& proposal, NyObject* control);
