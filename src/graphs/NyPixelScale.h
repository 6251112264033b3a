#pragma once

#include "core/Rounding.h"

#include <algorithm>

// A stretch of an axis.
struct NyInterval {
    double low = 0;
    double high = 1;

    bool operator==(const NyInterval&) const = default;
    double Length() const { return high - low; }
    // A share of 0 lies at the low end, 1 at the high one. Without a length every value has the share 0.
    double At(double share) const { return low + share * Length(); }
    double ShareOf(double value) const { return high == low ? 0 : (value - low) / Length(); }
    NyInterval Part(const NyInterval& shares) const { return {At(shares.low), At(shares.high)}; }
    double Clamp(double value) const { return std::max(low, std::min(high, value)); }
};

// Cuts off the fraction. At a deep zoom a place may lie further out than a whole number reaches: it then
// stays far outside, with room to calculate. What is no number becomes 0.
inline int TruncateToPixel(double place)
{
    constexpr double Farthest = 1 << 28;
    return std::isnan(place) ? 0 : static_cast<int>(std::clamp(place, -Farthest, Farthest));
}

inline int RoundToPixel(double place)
{
    return TruncateToPixel(RoundHalfUp(place));
}

// Where the values of an axis lie on the screen. The low end of a vertical one is at the bottom.
struct NyPixelScale {
    NyInterval values;
    NyInterval pixels;

    double ToPixel(double value) const { return pixels.At(values.ShareOf(value)); }
    double ToValue(double pixel) const { return values.At(pixels.ShareOf(pixel)); }
};
