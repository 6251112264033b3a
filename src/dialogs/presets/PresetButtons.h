#pragma once

class NyButton;
class NyCaptionButton;
class NyControl;
class NyLayout;
class NyPresetManager;

// The buttons through which the user reaches the presets of a manager: "Presets" opens their window, or loads
// a random one with Ctrl, and two arrows step through them. The window belongs to its button and goes with
// it. The manager must outlive the control, or be a member of it.
//
// A failure is shown to the user. Whoever shows the settings connects to the manager's PresetLoadedEvent.

struct PresetCaptionOptions {
    bool full = true;      // else the icon alone, and no arrows
    bool withMenu = false; // a click offers the presets of the top folder first
};
// To the caption of the control. Returns "Presets".
NyCaptionButton& AddPresetButtons(
    NyPresetManager& manager, NyControl& control, PresetCaptionOptions options = {});

struct PresetPanelOptions {
    bool compact = false; // "Presets" keeps its own size
    bool withMenu = false;
    bool withText = true;
};
// As children of the parent, in one of its layouts. Returns "Presets".
NyButton& AddPresetButtons(
    NyPresetManager& manager, NyLayout& layout, NyControl& parent, PresetPanelOptions options = {});

// "Random" in the caption of the control: it loads a mix of presets.
NyCaptionButton& AddRandomButton(NyPresetManager& manager, NyControl& control);
