/*
 * Takes the whole rectangle for one stack of controls: it measures them as a single strip and
 * returns no rest from Arrange.
 */
#include "gui/layouts/NyLayoutClient.h"

#include "gui/layouts/LayoutSizes.h"

void NyLayoutClient::Measure(NyLayoutExtents& extents, Sizes sizes)
{
    // This comes before ClearMargins, so an empty layout leaves the margins of the earlier ones as
    // they are.
    if (GetControls().IsEmpty())
        return;
    if (const std::optional<int> thickness = GetThickness(sizes)) {
        const Sum sum = SumLengths(*thickness, sizes);
        const int length = GetStackLength(sum.fixed + sum.plasticStretch, sum.ratios, sizes);
        AddStrip(extents, Across(axis), *thickness + GetSpacing(), length);
    }
    ClearMargins(extents);
}

NyRect NyLayoutClient::Arrange(const NyRect& rect)
{
    Place(rect, SumLengths(Extent(Across(axis), rect), Sizes::Current));
    return {};
}

NyFill NyLayoutClient::GetFillFlags() const
{
    return GetStretchingFill(GetControls());
}
