/*
 * Takes a strip off one edge of the rectangle, stacks its controls there and returns the rest. The
 * strip's thickness comes from the controls, so FitLonePlasticControl must store the size of a
 * lone plastic control before ComputeMinimal and Arrange go on to measure. Measure alone does not
 * do this.
 */
#include "gui/layouts/NyLayoutSide.h"

#include "gui/layouts/LayoutSizes.h"

NyLayoutSide::NyLayoutSide(Side side)
    : NyLayoutSideBase(side == Side::Left || side == Side::Right ? NyAxis::Vertical : NyAxis::Horizontal)
    , isLeading(side == Side::Left || side == Side::Top)
{
}

// A wrapping text that has the strip to itself decides how thick it is.
void NyLayoutSide::FitLonePlasticControl(int length)
{
    if (GetControls().Count() != 1)
        return;
    NyControl& control = *GetControls()[0];
    if (control.sizing.plastic && control.IsSetVisible())
        Along(Across(axis), control.geometry.minSize) = control.ComputePlasticControlSize(axis, length);
}

void NyLayoutSide::ComputeMinimal(NyControl& owner, NyLayoutExtents& extents)
{
    // No rectangle is known yet, so the owner's minimal client size, scaled, serves as the strip's
    // length.
    const NySize asked = owner.geometry.minClientSize;
    FitLonePlasticControl(axis == NyAxis::Horizontal ? owner.ScaleX(asked.x) : owner.ScaleY(asked.y));
    Measure(extents, Sizes::Minimal);
}

void NyLayoutSide::Measure(NyLayoutExtents& extents, Sizes sizes)
{
    const int thickness = GetThickness(sizes).value_or(0);
    const Sum sum = SumLengths(thickness, sizes);
    if (thickness > 0) {
        const int length = GetStackLength(sum.fixed, sum.ratios, sizes);
        AddSideStrip(extents, Across(axis), isLeading, thickness, GetSpacing(), length);
    }
}

NyRect NyLayoutSide::Arrange(const NyRect& rect)
{
    FitLonePlasticControl(Extent(axis, rect));
    const int thickness = GetThickness(Sizes::Current).value_or(0);
    const Sum sum = SumLengths(thickness, Sizes::Current);
    // A strip without thickness takes no spacing either.
    if (thickness <= 0)
        return rect;

    const NyAxis across = Across(axis);
    NyRect strip = rect;
    NyRect rest = rect;
    if (isLeading) {
        // The edges are inclusive: from 0, a thickness of 20 ends at 19, and a spacing of 4 starts
        // the rest at 24.
        HighEdge(across, strip) = LowEdge(across, strip) + thickness - 1;
        LowEdge(across, rest) = BoundedSize(LowEdge(across, rest) + thickness + GetSpacing());
    } else {
        LowEdge(across, strip) = HighEdge(across, strip) - thickness + 1;
        HighEdge(across, rest) = BoundedSize(HighEdge(across, rest) - thickness - GetSpacing());
    }
    Place(strip, sum);
    return rest;
}

NyFill NyLayoutSide::GetFillFlags() const
{
    NyFill fill = GetStretchingFill(GetControls());
    // The controls decide the thickness, so the strip does not ask to grow across its axis.
    Along(Across(axis), fill) = false;
    return fill;
}
