/*
 * Turns a place from 0 to 1 into a number of a range and back; within the range each function
 * undoes the other.
 */
#pragma once

#include <algorithm>
#include <cmath>

// How the places of a control, or the numbers of a host, spread over a range: both go from 0 to 1.
enum class NyScale { Linear, Square, FourthPower, Logarithmic };

inline double FromPlace(NyScale scale, double place, double minimum, double maximum)
{
    const double range = maximum - minimum;
    switch (scale) {
    case NyScale::Square:
        return minimum + place * place * range;
    case NyScale::FourthPower:
        return minimum + place * place * place * place * range;
    case NyScale::Logarithmic:
        // Both ends must be above 0: from 20 to 20000 a place of 0.5 gives 20 * 1000^0.5, about
        // 632.
        return minimum * std::pow(maximum / minimum, place);
    default:
        return minimum + place * range;
    }
}

inline double ToPlace(NyScale scale, double number, double minimum, double maximum)
{
    // Equal ends would divide by 0, so PlaceOf answers for them before it calls this.
    const double part = (number - minimum) / (maximum - minimum);
    switch (scale) {
    case NyScale::Square:
        // A number below the minimum makes the part negative, and its root would be NaN.
        return std::sqrt(std::max(part, 0.0));
    case NyScale::FourthPower:
        return std::sqrt(std::sqrt(std::max(part, 0.0)));
    case NyScale::Logarithmic:
        return std::log(number / minimum) / std::log(maximum / minimum);
    default:
        return part;
    }
}
