#pragma once

#include "analysis/QuellmereAudioEffectPlugin.h"
#include "gui/NyPanel.h"

class NyAnalyzerGraphEditor;
class NyLoudnessPage;
class NyTabSet;
class NyVisualsPanel;

// All that the analyser shows beneath its parameters: the panel of the visuals, and beside it the tabs of the
// four modes over their pages. The effect must outlive it.
class NyAnalyzerView final : public NyContainer {
public:
    NyAnalyzerView(NyControl* parent, QuellmereAudioEffectPlugin& shownEffect);

    // Shows the latest spectra and values.
    void Refresh();
    void ResetGraphs();

private:
    void OnTabChanged();
    void Rebuild();
    void RebuildGraphs();

    QuellmereAudioEffectPlugin& effect;
    NyVisualsPanel& visuals;
    NyTabSet& tabs;
    NyAnalyzerGraphEditor& graphEditor;
    NyLoudnessPage& meterPage;
};

// What QuellmereAudioEffectPlugin::editorFactory needs. The parent is a control, of which a view becomes the
// client for as long as the editor lives.
std::unique_ptr<NyAnalyzerEditor> CreateAnalyzerEditor(QuellmereAudioEffectPlugin& effect, NyObject& parent);
