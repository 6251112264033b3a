#pragma once

#include "core/NyVector2D.h"

#include <algorithm>

// A rectangle of pixels. Its edges belong to it: {0, 0, 9, 9} covers 10 by 10 pixels.
struct NyRect {
    int left = 0;
    int top = 0;
    int right = -1;
    int bottom = -1;

    bool operator==(const NyRect&) const = default;
    bool IsEmpty() const { return right < left || bottom < top; }
    // In pixels, for a rectangle that is not empty.
    int Width() const { return right - left + 1; }
    int Height() const { return bottom - top + 1; }

    bool Contains(const NyVector2DT<int>& point) const
    {
        return left <= point.x && point.x <= right && top <= point.y && point.y <= bottom;
    }

    NyRect MovedBy(const NyVector2DT<int>& offset) const
    {
        return {left + offset.x, top + offset.y, right + offset.x, bottom + offset.y};
    }
    // On all four sides.
    NyRect ShrunkBy(int margin) const
    {
        return {left + margin, top + margin, right - margin, bottom - margin};
    }

    // Becomes what both have in common: an empty rectangle when they do not overlap.
    NyRect& Intersect(const NyRect& a, const NyRect& b)
    {
        return *this = {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                   std::min(a.bottom, b.bottom)};
    }

    // Becomes the smallest rectangle that holds both. An empty one adds nothing.
    NyRect& Unite(const NyRect& a, const NyRect& b)
    {
        if (a.IsEmpty() || b.IsEmpty())
            return *this = a.IsEmpty() ? b : a;
        return *this = {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
                   std::max(a.bottom, b.bottom)};
    }
};
