/*
 * Works out how much room controls need and books strips of them into a layout's extents. Sizes
 * are made without borders first, and WithBorders adds the border twice, once for each side. Along
 * and Across let one rule serve both axes.
 */
#include "gui/layouts/LayoutSizes.h"

namespace {

NySize WithBorders(const NyControl& control, NySize size)
{
    return size + control.placing.border + control.placing.border;
}

} // namespace

NySize GetOuterSize(const NyControl& control, NyLayout::Sizes sizes)
{
    NySize size = control.geometry.minSize;
    if (sizes == NyLayout::Sizes::Current)
        return control.sizing.plastic ? WithBorders(control, size) : GetPlacedSize(control);

    for (const NyAxis axis : {NyAxis::Horizontal, NyAxis::Vertical}) {
        // Without a ratio the control won't be shrunk below its present size on this axis; with
        // one, the minimum is enough.
        if (Along(axis, control.placing.ratio) == 0 && !control.sizing.plastic)
            Along(axis, size) = Along(axis, LargerOf(size, control.GetEffectiveSize()));
    }
    size = WithBorders(control, size);
    // A collapsed control keeps its width but takes no height, borders included.
    return {size.x, control.IsCollapsed() ? 0 : size.y};
}

NySize GetPlacedSize(const NyControl& control)
{
    return WithBorders(control, control.GetEffectiveSize());
}

NyFill GetStretchingFill(const NyList<NyControl*>& controls)
{
    NyFill fill;
    for (const NyControl* control : controls) {
        if (!control->IsSetVisible())
            continue;
        const NyFill own = control->GetFillFlags();
        // An axis counts only if the same control both fills it and has a ratio there.
        fill = fill | NyFill{own.x && control->placing.ratio.x > 0, own.y && control->placing.ratio.y > 0};
    }
    return fill;
}

void AddStrip(NyLayoutExtents& extents, NyAxis axis, int thickness, int length)
{
    Along(axis, extents.fixed) = BoundedSize(Along(axis, extents.fixed) + thickness);
    Along(axis, extents.inner) = std::max(0, BoundedSize(Along(axis, extents.inner) - thickness));
    Along(Across(axis), extents.inner) = std::max(Along(Across(axis), extents.inner), length);
}

void AddSideStrip(
    NyLayoutExtents& extents, NyAxis axis, bool isLeading, int thickness, int spacing, int length)
{
    // The margin is the spacing that the inner extent can't cover, so it is worked out before
    // AddStrip shrinks that extent. With thickness 20 and spacing 5, an inner 10 gives a margin of
    // 5, 23 gives 2 and 30 gives 0.
    const int excess = thickness + spacing - Along(axis, extents.inner);
    Along(axis, isLeading ? extents.leadingMargin : extents.trailingMargin) =
        std::max(0, std::min(excess, spacing));
    Along(Across(axis), extents.leadingMargin) = Along(Across(axis), extents.trailingMargin) = 0;
    AddStrip(extents, axis, thickness + spacing, length);
}
