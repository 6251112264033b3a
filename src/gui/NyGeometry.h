#pragma once

#include "core/NyRect.h"

// Places and sizes of controls, in pixels.
using NyPoint = NyVector2DT<int>;
using NySize = NyVector2DT<int>;

enum class NyAxis { Horizontal, Vertical };

// In which directions something makes use of more room than it needs.
struct NyFill {
    bool x = false;
    bool y = false;

    bool operator==(const NyFill&) const = default;
    NyFill operator|(NyFill other) const { return {x || other.x, y || other.y}; }
};

// Some of the four edges of a rectangle.
struct NyEdges {
    bool left = false;
    bool right = false;
    bool top = false;
    bool bottom = false;

    bool operator==(const NyEdges&) const = default;
    bool Any() const { return left || right || top || bottom; }
};

inline NyRect RectAt(NyPoint corner, NySize size)
{
    return {corner.x, corner.y, corner.x + size.x - 1, corner.y + size.y - 1};
}

inline NyPoint CenterOf(const NyRect& rect)
{
    return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
}

inline NyRect Intersection(const NyRect& a, const NyRect& b)
{
    return NyRect().Intersect(a, b);
}

// The larger width with the larger height.
inline NySize LargerOf(NySize a, NySize b)
{
    return {std::max(a.x, b.x), std::max(a.y, b.y)};
}

inline NySize SmallerOf(NySize a, NySize b)
{
    return {std::min(a.x, b.x), std::min(a.y, b.y)};
}
