/*
 * Checks the pixels, palette and clip of a bitmap on small pictures whose colours can be worked
 * out from their position. A paletted bitmap keeps indexes beside its pixels: inverting changes
 * the palette and flipping moves the indexes, until write access to the pixels ends the paletted
 * state. Reads that must leave it alone therefore go through std::as_const.
 */
#include "bitmaps/NyBitmap.h"

#include "core/NyException.h"
#include "tests/bitmaps/NyColorPrinter.h"

#include <gtest/gtest.h>

#include <numeric>

namespace {

constexpr NyColor Red = NyColor::FromRGB(255, 0, 0);

// Pixel n of the image has the channels n, n + 1, n + 2 and alpha n + 3.
NyBitmap Numbered(int width, int height)
{
    NyBitmap bitmap({width, height});
    for (int i = 0; i < width * height; ++i)
        bitmap.Pixels()[i] = NyColor::FromRGB(i, i + 1, i + 2, i + 3);
    return bitmap;
}

// The indexes run from 0 over a palette of greys.
NyBitmap Paletted(int width, int height)
{
    NyPalette greys;
    for (int i = 0; i < 256; ++i)
        greys[static_cast<std::size_t>(i)] = NyColor::FromRGB(i, i, i);
    NyBitmap bitmap;
    bitmap.CreatePaletted({width, height}, greys);
    // The indexes are written directly, so ApplyPalette has to bring the pixels up to date
    // afterwards. They are bytes and would start again at 0 after 255.
    std::iota(bitmap.Indexes(), bitmap.Indexes() + width * height, std::uint8_t{0});
    bitmap.ApplyPalette();
    return bitmap;
}

} // namespace

TEST(NyBitmap, OnlyANewSizeClearsThePixelsAndTheClip)
{
    NyBitmap bitmap = Numbered(3, 2);
    bitmap.SetClipRect({1, -5, 100, 0});
    // Corners are inclusive and cut to the bitmap: at 3 by 2 the right edge 100 becomes 2 and the
    // top -5 becomes 0.
    EXPECT_EQ(bitmap.ClipRect(), (NyRect{1, 0, 2, 0}));
    bitmap.Create({3, 2});
    EXPECT_EQ(bitmap.Pixels()[5].red, 5);
    EXPECT_EQ(bitmap.ClipRect(), (NyRect{1, 0, 2, 0}));
    // Six pixels again, but in another shape, and that counts as a new size.
    bitmap.Create({2, 3});
    EXPECT_EQ(bitmap.Pixels()[5], NyColor());
    EXPECT_EQ(bitmap.ClipRect(), (NyRect{0, 0, 1, 2}));

    bitmap.Create({0, 5});
    EXPECT_TRUE(bitmap.IsEmpty());
    EXPECT_EQ(bitmap.Size(), (NyVector2DT<int>{0, 0}));
    EXPECT_THROW(bitmap.Create({1 << 15, 1 << 15}), NyException);
    EXPECT_TRUE(bitmap.IsEmpty());
}

TEST(NyBitmap, ACopyStandsOnItsOwn)
{
    const NyBitmap original = Paletted(3, 2);
    NyBitmap copy = original;
    copy.Fill(Red);
    EXPECT_EQ(copy.Row(1)[2], Red);
    EXPECT_EQ(original.Row(1)[2], NyColor::FromRGB(5, 5, 5));

    copy = original;
    NyBitmap moved = std::move(copy);
    EXPECT_EQ(std::as_const(moved).Row(1)[2], NyColor::FromRGB(5, 5, 5));
    EXPECT_TRUE(moved.IsPaletted());
    EXPECT_TRUE(copy.IsEmpty()) << "its pixels have gone";
}

TEST(NyBitmap, FiltersChangeThePaletteUntilThePixelsAreWritten)
{
    NyBitmap bitmap = Paletted(3, 3);
    bitmap.InvertColors();
    EXPECT_EQ(bitmap.Palette()[200], NyColor::FromRGB(55, 55, 55));
    EXPECT_EQ(bitmap.Indexes()[4], 4);
    bitmap.FlipVertical();
    // The bottom row begins with index 6, which the inverted palette shows as 255 - 6 = 249.
    EXPECT_EQ(bitmap.Indexes()[0], 6);
    EXPECT_EQ(std::as_const(bitmap).Pixels()[0], NyColor::FromRGB(249, 249, 249));
    bitmap.Soften(1);
    EXPECT_TRUE(bitmap.IsPaletted());

    bitmap.Pixels()[0] = Red;
    EXPECT_FALSE(bitmap.IsPaletted());
    bitmap.SetAlpha(7);
    EXPECT_EQ(bitmap.Pixels()[0], NyColor::FromRGB(255, 0, 0, 7));
}

TEST(NyBitmap, SofteningMixesInTheNeighbours)
{
    NyBitmap bitmap({3, 3});
    bitmap.Fill(NyColor::FromRGB(100, 100, 100, 100));
    bitmap.Row(1)[1] = NyColor::FromRGB(0, 200, 255, 255);
    NyBitmap half = bitmap;
    half.Soften(0.5F);
    // Halfway between the centre and the surrounding 100 lie 50, 150 and 177.5; the results are at
    // most one lower.
    EXPECT_EQ(half.Row(1)[1], NyColor::FromRGB(49, 149, 177, 177));
    EXPECT_EQ(half.Row(0)[1], NyColor::FromRGB(100, 100, 100, 100)) << "the border stays";

    NyBitmap narrow = Numbered(2, 5);
    // Two columns are nothing but border, so pixel 2 * 2 + 1 = 5 keeps its channels.
    narrow.Soften(1);
    EXPECT_EQ(narrow.Row(2)[1], NyColor::FromRGB(5, 6, 7, 8));
}

TEST(NyBitmap, ColorsAreAdjusted)
{
    const NyColor olive = NyColor::FromRGB(100, 100, 0, 50);
    const auto changed = [olive](auto change) {
        NyBitmap bitmap({2, 1});
        bitmap.Fill(olive);
        // The clip covers the first pixel alone. Contrast keeps to it, while the changes of hue
        // and saturation below reach the second pixel as well.
        bitmap.SetClipRect({0, 0, 0, 0});
        change(bitmap);
        return bitmap;
    };
    const NyBitmap contrast = changed([](NyBitmap& b) { b.ChangeContrastBrightness(510, 20); });
    EXPECT_EQ(contrast.Pixels()[0], NyColor::FromRGB(93, 93, 0, 50));
    EXPECT_EQ(contrast.Pixels()[1], olive) << "outside the clip";

    const NyColor blue = NyColor::FromRGB(0, 0, 255);
    const NyBitmap tinted = changed([=](NyBitmap& b) { b.ReplaceHue(blue); });
    EXPECT_EQ(tinted.Pixels()[1], NyColor::FromRGB(0, 0, 99, 50));
    const NyBitmap pale =
        changed([](NyBitmap& b) { b.ReplaceHueAndSaturation(NyColor::FromRGB(80, 80, 80)); });
    // Grey has no saturation, and its own 80 is not taken over: the value of olive, 100, comes out
    // as 99.
    EXPECT_EQ(pale.Pixels()[1], NyColor::FromRGB(99, 99, 99, 50));
    const NyBitmap gray = changed([](NyBitmap& b) { b.ChangeSaturation(-10, 0); });
    EXPECT_EQ(gray.Pixels()[1], NyColor::FromRGB(100, 100, 100, 50));
}
