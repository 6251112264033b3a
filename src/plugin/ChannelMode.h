#pragma once

#include "core/text/NyIdentifiers.h"

// Which channels of a group the effect gets, and in which form. The others go around it.
enum class ChannelMode {
    LeftAndRight,
    Left,
    Right,
    Mid,  // half the sum of left and right
    Side, // half their difference
    MidAndSide,
    InvertedRight, // both, and the right one stays inverted behind the effect
    Surround,      // any of up to eight
};
template <>
inline constexpr std::string_view NyIdentifiersOf<ChannelMode>[] {
    "L+R", "L", "R", "M", "S", "M+S", "L+R-", "7.1"
};

constexpr bool UsesMidAndSide(ChannelMode mode)
{
    return mode == ChannelMode::Mid || mode == ChannelMode::Side || mode == ChannelMode::MidAndSide;
}

// Also understands the long names, such as "Left + Right". What names no mode means left and right.
ChannelMode ParseChannelMode(const NyString& name);
