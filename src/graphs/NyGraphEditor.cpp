/*
 * Holds the list of shown graphs and keeps what depends on the editor's size and zoom in step.
 * UpdateGeometry derives the area and the overlay rectangle, then UpdateViews turns the two
 * zoomers into the visible part of each axis and tells every graph. Zooming enters at that second
 * step, through OnZoomChanged. Saved state pairs graphs with elements by their position in the
 * list.
 */
#include "graphs/NyGraphEditor.h"

#include "controls/scrolling/NyZoomer.h"
#include "core/text/NyStringFormatter.h"
#include "gui/layouts/Layouts.h"
#include "io/xml/NyXmlItem.h"
#include "values/UnitTexts.h"

namespace {

constexpr double SmallestView = 1e-8;
constexpr int OverlayMargin = 2;

NyString GetStateName(int graph)
{
    return FormatText("graph{0}", graph);
}

} // namespace

NyGraphEditor::NyGraphEditor(NyControl* parent, const NyString& id)
    : NyControl(parent, id)
    , zoomerX(AddZoomer("ZoomerX", NyAxis::Horizontal))
    , zoomerY(AddZoomer("ZoomerY", NyAxis::Vertical))
{
    auto& corner = AddLayout<NyLayoutCorner>();
    corner.bottom.Add(zoomerX);
    corner.right.Add(zoomerY);
}

NyZoomer& NyGraphEditor::AddZoomer(const NyString& id, NyAxis axis)
{
    auto& zoomer = Add<NyZoomer>(id, axis, 0.0, 1.0, SmallestView);
    zoomer.NotifyEvent.Connect(this, &NyGraphEditor::OnZoomChanged);
    return zoomer;
}

void NyGraphEditor::AddGraph(NyGraph& graph, bool takeRange)
{
    // A graph is in one editor at a time. Adding it again to the same editor goes this way too, so
    // it is not listed twice but moves to the end.
    if (graph.shownBy)
        graph.shownBy->RemoveGraph(graph);
    graph.shownBy = this;
    // Tested before the graph is appended, so that a range is taken from the first one alone.
    if (takeRange && graphs.IsEmpty()) {
        const NyGraphRange range = graph.GetRange();
        bottomAxis.range = range.x;
        leftAxis.range = range.y;
    }
    graphs.Append(&graph);
    if (graph.overlay) {
        graph.overlayPainter = &Add<NyGraph::NyOverlayPainter>(NyString(), *this, graph);
        // The painter gets its position and size in UpdateGeometry.
        Relayout();
    }
    graph.UpdateView(*this);
    Invalidate();
}

void NyGraphEditor::RemoveGraph(NyGraph& graph)
{
    if (graph.shownBy != this)
        return;
    // shownBy vouches that the graph is in the list, so the search finds it.
    graphs.RemoveAt(static_cast<int>(std::ranges::find(graphs, &graph) - graphs.begin()));
    graph.shownBy = nullptr;
    // The painter holds a reference to the graph and must not outlive its time in the editor.
    delete graph.overlayPainter.Get();
    Invalidate();
}

void NyGraphEditor::RemoveAllGraphs()
{
    while (!graphs.IsEmpty())
        RemoveGraph(*graphs.Last());
}

NyString NyGraphEditor::Format(const NyGraphAxis& axis, double value) const
{
    return axis.formatter ? axis.formatter(*this, value) : FormatPercent(value);
}

NyString NyGraphEditor::FormatPoint(NyVector2DT<double> point) const
{
    return pointFormatter ? pointFormatter(*this, point) : FormatX(point.x) + "\n" + FormatY(point.y);
}

NySize NyGraphEditor::ComputeContentSize()
{
    const NyRect margins = GetMargins();
    return {margins.left + labelCell.x + margins.right, margins.top + labelCell.y + margins.bottom};
}

NySize NyGraphEditor::ComputeLayoutContentSize()
{
    constexpr int Comfort = 96;
    return ComputeContentSize() + NySize{Comfort, Comfort};
}

void NyGraphEditor::UpdateGeometry()
{
    zoomerX.SetVisible(options.zoomX);
    zoomerY.SetVisible(options.zoomY);
    NyControl::UpdateGeometry();

    const NyRect& client = GetClientRect();
    const NyRect margins = GetMargins();
    area = {client.left + margins.left, client.top + margins.top, client.right - margins.right,
        client.bottom - margins.bottom};
    overlayRect = {area.left - OverlayMargin, client.top, client.right, area.bottom + OverlayMargin};
    for (const NyGraph* const graph : graphs) {
        if (NyControl* const painter = graph->overlayPainter.Get()) {
            painter->geometry.position = {overlayRect.left, overlayRect.top};
            // An editor smaller than its margins would give a negative size; this makes it 0.
            painter->geometry.size = LargerOf({}, {overlayRect.Width(), overlayRect.Height()});
        }
    }
    UpdateViews();
}

void NyGraphEditor::Actualise()
{
    Relayout();
    Invalidate();
}

void NyGraphEditor::UpdateViews()
{
    viewX = {zoomerX.GetPosition(), zoomerX.GetPosition() + zoomerX.GetPage()};
    // zoomerY counts from the top: a position of 0.2 and a page of 0.5 show 0.3 to 0.8.
    viewY = {1 - zoomerY.GetPosition() - zoomerY.GetPage(), 1 - zoomerY.GetPosition()};
    for (NyGraph* const graph : graphs)
        graph->UpdateView(*this);
}

void NyGraphEditor::OnZoomChanged()
{
    UpdateViews();
    Invalidate();
}

bool NyGraphEditor::SaveState(NyXmlItem& element) const
{
    bool isWorthKeeping = NyControl::SaveState(element);
    // The result does not cut the loop short: each graph stores, even when an earlier one has
    // returned true.
    for (int i = 0; i < graphs.Count(); ++i)
        isWorthKeeping |= graphs[i]->Store(element.GetOrAddSubItem(GetStateName(i)));
    return isWorthKeeping;
}

void NyGraphEditor::LoadState(const NyXmlItem& element)
{
    NyControl::LoadState(element);
    // Graphs have to be added before this, in the order they had when saved. One without an
    // element keeps its present state.
    for (int i = 0; i < graphs.Count(); ++i) {
        if (const NyXmlItem* const state = element.FindSubItem(GetStateName(i)))
            graphs[i]->Load(*state);
    }
    // Comes last, so that UpdateView finds the graphs with their loaded values.
    OnZoomChanged();
}

NyString FormatAxisFrequencyLog(const NyGraphEditor&, double logarithm)
{
    return FormatFrequencyLog(logarithm);
}

NyString FormatAxisDecibels(const NyGraphEditor&, double decibels)
{
    return FormatText("{+0.2} dB", decibels);
}
