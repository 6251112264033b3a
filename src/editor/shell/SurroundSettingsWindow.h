#pragma once

#include "gui/windows/NyWindow.h"

class NyAudioPlugin;

// A table of the eight channels of the surround mode: whether each is processed, and which speaker it is.
class SurroundSettingsWindow final : public NyWindow {
public:
    explicit SurroundSettingsWindow(NyAudioPlugin& plugin);
};
