/*
 * Draws the editor from back to front: axis lines, labels and grid, then the graphs, then the hint
 * and the selection of a running zoom. Each scale has a short-lived ScalePainter, which takes
 * labels and grid lines from a renderer if there is one and the view is wide enough, and otherwise
 * spreads them evenly. The scales must come before the graphs, since painting them renews the grid
 * positions that a graph may read or add to.
 */
#include "graphs/NyGraphEditor.h"

#include "core/threads/NyLock.h"
#include "gui/NyStyle.h"

#include <ranges>

// How a graph editor draws its axes, its grid, its graphs and the hint at the pointer.

namespace {

constexpr NyColorOp Blend = NyColorOp::Alphablend;
constexpr NyStdFont LabelFont = NyStdFont::Small;
constexpr int AxisOpacity = 150;
constexpr int GridOpacity = 120;
constexpr int FineGridOpacity = 50;
constexpr int HintOpacity = 100;
constexpr int LabelGap = 4; // between the area and the labels beside it
// In a smaller view too few labels of a renderer would be left.
constexpr double SmallestRenderedView = 0.1;

// A label that is too wide loses its unit, rather than its sign or a digit.
NyString DropUnitToFit(const NyString& text, NyFont& font, int width)
{
    // A text such as "-12.5 dB" is cut at its first blank to "-12.5". Without a blank it stays
    // whole, even when it is too wide.
    const int blank = text.Find(' ');
    const bool fits = NyTextLayout(text, font, NyTextLayout::Unlimited, 0).MaxWidth() <= width;
    return fits || blank < 0 ? text : text.Mid(0, blank);
}

// Paints the labels of one scale of an editor, and its lines of the grid.
class ScalePainter {
public:
    enum Side { Bottom, Left, Right };

    ScalePainter(NyGraphEditor& ofEditor, NyDrawer& usedDrawer, Side paintedSide)
        : editor(ofEditor)
        , drawer(usedDrawer)
        , side(paintedSide)
        , axis(side == Bottom    ? editor.bottomAxis
                  : side == Left ? editor.leftAxis
                                 : editor.rightAxis)
    {
    }

    void Paint()
    {
        // Of the methods here PaintGrid alone fills the list, so with evenly spread lines it stays
        // empty.
        axis.gridValues.clear();
        axis.gridPrepared = false;
        const NyAxisRenderer* const renderer = axis.rendererOverride ? axis.rendererOverride : axis.renderer;
        if (renderer && view.Length() > SmallestRenderedView)
            return PaintRendered(*renderer);
        if (side == Bottom ? options.bottomLabels : side == Left ? options.leftLabels : options.rightLabels)
            PaintEvenLabels();
        if (side != Right)
            PaintEvenGrid();
    }

private:
    NyRect GetLabelStrip() const
    {
        const NyRect& client = editor.GetClientRect();
        if (side == Bottom)
            return {area.left, area.bottom + 1, area.right, client.bottom};
        return side == Left ? NyRect{client.left, area.top, area.left - LabelGap, area.bottom}
                            : NyRect{area.right + LabelGap, area.top, client.right, area.bottom};
    }

    void PaintRendered(const NyAxisRenderer& renderer)
    {
        const NyRect strip = GetLabelStrip();
        NyAxisTickList ticks = renderer.Render(
            drawer, strip, side == Bottom ? NyAxis::Horizontal : NyAxis::Vertical, {.font = LabelFont}, view);
        // Keeps labels and lines off the strips of the other scales, within the clip already in
        // force.
        const NyDrawerClipGuard clip(drawer, NyRect().Unite(strip, area), NyDrawerClipGuard::Intersect);
        const bool hasLabels = side != Bottom || options.bottomLabels;
        if (hasLabels && !Intersection(strip, drawer.GetClipRect()).IsEmpty()) {
            for (NyAxisLabel& label : ticks.labels)
                PaintLabel(label, strip);
        }
        if (side != Right)
            PaintGrid(ticks);
    }

    // Near an end of the strip a label moves inwards, so that none is cut.
    void PaintLabel(NyAxisLabel& label, const NyRect& strip)
    {
        const int tick = RoundToPixel(label.pixel);
        // Checks the tick along the scale alone, as the other coordinate is taken from the strip
        // itself. A tick beyond an end gets no label, instead of one pushed to the edge.
        if (!strip.Contains(side == Bottom ? NyPoint{tick, strip.top} : NyPoint{strip.left, tick}))
            return;
        const NyRect& rect = label.rect;
        // In a strip from 40 to 300, a label that starts at 34 moves by 6, and one that ends at
        // 305 by -5.
        const NyPoint inwards{std::max(strip.left - rect.left, 0) - std::max(rect.right - strip.right, 0),
            std::max(strip.top - rect.top, 0) - std::max(rect.bottom - strip.bottom, 0)};

        NyContentData& content = label.content.Edit();
        content.ownTextColor = ink.Faded(AxisOpacity);
        if (side != Bottom) {
            content.alignment = side == Left ? NyAlignment::Right : NyAlignment::Left;
            content.borderX = 1; // leaves room for three digits and a unit
        }
        content.Draw(drawer, rect.MovedBy(inwards));
    }

    void PaintGrid(const NyAxisTickList& ticks)
    {
        // Draws a line and records its position. Strong lines come first and fine ones after them,
        // so gridValues is not sorted.
        const auto add = [&](int pixel, double position, int opacity) {
            PaintGridLine(pixel, opacity);
            axis.gridValues.push_back(position);
        };
        const std::vector<NyAxisLabel>& labels = ticks.labels;
        // The first and last labels get no strong line: five labels give three. Adding 1 to i,
        // rather than taking 1 from the unsigned size, keeps an empty list from wrapping round.
        for (std::size_t i = 1; i + 1 < labels.size(); ++i)
            add(TruncateToPixel(labels[i].pixel), labels[i].position, GridOpacity);

        if (ticks.minorTicks) {
            for (const NyAxisTick& tick : *ticks.minorTicks)
                add(TruncateToPixel(tick.pixel), tick.position, FineGridOpacity);
            return;
        }
        // Here the outer gaps count too. Labels at 100 and 180 with 4 subdivisions give lines at
        // 120, 140 and 160. Where the pixels fall from label to label, the length is negative and
        // the same sum holds.
        for (std::size_t i = 1; i < labels.size(); ++i) {
            const NyInterval gap{labels[i - 1].position, labels[i].position};
            const int first = TruncateToPixel(labels[i - 1].pixel);
            const int length = TruncateToPixel(labels[i].pixel - first);
            for (int j = 1; j < axis.subdivisions; ++j)
                add(first + j * length / axis.subdivisions, gap.At(1.0 * j / axis.subdivisions),
                    FineGridOpacity);
        }
    }

    void PaintEvenLabels()
    {
        using namespace NyTextFlags;
        // Shares count along the visible part: with a range of 0 to 200 and a view of 0.25 to
        // 0.75, the values are 50 to 150 and a share of 0.5 prints 100.
        const NyInterval values = axis.range.Part(view);
        const NyRect strip = GetLabelStrip();
        const auto print = [&](double share, const NyRect& rect, int flags) {
            NyFont& font = drawer.GetFont(LabelFont);
            const NyString text = DropUnitToFit(editor.Format(axis, values.At(share)), font, rect.Width());
            drawer.AlignedTextOut(font, rect, text, flags | SingleLine, ink.Faded(AxisOpacity), Blend);
        };

        const int count = CountLabelCells();
        const int towardsArea = side == Left ? NyTextFlags::Right : NyTextFlags::Left;
        // The two end labels are aligned inwards, to stay within the strip, while the loop centres
        // the others on their positions. With fewer than two cells the ends are all there is.
        print(0, strip, side == Bottom ? NyTextFlags::Left | Middle : towardsArea | NyTextFlags::Bottom);
        print(1, strip, side == Bottom ? NyTextFlags::Right | Middle : towardsArea | Top);
        for (int i = 1; i < count; ++i) {
            const int at = PixelAt(i, count);
            if (side == Bottom)
                print(1.0 * i / count, {at - cell.x, strip.top, at + cell.x, strip.bottom}, Center | Middle);
            else
                print(1.0 * i / count, {strip.left, at - cell.y / 3, strip.right, at + cell.y / 3},
                    towardsArea | Middle);
        }
    }

    // A long label cell gets several strong lines, so that the meshes are about square.
    void PaintEvenGrid()
    {
        // With a cell of 60 by 30 the bottom scale gets 2 strong steps per label, and the left one
        // 1, as 30 / 60 is 0 and is raised. A width of 300 then has 5 cells and 40 steps, of which
        // each fourth is strong, so that every label stands on a strong line or an end.
        const int perCell = std::max(1, side == Bottom ? cell.x / cell.y : cell.y / cell.x);
        const int count = CountLabelCells() * perCell * axis.subdivisions;
        // With 0 subdivisions count is 0 too, so the modulo is not reached.
        for (int i = 1; i < count; ++i)
            PaintGridLine(PixelAt(i, count), i % axis.subdivisions == 0 ? GridOpacity : FineGridOpacity);
    }

    // Counts whole cells, and gives 0 when the area is smaller than one. The loops that call
    // PixelAt do nothing below a count of 2, so it does not divide by 0.
    int CountLabelCells() const { return side == Bottom ? area.Width() / cell.x : area.Height() / cell.y; }
    int PixelAt(int step, int count) const
    {
        return side == Bottom ? area.left + step * area.Width() / count
                              : area.bottom - step * area.Height() / count;
    }

    void PaintGridLine(int pixel, int opacity)
    {
        const NyRect line = side == Bottom ? NyRect{pixel, area.top, pixel, area.bottom}
                                           : NyRect{area.left, pixel, area.right, pixel};
        drawer.FillRectangle(line, ink.Inverted().Faded(opacity), Blend);
    }

    // The initialisers below read editor and side, so these two have to stay declared before the
    // members that use them.
    NyGraphEditor& editor;
    NyDrawer& drawer;
    const Side side;
    NyGraphAxis& axis;
    const NyGraphEditorOptions& options = editor.options;
    const NyRect& area = editor.GetArea();
    const NyInterval& view = side == Bottom ? editor.GetViewX() : editor.GetViewY();
    const NyColor ink = editor.GetColor(NyStdColor::Shape);
    // At least 1 by 1, because the cell is a divisor.
    const NySize cell =
        LargerOf({1, 1}, {editor.ScaleX(editor.labelCell.x), editor.ScaleY(editor.labelCell.y)});
};

} // namespace

// Text is as wide as its font is high, so a zoom that only heightens the controls widens it too.
NyRect NyGraphEditor::GetMargins() const
{
    constexpr int PlainMargin = 5;
    constexpr int SideLabelsMargin = 41;
    constexpr int BottomLabelsMargin = 17;
    const int widestLabel = GetStyle().GetFont(LabelFont).GetTextWidth("-200 dB");
    // LabelGap is added since GetLabelStrip takes it off again. With an unscaled 41 and a text 45
    // wide, the margin is 49.
    const int sideMargin = std::max(ScaleX(SideLabelsMargin), widestLabel + LabelGap);
    return {options.leftLabels ? sideMargin : PlainMargin, PlainMargin,
        options.rightLabels ? sideMargin : PlainMargin,
        options.bottomLabels ? ScaleY(BottomLabelsMargin) : PlainMargin};
}

void NyGraphEditor::Paint(NyDrawer& drawer)
{
    if (area.IsEmpty())
        return;
    PaintAxes(drawer);
    // Cleared between axes and graphs, so that a hint vanishes unless a graph sets it anew at this
    // painting.
    hint = {};
    PaintGraphs(drawer);
    PaintHint(drawer);
    if (drag == Drag::ZoomSelection) {
        const auto [x, y] = std::pair(GetScaleX(), GetScaleY());
        drawer.DrawSelection({RoundToPixel(x.ToPixel(dragStart.x)), RoundToPixel(y.ToPixel(dragStart.y)),
                                 RoundToPixel(x.ToPixel(dragEnd.x)), RoundToPixel(y.ToPixel(dragEnd.y))},
            NyStdColor::Blue);
    }
}

void NyGraphEditor::PaintAxes(NyDrawer& drawer)
{
    const NyColor color = GetColor(NyStdColor::Shape).Faded(AxisOpacity);
    if (options.axisLines && options.bottomLabels)
        drawer.FillRectangle({area.left, area.bottom, area.right, area.bottom}, color, Blend);
    if (options.axisLines && (options.leftLabels || options.rightLabels))
        drawer.FillRectangle({area.left, area.top, area.left, area.bottom}, color, Blend);

    // Held for all three scales and released on return, before the graphs are drawn.
    const NyLockGuard guard(paintLock);
    for (const auto side : {ScalePainter::Bottom, ScalePainter::Left, ScalePainter::Right})
        ScalePainter(*this, drawer, side).Paint();
}

void NyGraphEditor::PaintGraphs(NyDrawer& drawer)
{
    // Two passes put the front graphs over the rest. Within each, going backwards draws the first
    // graph last and so on top. Overlay graphs are left to their own painters.
    for (const bool front : {false, true}) {
        for (NyGraph* const graph : graphs | std::views::reverse) {
            if (graph->front == front && graph->shown && !graph->overlay)
                graph->Draw(*this, drawer);
        }
    }
}

void NyGraphEditor::PaintHint(NyDrawer& drawer)
{
    if (!hint.text.IsEmpty()) {
        ShowHint(drawer, hint);
    } else if (options.coordinatesHint && area.Contains(GetLocalCursorPosition())) {
        const ViewPoint point = PixelToView(GetLocalCursorPosition());
        const NyString text = FormatPoint({bottomAxis.range.At(point.x), leftAxis.range.At(point.y)});
        ShowHint(drawer, {text, drawer.GetStyleColor(NyStdColor::Shape)});
    }
}

// The box is the grey that stands against the colour of the text.
void NyGraphEditor::ShowHint(NyDrawer& drawer, const Hint& shown)
{
    constexpr int Border = 2; // with the outline
    const NyColor color =
        shown.color.alpha != 0 ? shown.color : drawer.GetStyleColor(NyStdColor::Shape).Inverted();
    // White text gets a black box, and black text a white one.
    const int gray = color.Inverted().GetLuminance();
    const NyColor boxColor = NyColor::FromRGB(gray, gray, gray, color.alpha);
    const NyTextLayout text(shown.text, GetFont(), NyTextLayout::Unlimited, 0);
    const NySize size{text.MaxWidth() + 2 * Border, text.TotalHeight() + 2 * Border};
    const NyRect box = ComputeHintRect(GetLocalCursorPosition(), size);
    drawer.Rectangle(box, boxColor, Blend);
    drawer.FillRectangle(box.ShrunkBy(1), boxColor.Faded(HintOpacity), Blend);
    drawer.AlignedTextOut(GetFont(), box.ShrunkBy(Border), shown.text, NyTextFlags::Left, color, Blend);
}

// To the right of the pointer, or to its left where it would leave the area.
NyRect NyGraphEditor::ComputeHintRect(NyPoint pointer, NySize size) const
{
    constexpr int Distance = 20;
    constexpr int Slack = 2; // a box that had to move is a little larger
    NyRect box = RectAt(
        {std::max(pointer.x, area.left) + Distance, std::max(pointer.y - size.y / 2, area.top + 1)}, size);
    // With the area's bottom at 200 and a size 20 high, the box comes to cover 178 to 199, which
    // is 22 rows. One that is higher than the area is cut off at the area's top.
    if (box.bottom >= area.bottom) {
        box.bottom = area.bottom - 1;
        box.top = std::max(area.bottom - size.y - Slack, area.top + 1);
    }
    if (box.right >= area.right) {
        // With area.right at 300, a pointer at 280 and a width of 54, the box covers 205 to 260.
        box.right = std::min(pointer.x, area.right) - Distance;
        box.left = box.right + 1 - size.x - Slack;
    }
    return box;
}
