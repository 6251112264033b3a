/*
 * Sends clicks, drags, wheel turns and keys to a list box and checks the selection, check marks,
 * item order and scroll position that result. A test usually fills and shows the list with
 * OpenList, aims at the rectangles the list reports, and compares indexes or the one-line text
 * from Shown. Handlers connected in OpenList count selection changes and collect the texts of
 * checked items in order. The last test works a modal string chooser with a tree instead.
 */
#include "controls/lists/NyListBox.h"
#include "controls/lists/NyStringListBoxWithTree.h"
#include "controls/scrolling/NyScrollBar.h"
#include "controls/trees/NyTreeControl.h"
#include "tests/controls/Described.h"
#include "tests/support/GuiTest.h"

namespace {

class NyListBoxTest : public GuiTest {
protected:
    // Items named a, b, c and so on, in a view of so many rows.
    void OpenList(int count, const std::string& attributes = {}, int rows = 5)
    {
        list.LoadFromXml(*Described("<listbox " + attributes + "/>"));
        for (int i = 0; i < count; ++i)
            list.NewItem<NyStringListBoxItem>(NyString::FromChar(static_cast<char16_t>(u'a' + i)));
        // Rows are 20 pixels high by default, so with five of them twenty items scroll down to a
        // first visible one of 15. The handlers below are connected after filling, which therefore
        // is not counted.
        list.geometry.minClientSize = {150, rows * 20};
        list.OnSelectionChange.Connect(&list, [this] { ++selectionChanges; });
        list.OnItemCheck.Connect(&list, [this](const auto& event) { checked += event.item->GetText(); });
        Open(list, {});
    }
    NyPoint At(int index) const { return CenterOf(list.GetItemRect(index)); }
    void ClickItem(int index, std::uint8_t modifiers = 0)
    {
        Hold(modifiers);
        Click(list, At(index));
        Hold(0);
    }
    // Selected items in capitals, checked ones with a '+'.
    NyString Shown() const
    {
        NyString all;
        for (int i = 0; i < list.GetItemCount(); ++i) {
            const NyListBoxItem& item = list.GetItem(i);
            all += item.selected ? item.GetText().ToUpper() : item.GetText();
            if (item.GetCheck() != NyCheckBoxState::Off)
                all += "+";
        }
        return all;
    }

    NyListBox& list = window.Add<NyListBox>("List");
    int selectionChanges = 0;
    NyString checked;
};

TEST_F(NyListBoxTest, KeysMoveTheSelectionAndTheViewFollows)
{
    OpenList(20);
    const NyColor plain = Pixel(list, At(2));
    ClickItem(2);
    EXPECT_NE(Pixel(list, At(2)), plain);

    // Each step goes on from where the last one ended. PageUp at 2 stays put, less than a page
    // from the top; PageDown adds the five rows, 2 to 7, and the view moves just far enough to
    // show items 3 to 7.
    const struct {
        int key, reached, first;
    } steps[] = {{NyKey::PageUp, 2, 0}, {NyKey::PageDown, 7, 3}, {NyKey::Down, 8, 4}, {NyKey::Right, 8, 4},
        {NyKey::End, 19, 15}, {NyKey::Down, 19, 15}, {NyKey::PageUp, 14, 14}, {NyKey::Home, 0, 0}};
    for (const auto& [key, reached, first] : steps) {
        Key(key);
        EXPECT_EQ(list.GetCurrentIndex(), reached) << key;
        EXPECT_EQ(list.GetFirstVisible(), first) << key;
    }
    // The wheel moves the view while item 0 stays current, so Home selects nothing new but must
    // still bring the view back. The six changes are the click, PageDown, the first Down, End,
    // PageUp and the first Home.
    Wheel(list, -9);
    Key(NyKey::Home);
    EXPECT_EQ(list.GetFirstVisible(), 0);
    EXPECT_EQ(selectionChanges, 6);
    EXPECT_EQ(Pixel(list, At(2)), plain);
}

TEST_F(NyListBoxTest, TheWheelScrollsUnlessTheBarIsHidden)
{
    OpenList(20);
    Wheel(list, -3);
    EXPECT_EQ(list.GetFirstVisible(), 3);
    EXPECT_EQ(list.GetCurrentIndex(), 0);
    list.GetScrollBar().SetVisible(false);
    Wheel(list, -1);
    EXPECT_EQ(list.GetCurrentIndex(), 1);
}

TEST_F(NyListBoxTest, CtrlAndShiftSelectManyWhichAreCheckedTogether)
{
    OpenList(6, "multiselect='1' itemchecks='1'", 6);
    list.GetItem(3).enabled = false;
    ClickItem(1);
    // The range from b to e takes in the disabled d. Ticking the box of b then marks the selected
    // items together but passes over d, so b and e are reported.
    ClickItem(4, NyModifier::Shift);
    EXPECT_EQ(Shown(), "aBCDEf");
    ClickItem(2, NyModifier::Ctrl);
    Click(list, CenterOf(list.GetCheckBoxRect(1)));
    EXPECT_EQ(Shown(), "aB+cDE+f");
    EXPECT_EQ(checked, "be");
    EXPECT_EQ(list.GetCursorAt(CenterOf(list.GetCheckBoxRect(3))), NyStdCursor::No);

    ClickItem(5);
    Click(list, CenterOf(list.GetCheckBoxRect(0)));
    EXPECT_EQ(Shown(), "a+b+cde+F");
    Key(NyKey::Space);
    EXPECT_EQ(Shown(), "a+b+cde+F+");
    // Together the two keys leave f out of the selection and the others in it, and no check mark
    // changes.
    Key('A', NyModifier::Ctrl);
    Key(NyKey::Enter);
    EXPECT_EQ(Shown(), "A+B+CDE+f+");
}

TEST_F(NyListBoxTest, ADragMovesTheSelectedItemsAndPacksThemAtTheEnds)
{
    OpenList(8, "multiselect='1' itemmovable='1'", 8);
    int ends = 0;
    list.OnItemMoveEnd.Connect(&list, [&] { ++ends; });
    ClickItem(2);
    ClickItem(5, NyModifier::Ctrl);
    // Three places up would put c at -1, so it stops at 0 while f goes from 5 to 2. The next drag
    // is too long as well: f stops at 7 and c keeps its distance, going from 0 to 5.
    Drag(list, At(5), At(2) - At(5));
    EXPECT_EQ(Shown(), "CaFbdegh");
    Drag(list, At(2), {0, 500});
    EXPECT_EQ(Shown(), "abdegChF");
    MoveTo(list, At(0));
    EXPECT_EQ(Shown(), "abdegChF");
    EXPECT_EQ(ends, 2);
}

TEST_F(NyListBoxTest, AGridScrollsByWholeRows)
{
    OpenList(10, "columncount='2'", 3);
    Wheel(list, -1);
    EXPECT_EQ(list.GetFirstVisible(), 2);
    // Item 5 shares a row with 4, so the view starts at 4. With eight items left there are four
    // rows, of which three fit, and the view has to go back to item 2.
    list.SetFirstVisible(5);
    EXPECT_EQ(list.GetFirstVisible(), 4);
    list.RemoveItemAt(9);
    list.RemoveItemAt(8);
    EXPECT_EQ(list.GetFirstVisible(), 2);

    ClickItem(5);
    for (const int key : {NyKey::Up, NyKey::Up, NyKey::Left})
        Key(key);
    EXPECT_EQ(list.GetCurrentIndex(), 0);
    EXPECT_EQ(list.GetFirstVisible(), 0);

    list.SetColumnWidth(1000); // wider than the list
    list.SetComputeColumnCount(true);
    EXPECT_EQ(list.GetColumnCount(), 1);
}

TEST_F(NyListBoxTest, ItemsOfTheirOwnHeightsAreFoundWhereTheyAreDrawn)
{
    for (int i = 0; i < 30; ++i)
        list.NewItem(
            NyContentHandle::FromSTMLText(i % 3 ? NyString("one") : NyString("<p>one<p>two<p>three")));
    OpenList(0, "itemheight='0'");
    EXPECT_GT(list.GetItemRect(0).Height(), 2 * list.GetItemRect(1).Height());
    for (const int columns : {1, 2}) {
        list.SetColumnCount(columns);
        Key(NyKey::Home);
        // After i presses of Down item i must lie wholly in view and be found at its centre. An
        // empty rectangle is ruled out first, as it could pass the check of the intersection.
        for (int i = 1; i < list.GetItemCount(); ++i) {
            Key(NyKey::Down);
            const NyRect rect = list.GetItemRect(i);
            ASSERT_FALSE(rect.IsEmpty()) << i;
            ASSERT_EQ(Intersection(rect, list.GetClientRect()), rect) << i;
            ASSERT_EQ(list.HitTestItem(CenterOf(rect)), i);
        }
        const int atTheEnd = list.GetFirstVisible();
        list.SetFirstVisible(29);
        EXPECT_EQ(list.GetFirstVisible(), atTheEnd);
    }
}

// Three columns and a strip beside them.
TEST_F(NyListBoxTest, LeftAndRightWalkThroughAllColumnsAndOn)
{
    list.SetColumnWidth(40);
    list.SetComputeColumnCount(true);
    OpenList(25, "itemheight='0'", 4);
    for (const auto& [key, last] : {std::pair{NyKey::Right, 24}, {NyKey::Left, 0}}) {
        std::vector<int> reached;
        // The -1 lets the first round run, and a press that no longer moves the current item ends
        // the loop. Left starts where Right stopped.
        for (int before = -1; before != list.GetCurrentIndex(); Key(key)) {
            before = list.GetCurrentIndex();
            reached.push_back(before);
        }
        EXPECT_EQ(reached.back(), last) << testing::PrintToString(reached);
        EXPECT_GE(reached.size(), 3u);
    }
}

TEST_F(NyListBoxTest, StateFindsItemsByTheirTexts)
{
    list.LoadFromXml(
        *Described("<listbox multiselect='1' itemchecks='1' selected='1'>"
                   "<item text='a' check='7'/><item text='b' selected='1'/><item text='c'/></listbox>"));
    EXPECT_EQ(Shown(), "a+Bc");
    NyXmlItem state;
    EXPECT_TRUE(list.SaveState(state));

    list.RemoveAllItems();
    for (const NyString& text : NyStringList{"c", "b", "A", "a"})
        list.NewItem<NyStringListBoxItem>(text).SetCheck(NyCheckBoxState::On);
    list.savesItems = false;
    list.LoadState(state);
    EXPECT_EQ(Shown(), "C+b+A+a+");
    list.savesItems = true;
    // The saved check of a goes to A, the first text that matches when case is ignored, so the a
    // after it loses its mark.
    list.LoadState(state);
    EXPECT_EQ(Shown(), "cBA+a");
    EXPECT_EQ(list.GetCurrentIndex(), 1);
}

TEST_F(NyListBoxTest, NobodyHearsOfAnItemThatHasGone)
{
    OpenList(4, "multiselect='1' itemchecks='1'");
    // Connected after the collecting handler, so a is noted before c goes. The list is then still
    // checking the selected items and must skip the one removed.
    list.OnItemCheck.Connect(&list, [this] { list.RemoveItemAt(list.FindItemByText("c")); });
    Key('A', NyModifier::Ctrl);
    Click(list, CenterOf(list.GetCheckBoxRect(0)));
    EXPECT_EQ(checked, "abd");
}

TEST_F(GuiTest, TheStringWindowTellsEqualStringsApartAndHasNoneInAnEmptyFolder)
{
    NyStringListBoxWithTreeWindow chooser("Chooser", "Choose", "All");
    chooser.AddString({"Band", "Low", "Gain"}, 10);
    chooser.AddString({"band", "low", "Gain"}, 11);
    chooser.AddString({"Output"}, 12);
    EXPECT_THROW(chooser.SelectValue(13), NyException);
    chooser.SelectValue(11);
    Open();

    // These steps run inside ShowModal below. Up leads to a folder without strings of its own, so
    // a double click chooses nothing; Home leads to one whose first string is Output, 12.
    Then([&] {
        EXPECT_EQ(chooser.GetSelectedValue(), 11);
        auto& strings = Find<NyListBox>("list");
        Find<NyTreeControl>().SetFocus();
        Key(NyKey::Up);
        DoubleClick(strings);
        EXPECT_EQ(chooser.GetSelectedValue(), std::nullopt);
        EXPECT_EQ(chooser.GetModalResult(), NyModalValue::None);
        Find<NyTreeControl>().SetFocus();
        Key(NyKey::Home);
        DoubleClick(strings);
        EXPECT_EQ(chooser.GetModalResult(), NyModalValue::None) << "there is no string";
        DoubleClick(strings, CenterOf(strings.GetItemRect(0)));
    });
    EXPECT_EQ(chooser.ShowModal(&window), NyModalValue::Ok);
    EXPECT_EQ(chooser.GetSelectedValue(), 12);
}

} // namespace
