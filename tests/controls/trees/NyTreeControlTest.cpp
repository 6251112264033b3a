/*
 * Checks the tree control with pointer, keys and saved state, mostly by comparing the rows in view
 * with a short text. The fixture loads a small tree, then records selections and openings in
 * heard, while Shown reads the rows back by their pixel position. EndlessItem adds a tree whose
 * items are made on opening and deleted on closing, so that selection and state must cope with
 * items that vanish.
 */
#include "controls/trees/NyTreeControl.h"

#include "tests/controls/Described.h"
#include "tests/support/GuiTest.h"

namespace {

using Item = NyTreeControl::Item;

// An endless tree: each item has two children while it is open.
class EndlessItem : public Item {
public:
    explicit EndlessItem(const NyString& name)
        : Item(NyContentHandle::FromString(name))
    {
        // Items start closed, since open items that list open children would go on without end.
        SetOpen(false);
    }
    // A closed item has no children listed, so it has to say itself that it can be opened.
    bool IsLeaf() override { return false; }

private:
    void EnsureListed() override
    {
        // Starts at the number already listed, so a further call adds no third child. The item e1
        // gets e10 and e11.
        for (int i = GetListedChildren().Count(); i < 2; ++i)
            NewChild<EndlessItem>(GetText() + NyString::FromInt64(i));
    }
    void OnClosed() override { DeleteChildren(); }
};

class NyTreeControlTest : public GuiTest {
protected:
    // Four rows are in view.
    NyTreeControlTest()
    {
        // The tree is loaded before the events are connected, so heard holds nothing of the
        // loading.
        tree.LoadFromXml(*Described(R"(
            <treecontrol itemchecks="1" minvisiblerows="4"><item text="r">
                <item text="a"><item text="a1" selected="1"/><item text="a2" enabled="0"/></item>
                <item text="b" open="0"><item text="b1"/><item text="b2"/><item text="b3"/><item text="b4"/></item>
                <item text="c" hascheckbox="0"><item text="c1"/></item>
            </item></treecontrol>)"));
        tree.OnSelectionChange.Connect(&tree, [this] { heard += "select "; });
        tree.OnItemOpen.Connect(&tree, [this](const auto& event) { heard += event.item->GetText() + " "; });
        Open(tree, {200, 0});
    }

    // The rows in view: the selected one in capitals, checked ones with a '+'.
    NyString Shown() const
    {
        NyStringList rows;
        for (int row = 0; row < tree.GetVisibleRowCount(); ++row) {
            if (const Item* const item = tree.GetItemAtY(At(row, 0).y)) {
                rows.Append(item == tree.GetSelected() ? item->GetText().ToUpper() : item->GetText());
                if (item->GetCheck() != NyCheckBoxState::Off)
                    rows.Last() += "+";
            }
        }
        return rows.Join(" ");
    }
    // An item's open box lies in the column of its depth, its check box in the next one.
    NyPoint At(int row, int column) const
    {
        // Hits about the middle of rows 20 high and columns 14 wide. The item a in row 1 has depth
        // 1: column 1 is its open box, column 2 its check box.
        return {tree.GetClientRect().left + 9 + 14 * column, tree.GetClientRect().top + 10 + 20 * row};
    }

    NyTreeControl& tree = window.Add<NyTreeControl>("Tree");
    NyString heard;
};

TEST_F(NyTreeControlTest, ThePointerOpensChecksAndSelects)
{
    EXPECT_EQ(Shown(), "r a A1 a2");
    Click(tree, At(1, 2));
    Click(tree, At(3, 3)); // disabled
    EXPECT_EQ(Shown(), "r a+ A1 a2");
    // Closing a hides the selected a1, so the selection passes to a. That isn't told: the one
    // "select" in heard comes from the double click on b.
    Click(tree, At(1, 1));
    EXPECT_EQ(Shown(), "r A+ b c");
    DoubleClick(tree, At(2, 8));
    EXPECT_EQ(Shown(), "B b1 b2 b3");
    EXPECT_EQ(heard, "a select b ");
    // Nine rows are displayed now, and the wheel stops with the last four in view. When b3 is
    // deleted, b2 moves in from above so that no row stays blank.
    Wheel(tree, -10);
    EXPECT_EQ(Shown(), "b3 b4 c c1");
    tree.DeleteItem(*tree.GetFirstVisibleItem());
    EXPECT_EQ(Shown(), "b2 b4 c c1");
}

TEST_F(NyTreeControlTest, KeysWalkWhatIsDisplayed)
{
    tree.SetShowRoot(false);
    // A page is four rows: PageDown goes from a1 to c1, PageUp from c to b1. Space on c, which has
    // no check box, closes it instead. Up from the first row leaves none of the rows selected,
    // Enter then closes nothing, and Down returns to a.
    const struct {
        int key;
        NyString shown;
    } steps[] = {{NyKey::Space, "a A1+ a2 b"}, {NyKey::PageDown, "a2 b c C1"}, {NyKey::Up, "a2 b C c1"},
        {NyKey::Space, "a1+ a2 b C"}, {NyKey::Up, "a1+ a2 B c"}, {NyKey::Enter, "B b1 b2 b3"},
        {NyKey::End, "b2 b3 b4 C"}, {NyKey::PageUp, "B1 b2 b3 b4"}, {NyKey::Home, "A a1+ a2 b"},
        {NyKey::Up, "a a1+ a2 b"}, {NyKey::Enter, "a a1+ a2 b"}, {NyKey::Down, "A a1+ a2 b"}};
    for (const auto& [key, shown] : steps) {
        Key(key);
        ASSERT_EQ(Shown(), shown) << key;
    }
}

TEST_F(NyTreeControlTest, StateKeepsChecksInClosedBranchesAndFollowsAPathAsFarAsItLeads)
{
    Item& b = *tree.GetRootItem()->FindChildByText("B");
    tree.ToggleCheck(*b.FindChildByText("b2"));
    Wheel(tree, -1);
    NyXmlItem state;
    EXPECT_TRUE(tree.SaveState(state));

    // Undoes or changes what was saved, so that loading has something to restore. The path to the
    // selected a1 now ends at a, which is selected in its place.
    tree.ToggleCheck(*b.FindChildByText("b2"));
    tree.ToggleCheck(b);
    tree.ToggleOpen(b);
    tree.DeleteItem(*tree.GetSelected());
    tree.SetSelected(&b);
    tree.LoadState(state);
    EXPECT_EQ(Shown(), "A a2 b c");
    // The check of b2 was saved and restored although b was closed both times; opening b makes it
    // visible.
    tree.ToggleOpen(b);
    EXPECT_EQ(Shown(), "b b1 b2+ b3");
}

TEST_F(NyTreeControlTest, ItemsMayComeAndGoAsTheyAreOpenedAndClosed)
{
    tree.SetRootItem(std::make_unique<EndlessItem>("e"));
    for (const int key : {NyKey::Enter, NyKey::End, NyKey::Enter, NyKey::End})
        Key(key);
    EXPECT_EQ(Shown(), "e0 e1 e10 E11");
    NyXmlItem state;
    tree.SaveState(state);

    heard.Clear();
    // Closing the root deletes e11 right after it was opened. Its notice must go with it, as the
    // handler reads the text of the item.
    tree.ToggleOpen(*tree.GetSelected());
    tree.ToggleOpen(*tree.GetRootItem());
    Settle();
    EXPECT_EQ(heard, "e "); // and nothing of the item that went with that
    EXPECT_EQ(Shown(), "E");

    // The saved items no longer exist; they are made again as the branches on the path are opened.
    tree.LoadState(state);
    EXPECT_EQ(Shown(), "e0 e1 e10 E11");
    tree.DeleteItem(*tree.GetRootItem());
    // A key must also be harmless when the tree has no items left.
    Key(NyKey::Down);
    EXPECT_EQ(Shown(), "");
}

} // namespace
