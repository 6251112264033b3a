#pragma once

#include "gui/NyControl.h"
#include "gui/layouts/NyLayout.h"

// What the layouts share: sizes by axis, so that one rule serves rows and columns.

constexpr NyAxis Across(NyAxis axis)
{
    return axis == NyAxis::Horizontal ? NyAxis::Vertical : NyAxis::Horizontal;
}

// The part of a point, a size or a fill that lies along the axis.
template <class Pair>
constexpr decltype(auto) Along(NyAxis axis, Pair&& pair)
{
    return axis == NyAxis::Horizontal ? std::forward<Pair>(pair).x : std::forward<Pair>(pair).y;
}

// The left or the top edge, and the right or the bottom one.
inline int& LowEdge(NyAxis axis, NyRect& rect)
{
    return axis == NyAxis::Horizontal ? rect.left : rect.top;
}
inline int& HighEdge(NyAxis axis, NyRect& rect)
{
    return axis == NyAxis::Horizontal ? rect.right : rect.bottom;
}
inline int Extent(NyAxis axis, const NyRect& rect)
{
    return axis == NyAxis::Horizontal ? rect.Width() : rect.Height();
}

// Far beyond any screen, and small enough to be added up: absurd sizes and ratios end here.
constexpr int BoundedSize(std::int64_t size)
{
    constexpr int Largest = 1 << 20;
    return static_cast<int>(std::clamp<std::int64_t>(size, -Largest, Largest));
}

// The part of a length that belongs to one ratio among all.
constexpr int ShareOf(int length, std::int64_t ratio, std::int64_t allRatios)
{
    return BoundedSize(length * ratio / allRatios);
}

// What a control needs in a layout, with its borders.
NySize GetOuterSize(const NyControl& control, NyLayout::Sizes sizes);
// The size that it has now, with its borders.
NySize GetPlacedSize(const NyControl& control);
// In which directions a visible control with a ratio has a use for more room.
NyFill GetStretchingFill(const NyList<NyControl*>& controls);

// Takes a strip with its spacing, which is so thick along the axis and so long across it.
void AddStrip(NyLayoutExtents& extents, NyAxis axis, int thickness, int length);
// A strip along an edge: its spacing is only needed when something lies beside it.
void AddSideStrip(
    NyLayoutExtents& extents, NyAxis axis, bool isLeading, int thickness, int spacing, int length);
inline void ClearMargins(NyLayoutExtents& extents)
{
    extents.leadingMargin = extents.trailingMargin = {};
}
