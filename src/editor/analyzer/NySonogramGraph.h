#pragma once

#include "bitmaps/NyAlphaMask.h"
#include "editor/analyzer/NyAnalyzerGraph.h"

// Every spectrum as a row of pixels, the newest at the bottom: the louder, the more ink. It begins empty, and
// anew when the area gets another height, or when so much was missed that the past ends in a gap.
class NySonogramGraph final : public NyAnalyzerGraph, private NySpectralAnalyzer::Listener {
public:
    NySonogramGraph(NyAnalyzerDisplay& sharedDisplay, NyTrackPointer shownTrack);
    ~NySonogramGraph() override;

    void UpdateCurve() override;
    void UpdateView(NyGraphEditor& editor) override;
    void Draw(NyGraphEditor& editor, NyDrawer& drawer) override;

private:
    // Each magnitude as the upper 16 bits of its float, which is exact to 0.04 dB.
    using PackedCurve = std::array<std::uint16_t, NySpectralAnalyzer::PointCount>;
    // All that the pixels depend on.
    struct Rendering {
        NyCurveShaper::Settings shape;
        double floor = 0;
        NyInterval view;
        int width = 0;

        bool operator==(const Rendering&) const = default;
    };

    void SpectrumAdded(NySpectralAnalyzer& analyzer) override;
    int GetRowCount() const { return static_cast<int>(history.size()); }
    void KeepNewestRows(int count);
    void RenderRow(int row);

    // Two rings with the same rows: the spectra as they came, and their pixels.
    std::vector<PackedCurve> history;
    NyAlphaMask picture;
    int oldestRow = 0;
    int filledRows = 0;     // the newest ones
    int unrenderedRows = 0; // the newest of those
    int backlog = 0;        // spectra since the last refresh
    bool isRefreshing = false;
    Rendering rendering;
};
