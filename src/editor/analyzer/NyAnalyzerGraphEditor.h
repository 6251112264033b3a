#pragma once

#include "analysis/QuellmereAudioEffectPlugin.h"
#include "editor/analyzer/NyMicroSonogramGraph.h"
#include "graphs/NyGraphEditor.h"

// The page of the spectra, the sonograms and the collisions: a graph for each track, under a tool bar.
class NyAnalyzerGraphEditor final : public NyGraphEditor {
public:
    NyAnalyzerGraphEditor(NyControl* parent, const NyString& id, QuellmereAudioEffectPlugin& shownEffect);

    // Follows the mode, the tracks, their looks, and which of them are shown.
    void RebuildGraphs(std::span<const NyTrackPointer> tracks);
    // The tracks are analysed at the next painting, so that a window which nobody sees costs nothing.
    void Refresh();
    // Forgets the peaks that the decay still holds. Averages begin anew, in other windows too.
    void ResetGraphs();

    void Paint(NyDrawer& drawer) override;

private:
    using Effect = QuellmereAudioEffectPlugin;
    using Graphs = std::vector<std::unique_ptr<NyAnalyzerGraph>>;

    void BuildToolBar();
    void EnterMode(Effect::Mode newMode);
    Graphs& GetGraphs() { return mode == Effect::Spectrum ? spectra : otherGraphs; }
    std::unique_ptr<NyAnalyzerGraph> MakeGraph(const NyTrackPointer& track);
    void LayoutCollisionBands();
    void ReadSettings();
    void ReadDecay(bool isAnalysisNew);
    void ForgetPeaks();
    void ForgetUnseenPeaks();
    void ApplyGraphRange();
    void ShowSwitches();
    void ShowPauseButton();

    Effect& effect;
    Effect::Mode mode = Effect::Spectrum;
    NyAnalyzerDisplay display;
    Graphs spectra; // they hold peaks, so they stay while another view is shown
    Graphs otherGraphs;
    std::unique_ptr<NyCollisionGraph> collisionGraph;
    bool isRefreshDue = true;
    std::int64_t spectraTime = 0; // when they were last updated, in milliseconds

    NyAxisRendererFrequencyLog frequencyAxis;
    NyAxisRendererVolumedBValues levelAxis;
    NyAxisRendererList blankAxis; // has neither labels nor a grid

    NyLayout* toolBar = nullptr;
    NyControl* pauseButton = nullptr;
    std::array<int, 4> shownSwitches{}; // other editors and loaded states change them, and tell nobody
};
