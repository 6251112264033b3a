/*
 * Records spectra in one ring and their pixels in another, and draws them as a scrolling picture.
 * UpdateCurve updates the track's analyser, whose new spectra arrive through SpectrumAdded; Draw
 * then renders the rows still missing. Both rings share their row numbers, and oldestRow is the
 * next to be overwritten. Nothing is recorded until UpdateView has given the history its size.
 */
#include "editor/analyzer/NySonogramGraph.h"

#include "graphs/NyGraphEditor.h"

#include <bit>

namespace {

// The upper half of the float, rounded to the nearest.
std::uint16_t Pack(float magnitude)
{
    return static_cast<std::uint16_t>((std::bit_cast<std::uint32_t>(magnitude) + 0x8000) >> 16);
}

float Unpack(std::uint16_t packed)
{
    return std::bit_cast<float>(std::uint32_t{packed} << 16);
}

} // namespace

NySonogramGraph::NySonogramGraph(NyAnalyzerDisplay& sharedDisplay, NyTrackPointer shownTrack)
    : NyAnalyzerGraph(sharedDisplay, std::move(shownTrack))
{
    picture.isInk = true;
    track->spectrum.Update(display.spectrum); // what was before is no news
    track->spectrum.AddListener(*this);
}

NySonogramGraph::~NySonogramGraph()
{
    track->spectrum.RemoveListener(*this);
}

// What does not lead up to the present has to go.
void NySonogramGraph::UpdateCurve()
{
    // Outside a refresh, SpectrumAdded stops at this count, so spectra may have been dropped and
    // the old rows no longer join the new ones.
    if (backlog == LongestBacklog) // other editors have seen more
        KeepNewestRows(0);
    backlog = 0;
    isRefreshing = true;
    track->spectrum.Update(display.spectrum);
    isRefreshing = false;
    if (backlog >= LongestBacklog) // the analyser may have kept no more
        KeepNewestRows(backlog);
    backlog = 0;
}

void NySonogramGraph::KeepNewestRows(int count)
{
    filledRows = std::min(filledRows, count);
    // Makes the comparison in Draw fail, which brings unrenderedRows back to filledRows.
    rendering = {}; // the picture begins anew, too
}

// Other editors update the track too, also while nobody sees this one.
void NySonogramGraph::SpectrumAdded(NySpectralAnalyzer& analyzer)
{
    // Without rows, the modulo below would divide by zero.
    if (history.empty() || (backlog >= LongestBacklog && !isRefreshing))
        return;
    ++backlog;
    Curve latest;
    analyzer.GetDisplayCurve(latest.data(), display.deharmonization);
    for (std::size_t i = 0; i < latest.size(); ++i)
        history[oldestRow][i] = Pack(latest[i]);
    oldestRow = (oldestRow + 1) % GetRowCount();
    filledRows = std::min(filledRows + 1, GetRowCount());
    unrenderedRows = std::min(unrenderedRows + 1, GetRowCount());
}

void NySonogramGraph::UpdateView(NyGraphEditor& editor)
{
    NyAnalyzerGraph::UpdateView(editor);
    const NyRect& area = editor.GetArea();
    if (area.IsEmpty() || area.Height() == GetRowCount())
        return;
    history.resize(static_cast<std::size_t>(area.Height()));
    oldestRow = filledRows = unrenderedRows = 0;
    rendering = {};
}

void NySonogramGraph::Draw(NyGraphEditor& editor, NyDrawer& drawer)
{
    const NyRect& area = editor.GetArea();
    Rendering wanted{display.shape, display.floor, editor.GetViewX(), area.Width()};
    // Cleared before the comparison, so that a change of smoothness alone renders nothing anew.
    wanted.shape.smoothness = 0;
    if (wanted != rendering) {
        rendering = wanted;
        picture.Create({area.Width(), GetRowCount()});
        unrenderedRows = filledRows;
    }
    // Oldest first: of 100 rows, with oldestRow at 3 and 5 unrendered, these are 98, 99, 0, 1 and
    // 2.
    for (; unrenderedRows > 0; --unrenderedRows)
        RenderRow((oldestRow + GetRowCount() - unrenderedRows) % GetRowCount());

    const NyColor color = GetColor(drawer);
    // For an area from 0 to 99 and oldestRow at 30 the seam is 70: rows 30 to 99 go above it, rows
    // 0 to 29 below.
    const int seam = area.bottom + 1 - oldestRow;
    drawer.MaskBlt(
        {area.left, area.top, area.right, seam - 1}, picture, {0, oldestRow}, color, NyColorOp::Alphablend);
    drawer.MaskBlt({area.left, seam, area.right, area.bottom}, picture, {0, 0}, color, NyColorOp::Alphablend);
}

void NySonogramGraph::RenderRow(int row)
{
    Curve heights;
    for (std::size_t i = 0; i < heights.size(); ++i)
        heights[i] = Unpack(history[row][i]);
    display.shaper.Shape(heights.data(), rendering.shape);
    NyCurveShaper::ToHeights(heights.data(), rendering.floor);
    display.sampler.SampleCoverages(heights.data(), picture.Row(row));
}
