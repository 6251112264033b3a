#pragma once

#include "controls/buttons/NyCheckBox.h"
#include "dialogs/colours/NyColorEditorField.h"
#include "gui/NyPanel.h"
#include "presets/NyPresetManager.h"

class NyEdit;
class NyTracker;

// The panel in which the user picks a colour: from a palette or a picture, by its channels, by hue,
// saturation and value, or as digits. A change in one of them shows in all, and posts NotifyEvent.
class NyColorEditor : public NyPanel, public PresetOwner {
public:
    NyColorEditor(NyControl* parent, const NyString& id,
        NyValueBinding<NyColor> edited = NyColor::FromARGB(0xFFFFFFFF));

    using NyPanel::GetColor;
    NyColor GetColor() const { return channels; }
    void SetColor(NyColor newColor);
    void BindColor(NyValueBinding<NyColor> edited);
    // For an editor that is a window of its own.
    void AddOkCancelButtons(bool areDefault = true);

    NySize ComputeContentSize() override { return {ScaleX(32), ScaleY(32)}; }
    void Paint(NyDrawer& drawer) override;
    void LoadFromXml(const NyXmlItem& element) override;
    bool SaveState(NyXmlItem& element) const override;
    // Takes the colour only when it saves the state of its children, which it does not at first.
    void LoadState(const NyXmlItem& element) override;

    NyObject* GetPresetSender() override { return this; }
    std::optional<PresetLabel> DisplayPreset(const NyXmlItem& preset, NyObject* window) override;
    bool StorePreset(NyXmlItem& preset, const PresetStoring& storing) override;
    bool LoadPreset(NyXmlItem& preset, NyObject* control) override;

private:
    using Handler = void (NyColorEditor::*)();

    void AddCaptionButtons();
    void AddPalette();
    void AddField();
    void AddChannelRow(const NyString& name, std::uint8_t& channel, Handler onChange);
    void AddComponentRow(const NyString& name, std::uint8_t& component, NyColorEditorField::Mode mode);
    void AddTracker(const NyString& name, std::uint8_t& level, Handler onChange);
    void AddHexRow();

    void TakeColor(NyColor newColor);
    void TakeChannels();
    void WriteDigits();
    NyColor GetTypedColor() const;
    void Choose(NyColor chosen);
    void OnChannelChanged() { Choose(channels); }
    void OnAlphaChanged();
    void OnHSVChanged();
    void OnFieldChanged();
    void OnDigitsTyped();
    void OnModeChanged();
    void OnCopy();
    void OnPaste();
    void ReadColor(const NyXmlItem& element, const NyString& attribute);

    NyValueBinding<NyColor> color;
    // What the trackers edit. Eight bits do not survive the way from one to the other and back, so the one
    // that the user has set stays, and only the other is computed.
    NyColor channels;
    NyHSV components{255, 255, 255};

    NyLayout& buttonRow;
    NyColorEditorField* field = nullptr;
    NyCheckBoxGroup modeBoxes;
    std::array<NyCheckBox*, 3> boxOfMode{};
    NyList<NyTracker*> trackers;
    NyEdit* hexEdit = nullptr;
    NyColor writtenColor; // of the digits, before the user has typed there
    NyPresetManager presets{*this, "nycolor"};
};
