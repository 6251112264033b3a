#pragma once

#include <cmath>

// To the nearest whole number; halves go up, below 0 too.
inline double RoundHalfUp(double value)
{
    const double whole = std::floor(value);
    return value - whole >= 0.5 ? whole + 1 : whole;
}
