#pragma once

class NyControl;
class NyPresetManager;

// Offers the presets of the top folder, and loads or adds one as the user chooses. True when the preset
// window is to open: the user asks for it, there is no file to make a menu of, or the menu would not fit on
// the screen.
bool ShowPresetMenu(NyPresetManager& manager, NyControl& anchor);
