#pragma once

#include "graphs/NyAxisRenderer.h"
#include "graphs/NyGraph.h"

class NyGraphEditor;
class NySynchronizer;
class NyZoomer;

// What a graph editor has around its area. Once it is shown, a change needs a Relayout.
struct NyGraphEditorOptions {
    bool zoomX = true; // with a zoomer
    bool zoomY = true;
    bool bottomLabels = true;
    bool leftLabels = true;
    bool rightLabels = false;
    bool axisLines = true;
    bool coordinatesHint = false; // at the pointer, while no graph has a hint
};

// One of the three scales around the area of a graph editor.
struct NyGraphAxis {
    using Formatter = NyString (*)(const NyGraphEditor& editor, double value);

    NyInterval range; // the values of the whole view
    // Both are borrowed. Without either, and at a deep zoom, the labels are values at even distances.
    const NyAxisRenderer* renderer = nullptr;
    const NyAxisRenderer* rendererOverride = nullptr; // for a graph to set

    int subdivisions = 4; // of the gap between two labels, by the fine grid
    // The positions of the grid lines that the renderer gave at the last painting, from 0 to 1.
    std::vector<double> gridValues;
    bool gridPrepared = false; // for a graph that adds to them; each painting clears it

private:
    friend class NyGraphEditor;
    Formatter formatter = nullptr;
};

// Shows graphs in an area with axes and a grid, lets the user zoom and scroll it, and hands all other input
// to the graphs. The view is the part that is seen of the whole, which goes from 0 to 1 in both directions.
class NyGraphEditor : public NyControl {
public:
    using PointFormatter = NyString (*)(const NyGraphEditor& editor, NyVector2DT<double> point);

    // A text in a box at the pointer.
    struct Hint {
        NyString text;
        NyColor color{}; // with an alpha of 0 the editor chooses it
    };

    explicit NyGraphEditor(NyControl* parent, const NyString& id = {});
    ~NyGraphEditor() override { RemoveAllGraphs(); }

    // Graphs are borrowed. The first one lies on top and is the first to get input; it may give the axes its
    // range.
    void AddGraph(NyGraph& graph, bool takeRange = false);
    void RemoveGraph(NyGraph& graph);
    void RemoveAllGraphs();

    const NyRect& GetArea() const { return area; }
    NyRect GetFrame() const { return {area.left - 1, area.top - 1, area.right + 1, area.bottom + 1}; }
    const NyRect& GetOverlayRect() const { return overlayRect; }
    const NyInterval& GetViewX() const { return viewX; }
    const NyInterval& GetViewY() const { return viewY; }
    // Between the view and the pixels of the area.
    NyPixelScale GetScaleX() const { return {viewX, {1.0 * area.left, 1.0 * area.right}}; }
    NyPixelScale GetScaleY() const { return {viewY, {1.0 * area.bottom, 1.0 * area.top}}; }
    double PixelToViewX(int x) const { return GetScaleX().ToValue(x); }
    double PixelToViewY(int y) const { return GetScaleY().ToValue(y); }

    void ZoomInAt(NyPoint local);
    void ZoomOutAt(NyPoint local);

    // The texts of values of the ranges. Without a formatter they are percents, and a point has x above y.
    void SetFormatX(NyGraphAxis::Formatter formatter) { bottomAxis.formatter = formatter; }
    void SetFormatY(NyGraphAxis::Formatter formatter) { leftAxis.formatter = formatter; }
    void SetFormatPoint(PointFormatter formatter) { pointFormatter = formatter; }
    NyString Format(const NyGraphAxis& axis, double value) const;
    NyString FormatX(double value) const { return Format(bottomAxis, value); }
    NyString FormatY(double value) const { return Format(leftAxis, value); }
    NyString FormatRightY(double value) const { return Format(rightAxis, value); }
    NyString FormatPoint(NyVector2DT<double> point) const;

    NySize ComputeContentSize() override;
    NySize ComputeLayoutContentSize() override;
    NyFill GetFillFlags() const override { return {true, true}; }
    void UpdateGeometry() override;
    void Actualise() override;
    void Paint(NyDrawer& drawer) override;
    NyStdCursor GetCursorAt(NyPoint local) override;
    void GetHelpText(NyXmlItem& description) const override;
    bool HasBuiltInHelp() const override { return true; }
    bool SaveState(NyXmlItem& element) const override;
    void LoadState(const NyXmlItem& element) override;

    NyGraphEditorOptions options;
    NyGraphAxis bottomAxis;
    NyGraphAxis leftAxis;
    NyGraphAxis rightAxis;               // has no grid
    NySize labelCell{60, 30};            // the room of a label without a renderer, in the style's units
    Hint hint;                           // a graph sets it while it draws
    NySynchronizer* paintLock = nullptr; // held while the axes are drawn
    NyControlInvalidator invalidator{this};

protected:
    bool ProcessSystemEvent(const NySystemEvent& event) override;
    bool OnWheel(const NySystemEvent& event) override;
    bool OnKeyDown(const NySystemEvent& event) override;
    bool OnKeyUp(const NySystemEvent& event) override;
    bool OnCharacter(const NySystemEvent& event) override;
    void OnCaptureLost() override;

private:
    using ViewPoint = NyVector2DT<double>;
    enum class Drag { None, ZoomSelection, Scroll };

    NyZoomer& AddZoomer(const NyString& id, NyAxis axis);
    NyRect GetMargins() const; // the width of each of the four
    void UpdateViews();
    void OnZoomChanged();

    void PaintAxes(NyDrawer& drawer);
    void PaintGraphs(NyDrawer& drawer);
    void PaintHint(NyDrawer& drawer);
    void ShowHint(NyDrawer& drawer, const Hint& shown);
    NyRect ComputeHintRect(NyPoint pointer, NySize size) const;

    ViewPoint PixelToView(NyPoint local) const { return {PixelToViewX(local.x), PixelToViewY(local.y)}; }
    bool ProcessGesture(const NySystemEvent& event);
    bool ContinueDrag(NyPoint local);
    void ZoomToSelection();

    NyList<NyGraph*> graphs;
    PointFormatter pointFormatter = nullptr;
    NyRect area;
    NyRect overlayRect;
    NyInterval viewX;
    NyInterval viewY;
    NyZoomer& zoomerX;
    NyZoomer& zoomerY; // counts from the top

    Drag drag = Drag::None;
    ViewPoint dragStart;
    ViewPoint dragEnd;
};

// For an axis of decimal logarithms of frequencies, and for one of decibels.
NyString FormatAxisFrequencyLog(const NyGraphEditor& editor, double logarithm);
NyString FormatAxisDecibels(const NyGraphEditor& editor, double decibels);
