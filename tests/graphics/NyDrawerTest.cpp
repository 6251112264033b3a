/*
 * Draws into small bitmaps and checks single pixels, the area that was touched, or the clip that
 * is left. Rectangles include their right and bottom edge throughout, so {0, 0, 99, 99} is 100
 * pixels wide. The first tests need only a bitmap, while those for text shadows and style values
 * also hand the drawer a FakeStyle and a FakeControl.
 */
#include "graphics/NyDrawer.h"

#include "tests/bitmaps/DrawnArea.h"
#include "tests/bitmaps/NyColorPrinter.h"
#include "tests/graphics/FakeControl.h"

#include <gtest/gtest.h>

#include <utility>
#include <vector>

namespace {

constexpr NyColor Red = NyColor::FromRGB(255, 0, 0);
constexpr NyColor White = NyColor::FromRGB(255, 255, 255);

// Draws a red picture of 40 x 20 into a place on an empty 100 x 100 bitmap and returns the area it
// covers.
NyRect Fitted(const NyRect& rect, int flags)
{
    NyBitmap source({40, 20});
    source.Fill(Red);
    NyBitmap target({100, 100});
    NyDrawer(target).DrawBitmapFitted(rect, source, source.Bounds(), flags, 255, NyColorOp::Copy);
    return DrawnArea(target);
}

} // namespace

TEST(NyDrawer, APartHasCoordinatesOfItsOwn)
{
    NyBitmap bitmap({100, 50});
    NyDrawer whole(bitmap);
    NyDrawer part(whole, {10, 20});
    EXPECT_EQ(part.GetWidth(), 90);
    EXPECT_EQ(part.GetHeight(), 30);
    // The clip is still the whole bitmap, only seen from the part's origin, so it starts at
    // negative coordinates.
    EXPECT_EQ(part.GetClipRect(), (NyRect{-10, -20, 89, 29}));
    EXPECT_EQ(NyDrawer(part, {5, 5}, {7, 0}).GetWidth(), 7);

    // {-5, -5} from the origin {10, 20} is {5, 15} of the whole.
    part.SetPixel({-5, -5}, Red);
    EXPECT_EQ(whole.GetPixel({5, 15}), Red);
    NyDrawer(part, {1, 1}).MoveTo({0, 0});
    part.LineTo({3, 1}, Red, NyColorOp::Copy);
    part.FillPolygon({{0, 2}, {2, 2}, {2, 4}, {0, 4}}, Red, NyColorOp::Copy);
    part.FillCircle({2, 6}, 1, Red, NyColorOp::Copy);
    // The end of the line, {3, 1}, is included. Below follow the polygon's corner {2, 4} and the
    // circle's centre {2, 6}, each moved by {10, 20}.
    EXPECT_EQ(whole.GetPixel({13, 21}), Red);
    EXPECT_EQ(whole.GetPixel({12, 24}), Red);
    EXPECT_EQ(whole.GetPixel({12, 26}), Red);
}

TEST(NyDrawer, OpaqueColorsArriveExactly)
{
    NyBitmap bitmap({4, 1});
    bitmap.Fill(White);
    NyDrawer drawer(bitmap);
    const NyColor pale = NyColor::FromRGB(255, 0, 0, 128);
    drawer.FillRectangle({0, 0, 0, 0}, Red, NyColorOp::Alphablend);
    drawer.FillRectangle({1, 0, 1, 0}, pale, NyColorOp::Copy);
    drawer.FillRectangle({2, 0, 2, 0}, pale, NyColorOp::Alphablend);
    // An unknown operation draws nothing, so the pixel stays white.
    drawer.FillRectangle({3, 0, 3, 0}, Red, static_cast<NyColorOp>(17));
    EXPECT_EQ(drawer.GetPixel({0, 0}), Red);
    EXPECT_EQ(drawer.GetPixel({1, 0}), pale);
    // Exact blending would give 255, 127, 127; rounding takes one off each channel. Opaque red
    // above must not lose anything that way.
    EXPECT_EQ(drawer.GetPixel({2, 0}), NyColor::FromRGB(254, 126, 126));
    EXPECT_EQ(drawer.GetPixel({3, 0}), White);
    // Reading outside the bitmap is allowed and gives black.
    EXPECT_EQ(drawer.GetPixel({4, 0}), NyColor::FromRGB(0, 0, 0));

    // Copy takes the pixels of a picture as they are, whatever its alpha.
    NyBitmap copy({4, 1});
    NyDrawer(copy).BitBlt({0, 0, 3, 0}, bitmap, {1, 0}, 0, NyColorOp::Copy);
    EXPECT_EQ(copy.Pixels()[0], pale);
}

TEST(NyDrawer, PicturesAreFittedIntoTheirPlace)
{
    using namespace NyFitFlags;
    // Without flags the picture keeps its size and is centred: (100 - 40) / 2 = 30 and (100 - 20)
    // / 2 = 40.
    EXPECT_EQ(Fitted({0, 0, 99, 99}, 0), (NyRect{30, 40, 69, 59}));
    EXPECT_EQ(Fitted({0, 0, 99, 99}, Left | Bottom), (NyRect{0, 80, 39, 99}));
    // Filling one direction stretches that side alone; the width stays 40.
    EXPECT_EQ(Fitted({0, 0, 99, 99}, Right | FillHeight), (NyRect{60, 0, 99, 99}));
    EXPECT_EQ(Fitted({0, 0, 99, 99}, FillWidth | Top), (NyRect{0, 0, 99, 19}));
    // A place that is too narrow shrinks the picture in proportion: 20 wide leaves 20 x 10, which
    // starts at row (100 - 10) / 2 = 45.
    EXPECT_EQ(Fitted({0, 0, 19, 99}, 0), (NyRect{0, 45, 19, 54}));
    EXPECT_EQ(Fitted({0, 0, 99, 9}, 0), (NyRect{40, 0, 58, 9}));
    // At a width of 1 the height would be half a pixel, so nothing is drawn.
    EXPECT_TRUE(Fitted({0, 0, 0, 99}, 0).IsEmpty());
}

TEST(NyDrawer, AMirroredGradientTurnsInTheMiddle)
{
    using enum NyDrawer::Gradient;
    for (const auto& [direction, size] :
        {std::pair(TopToBottom, NyVector2DT<int>{1, 10}), std::pair(LeftToRight, NyVector2DT<int>{10, 1})}) {
        // The bitmap is one pixel thick either way, so Pixels() runs along the gradient in both
        // directions.
        NyBitmap bitmap(size);
        NyDrawer(bitmap).FillRectangleGradientMirrored(
            bitmap.Bounds(), Red, White, direction, NyColorOp::Copy);
        std::vector<int> blue;
        // Blue is 0 in red and 255 in white, so it tells how far the gradient has come.
        for (int i = 0; i < 10; ++i)
            blue.push_back(bitmap.Pixels()[i].blue);
        EXPECT_EQ(blue, (std::vector<int>{0, 62, 126, 190, 254, 254, 191, 127, 63, 0}));
        EXPECT_EQ(bitmap.Pixels()[4], NyColor::FromRGB(254, 254, 254, 254));
    }
}

TEST(NyDrawer, AClipGuardNarrowsTheClipForAWhile)
{
    NyBitmap bitmap({10, 10});
    NyDrawer drawer(bitmap);
    {
        const NyDrawerClipGuard outer(drawer, {0, 0, 4, 4}, NyDrawerClipGuard::Intersect);
        // The two areas have nothing in common, so the clip is empty and the next fill draws
        // nothing.
        const NyDrawerClipGuard inner(drawer, {6, 6, 9, 9}, NyDrawerClipGuard::Intersect);
        drawer.FillRectangle({0, 0, 9, 9}, Red, NyColorOp::Copy);
        EXPECT_TRUE(DrawnArea(bitmap).IsEmpty());
        // Replacing forgets the outer guards, but the bitmap still limits the area to {8, 8, 9,
        // 9}.
        const NyDrawerClipGuard other(drawer, {8, 8, 50, 50}, NyDrawerClipGuard::Replace);
        drawer.FillRectangle({0, 0, 9, 9}, Red, NyColorOp::Copy);
    }
    EXPECT_EQ(DrawnArea(bitmap), (NyRect{8, 8, 9, 9}));
    // The guards end in reverse order, each putting back the clip it found, so the first one
    // restores the whole bitmap.
    EXPECT_EQ(drawer.GetClipRect(), bitmap.Bounds());
}

TEST(NyDrawer, LargeTextHasAShadow)
{
    FakeStyle style;
    FakeControl control(style);
    // Returns the darkest red value after drawing on grey 128. White text can only make pixels
    // lighter, so anything below 128 is shadow.
    const auto darkest = [&](NyColor color, int fontIndex) {
        NyBitmap bitmap({40, 30});
        bitmap.Fill(NyColor::FromRGB(128, 128, 128));
        NyDrawer drawer(bitmap, style, &control);
        drawer.AlignedTextOut(
            drawer.GetFont(fontIndex), {5, 5, 39, 29}, "H", NyTextFlags::Left, color, NyColorOp::Alphablend);
        int level = 255;
        for (const NyColor& pixel : std::span(std::as_const(bitmap).Pixels(), 40 * 30))
            level = std::min<int>(level, pixel.red);
        return level;
    };
    EXPECT_EQ(darkest(White, FakeStyle::Large), 0);
    EXPECT_EQ(darkest(White, FakeStyle::Small), 128);
    // Invisible text must not leave a visible shadow.
    EXPECT_EQ(darkest(NyColor::FromRGB(255, 255, 255, 0), FakeStyle::Large), 128);
    control.hasTextShadow = false;
    EXPECT_EQ(darkest(White, FakeStyle::Large), 128);
}

TEST(NyDrawer, TheStyleAnswersForTheControl)
{
    FakeStyle style;
    FakeControl control(style);
    control.fontIndex = FakeStyle::Small;
    NyBitmap bitmap;
    NyDrawer drawer(bitmap, style, &control);
    EXPECT_EQ(&drawer.GetFont(-1), &drawer.GetFont(FakeStyle::Small));
    // FakeStyle returns the index as the value, so 10 and 11 show which entry was used: 10 for an
    // enabled control, 11 for a disabled one.
    EXPECT_EQ(drawer.GetStateAlpha(), 10);
    drawer.SetState(0);
    // A part takes over the state that was set on its parent.
    EXPECT_EQ(NyDrawer(drawer, {1, 1}).GetStateAlpha(), 11);
    EXPECT_EQ(NyDrawer(bitmap, style).GetStateAlpha(), 10) << "nobody has disabled it";
    // A drawer without a style can still draw, but asking it for a style value is an error.
    EXPECT_THROW(NyDrawer(bitmap).GetStyleValue(0), NyException);
}
