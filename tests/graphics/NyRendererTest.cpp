/*
 * Tests how dirty parts are gathered and how controls are painted, on three nested fake controls
 * that share one style. A dirty rectangle climbs from a control to the nearest one with a picture
 * and is kept there in that control's coordinates. Painting goes through a control's own picture
 * into the back buffer of the window, so the checks read both. Rectangles include their right and
 * bottom pixels.
 */
#include "graphics/NyRenderer_NyBitmap.h"

#include "tests/bitmaps/NyColorPrinter.h"
#include "tests/graphics/FakeControl.h"

#include <gtest/gtest.h>

namespace {

using namespace NyRenderer_NyBitmap;

constexpr NyColor Red = NyColor::FromRGB(255, 0, 0);
constexpr NyColor Green = NyColor::FromRGB(0, 255, 0);
constexpr NyColor Black = NyColor::FromRGB(0, 0, 0);

auto FillWith(NyColor color)
{
    // Larger than the pictures used here, so the fill relies on being clipped.
    return [color](NyDrawer& drawer) { drawer.FillRectangle({0, 0, 99, 99}, color, NyColorOp::Copy); };
}

// A label on a panel in a window. The label has no picture of its own.
class NyRendererTest : public testing::Test {
protected:
    NyRendererTest()
    {
        panel.place = {10, 10, 29, 29};
        label.place = {5, 5, 14, 14};
        label.hasPicture = false;
        window.backBuffer.Create({40, 40});
        window.place = {0, 0, 39, 39};
        window.drawBackground = FillWith(Green);
    }

    FakeStyle style;
    FakeControl window{style};
    FakeControl panel{style, &window};
    FakeControl label{style, &panel};
};

} // namespace

TEST_F(NyRendererTest, DirtyPartsGatherWhereThePictureIs)
{
    EXPECT_TRUE(AddDirtyRect(label, {0, 0, 3, 3}));
    // Lies within the part that is already dirty, so nothing is added.
    EXPECT_FALSE(AddDirtyRect(label, {1, 1, 3, 3}));
    EXPECT_EQ(panel.dirty.rect, (NyRect{5, 5, 8, 8}));
    EXPECT_FALSE(window.dirty.isDirty);

    // In the panel 0..99 becomes 5..104 and is cut to its last pixel, 19. The union keeps the
    // earlier bottom, 8.
    EXPECT_TRUE(AddDirtyRect(label, {0, 0, 99, 0}));
    EXPECT_EQ(panel.dirty.rect, (NyRect{5, 5, 19, 8})) << "what can be seen of the panel";
    panel.hasPicture = false;
    EXPECT_TRUE(AddDirtyRect(label, {0, 0, 99, 99}));
    EXPECT_EQ(window.dirty.rect, (NyRect{15, 15, 39, 39}));
}

TEST_F(NyRendererTest, AControlIsPaintedOverWhatLiesBeneath)
{
    RenderControl(window, {0, 0, 39, 39});
    panel.paint = [](NyDrawer& drawer) { drawer.FillRectangle({0, 0, 9, 9}, Red, NyColorOp::Copy); };
    // The part 5..14 of the panel is 15..24 of the window. Therefore (9, 9) turns up red at (19,
    // 19), while the window keeps its green at (14, 14).
    RenderControl(panel, {5, 5, 14, 14});

    EXPECT_EQ(panel.picture.Row(9)[9], Red);
    EXPECT_EQ(panel.picture.Row(10)[10], Green) << "the window shows through";
    EXPECT_EQ(panel.picture.Row(4)[4], Black) << "not painted yet";
    EXPECT_EQ(window.backBuffer.Row(19)[19], Red);
    EXPECT_EQ(window.backBuffer.Row(14)[14], Green);
    EXPECT_EQ(panel.picture.ClipRect(), panel.picture.Bounds());

    panel.isCollapsed = true;
    panel.place = {10, 10, 24, 14};
    RenderControl(panel, {0, 0, 4, 4});
    EXPECT_EQ(panel.picture.Size(), (NyVector2DT<int>{15, 5}));
    EXPECT_EQ(panel.picture.Row(0)[0], Green) << "a collapsed control has its background only";
    EXPECT_EQ(panel.picture.Row(0)[5], Black);
}
