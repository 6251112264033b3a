#pragma once

#include "analysis/NyTrackList.h"
#include "editor/NyEditor.h"
#include "plugin/PluginConfiguration.h"
#include "plugin/shell/NyVeltraneAudioEffectPlugin.h"

// The product's editor: presets, bypass, channel mode and the main menu in its caption, the effect's
// parameters and views in the middle, the slots of settings at the bottom.
class NyCustomEditor final : public NyEditor {
public:
    using Mode = PluginConfiguration::EditorMode;
    static constexpr NyEditorSize DefaultSize{800, 450};

    explicit NyCustomEditor(NyVeltraneAudioEffectPlugin& ofPlugin);
    ~NyCustomEditor() override;

    NyVeltraneAudioEffectPlugin& GetPlugin() const { return plugin; }

    bool Attach(std::uintptr_t hostWindow) override;

    Mode GetMode() const { return mode; }
    // For this editor, which is built anew, and for all that are made later.
    void SetMode(Mode newMode);
    // Shows the window of the style, and keeps the style for the next start.
    void OnEditStyle();
    void ShowSettingsWindow();
    // It starts with the controller selected, unless that is below 0, and learning if that is asked for.
    void ShowControllerEditor(int controller, bool learns);

private:
    void CreateEditorContents() override;
    void ProcessUpdate() override;
    void OnTimer() override;
    void OnHide() override;
    // The host hears when the user has changed the state since the last call.
    void ReportChanges();

    // Gives the plug-in's presets the address of the exchange, or none, as the user's settings say.
    void UpdateOnlineExchange();
    void CreateCaption();
    NyCaptionButton& AddTextButton(const NyString& id, const NyString& text, const NyString& help);
    void OnSettingsChanged();
    void OnTracksChanged(const NyOnItemParams<NyTrackList::Change>& changed);
    void UpdateChannelModeText();
    void ShowChannelModeMenu();
    void ShowMainMenu();
    void CloseControllerEditor();

    NyVeltraneAudioEffectPlugin& plugin;
    Mode mode;
    NyCaptionButton* channelModeButton = nullptr;

    // These outlive the call that shows them. Each stays until the next takes its place or the editor goes.
    std::unique_ptr<NyControl> channelModeMenu;
    std::unique_ptr<NyControl> mainMenu;
    std::unique_ptr<NyControl> settingsWindow;
    std::unique_ptr<NyControl> controllerEditor; // only until the editor is closed
};
