/*
 * Draws one envelope into its graph editor. Draw makes a short-lived Painter, which copies the
 * envelope and paints from that copy, layer upon layer: the fill, the curve, then the points and
 * handles, and last what belongs to a drag. The fill and the curve read the same sampled column
 * values, so RenderColumns has to run before them. The curve's computer belongs to the graph and
 * must be built from the copy before anything is rendered or a handle is placed.
 */
#include "graphs/envelope/NyEnvelopeGraph.h"

#include "core/text/NyStringFormatter.h"
#include "graphics/NyDrawer.h"
#include "values/UnitTexts.h"

// How an envelope is drawn: its curve, its points and their handles.

namespace {

constexpr NyColorOp Blend = NyColorOp::Alphablend;
constexpr int CurveOpacity = 200;
constexpr int FillOpacity = 100;
constexpr NyColor SelectedColor = NyColor::FromRGB(0, 255, 0);
constexpr NyColor LockedColor = NyColor::FromRGB(255, 0, 0);
constexpr int PointRadius = 2;
constexpr int HandleRadius = 3;
constexpr int SerifLength = 5; // of a smoothing controller, upwards and downwards

// A colour whose brightest channel is below 128 turns black but keeps its alpha, so the lower end
// of a gradient stays as transparent as the upper one.
NyColor Darkened(NyColor color)
{
    constexpr int Difference = 128;
    const bool isLight = std::max({color.red, color.green, color.blue}) >= Difference;
    return isLight ? color.Shaded(Difference) : NyColor::FromRGB(0, 0, 0, color.alpha);
}

} // namespace

// One picture, from a copy of the envelope: nobody waits for it.
class NyEnvelopeGraph::Painter {
public:
    Painter(NyEnvelopeGraph& ofGraph, NyGraphEditor& inEditor, NyDrawer& usedDrawer)
        : graph(ofGraph)
        , editor(inEditor)
        , drawer(usedDrawer)
    {
    }

    void Paint()
    {
        // Without points there is nothing to build, and neither the computer nor the hint is
        // touched.
        if (curve.points.empty())
            return;
        // RenderColumns and PaintHandles both ask this computer, so it has to know the copied
        // curve first.
        graph.computer.Build(curve);
        // An empty rectangle has no columns, and its width is a divisor in RenderColumns. Points
        // and handles are still tried, because they are clipped by other, separate rectangles.
        if (!visible.IsEmpty()) {
            RenderColumns();
            if (graph.filled)
                PaintFill();
            PaintCurve();
        }
        if (!graph.interactive || curve.drawingMode != 0)
            return;
        PaintPoints();

        // The clip lasts until the end of the method, so it also bounds the selection rectangle
        // below.
        const NyDrawerClipGuard clip(drawer, editor.GetFrame(), NyDrawerClipGuard::Intersect);
        PaintHandles();
        if (!drag)
            return;
        if (drag->grip == Grip::Rectangle) {
            const auto [start, end] = std::pair(graph.ToPixel(drag->start), graph.ToPixel(drag->end));
            drawer.DrawSelection({start.x, start.y, end.x, end.y}, NyStdColor::Green);
        }
        // An empty hint leaves the one that the editor has.
        if (const NyString hint = GetHint(); !hint.IsEmpty())
            editor.hint = {hint};
    }

private:
    int ColumnOf(double x) const { return RoundToPixel(graph.xScale.ToPixel(x)); }
    int RowOf(double y) const { return RoundToPixel(graph.yScale.ToPixel(y)); }
    Place CurveAt(int column) const
    {
        // The samples begin at the left visible column: with visible.left at 100, column 130 reads
        // values[30].
        return {1.0 * column, graph.yScale.ToPixel(values[column - visible.left])};
    }

    void RenderColumns()
    {
        const double first = graph.xScale.ToValue(visible.left);
        const double last = graph.xScale.ToValue(visible.right);
        values.resize(static_cast<std::size_t>(visible.Width()));
        graph.computer.Render(values.data(), first, (last - first) / visible.Width(), visible.Width());
    }

    void PaintFill()
    {
        // Replacing the clip cannot widen it, since the visible rectangle was already cut with the
        // clip that the drawer had when the painter was made.
        const NyDrawerClipGuard clip(drawer, visible, NyDrawerClipGuard::Replace);
        const NyColor top = color.Faded(FillOpacity);
        const NyColor bottom = Darkened(top);
        const int base = RowOf(graph.baseLevel);
        const auto rowAt = [&](int column) {
            return RowOf(NyInterval{curve.minY, curve.maxY}.Clamp(values[column - visible.left]));
        };
        // Neighbouring columns that end in the same row are merged into one rectangle. With rows
        // 5, 5, 5, 7 from column 10 on, the first rectangle spans columns 10 to 12, and the next
        // run starts at 13.
        for (int left = visible.left, right = left; left <= visible.right; left = ++right) {
            const int row = rowAt(left);
            while (right < visible.right && rowAt(right + 1) == row)
                ++right;
            // The curve may lie above or below the base level, so the two rows are put in order
            // first.
            drawer.FillRectangleGradient({left, std::min(row, base), right, std::max(row, base)}, top, bottom,
                NyDrawer::Gradient::TopToBottom, Blend);
        }
    }

    // Where points are shown, each segment meets them exactly.
    void PaintCurve()
    {
        const NyDrawerClipGuard clip(drawer, editor.GetFrame(), NyDrawerClipGuard::Intersect);
        for (int i = 0; i + 1 < curve.Count(); ++i) {
            const ControlPoint& from = curve.points[i];
            const ControlPoint& to = curve.points[i + 1];
            const int start = ColumnOf(from.x);
            const int end = ColumnOf(to.x);
            // A segment that lies wholly outside is skipped without ending the loop, as later ones
            // may be visible.
            if (end < visible.left || start > visible.right || start >= editor.GetArea().right)
                continue;

            // A segment that begins left of the visible part starts at the first visible column,
            // with the sampled value there. Only when its own start column is visible does it
            // begin at the point's exact height.
            const int first = std::max(start, visible.left);
            const bool meetsStart = graph.interactive && first == start;
            drawer.MoveToDouble(
                meetsStart ? Place{1.0 * start, graph.yScale.ToPixel(from.y)} : CurveAt(first));
            for (int column = first + 1; column <= std::min(end, visible.right); ++column)
                drawer.LineToDouble(CurveAt(column), ink, Blend);
            // The samples lie on a grid of columns and can miss the height of a point, so a last
            // short line leads to the point itself.
            if (graph.interactive && end <= visible.right)
                drawer.LineToDouble({graph.xScale.ToPixel(to.x), graph.yScale.ToPixel(to.y)}, ink, Blend);
        }
    }

    void PaintPoints()
    {
        const NyDrawerClipGuard clip(drawer, editor.GetOverlayRect(), NyDrawerClipGuard::Intersect);
        for (int i = 0; i < curve.Count(); ++i) {
            const ControlPoint& point = curve.points[i];
            const NyPoint middle{ColumnOf(point.x), RowOf(point.y)};
            // A single point has no segment beside it to be smoothed.
            if (curve.Count() > 1)
                PaintSmoothing(middle, curve.GetSmoothingRange(i));
            // Points that a drag encloses look selected at once, before the envelope itself says
            // so. Being selected outweighs being locked in the choice of the colour.
            const bool isSelected = point.isSelected || (drag && drag->Encloses(point));
            drawer.FillCircle(middle, PointRadius,
                isSelected           ? SelectedColor
                    : point.isLocked ? LockedColor
                                     : ink,
                Blend);
        }
    }

    void PaintSmoothing(NyPoint middle, NyEnvelope::Range range)
    {
        // The bar reaches at least SmoothingReach to each side of the point, so a point without
        // smoothing still shows a controller of full size.
        const int left = std::min(ColumnOf(range.low), middle.x - SmoothingReach);
        const int right = std::max(ColumnOf(range.high), middle.x + SmoothingReach);
        drawer.FillRectangle({left, middle.y - 1, right, middle.y + 1}, ink, Blend);
        for (const int x : {left, right})
            drawer.FillRectangle({x - 1, middle.y - SerifLength, x + 1, middle.y + SerifLength}, ink, Blend);
    }

    void PaintHandles()
    {
        // The last point begins no segment and so has no handle.
        for (int i = 0; i + 1 < curve.Count(); ++i) {
            if (!HasCurvatureHandle(curve.points[i]))
                continue;
            const NyPoint middle = graph.ToPixel(HandleOf(curve, graph.computer, i));
            drawer.FillCircle(middle, HandleRadius, ink.WithFlippedValue(), Blend);
            drawer.Circle(middle, HandleRadius, ink, Blend);
        }
    }

    // Needs a drag, which Paint has checked before it calls this.
    NyString GetHint() const
    {
        if (drag->grip == Grip::Rectangle)
            return FormatText("{0}, {1}\n{2}, {3}", editor.FormatX(drag->start.x),
                editor.FormatY(drag->start.y), editor.FormatX(drag->end.x), editor.FormatY(drag->end.y));
        // The drag keeps the identity of its point rather than an index. The point may be gone
        // from the envelope by now, and then there is no hint.
        const int index = IndexIn(curve, drag->point);
        if (index == NoPoint)
            return {};

        const ControlPoint& point = curve.points[index];
        switch (drag->grip) {
        case Grip::Curvature:
            return SegmentText(point);
        case Grip::Line:
            // A dragged line shows both its ends, so it needs a following point.
            return index + 1 < curve.Count()
                ? FormatText("A = {0}\nB = {1}", TextOf(point), TextOf(curve.points[index + 1]))
                : NyString();
        case Grip::SmoothingLeft:
            return FormatPercent(point.smoothX1);
        case Grip::SmoothingRight:
            return FormatPercent(point.smoothX2);
        default:
            return TextOf(point);
        }
    }

    NyString TextOf(const ControlPoint& point) const
    {
        return graph.pointText ? graph.pointText(graph, point) : editor.FormatPoint({point.x, point.y});
    }

    NyEnvelopeGraph& graph;
    NyGraphEditor& editor;
    NyDrawer& drawer;
    // Refers to the graph's own drag, whereas the curve below is a copy.
    const std::optional<Drag>& drag = graph.drag;
    const NyEnvelope curve = graph.CopyEnvelope();
    const NyRect visible = Intersection(editor.GetArea(), drawer.GetClipRect());
    const NyColor color = graph.GetColor(drawer);
    // Made from the colour above, so it has to be declared after it: members are initialised in
    // the order of their declaration.
    const NyColor ink = color.Faded(CurveOpacity);
    std::vector<double> values; // of the visible columns
};

void NyEnvelopeGraph::Draw(NyGraphEditor& editor, NyDrawer& drawer)
{
    Painter(*this, editor, drawer).Paint();
}

NyString NyEnvelopeGraph::SegmentText(const ControlPoint& point)
{
    using enum NyEnvelope::Type;
    // Rounded to whole percents: a curvature of 0.356 reads 36%.
    const auto percent = [](double curvature) { return static_cast<int>(RoundHalfUp(100 * curvature)); };
    const auto counted = [&](const NyString& one, const NyString& several) {
        const int count = NyEnvelopeComputer::GetRepeatCount(point.c);
        return FormatText("{0} {1}", count, count < 2 ? one : several);
    };
    switch (point.type) {
    // These types give an empty text, so dragging them leaves the editor's hint alone.
    case Smooth1:
    case Smooth2:
        return {};
    case Free1:
        return FormatText("{0}% x {1}%", percent(point.cx), percent(point.c));
    case Stairs:
        return counted("stair", "stairs");
    case Pulses:
        return counted("pulse", "pulses");
    case Saw:
        return counted("tooth", "teeth");
    case Triangles:
        return counted("triangle", "triangles");
    case Sines:
        return counted("wave", "waves");
    default:
        return FormatText("{0}%", percent(point.c));
    }
}
