#pragma once

#include "controls/values/AddValueControl.h"
#include "graphs/NyAxisRenderer.h"
#include "graphs/NyBarGraph.h"
#include "graphs/signal/NySignalGeneratorBinding.h"
#include "graphs/signal/NySignalTypeMenu.h"
#include "graphs/signal/SignalSnapshot.h"
#include "modulation/ModulationEditors.h"

class NyButton;
class NyLayoutSwitch;

// Edits a signal generator in place: as a shape or as harmonics, and further in windows of its own. The
// buttons of its presets stand in its caption, if it is given one.
//
// A change is computed when it is next painted, however many came before that; NotifyEvent follows then.
class NySignalGeneratorEditor final : public NyControl, public NySignalGeneratorEditorLink {
public:
    // A compact editor has two settings in each row. Unless told, it is compact with value buttons.
    NySignalGeneratorEditor(NyControl* parent, const NyString& id, NySignalGeneratorBinding edited = {},
        NyValueControlKind kindOfRows = NyValueControlKind::Tracker, std::optional<bool> compact = {});
    ~NySignalGeneratorEditor() override;
    // "type" names a built-in shape.
    void LoadFromXml(const NyXmlItem& element) override;

    NySignalGenerator& GetGenerator() const { return *generator; }

    // Computes the output too, and brings the open windows up to date.
    void Actualise() override;
    void ShowHostChange(Window window) override;
    void Paint(NyDrawer&) override { ComputeChanges(); }
    void GetHelpText(NyXmlItem& description) const override;
    bool HasBuiltInHelp() const override { return true; }
    bool SaveState(NyXmlItem& element) const override;
    void LoadState(const NyXmlItem& element) override;

private:
    using Mode = NySignalSettings::Mode;
    using Handler = void (NySignalGeneratorEditor::*)();

    void AddModeButtons();
    NyButton& AddModeButton(Mode mode, const NyAlphaMask& sign, const NyString& help);
    NyControl& AddShapePanel(bool compact);
    void AddRows(NyControl& panel, bool compact);
    NyControlValue& AddRow(
        NyControl& panel, const NyString& label, const NyString& id, NyControlValue::Held value);
    NyControl& AddHarmonicsPanel();
    NyControl& AddBars(NyControl& panel, const NyString& id, NyBarGraph& bars,
        NySignalHarmonics::Values& values, NyEvent<NyOnItemParams<int>>& event, const NyString& help);

    void UpdateControls();
    void UpdateModeControls();
    void UpdateHarmonicAxis();
    void SetShape(int shape);
    void Compute();
    void ComputeSoon();
    void ComputeChanges();
    void OnTimer() override { ComputeChanges(); }

    void OnValueChanged();
    void OnModeButton();
    void OnConvertToHarmonics();
    void OnPresetLoaded();
    void OnHarmonicCountChanged();
    void OnRandomize();
    void ShowSignalTypeMenu();
    void OnSignalTypeMenu(int choice);

    void EditSignalShape();
    void OnAdvanced();
    void OnEditStepSequencer();
    void OnGenerator();
    // Replaces the earlier window of that kind.
    template <class Dialog, class... Arguments>
    void ShowDialog(Window kind, Arguments&&... arguments);

    NySignalGeneratorBinding generator;
    SignalSnapshot computed{*generator}; // a preset is loaded before the editor hears of it
    const NyValueControlKind rowKind;
    std::optional<int> shownMode;
    bool hasChanges = false; // the output is not computed yet
    bool owesNotice = false; // the user has made some of them, so NotifyEvent is due

    NyAlphaMask shapeSign;
    NyAlphaMask harmonicsSign;
    NyAxisRendererIntegers harmonicAxis{0, 1, 1};
    NyBarGraph magnitudes;
    NyBarGraph phases;

    NyButton* convertButton = nullptr;
    NyLayoutSwitch* modePanels = nullptr; // in the order of the modes
    NyList<NyControlValue*> rows;         // the main shape first

    NySignalTypeMenu typeMenu;
    std::unique_ptr<NyControl> presetWindow;           // the one that the menu opens
    std::array<std::unique_ptr<NyControl>, 3> dialogs; // by their Window
};
