/*
 * Checks how a splitter shares its area among cells and how dragging a bar or loading a state
 * changes that. Cells are panels with a minimum size and a weight for each direction. Expected
 * places allow for the width of a bar, which depends on the style.
 */
#include "controls/containers/NySplitter.h"

#include "gui/NyStyle.h"
#include "io/xml/NyXmlItem.h"
#include "tests/support/GuiTest.h"

namespace {

class NySplitterTest : public GuiTest {
protected:
    NyControl& AddCell(int column, int row, NyVector2DT<int> ratio)
    {
        NyControl& cell = splitter.Add<NyPanel>("", false);
        cell.geometry.minClientSize = {49, 39};
        cell.placing.ratio = ratio;
        splitter.SetCellControl(column, row, &cell);
        return cell;
    }

    NySplitter& splitter = window.Add<NySplitter>("Splitter");
    // Read from the splitter, which therefore has to be declared before it.
    const int bar = splitter.GetStyle().GetValue(NyStdValue::VSplitterSize);
};

} // namespace

TEST_F(NySplitterTest, ColumnsShareTheWidthByWeightAboveTheirMinimums)
{
    splitter.SetCellCount(3, 1);
    const NyControl& fixed = AddCell(0, 0, {0, 100});
    const NyControl& narrow = AddCell(1, 0, {100, 100});
    const NyControl& wide = AddCell(2, 0, {300, 100});
    Open(splitter, {801 + 2 * bar, 100});
    // Weight 0 holds the first column at its minimum; the second starts behind it and one bar. A
    // size is one less than the pixels it covers, hence the 1.
    EXPECT_EQ(narrow.GetPosInParent().x, fixed.geometry.minSize.x + 1 + bar);
    EXPECT_NEAR(wide.geometry.size.x, 600, 2);
    EXPECT_EQ(wide.GetRectInParent().right, splitter.GetClientRect().right);
    EXPECT_THROW(splitter.SetCellControl(3, 0, nullptr), NyException);
}

TEST_F(NySplitterTest, ACrossingDragsBothBarsAndTheStateKeepsThem)
{
    splitter.SetCellCount(2, 2);
    const NyControl& first = AddCell(0, 0, {100, 100});
    const NyControl& last = AddCell(1, 1, {100, 100});
    Open(splitter, {400 + bar, 200 + bar});
    EXPECT_EQ(splitter.GetCursorAt({202, 102}), NyStdCursor::Size);
    EXPECT_EQ(splitter.GetCursorAt({202, 50}), NyStdCursor::ArrowLeftRight);
    // Where the bars cross, both move: 200 by 100 becomes 230 by 80. The move after the release
    // must change nothing.
    Drag(splitter, NyPoint{202, 102}, {30, -20});
    MoveBy({10, 10});
    EXPECT_EQ(first.geometry.size, (NySize{230, 80}));
    NyXmlItem state;
    splitter.SaveState(state);

    // Dragged far past the edges, the bars stop where the last column and the first row are down
    // to their minimum.
    Drag(splitter, NyPoint{232, 82}, {500, -300});
    EXPECT_EQ(last.geometry.size.x, last.geometry.minSize.x + 1);
    EXPECT_EQ(first.geometry.size.y, first.geometry.minSize.y + 1);

    splitter.LoadState(state);
    window.InvalidateMinimalSize();
    EXPECT_EQ(first.geometry.size, (NySize{230, 80}));
    // 1e308 is still a finite number and -7 a readable one, yet neither may disturb the sizes.
    state.SetAttribute("columns0", "1e308");
    state.SetAttribute("row1", "-7");
    splitter.LoadState(state);
    window.Relayout();
    EXPECT_EQ(first.geometry.size, (NySize{230, 80}));
}
