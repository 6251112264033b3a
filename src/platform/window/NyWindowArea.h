/*
 * Computes with points and rectangles in whole pixels, where the right and bottom edges lie
 * outside and a width or height of 0 or less means empty.
 */
#pragma once

#include <algorithm>

// In pixels, on the screen or in a window.
struct NyWindowPoint {
    int x = 0;
    int y = 0;

    bool operator==(const NyWindowPoint&) const = default;
    NyWindowPoint operator+(NyWindowPoint other) const { return {x + other.x, y + other.y}; }
    NyWindowPoint operator-(NyWindowPoint other) const { return {x - other.x, y - other.y}; }
};

struct NyWindowArea {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;

    bool operator==(const NyWindowArea&) const = default;
    bool IsEmpty() const { return width <= 0 || height <= 0; }
    NyWindowPoint Origin() const { return {x, y}; }
    NyWindowArea At(NyWindowPoint origin) const { return {origin.x, origin.y, width, height}; }

    bool Contains(NyWindowPoint point) const
    {
        // An area with x 10 and width 5 holds 10 to 14, but not 15.
        return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
    }

    NyWindowArea Intersection(NyWindowArea other) const
    {
        const int left = std::max(x, other.x);
        const int top = std::max(y, other.y);
        const NyWindowArea common{left, top, std::min(x + width, other.x + other.width) - left,
            std::min(y + height, other.y + other.height) - top};
        // Areas that only touch or lie apart give all zeros, never a negative size.
        return common.IsEmpty() ? NyWindowArea{} : common;
    }

    // The smallest area that holds both.
    NyWindowArea Union(NyWindowArea other) const
    {
        // An empty area must not stretch the result towards its origin. If both are empty, the
        // other one is returned.
        if (IsEmpty() || other.IsEmpty())
            return IsEmpty() ? other : *this;
        const int left = std::min(x, other.x);
        const int top = std::min(y, other.y);
        return {left, top, std::max(x + width, other.x + other.width) - left,
            std::max(y + height, other.y + other.height) - top};
    }
};
