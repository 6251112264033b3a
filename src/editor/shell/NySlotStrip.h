#pragma once

#include "gui/NyPanel.h"

class NyVeltraneAudioEffectPlugin;

// The slots of settings from A to H, a button to compare two of them, and two that copy and paste one.
class NySlotStrip final : public NyContainer {
public:
    NySlotStrip(NyControl* parent, NyVeltraneAudioEffectPlugin& ofPlugin);

private:
    void OnABButton();
    void CopySettings();
    void PasteSettings();

    NyVeltraneAudioEffectPlugin& plugin;
};
