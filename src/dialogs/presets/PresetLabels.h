#pragma once

#include "gui/content/NyContentHandle.h"
#include "presets/PresetOwner.h"

// What a list or a menu shows for a preset. The content keeps the picture alive.
NyContentHandle ToContent(PresetLabel label);
