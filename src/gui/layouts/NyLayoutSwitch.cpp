/*
 * Lays out controls that take turns in the same place. Measure reserves room for the largest, and
 * Arrange places the first one that is set visible and returns what is left of the rectangle.
 */
#include "gui/layouts/NyLayoutSwitch.h"

#include "gui/layouts/LayoutSizes.h"

void NyLayoutSwitch::SetActive(NyControl* control, bool relayout)
{
    if (GetControls().IsEmpty())
        return;
    // For null the parent comes from the first control, hence the test for an empty list above.
    NyControl& parent = *(control ? control : GetControls()[0])->GetParent();
    {
        const NyInvalidationSuspender suspender(parent);
        for (NyControl* member : GetControls())
            member->SetVisible(member == control);
    }
    if (relayout)
        parent.Relayout();
}

void NyLayoutSwitch::Measure(NyLayoutExtents& extents, Sizes sizes)
{
    NySize largest;
    // Hidden controls count too, so switching does not change the size. Heights come first because
    // a plastic control derives its width from the greatest height.
    for (const NyControl* control : GetControls())
        largest.y = std::max(largest.y, GetOuterSize(*control, sizes).y);
    for (NyControl* control : GetControls()) {
        const int width = control->sizing.plastic
            ? control->ComputePlasticControlSize(NyAxis::Vertical, largest.y)
            : GetOuterSize(*control, sizes).x;
        largest.x = std::max(largest.x, width);
    }
    extents.inner = LargerOf(extents.inner, largest);
    ClearMargins(extents);
}

// Along an axis without a ratio the control keeps its size, and leaves what lies behind it.
NyRect NyLayoutSwitch::Arrange(const NyRect& rect)
{
    const auto shown = std::ranges::find_if(GetControls(), &NyControl::IsSetVisible);
    if (shown == GetControls().end())
        return rect;

    NyControl& control = **shown;
    NyRect cell = rect;
    NyRect rest = control.placing.ratio.x > 0 && control.placing.ratio.y > 0 ? NyRect() : rect;
    for (const NyAxis axis : {NyAxis::Horizontal, NyAxis::Vertical}) {
        if (Along(axis, control.placing.ratio) > 0)
            continue;
        const int end = LowEdge(axis, cell) + Along(axis, control.GetEffectiveSize());
        // Must run before the cell is cut. In 0 to 99, a control of 30 with spacing 5 ends at 29,
        // and the rest starts at 35.
        LowEdge(axis, rest) = std::min(HighEdge(axis, cell), BoundedSize(end + GetSpacing()));
        HighEdge(axis, cell) = std::min(HighEdge(axis, cell), end - 1);
    }
    control.PlaceInRectangle(cell);
    return rest;
}

NyFill NyLayoutSwitch::GetFillFlags() const
{
    NyFill fill;
    for (const NyControl* control : GetControls())
        fill = fill | control->GetFillFlags();
    return fill;
}
