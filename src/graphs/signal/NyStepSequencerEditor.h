#pragma once

#include "graphs/NyAxisRenderer.h"
#include "graphs/NyBarGraph.h"
#include "gui/windows/NyWindow.h"
#include "modulation/NySignalSettings.h"
#include "presets/NyPresetManager.h"

class NyControlValue;
class NySignalGenerator;
class NySignalGeneratorEditorLink;

// The window in which the user draws a sequence of steps. They are edited in place and must outlive it.
// NotifyEvent tells of each change; Cancel brings back what there was at first.
class NyStepSequencerEditor final : public NyWindow, private PresetOwner {
public:
    using Values = std::span<float, NyStepSequence::MaxCount>;

    // Plain bars within the range, which grow from the base.
    NyStepSequencerEditor(NyControl* ownerWindow, const NyString& id, const NyString& caption, int& count,
        Values values, NyInterval range = {-1, 1}, double base = 0);
    // The steps of a generator, each with a shape. Its editor posts the events of the steps that change.
    NyStepSequencerEditor(NyControl* ownerWindow, const NyString& id, const NyString& caption,
        NySignalGenerator& edited, NySignalGeneratorEditorLink* generatorEditor);
    ~NyStepSequencerEditor() override { DeleteChildren(); }

    void Actualise() override;
    bool QueryClose() override;

    NyPresetManager presets{*this, "NyStepSequence"};

private:
    // Draws the shapes of a generator's steps, and gives the selected one to each step that is edited.
    class StepGraph final : public NyBarGraph {
    public:
        static constexpr int NoType = -1;

        void Draw(NyGraphEditor& editor, NyDrawer& drawer) override;

        NyEvent<NyOnItemParams<int>> TypeEvent; // comes before ItemEvent
        NyStepSequence* shaped = nullptr;
        int selectedType = NoType;

    private:
        void SetValue(int index, float value) override;
    };

    void Build();
    void AddCountRow();
    void AddTypes();
    void AddRandomButtons();

    NyStepSequence GetSteps() const;
    // Takes them over, shows them, and tells of what has changed.
    void SetSteps(const NyStepSequence& steps);
    void UpdateStepAxis();
    void UpdateBase();

    void OnSettingChanged();
    void OnCancel() { SetSteps(atOpening); }
    void OnRandomValues();
    void OnRandomShapes();

    NyObject* GetPresetSender() override { return this; }
    bool StorePreset(NyXmlItem& preset, const PresetStoring& storing) override;
    bool LoadPreset(NyXmlItem& preset, NyObject* control) override;
    void Store(const NyStoreContext& context, NyStepSequence& steps) const;

    int& stepCount;
    NyStepSequence atOpening;
    NySignalGeneratorEditorLink* link = nullptr;

    NyAxisRendererIntegers stepAxis{0, 1, 1};
    NyAxisRendererPercents valueAxis{0, 100, 20};
    StepGraph graph;
    std::vector<NyBitmap> typePictures;
    NyGraphEditor* graphEditor = nullptr;
    NyControlValue* countTracker = nullptr;
};
