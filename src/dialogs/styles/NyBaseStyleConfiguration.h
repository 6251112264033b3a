#pragma once

#include "gui/windows/NyWindow.h"
#include "io/xml/NyXmlItem.h"
#include "presets/NyPresetManager.h"
#include "styles/NyBaseStyle.h"

class NyButton;

// The window in which the user changes the main colours of a style, and loads or saves its definition. Each
// change shows at once in all windows, and only the cancel button takes it back.
class NyBaseStyleConfiguration : public NyWindow, public PresetOwner {
public:
    NyBaseStyleConfiguration(NyControl* owner, NyBaseStyle& configured);

    // Whether the style was loaded anew, if only to take changes back.
    bool HasChanged() const { return changed; }

    // A preset is the four main colours.
    NyObject* GetPresetSender() override { return this; }
    std::optional<PresetLabel> DisplayPreset(const NyXmlItem& preset, NyObject* window) override;
    bool StorePreset(NyXmlItem& preset, const PresetStoring& storing) override;
    bool LoadPreset(NyXmlItem& preset, NyObject* control) override;

protected:
    // For a derived window, which arranges the parts itself.
    struct WindowOnly { };
    NyBaseStyleConfiguration(NyControl* owner, NyBaseStyle& configured, WindowOnly);
    void AddColors(NyControl& panel); // with their presets in its caption
    void AddOkCancel(NyLayout& row);

    virtual void ApplySettings(const NyXmlItem& settings) { style.ApplySettings(settings); }
    void ReloadStyle();

    NyBaseStyle& style;

private:
    NyButton& AddButton(
        NyLayout& row, const NyString& id, const NyContentHandle& content, const NyString& help);
    void OnColorChanged();
    void OnCancel();
    void OnLoadDefinition();
    void OnSaveDefinition();

    NyXmlItem settingsAtOpening;
    bool changed = false;
    NyPresetManager presets{*this, "nybasestyleconfiguration"};
};
