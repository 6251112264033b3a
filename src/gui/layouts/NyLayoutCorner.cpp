/*
 * Frames a middle area with four strips, which are layouts of their own, and up to four single
 * controls in the corners. Measure and Arrange both start from ComputeStripSizes, so they work
 * with the same strip thickness. Only the corner controls are in this layout's own list; those of
 * a strip belong to the strip. What Arrange returns is the middle, for the next layout.
 */
#include "gui/layouts/NyLayoutCorner.h"

#include "gui/NyStyle.h"
#include "gui/layouts/LayoutSizes.h"
#include "gui/windows/NyWindows.h"
#include "io/xml/NyXmlItem.h"

using enum NyLayoutCorner::Corner;

namespace {

// The corners in their order, then the strips.
constexpr std::string_view Targets[]{
    "corner0", "corner1", "corner2", "corner3", "left", "top", "right", "bottom"};

// Starts from empty extents, so the result holds this strip alone: its thickness with spacing in
// fixed, its length in inner.
NyLayoutExtents MeasureStrip(NyLayoutClient& strip)
{
    NyLayoutExtents extents;
    strip.Measure(extents, NyLayout::Sizes::Minimal);
    return extents;
}

} // namespace

void NyLayoutCorner::SetCorner(Corner corner, NyControl* control)
{
    if (At(corner))
        Remove(*At(corner));
    if (!control)
        return;
    // AddControl takes a control out of its old corner, which sets that entry to null. So the new
    // entry must be written afterwards.
    AddControl(*control);
    control->placing.alignment = NyAlignment::Center;
    corners[static_cast<std::size_t>(corner)] = control;
}

void NyLayoutCorner::Remove(NyControl& control)
{
    // Throws for a control of a strip, before the corners change.
    NyLayout::Remove(control);
    std::ranges::replace(corners, &control, nullptr);
}

void NyLayoutCorner::LoadControlAttributes(NyControl& control, const NyXmlItem& item)
{
    const int target = FindIdentifier(Targets, item.GetRequiredAttribute("target"));
    if (target < 0)
        throw NyException("Invalid target for corner layout.");
    if (target < std::ssize(corners))
        return SetCorner(static_cast<Corner>(target), &control);

    // In the order of Targets, not of the members: "right" is at 6, and 6 - 4 gives strips[2].
    NyLayout* const strips[]{&left, &top, &right, &bottom};
    NyLayout& strip = *strips[target - std::ssize(corners)];
    strip.Add(control);
    strip.LoadControlAttributes(control, item);
}

NyLayoutCorner::Strips NyLayoutCorner::ComputeStripSizes()
{
    const auto [l, t, r, b] =
        std::array{MeasureStrip(left), MeasureStrip(top), MeasureStrip(right), MeasureStrip(bottom)};
    const auto needed = [this](Corner corner) {
        const NyControl* control = At(corner);
        return control ? control->geometry.minSize : NySize();
    };
    // A corner shares its column and its row with a strip, so the larger one decides: a left strip
    // of 16 below a corner control of 20 makes the column 20 wide.
    return {
        .leading = {std::max({l.fixed.x, needed(TopLeft).x, needed(BottomLeft).x}),
            std::max({t.fixed.y, needed(TopLeft).y, needed(TopRight).y})},
        .trailing = {std::max({r.fixed.x, needed(TopRight).x, needed(BottomRight).x}),
            std::max({b.fixed.y, needed(BottomLeft).y, needed(BottomRight).y})},
        .length = {std::max(t.inner.x, b.inner.x), std::max(l.inner.y, r.inner.y)},
    };
}

// Only corners that hold a control count for the spacing here.
void NyLayoutCorner::Measure(NyLayoutExtents& extents, Sizes)
{
    const Strips strips = ComputeStripSizes();
    const auto gaps = [this](Corner a, Corner b) { return (At(a) ? 1 : 0) + (At(b) ? 1 : 0); };
    const NySize frame = strips.leading + strips.trailing
        + NySize{GetSpacing() * std::max(gaps(TopLeft, BottomLeft), gaps(TopRight, BottomRight)),
            GetSpacing() * std::max(gaps(TopLeft, TopRight), gaps(BottomLeft, BottomRight))};
    AddStrip(extents, NyAxis::Horizontal, frame.x, 0);
    AddStrip(extents, NyAxis::Vertical, frame.y, 0);
    // The strips lie beside the middle, so it must be at least as long as they need.
    extents.inner = LargerOf(extents.inner, strips.length);
    ClearMargins(extents);
}

NyRect NyLayoutCorner::Arrange(const NyRect& rect)
{
    // GetSpacing looks at the corner controls and gives 0 when there are none, though the strips
    // still need their gap.
    const int spacing = NyWindows::Get().GetDefaultStyle().GetValue(NyStdValue::DefLayoutSpace) + extraSpace;
    const Strips strips = ComputeStripSizes();
    // The edges are inclusive: with rect.right at 99 and a strip of 16, inner ends at 83 and the
    // strip runs from 84 to 99.
    const NyRect inner{rect.left + strips.leading.x, rect.top + strips.leading.y,
        rect.right - strips.trailing.x, rect.bottom - strips.trailing.y};

    const auto place = [this](Corner corner, const NyRect& cell) {
        if (At(corner))
            At(corner)->PlaceInRectangle(cell);
    };
    place(TopLeft, {rect.left, rect.top, inner.left - 1, inner.top - 1});
    place(TopRight, {inner.right + 1, rect.top, rect.right, inner.top - 1});
    place(BottomLeft, {rect.left, inner.bottom + 1, inner.left - 1, rect.bottom});
    place(BottomRight, {inner.right + 1, inner.bottom + 1, rect.right, rect.bottom});

    const auto gap = [&](Corner corner) { return At(corner) ? spacing : 0; };
    left.Arrange({rect.left, inner.top + gap(TopLeft), inner.left - 1, inner.bottom - gap(BottomLeft)});
    top.Arrange({inner.left + gap(TopLeft), rect.top, inner.right - gap(TopRight), inner.top - 1});
    right.Arrange({inner.right + 1, inner.top + gap(TopRight), rect.right, inner.bottom - gap(BottomRight)});
    bottom.Arrange(
        {inner.left + gap(BottomLeft), inner.bottom + 1, inner.right - gap(BottomRight), rect.bottom});

    // A side without thickness gets no spacing, so the middle reaches the edge there.
    const auto beside = [spacing](int thickness) { return thickness > 0 ? spacing : 0; };
    return {BoundedSize(inner.left + beside(strips.leading.x)),
        BoundedSize(inner.top + beside(strips.leading.y)),
        BoundedSize(inner.right - beside(strips.trailing.x)),
        BoundedSize(inner.bottom - beside(strips.trailing.y))};
}

NyFill NyLayoutCorner::GetFillFlags() const
{
    return left.GetFillFlags() | top.GetFillFlags() | right.GetFillFlags() | bottom.GetFillFlags();
}
