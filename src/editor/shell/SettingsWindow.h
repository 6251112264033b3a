#pragma once

#include "controls/buttons/NyCheckBox.h"
#include "gui/windows/NyWindow.h"
#include "plugin/NyAudioEffectPluginToAudioPluginAdapter.h"
#include "plugin/PluginConfiguration.h"

// The user's general settings, and the channel mode and the automation protection of one plug-in. Each change
// counts at once.
class SettingsWindow final : public NyWindow {
public:
    explicit SettingsWindow(NyAudioEffectPluginToAudioPluginAdapter& ofPlugin);

private:
    using Switch = PluginConfiguration::Switch;

    void AddGeneralSettings(NyControl& panel);
    void AddChannelModes(NyControl& panel);
    void AddAutomationProtection(NyControl& panel);
    // Each change is written to the user's settings. Then the handler hears of it.
    NyCheckBox& AddSwitch(NyControl& panel, const NyString& id, const NyString& markup, const Switch& setting,
        NyValueBinding<int> state, const std::function<void(bool isOn)>& handler = {});

    void MoveAside(NyControl& panel); // out of the column, to its right

    void ShowSurroundSettings();

    NyAudioEffectPluginToAudioPluginAdapter& plugin;
    NyCheckBoxGroup channelModes;
    NyCheckBoxGroup protections;
};
