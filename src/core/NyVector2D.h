#pragma once

#include "core/text/NyStringFormatter.h"
#include "core/text/NyStringScanner.h"

#include <cmath>
#include <concepts>

// A point, an offset or a size.
template <class T>
struct NyVector2DT {
    T x = 0;
    T y = 0;

    bool operator==(const NyVector2DT&) const = default;
    NyVector2DT operator+(const NyVector2DT& other) const { return {x + other.x, y + other.y}; }
    NyVector2DT operator-(const NyVector2DT& other) const { return {x - other.x, y - other.y}; }

    // The same direction with length 1. A vector of length 0 stays as it is.
    NyVector2DT Normalized() const requires std::floating_point<T>
    {
        const T squaredLength = x * x + y * y;
        if (squaredLength == 0)
            return *this;
        const T scale = 1 / std::sqrt(squaredLength);
        return {x * scale, y * scale};
    }

    // "800,450"
    NyString ToString() const { return FormatText("{0.6},{1.6}", x, y); }
};

// Reads "800,450" and "800;450". What is missing is 0.
template <class T>
NyVector2DT<T> ParseVector2D(const NyString& text)
{
    NyStringScanner fields("{0},{1}", text);
    if (fields.FieldCount() != 2)
        fields = NyStringScanner("{0};{1}", text);
    NyVector2DT<T> vector;
    fields.Read(vector.x);
    fields.Read(vector.y);
    return vector;
}
