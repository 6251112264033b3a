#pragma once

#include "controls/values/NyControlValue.h"
#include "values/NyUnit.h"

#include <functional>

class NyAudioSample;
class NyPanel;
class NySignalGenerator;

// What the editor of a signal generator and its windows are made of.

// A setting of the generator, up to 1, as the value of a control. Each access holds the generator's lock.
struct SignalSettingRange {
    double minimum = 0;
    double usual = 0;
    const NyUnit* unit = &NyUnit::Percent;
};
NyControlValue::Held BindSetting(
    NySignalGenerator& generator, double& setting, SignalSettingRange range = {});

// The caption and the help are translated.
NyPanel& AddCaptionedPanel(
    NyControl& parent, const NyString& id, const NyString& caption, const NyString& help);

// Lets the user choose an audio file, reads it and hands it over. What goes wrong in all that is shown.
// Nothing is handed over when the window has gone meanwhile.
void LoadChosenAudioFile(NyControl& window, const NyString& title,
    const std::function<void(NyAudioSample&& sample, const NyString& path)>& use);
