#pragma once

#include "editor/analyzer/NyAnalyzerGraph.h"

// The latest spectrum as a line, over an area that may be filled.
class NySpectrumGraph final : public NyAnalyzerGraph {
public:
    using NyAnalyzerGraph::NyAnalyzerGraph;

    void SetLooks(const NyTrackLooks& looks) override;
    void Draw(NyGraphEditor& editor, NyDrawer& drawer) override;

    double baseline = 0; // the height from which the area is filled
    int areaAlpha = 80;
    bool showLine = true;
    bool showArea = true;
    bool thickLine = false;
};
