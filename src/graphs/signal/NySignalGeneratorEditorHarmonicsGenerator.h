#pragma once

#include "audiofiles/NyAudioSample.h"
#include "controls/values/AddValueControl.h"
#include "graphs/NyAudioImageGraph.h"
#include "graphs/NyAxisRenderer.h"
#include "graphs/NyLineGraph.h"
#include "gui/windows/NyWindow.h"

class NyEdit;
class NySignalGenerator;
class NySignalGeneratorEditorLink;

// The window in which the harmonics of a signal generator are made up, or taken from a recording. Each change
// makes them anew and posts NotifyEvent; whoever hears that computes the output.
class NySignalGeneratorEditorHarmonicsGenerator final : public NyWindow {
public:
    // The generator's editor posts the events of what hosts automate. Both must outlive the window.
    NySignalGeneratorEditorHarmonicsGenerator(NyControl* ownerWindow, NySignalGenerator& edited,
        NySignalGeneratorEditorLink& generatorEditor, NyValueControlKind kindOfRows);
    ~NySignalGeneratorEditorHarmonicsGenerator() override { DeleteChildren(); }

    void Actualise() override;

private:
    struct Row;

    NyControl& AddGeneratorPanel();
    NyControl& AddPostProcessorPanel();
    NyControl& AddSampleAnalyzerPanel();
    void AddRow(NyControl& panel, const Row& row, double& setting);
    NyGraphEditor& AddImage(
        NyControl& panel, const NyString& id, const NyString& caption, const NyString& help);

    void ReloadSample();
    void SetSample(NyAudioSample&& loaded, const NyString& path);
    void Regenerate();

    void OnNewSeed();
    void OnPositionMoved();
    void OnAnalyseFile();

    NySignalGenerator& generator;
    NySignalGeneratorEditorLink& link;
    const NyValueControlKind rowKind;

    // What the graphs show, as the generator last had it.
    std::shared_ptr<const NyAudioSample> sample;
    NyAudioSample period;
    double samplePosition = 0;

    NyAxisRendererPercents levelAxis{-100, 100, 50};
    NyLineGraphVertical positionMark;
    NyAudioImageGraph sampleImage;
    NyAudioImageGraph periodImage;
    NyEdit* log = nullptr;
};
