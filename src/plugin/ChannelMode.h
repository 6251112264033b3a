#pragma once

#include "core/NyString.h"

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

constexpr bool UsesMidAndSide(ChannelMode mode)
{
    return mode == ChannelMode::Mid || mode == ChannelMode::Side || mode == ChannelMode::MidAndSide;
}

// As states keep it and people see it.
NyString GetChannelModeName(ChannelMode mode);
// Also understands the long names, such as "Left + Right". Any other name means left and right.
ChannelMode ParseChannelMode(const NyString& name);
