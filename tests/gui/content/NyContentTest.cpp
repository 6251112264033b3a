/*
 * Checks how contents made of text, image or markup are measured, wrapped, drawn, copied and read
 * from XML. The fixture lends a page to draw on, its drawer and the size of a character cell, step
 * by lineHeight, so expected sizes are sums of cells, image, gap and Borders. Contents are changed
 * through Edit() and measured or drawn through the arrow.
 */
#include "gui/content/NyContentHandle.h"

#include "gui/content/DrawBitmaps.h"
#include "io/xml/NyXmlItem.h"
#include "tests/bitmaps/NyColorPrinter.h"
#include "tests/richtext/TypewriterTest.h"
#include "tests/support/NyStringPrinter.h"

namespace {

using NyContentTest = TypewriterTest;
using Content = NyContentHandle;

// Sums of two sides: 4 pixels left and right, 5 above and below. That is why drawings aligned to
// the top left begin at {4, 5}.
constexpr NyVector2DT<int> Borders{8, 10}; // of the style, on both sides

Content WithIcon(NyImagePlacement placement)
{
    return Content::FromStringAndStdIcon("ab cd", NyStdIcon::Ok, placement);
}

} // namespace

TEST_F(NyContentTest, EachKindHasItsNaturalSize)
{
    Content spaced = WithIcon(NyImagePlacement::Left);
    spaced.Edit().spaceBetweenTextAndBitmap = 9;
    Content drawnByHand = Content::FromString("ab");
    drawnByHand.Edit().drawCallback = [](NyDrawer&, const NyRect&) {};
    Content provided;
    provided.Edit().SetTextProvider([] { return NyString("abc"); });

    // Where there is nothing to show, the width is 0 and only the height keeps its borders; an
    // empty string still takes a line. A draw callback displaces the text "ab" in the measurement.
    // Text and icon are 2 pixels apart side by side and 3 when stacked, unless
    // spaceBetweenTextAndBitmap says otherwise.
    const std::pair<Content, Size> cases[]{
        {Content(), {0, Borders.y}},
        {Content::FromBitmap(nullptr), {0, Borders.y}},
        {drawnByHand, {0, Borders.y}},
        {Content::FromString(""), {0, lineHeight + Borders.y}},
        {provided, Size{3 * step, lineHeight} + Borders},
        {Content::FromString("ab\nc"), Size{2 * step, 2 * lineHeight} + Borders},
        {Content::FromStdIcon(NyStdIcon::Ok), Size{20, 20} + Borders},
        {WithIcon(NyImagePlacement::Right), Size{5 * step + 2 + 20, 20} + Borders},
        {WithIcon(NyImagePlacement::Below), Size{5 * step, lineHeight + 3 + 20} + Borders},
        {spaced, Size{5 * step + 9 + 20, 20} + Borders},
        {Content::FromSTMLText("<p>ab cd</p>e"), Size{5 * step, 2 * lineHeight} + Borders},
    };
    for (const auto& [content, size] : cases)
        EXPECT_EQ(content->ComputeSize(drawer), size) << "case " << &content - &cases[0].first;
}

TEST_F(NyContentTest, TextWrapsInWhatTheImageLeaves)
{
    // "ab cde" breaks into "ab" and "cde", so 3 steps are enough. The icon of 20 pixels adds its
    // gap: 22 beside the text, 23 above it.
    const std::pair<NyImagePlacement, Size> cases[]{
        {NyImagePlacement::Left, {22 + 3 * step, 2 * lineHeight}},
        {NyImagePlacement::Above, {3 * step, 23 + 2 * lineHeight}},
    };
    for (const auto& [placement, wrapped] : cases) {
        const Content content = Content::FromStringAndStdIcon("ab cde", NyStdIcon::Ok, placement);
        const Size size = wrapped + Borders;
        int used = 0;
        // Offers one pixel more than needed, to see that the width reported as used is the tight
        // one.
        EXPECT_EQ(content->ComputeHeightForWidth(drawer, size.x + 1, &used), size.y);
        EXPECT_EQ(used, size.x);
        EXPECT_EQ(content->ComputeWidthForHeight(drawer, size.y), size.x);
        // One pixel short of two lines there is no room to wrap, so the answer is the width of the
        // unbroken text.
        EXPECT_EQ(content->ComputeWidthForHeight(drawer, size.y - 1), content->ComputeSize(drawer).x);
        EXPECT_EQ(content->ComputeMinimalWidth(drawer), size.x);
    }
    // A space alone does not make a text wrap: plain strings stay on their line, and so does
    // markup with SingleLine.
    EXPECT_FALSE(Content::FromString("a b")->CanWrap(drawer));
    EXPECT_FALSE(Content::FromSTMLText("a b", NyTextFlags::SingleLine)->CanWrap(drawer));
    EXPECT_TRUE(Content::FromSTMLText("a b")->CanWrap(drawer));
}

TEST_F(NyContentTest, ImageAndTextAreDrawnWhereTheyBelong)
{
    using enum NyAlignment;
    const int width = 5 * step;
    // The rectangle is 200 by 100 with borders of 4 and 5. Centred, icon, gap and text take 22 +
    // width, so the icon begins at (200 - 22 - width) / 2 = 89 - width / 2 and the text 22 further
    // on. In the last two cases a height of 26 leaves 16 between the borders, and the icon shrinks
    // to 16 by 16; the text then begins at 4 + 16 + 2 = 22.
    const struct {
        NyImagePlacement placement;
        NyAlignment alignment;
        Size image;
        Size text;
        int height = 100;
        int imageSize = 20;
    } cases[]{
        {NyImagePlacement::Left, Left | Top, {4, 40}, {26, 5}},
        {NyImagePlacement::Right, Left | Top, {176, 40}, {4, 5}},
        {NyImagePlacement::Above, Left | Top, {90, 5}, {4, 28}},
        {NyImagePlacement::Below, Left | Top, {90, 75}, {4, 5}},
        {NyImagePlacement::Left, Right | Bottom, {174 - width, 75}, {196 - width, 75}},
        {NyImagePlacement::Left, Center, {89 - width / 2, 40}, {111 - width / 2, 40}},
        {NyImagePlacement::Left, Left | Top, {4, 5}, {22, 5}, 26, 16},
        {NyImagePlacement::Right, Left | Top, {180, 5}, {4, 5}, 26, 16},
    };
    for (const auto& [placement, alignment, image, text, height, imageSize] : cases) {
        Content content = WithIcon(placement);
        content.Edit().alignment = alignment;
        // Keeps the text at the top of its room, so the expected rows do not depend on the line
        // height.
        content.Edit().textFlags = NyTextFlags::Top;
        page.Fill({});
        content->Draw(drawer, {0, 0, 199, height - 1});
        EXPECT_EQ(RedArea(), (NyRect{image.x, image.y, image.x + imageSize - 1, image.y + imageSize - 1}));
        // Wipes out the icon, so that only letters are left for ReadPage.
        drawer.FillRectangle(RedArea(), {}, NyColorOp::Copy);
        EXPECT_EQ(ReadPage(text), "ab cd");
    }
}

TEST_F(NyContentTest, NothingIsDrawnOutsideTheRectangle)
{
    const NyRect rect{10, 10, 40, 22};
    Content::FromSTMLText("<p singleline=1><ci><l1>a long line")->Draw(drawer, rect);
    Content::FromString("too low for its borders")->Draw(drawer, {10, 50, 40, 54});
    // The text begins behind the borders at 14, 15 but may run over the far ones up to the edge of
    // the rectangle. The second text adds nothing, as 5 rows are fewer than the 10 of its borders.
    EXPECT_EQ(DrawnArea(page), (NyRect{14, 15, 40, 22}));
    EXPECT_EQ(drawer.GetClipRect(), page.Bounds());
}

TEST_F(NyContentTest, ACopyChangesAloneAndKeepsTheAttachedImage)
{
    auto mask = std::make_shared<NyAlphaMask>(Size{4, 2});
    std::fill_n(mask->Row(0), 8, 255);
    Content original =
        Content::FromAlphaMask(mask.get(), NyStdColor::Red, NyFitFlags::Left | NyFitFlags::Top);
    // The content was given a bare pointer to the mask; the attachment is what keeps the mask
    // alive. Moving the shared pointer does not move the mask, so the address stays valid.
    original.Edit().attachment = std::move(mask);

    NyXmlItem item;
    item.SetAttribute("BorderX", 1);
    Content copy = original;
    copy.LoadFromXml(item);
    // Loading the copy must not reach the original, whose border is still the one of the style.
    EXPECT_EQ(original->ComputeSize(drawer), (Size{4, 2} + Borders));

    // From here on only the copy holds the mask. It draws at x = 1, as loaded, and at y = 5, as
    // before.
    original = {};
    copy->Draw(drawer, page.Bounds());
    EXPECT_EQ(RedArea(), (NyRect{1, 5, 4, 6}));
}

TEST_F(NyContentTest, MarkupInXmlTakesThePlaceOfTextAndImage)
{
    NyXmlItem item;
    item.SetAttribute("text", "ab");
    item.SetAttribute("icon", "bullet1");
    item.SetAttribute("bitmap", "yes");
    item.SetAttribute("font", "large1");
    Content content;
    content.LoadFromXml(item);
    // The bullet is 6 pixels wide and 2 away from the text; the height is that of the large text
    // alone.
    EXPECT_EQ(content->ComputeSize(drawer), (Size{6 + 2, 0} + style.large.GetTextExtent("ab") + Borders));

    // The other attributes are still set, yet of them only the font has an effect on the size now.
    item.SetAttribute("stml", "c");
    content.LoadFromXml(item);
    EXPECT_EQ(content->ComputeSize(drawer), style.large.GetTextExtent("c") + Borders);

    item.SetAttribute("alignment", "middle");
    EXPECT_THROW(content.LoadFromXml(item), NyException);
}

TEST_F(NyContentTest, ANinePatchKeepsItsCornersAndFillsTheRest)
{
    // Each pixel tells where it lay.
    NyBitmap source({4, 4});
    // Column and row are stored in red and green as multiples of 64 plus 32, so dividing by 64
    // gives them back: column 3 is stored as 224, and 224 / 64 = 3.
    for (int i = 0; i < 16; ++i)
        source.Pixels()[i] = NyColor::FromRGB(i % 4 * 64 + 32, i / 4 * 64 + 32, 0);
    const auto draw = [&](const NyRect& part, NyNinePatch patch) {
        page.Fill({});
        DrawBitmapNinePatch(drawer, {0, 0, 6, 5}, source, part, patch, 255, NyColorOp::Copy);
    };

    draw(source.Bounds(), {{1, 1}, NyBitmapFill::Pattern, NyBitmapFill::HPattern, NyBitmapFill::VPattern});
    // The target is 7 by 6 pixels. Between corners of one pixel, the source pixels 1 and 2 repeat:
    // five columns hold 1 2 1 2 1, cut off within a repetition, and four rows hold it twice.
    const int across[]{0, 1, 2, 1, 2, 1, 3};
    const int down[]{0, 1, 2, 1, 2, 3};
    for (int i = 0; i < 7 * 6; ++i) {
        const NyColor pixel = page.Row(i / 7)[i % 7];
        EXPECT_EQ((Size{pixel.red / 64, pixel.green / 64}), (Size{across[i % 7], down[i / 7]})) << i;
    }
    EXPECT_EQ(DrawnArea(page), (NyRect{0, 0, 6, 5}));

    draw({0, 0, 0, 0}, {{2, 2}, NyBitmapFill::Pattern, NyBitmapFill::Pattern, NyBitmapFill::Pattern});
    // Corners of 2 pixels leave columns 2 to 4 and rows 2 to 3 of the target between them. With no
    // middle in the source to repeat there, this pixel stays as the page was cleared.
    EXPECT_EQ(page.Row(2)[3], NyColor()) << "corners that leave nothing between them";
}
