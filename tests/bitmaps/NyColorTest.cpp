/*
 * Checks the conversions of a colour: to and from text, to one number, and to hue, saturation and
 * value in bytes or floats. Known points of the colour circle are compared exactly, a wide spread
 * of colours within a tolerance. Setting the hue leaves alpha as it was.
 */
#include "bitmaps/NyColor.h"

#include "core/NyException.h"
#include "tests/bitmaps/NyColorPrinter.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

TEST(NyColor, TextHoldsAllFourChannels)
{
    EXPECT_EQ(NyColor::Parse("FF000080"), NyColor::FromRGB(255, 0, 0, 128));
    EXPECT_EQ(NyColor::Parse("00ff00"), NyColor::FromRGB(0, 255, 0));
    // Three digits are read as the number 0x000FFF, not doubled digit by digit.
    EXPECT_EQ(NyColor::Parse("FFF"), NyColor::FromRGB(0, 15, 255));
    EXPECT_EQ(NyColor::Parse(""), NyColor::FromRGB(0, 0, 0));
    EXPECT_EQ(NyColor::FromRGB(1, 2, 3, 4).ToHexString(), "01020304");
    // The text puts alpha last, the number puts it first.
    EXPECT_EQ(NyColor::FromRGB(1, 2, 3, 4).ToARGB(), 0x04010203U);
}

TEST(NyColor, HueSaturationAndValueFollowTheColorCircle)
{
    EXPECT_EQ(NyColor::FromRGB(0, 0, 255).GetHSV(), (NyHSV{170, 255, 255}));
    // Five sixths of 255 would be 212.5; magenta comes out as 214.
    EXPECT_EQ(NyColor::FromRGB(255, 0, 255).GetHSV(), (NyHSV{214, 255, 255}));
    EXPECT_EQ(NyColor::FromRGB(90, 90, 90).GetHSV(), (NyHSV{0, 0, 90}));
    EXPECT_EQ(NyColor::FromRGB(0, 0, 0).GetHSV(), (NyHSV{0, 0, 0}));

    // There and back costs a channel no more than the steps of a hue in eight bits.
    for (std::uint32_t rgb = 0; rgb < 0x1000000; rgb += 4099) {
        const NyColor color = NyColor::FromARGB(rgb | 0x7F000000);
        NyColor back{.alpha = 0x7F};
        back.SetHSV(color.GetHSV());
        ASSERT_EQ(back.alpha, color.alpha);
        ASSERT_NEAR(back.red, color.red, 12) << std::hex << rgb;
        ASSERT_NEAR(back.green, color.green, 12) << std::hex << rgb;
        ASSERT_NEAR(back.blue, color.blue, 12) << std::hex << rgb;
    }
}

TEST(NyColor, FloatHueRoundsUnlessTheColorIsGrey)
{
    const auto made = [](float hue, float saturation, float value) {
        NyColor color = NyColor::FromRGB(9, 9, 9, 9);
        color.SetHSVFloat(hue, saturation, value);
        return color;
    };
    // 0.999 * 255 is 254.7, which a grey cuts to 254 and a saturated colour rounds to 255.
    EXPECT_EQ(made(0, 0, 0.999F), NyColor::FromRGB(254, 254, 254, 9));
    EXPECT_EQ(made(0, 1, 0.999F), NyColor::FromRGB(255, 0, 0, 9));
    EXPECT_EQ(made(0.5F, 1, 1), NyColor::FromRGB(0, 255, 255, 9));
    EXPECT_EQ(made(1, 1, 1), NyColor::FromRGB(9, 9, 9, 9)) << "the circle ends before 1";
}

TEST(NyColor, OperationsHaveNames)
{
    EXPECT_EQ(ParseColorOp(""), NyColorOp::Alphablend);
    EXPECT_EQ(ParseColorOp("none"), NyColorOp::None);
    EXPECT_EQ(ParseColorOp("AddAndOverflow"), NyColorOp::AddAndOverflow);
    EXPECT_THROW(ParseColorOp("Blend"), NyException);
}
