#pragma once

#include "gui/windows/NyWindow.h"

class NyEnvelope;
class NySignalGenerator;
class NySignalGeneratorEditorLink;

// The window for the less common settings of a signal generator. They are edited in place; NotifyEvent tells
// of each change, and whoever hears it computes the output.
class NySignalGeneratorEditorAdvanced final : public NyWindow {
public:
    // The generator's editor posts the events of what hosts automate. Both must outlive the window.
    NySignalGeneratorEditorAdvanced(
        NyControl* ownerWindow, NySignalGenerator& edited, NySignalGeneratorEditorLink& generatorEditor);

    void Actualise() override;

private:
    NyControl& AddCustomSamplePanel(NyControl& parent);
    NyControl& AddShapePanel(NyControl& parent);
    NyControl& AddHarmonicsPanel(NyControl& parent);
    NyControl& AddTransformation(
        const NyString& id, const NyString& caption, const NyString& help, NyEnvelope& curve, bool& enabled);

    void UpdateTransformationPanels();

    void OnTransformationEnabled();
    void OnLoadSample();

    NySignalGenerator& generator;
    NySignalGeneratorEditorLink& link;
    NyControl* customSamplePanel = nullptr;
    NyControl* shapeTransformation = nullptr;
    NyControl* amplitudeTransformation = nullptr;
};
