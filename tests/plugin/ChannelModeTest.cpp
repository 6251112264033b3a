/*
 * Checks that each channel mode is found by its long name and by its identifier, and that an
 * unknown name gives LeftAndRight.
 */
#include "plugin/ChannelMode.h"

#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

TEST(ChannelMode, HasAShortAndALongName)
{
    // In the order of the enumerators, since the running index is cast to the mode.
    const NyString longNames[] = {
        "Left + Right", "Left", "Right", "Mono", "Stereo", "Mono + Stereo", "Left + Right (neg)", "Surround"};
    int index = 0;
    for (const NyString& name : longNames) {
        const auto mode = static_cast<ChannelMode>(index++);
        EXPECT_EQ(ParseChannelMode(name), mode);
        EXPECT_EQ(ParseChannelMode(GetIdentifier(mode)), mode);
    }
    EXPECT_EQ(ParseChannelMode("Quadro"), ChannelMode::LeftAndRight);
}
