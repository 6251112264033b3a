#pragma once

#include "core/NyRect.h"

#include <ostream>

// Shows rectangles, points and sizes in the messages of failed tests.
inline void PrintTo(const NyRect& rect, std::ostream* out)
{
    *out << '{' << rect.left << ", " << rect.top << ", " << rect.right << ", " << rect.bottom << '}';
}

template <class T>
void PrintTo(const NyVector2DT<T>& point, std::ostream* out)
{
    *out << '{' << point.x << ", " << point.y << '}';
}
