/*
 * Checks where layouts put their controls and how much room they ask for. A test makes a layout in
 * the window, adds boxes of known size and ratio, and calls Arrange, which places them and returns
 * the part of the area that is left for others. The places are then read back from the window's
 * children, while Measure asks for the smallest size without moving anything by hand. Rectangles
 * include their last pixel, so a width of 10 from 0 ends at 9.
 */
#include "gui/layouts/Layouts.h"

#include "tests/support/GuiTest.h"

namespace {

using Places = std::vector<NyRect>;
using Ratio = NyVector2DT<int>;

// With a ratio of 0 a box keeps its own size along that axis, unless it is plastic.
constexpr Ratio Fixed{0, 0};
constexpr NyRect Area{0, 0, 199, 99};

// Has a use for all room. When it is plastic it covers 1000 pixels, in whatever shape.
class Box : public NyControl {
public:
    Box(NyControl* parent, NySize size, Ratio ratio)
        : NyControl(parent)
    {
        SetControlType(NyControlType::Empty);
        geometry.size = geometry.minSize = size;
        placing.ratio = ratio;
        placing.alignment = NyAlignment::Left | NyAlignment::Top;
    }
    NyFill GetFillFlags() const override { return {true, true}; }
    // A width of 50 gives a height of 20, and 200 gives 5. The lower bound of 1 avoids a division
    // by zero.
    int ComputePlasticSize(NyAxis, int extent) override { return 1000 / std::max(extent, 1); }
};

class NyLayoutTest : public GuiTest {
protected:
    // With a spacing of 4.
    template <class Layout, class... Arguments>
    Layout& Make(Arguments... arguments)
    {
        auto& layout = window.AddLayout<Layout>(arguments...);
        // The layout adds extraSpace to the spacing of the style, so this difference makes the sum
        // 4 whatever the style says.
        layout.extraSpace = 4 - StyleSpacing();
        return layout;
    }
    int StyleSpacing() { return window.GetStyle().GetValue(NyStdValue::DefLayoutSpace); }

    Box& NewBox(NySize size = {10, 10}, Ratio ratio = Fixed) { return window.Add<Box>(size, ratio); }
    Box& NewPlasticBox(Ratio ratio = Fixed)
    {
        Box& box = NewBox({10, 10}, ratio);
        box.sizing.plastic = true;
        return box;
    }

    // Of all boxes, in the order of their making.
    Places GetPlaces()
    {
        Places places;
        for (const NyControl* box : window.GetChildren())
            places.push_back(box->GetRectInParent());
        return places;
    }
    NyLayoutExtents Measure()
    {
        NyLayoutExtents extents;
        // One set of extents goes through the layouts in their order, so that what a later one
        // needs can be set against what earlier ones have asked for.
        for (const auto& layout : window.GetLayouts())
            layout->ComputeMinimal(window, extents);
        return extents;
    }
    NySize MeasureAlone()
    {
        const NyLayoutExtents extents = Measure();
        return extents.GetFixedWithoutMargins() + extents.inner;
    }
};

} // namespace

TEST_F(NyLayoutTest, ASideTakesAStripAsThickAsItsThickestControl)
{
    using enum NyLayoutSide::Side;
    // The thickest box decides: 50 wide at the left, and the rest begins at 50 + 4 = 54. The first
    // box has a spacing of 7 of its own on top of the usual 4, so the second one begins at 10 + 11
    // = 21 in a column and at 30 + 11 = 41 in a row.
    const struct {
        NyLayoutSide::Side side;
        NyRect rest;
        Places places;
        NySize needed;
    } cases[]{
        {Left, {54, 0, 199, 99}, {{0, 0, 29, 9}, {0, 21, 49, 40}}, {50, 41}},
        {Right, {0, 0, 145, 99}, {{150, 0, 179, 9}, {150, 21, 199, 40}}, {50, 41}},
        {Top, {0, 24, 199, 99}, {{0, 0, 29, 9}, {41, 0, 90, 19}}, {91, 20}},
        {Bottom, {0, 0, 199, 75}, {{0, 80, 29, 89}, {41, 80, 90, 99}}, {91, 20}},
    };
    for (const auto& [side, rest, places, needed] : cases) {
        window.DeleteChildren();
        auto& strip = Make<NyLayoutSide>(side);
        // An empty strip takes nothing, not even its spacing.
        EXPECT_EQ(strip.Arrange(Area), Area);
        Box& leaving = NewBox({90, 90});
        strip.Add(leaving, 30);
        strip.Add(NewBox({30, 10}), 7);
        strip.Add(NewBox({50, 20}));
        // Hidden, the box of 90 by 90 no longer counts in the measurement, nor does its spacing of
        // 30. Deleted, it also has to vanish from the strip before the next Arrange.
        leaving.SetVisible(false);
        EXPECT_EQ(MeasureAlone(), needed);

        delete &leaving;
        EXPECT_EQ(strip.Arrange(Area), rest);
        EXPECT_EQ(GetPlaces(), places);
    }
}

TEST_F(NyLayoutTest, RatiosShareWhatFixedAndPlasticControlsLeave)
{
    auto& column = Make<NyLayoutVertical>();
    column.Add(NewBox({50, 30}, {1, 1}));
    column.Add(NewPlasticBox());
    column.Add(NewBox({10, 10}, {0, 2}));
    // A part must be large enough for each sharer: 30 / 1 against 10 / 2 makes it 30, and there
    // are 3 parts. The plastic box is measured at the largest width, 50, and two spacings add 8.
    EXPECT_EQ(MeasureAlone().y, 3 * 30 + 1000 / 50 + 8);
    EXPECT_EQ(column.GetFillFlags(), (NyFill{true, true}));

    // At a width of 100 the plastic box needs 10 rows. Of 118 rows, 118 - 10 - 8 = 100 are left to
    // share at 1 to 2, which gives 33 and 67.
    EXPECT_TRUE(column.Arrange({0, 0, 99, 117}).IsEmpty());
    EXPECT_EQ(GetPlaces(), (Places{{0, 0, 99, 32}, {0, 37, 99, 46}, {0, 51, 9, 117}}));
}

TEST_F(NyLayoutTest, ACollapsedControlGivesUpItsShareOfHeightButNotOfWidth)
{
    Box& collapsed = NewBox({10, 50}, {1, 1});
    Box& other = NewBox({10, 10}, {1, 1});
    collapsed.SetCollapsed(true);
    // Only the height has a collapsed size. With 0 the width goes on following the ratio, so in
    // the row both boxes get (200 - 4) / 2 = 98.
    collapsed.geometry.collapsedSize = {0, 6};

    auto& column = Make<NyLayoutVertical>();
    column.Add(collapsed);
    column.Add(other);
    column.Arrange(Area);
    EXPECT_EQ(GetPlaces(), (Places{{0, 0, 199, 5}, {0, 10, 199, 99}}));

    // Adding the boxes to a second layout takes them out of the first, as the last check shows.
    auto& row = Make<NyLayoutHorizontal>();
    row.Add(collapsed);
    row.Add(other);
    row.Arrange(Area);
    EXPECT_EQ(GetPlaces(), (Places{{0, 0, 97, 5}, {102, 0, 199, 99}}));
    EXPECT_TRUE(column.GetControls().IsEmpty());
}

TEST_F(NyLayoutTest, ALonePlasticControlDecidesTheThicknessOfItsStrip)
{
    auto& top = Make<NyLayoutTop>();
    top.Add(NewPlasticBox({1, 0}));
    window.geometry.minClientSize.x = 50;
    // When measuring, the only width known is the least one of the window: 1000 / 50 = 20.
    // Arranged at 200 pixels, the same box needs just 5.
    EXPECT_EQ(Measure().fixed.y, 20 + 4);
    EXPECT_EQ(top.Arrange(Area).top, 5 + 4);
    EXPECT_EQ(top.GetFillFlags(), (NyFill{true, false}));
}

TEST_F(NyLayoutTest, LaterStripsLieWithinTheLengthOfEarlierOnes)
{
    Make<NyLayoutTop>().Add(NewBox({100, 10}));
    Make<NyLayoutLeft>().Add(NewBox({30, 40}));
    // The strip at the top is 100 wide, and the left one fits below it with its 30, so only the
    // heights add up: 10 + 4 + 40.
    EXPECT_EQ(MeasureAlone(), (NySize{100, 54}));
    Make<NyLayoutRight>().Add(NewBox({65, 5}));
    EXPECT_EQ(MeasureAlone(), (NySize{100, 54})) << "one pixel of the last spacing is still needed";
    Make<NyLayoutOccupyBorder>(1, 2, 3, 4);
    // Now the full spacings count: 30 + 4 at the left, 65 + 4 at the right and 1 + 3 of border; in
    // height 10 + 4 and 2 + 4. The lengths of the strips are not part of the fixed size.
    EXPECT_EQ(Measure().fixed, (NySize{34 + 69 + 4, 14 + 6}));
    EXPECT_EQ(window.GetLayouts().Last()->Arrange(Area), (NyRect{1, 2, 196, 95}));
}

TEST_F(NyLayoutTest, ASwitchShowsOneAndHasRoomForAll)
{
    auto& pages = Make<NyLayoutSwitch>();
    Box& wide = NewBox({80, 10}, {1, 1});
    Box& high = NewBox({20, 60}, {0, 1});
    pages.Add(wide);
    pages.Add(high);

    pages.SetActive(&high);
    EXPECT_FALSE(wide.IsSetVisible());
    // The largest width and the largest height come from different pages, so the hidden one has to
    // be measured too. Switching pages then never asks for a larger window.
    EXPECT_EQ(MeasureAlone(), (NySize{80, 60}));
    // The active page does not stretch in width, so it leaves what lies behind its 20 pixels and
    // the spacing. The other one stretches both ways and leaves nothing.
    EXPECT_EQ(pages.Arrange(Area), (NyRect{24, 0, 199, 99}));
    EXPECT_EQ(high.GetRectInParent(), (NyRect{0, 0, 19, 99}));

    pages.SetActive(&wide);
    EXPECT_TRUE(pages.Arrange(Area).IsEmpty());
    EXPECT_EQ(wide.GetRectInParent(), Area);
}

TEST_F(NyLayoutTest, AGridGivesItsFieldsWhatTheLabelsLeave)
{
    auto& grid = Make<NyLayoutGrid>(2);
    grid.Add(NewBox({30, 10}));
    grid.Add(NewBox({20, 15}, {1, 1}));
    grid.Add(NewBox({40, 10}));
    grid.Add(NewBox({25, 10}, {1, 0}));
    grid.Add(NewPlasticBox());
    // The columns are as wide as their widest boxes, 40 + 4 + 25. The plastic box takes the width
    // of its column, which makes its row 1000 / 40 = 25 high.
    EXPECT_EQ(MeasureAlone(), (NySize{69, 15 + 4 + 10 + 4 + 25}));
    EXPECT_EQ(grid.Arrange(Area), (NyRect{0, 62, 199, 99}));
    EXPECT_EQ(GetPlaces(),
        (Places{{0, 0, 29, 9}, {44, 0, 199, 14}, {0, 19, 39, 28}, {44, 19, 199, 28}, {0, 33, 39, 57}}));
    EXPECT_EQ(grid.GetFillFlags(), (NyFill{true, false}));

    delete window.GetChildren().Last();
    // Only with this flag do ratios of height count for the rows. The first row then gets 100 - 4
    // - 10 = 86 pixels.
    grid.verticalFill = true;
    grid.Arrange(Area);
    EXPECT_EQ(GetPlaces()[1], (NyRect{44, 0, 199, 85}));
    EXPECT_EQ(GetPlaces()[3], (NyRect{44, 90, 199, 99}));
}

TEST_F(NyLayoutTest, ASpanningControlWidensItsColumns)
{
    auto& grid = Make<NyLayoutGrid>(3);
    grid.Add(NewBox({45, 10}), 2);
    // A span of 9 rows ends with the rows that exist: here it covers two, 10 + 4 + 12 = 26 pixels.
    grid.Add(NewBox({10, 10}, {0, 1}), 1, 9);
    grid.Add(NewBox());
    grid.Add(NewBox({20, 12}));
    grid.Add(NewBox());
    // The first two columns need 10 and 20 for their own boxes but 45 for the spanning one.
    // Widened to 18 and 27, they put the second column at 18 + 4 = 22 and the third at 22 + 27 + 4
    // = 53.
    grid.Arrange(Area);
    // The 15 pixels that are missing: 8 and 7.
    EXPECT_EQ(GetPlaces(),
        (Places{{0, 0, 44, 9}, {53, 0, 62, 25}, {0, 14, 9, 23}, {22, 14, 41, 25}, {53, 14, 62, 23}}));
    EXPECT_EQ(MeasureAlone(), (NySize{63, 26}));
}

TEST_F(NyLayoutTest, StretchingColumnsKeepTheirRatioUnlessOneOfTheirGroupIsFixed)
{
    auto& grid = Make<NyLayoutGrid>(4);
    grid.Add(NewBox({30, 10}, {1, 0}));
    grid.Add(NewBox({25, 10}));
    grid.Add(NewBox({10, 10}, {2, 0}));
    // One part is 30, as the first column needs it, so the one with ratio 2 asks for 60. Three
    // spacings count although the fourth column is still empty.
    EXPECT_EQ(MeasureAlone().x, 30 + 25 + 60 + 12);

    grid.Add(NewBox({5, 10}, {1, 0}));
    // Every second column now forms a group. The last column shares one with the fixed column of
    // 25 and takes that width in spite of its ratio; the others share 200 - 12 - 50 = 138 as 46
    // and 92.
    grid.columnSpanCount = 2;
    grid.Arrange(Area);
    EXPECT_EQ(GetPlaces(), (Places{{0, 0, 45, 9}, {50, 0, 74, 9}, {79, 0, 170, 9}, {175, 0, 199, 9}}));
}

TEST_F(NyLayoutTest, AGridGoesOnFillingAfterCellsHaveGone)
{
    auto& grid = Make<NyLayoutGrid>(3);
    const auto add = [&]() -> Box& {
        Box& box = NewBox();
        grid.Add(box);
        return box;
    };
    const auto cellOf = [&](const Box& box) {
        grid.Arrange(Area);
        // Boxes of 10 with a spacing of 4 lie 14 apart, so the division turns a position into
        // column and row.
        return NyPoint{box.geometry.position.x / 14, box.geometry.position.y / 14};
    };

    // A box deleted right after it was added must free its cell for the next one.
    delete &add();
    Box& first = add();
    EXPECT_EQ(cellOf(first), (NyPoint{0, 0}));

    Box& replacing = NewBox();
    grid.SetCell(0, 0, replacing);
    EXPECT_FALSE(first.placing.layoutPlaced);
    EXPECT_EQ(cellOf(add()), (NyPoint{1, 0}));

    // With a single column the box in the second one loses its place, and the next box starts a
    // new row.
    grid.SetColumns(1);
    Box& below = add();
    EXPECT_EQ(cellOf(below), (NyPoint{0, 1}));
    EXPECT_EQ(grid.GetControls(), (NyList<NyControl*>{&replacing, &below}));

    grid.SetRowCount(1);
    EXPECT_EQ(below.placing.ownerLayout, nullptr);
    delete &replacing;
    EXPECT_EQ(cellOf(add()), (NyPoint{0, 0}));

    // The box was let go when the rows were cut to one, so it is a stranger to the grid.
    EXPECT_THROW(grid.Remove(below), NyException);
    EXPECT_THROW(grid.SetColumns(0), NyException);
    EXPECT_THROW(grid.SetColumns(33), NyException);
}

TEST_F(NyLayoutTest, StripsOfAFrameEndBeforeACornerThatIsTaken)
{
    auto& frame = Make<NyLayoutCorner>();
    // Takes the spacing away from both strips. The gaps of 4 seen below come from the frame, and
    // only while the corner is taken.
    frame.right.extraSpace = frame.bottom.extraSpace = -StyleSpacing();
    frame.right.Add(NewBox({10, 30}, {1, 1}));
    frame.bottom.Add(NewBox({40, 8}, {1, 1}));
    Box& corner = NewBox({12, 6});
    frame.SetCorner(NyLayoutCorner::Corner::BottomRight, &corner);

    EXPECT_EQ(frame.Arrange(Area), (NyRect{0, 0, 183, 87}));
    // The corner is wider than the right strip and widens it to 12; its 6 rows lie in the middle
    // of the 8 of the bottom strip.
    EXPECT_EQ(GetPlaces(), (Places{{188, 0, 199, 87}, {0, 92, 183, 99}, {188, 93, 199, 98}}));
    EXPECT_EQ(MeasureAlone(), (NySize{40 + 4 + 12, 30 + 4 + 8}));

    delete &corner;
    frame.Arrange(Area);
    EXPECT_EQ(GetPlaces(), (Places{{190, 0, 199, 91}, {0, 92, 189, 99}}));
}
