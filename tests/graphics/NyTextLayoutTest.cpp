/*
 * Tests how text is broken into lines, aligned, justified and measured. The font is monospaced, so
 * each expected position is a multiple of one advance and one line height, whatever size the font
 * really yields. Most checks lay out a short text and compare the cells of its glyphs; the last
 * test asks for sizes without placing anything.
 */
#include "graphics/NyTextLayout.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

using namespace NyTextFlags;

// Every character of this font is equally wide.
class NyTextLayoutTest : public testing::Test {
protected:
    NyTextLayoutTest()
    {
        font.Open("DejaVu Sans Mono", false, false, false);
        font.SetSize(-10, 0);
        step = font.GetAdvance(u'x');
        lineHeight = font.LineHeight();
    }

    // Where each glyph goes, given by the left top of its cell.
    std::vector<NyVector2DT<int>> Place(const NyString& text, int width, int height, int flags)
    {
        std::vector<NyVector2DT<int>> places;
        const NyGlyph& x = font.GetGlyph(u'x'); // the only letter in these texts
        // The rectangle includes its last pixel, hence the minus 1 on both sides.
        NyTextLayout(text, font, width, flags)
            .Place({0, 0, width - 1, height - 1}, [&](const NyAlphaMask&, NyVector2DT<int> at) {
                // The callback gets the corner of the glyph's ink. Taking off the offsets of the
                // letter gives the corner of its cell, which is easier to predict.
                places.push_back({at.x - x.left, at.y - x.top});
            });
        return places;
    }

    int LineCount(const NyString& text, int width)
    {
        return NyTextLayout(text, font, width, Left).LineCount();
    }

    using Places = std::vector<NyVector2DT<int>>;
    NyFont font;
    int step = 0;
    int lineHeight = 0;
};

} // namespace

TEST_F(NyTextLayoutTest, LinesBreakAfterBlanksOrInsideLongWords)
{
    // The blank fills the second cell of the first line but gives no glyph, so two places remain.
    EXPECT_EQ(Place("x x", 2 * step, 100, Left), (Places{{0, 0}, {0, lineHeight}}));
    EXPECT_EQ(Place("xxx", 2 * step, 100, Left), (Places{{0, 0}, {step, 0}, {0, lineHeight}}));
    EXPECT_EQ(Place("x xx", 2 * step, 100, SingleLine).size(), 3U);
    EXPECT_EQ(Place("x xx", 2 * step, 100, SingleLine).back(), (NyVector2DT<int>{3 * step, 0}));

    EXPECT_EQ(LineCount("x\n\nx", 100), 3);
    // A line break at the end opens no further line, while the empty line between two breaks above
    // does count.
    EXPECT_EQ(LineCount("x\n", 100), 1);
    EXPECT_EQ(LineCount("", 100), 0);
    EXPECT_EQ(LineCount("x", step - 1), 0) << "too wide for any line";
    // The area has the rows 0 to lineHeight, so the second line still starts on the last row.
    EXPECT_EQ(Place("x x x", step, lineHeight + 1, Left).size(), 2U) << "the third line starts below";
}

TEST_F(NyTextLayoutTest, LinesAndBlockAreAligned)
{
    const int width = 2 * step + 5;
    EXPECT_EQ(Place("xx", width, 100, Center).front(), (NyVector2DT<int>{3, 0}));
    EXPECT_EQ(Place("xx", width, 100, Right).front(), (NyVector2DT<int>{5, 0}));
    // The room is negative when the line is wider than the area. The shift rounds down then too,
    // where a division would round towards zero: -3 >> 1 is -2, but -3 / 2 is -1.
    EXPECT_EQ(Place("xxx", width, 100, Center | SingleLine).front().x, (5 - step + 1) >> 1);
    EXPECT_EQ(Place("xx", width, lineHeight + 5, Middle).front().y, 2);
    EXPECT_EQ(Place("xx", width, lineHeight + 5, Bottom).front().y, 5);
    // A block that is higher than the area starts at its top, so the beginning of the text stays
    // visible.
    EXPECT_EQ(Place("xx", width, lineHeight - 5, Middle).front().y, 0);
    EXPECT_EQ(Place("xx", width, lineHeight - 5, Bottom).front().y, 0);
}

TEST_F(NyTextLayoutTest, AWrappedLineIsJustified)
{
    // "x x " takes 4 characters, of which 3 are shown: 3 gaps share 2 * step + 7 pixels.
    const int room = 2 * step + 7;
    const Places places = Place("x x xxxx", 5 * step + 7, 100, Justify);
    ASSERT_EQ(places.size(), 6U);
    // With a step of 6 the room is 19: each gap gets 6 and the odd pixel goes in before this
    // glyph, which gives 12 + 12 + 1 = 25. The third gap lies before the hidden blank, so the line
    // ends 6 pixels short of the edge.
    EXPECT_EQ(places[1], (NyVector2DT<int>{2 * step + 2 * (room / 3) + room % 3, 0}));
    EXPECT_EQ(places[5], (NyVector2DT<int>{3 * step, lineHeight})) << "the last line stays as it is";
    EXPECT_EQ(Place("x x\nx", 5 * step, 100, Justify)[1].x, 2 * step) << "and so does a paragraph's";
}

TEST_F(NyTextLayoutTest, SizesAreMeasuredByTheSameRules)
{
    const NyString text = "xx xxxx x xxx";
    EXPECT_EQ(font.GetTextExtent(text), (NyVector2DT<int>{13 * step, lineHeight}));
    EXPECT_EQ(font.GetTextExtent("x\nxx\nx"), (NyVector2DT<int>{2 * step, 3 * lineHeight}));
    EXPECT_EQ(NyTextLayout::MeasureMinimalWidth(text, font, Left), 4 * step);
    EXPECT_EQ(NyTextLayout::MeasureMinimalWidth(text, font, SingleLine), 13 * step);

    const auto widthFor = [&](int lines) {
        return NyTextLayout::MeasureWidthForHeight(text, font, lines * lineHeight, Left);
    };
    EXPECT_EQ(widthFor(1), 13 * step);
    // The lines are "xx xxxx" and "x xxx". With 6 steps "xxx" would need a third line.
    EXPECT_EQ(widthFor(2), 7 * step);
    // The last line, "x xxx", needs 5 steps; with 4 it would break once more.
    EXPECT_EQ(widthFor(3), 5 * step);
    EXPECT_EQ(NyTextLayout::MeasureWidthForHeight(text, font, 1, SingleLine), 13 * step);
}
