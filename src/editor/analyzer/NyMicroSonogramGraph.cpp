/*
 * Draws spectra as horizontal bands of ink, with one more band for where they collide. Compare
 * hands out the bands and collects pointers to the curves, which ReadCurve later passes to
 * FindCollisions, so the compared graphs must live and keep their curves in place until the next
 * Compare.
 */
#include "editor/analyzer/NyMicroSonogramGraph.h"

#include "graphs/NyGraphEditor.h"

void NyMicroSonogramGraph::Draw(NyGraphEditor& editor, NyDrawer& drawer)
{
    const NyRect& area = editor.GetArea();
    const auto rowOf = [&](double share) {
        return area.top + TruncateToPixel((area.bottom - area.top) * share);
    };
    const auto [first, last] = std::minmax(band.low, band.high);

    std::vector<std::uint8_t> coverages(static_cast<std::size_t>(display.sampler.GetColumnCount()));
    display.sampler.SampleCoverages(GetHeights().data(), coverages.data());
    drawer.FillStripes({area.left, rowOf(first), area.right, rowOf(last)}, coverages.data(), GetColor(drawer),
        NyColorOp::Alphablend);
}

NyCollisionGraph::NyCollisionGraph(NyAnalyzerDisplay& sharedDisplay)
    : NyMicroSonogramGraph(sharedDisplay, nullptr)
{
    ownColor = NyColor::FromRGB(0, 0, 0);
}

void NyCollisionGraph::Compare(const std::vector<NyMicroSonogramGraph*>& graphs)
{
    constexpr double HighestBand = 0.2;
    constexpr double Overlap = 1.2; // each band reaches into the next
    // With 2 graphs the step is 0.2: their bands are 0 to 0.24 and 0.2 to 0.44, and the collisions
    // take 0.8 to 1. With 8 it is 0.1, and the last band ends at 0.82, clear of the collisions at
    // 0.9.
    const double step = std::min(1 / static_cast<double>(graphs.size() + 2), HighestBand);
    compared.clear();
    for (NyMicroSonogramGraph* const graph : graphs) {
        const double start = step * static_cast<double>(compared.size());
        graph->band = {start, start + Overlap * step};
        compared.push_back(graph->GetCurve().data());
    }
    band = {1 - step, 1};
}

void NyCollisionGraph::ReadCurve(Curve& latest)
{
    NyCurveShaper::FindCollisions(latest.data(), compared);
}

// The compared curves have their slope and gain already.
NyCurveShaper::Settings NyCollisionGraph::GetShape() const
{
    NyCurveShaper::Settings shape = display.shape;
    shape.slope = shape.gain = 0;
    return shape;
}
