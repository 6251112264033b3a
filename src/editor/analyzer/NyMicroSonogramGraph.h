#pragma once

#include "editor/analyzer/NyAnalyzerGraph.h"

// The latest spectrum as one band across the view: the louder, the more ink.
class NyMicroSonogramGraph : public NyAnalyzerGraph {
public:
    using NyAnalyzerGraph::NyAnalyzerGraph;

    void Draw(NyGraphEditor& editor, NyDrawer& drawer) override;

    NyInterval band; // in shares of the height, from the top
};

// A black band that shows where any two of the others are strong at once. It has no track of its own.
class NyCollisionGraph final : public NyMicroSonogramGraph {
public:
    explicit NyCollisionGraph(NyAnalyzerDisplay& sharedDisplay);

    // Stacks their bands from the top, and puts its own at the bottom. They are updated before it is.
    void Compare(const std::vector<NyMicroSonogramGraph*>& graphs);

private:
    void ReadCurve(Curve& latest) override;
    NyCurveShaper::Settings GetShape() const override;

    std::vector<const float*> compared;
};
