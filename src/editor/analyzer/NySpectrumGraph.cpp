/*
 * Draws the spectrum as a line and, if the looks ask for it, fills the columns between that line
 * and a baseline. The heights are sampled once per column and turned into pixel rows, which the
 * fill rounds and the line takes with their fractions.
 */
#include "editor/analyzer/NySpectrumGraph.h"

#include "graphs/NyGraphEditor.h"

void NySpectrumGraph::SetLooks(const NyTrackLooks& looks)
{
    NyAnalyzerGraph::SetLooks(looks);
    showArea = looks.showArea;
    thickLine = looks.thickLine;
}

void NySpectrumGraph::Draw(NyGraphEditor& editor, NyDrawer& drawer)
{
    constexpr NyColorOp Blend = NyColorOp::Alphablend;
    const NyRect& area = editor.GetArea();
    const NyDrawerClipGuard clip(drawer, area, NyDrawerClipGuard::Intersect);
    if (drawer.GetClipRect().IsEmpty())
        return;

    std::vector<float> heights(static_cast<std::size_t>(display.sampler.GetColumnCount()));
    display.sampler.Sample(GetHeights().data(), heights.data());
    const NyPixelScale scale = editor.GetScaleY();
    std::vector<double> rows(heights.size());
    std::ranges::transform(heights, rows.begin(), [&](float height) { return scale.ToPixel(height); });

    const NyColor color = GetColor(drawer);
    if (showArea) {
        const int base = RoundToPixel(scale.ToPixel(baseline));
        std::vector<int> ends(rows.size());
        // Signed lengths from the base: a curve at row 80 over a base at 100 gives -20.
        std::ranges::transform(rows, ends.begin(), [&](double row) { return RoundToPixel(row) - base; });
        drawer.FillColumns({area.left, base}, ends, color.Faded(areaAlpha), Blend);
    }
    // A thick line is drawn three more times, a pixel lower.
    static constexpr NyPoint strokes[] = {{0, 0}, {0, 1}, {-1, 1}, {1, 1}};
    // The line comes after the fill because it gives the rows away.
    if (showLine)
        drawer.Curve(area.left, std::move(rows), {strokes, thickLine ? std::size(strokes) : 1}, color, Blend);
}
