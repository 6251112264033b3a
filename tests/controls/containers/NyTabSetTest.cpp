/*
 * Checks that a set of tabs shows the page of the selected tab, scrolls tabs that do not fit and
 * tells a selection from other clicks. The fixture links each tab to one page in a switching
 * layout. A change may come from the pointer, keys, the menu, a bound variable or a loaded state.
 */
#include "controls/containers/NyTabSet.h"

#include "gui/NyPanel.h"
#include "gui/layouts/Layouts.h"
#include "io/xml/NyXmlItem.h"
#include "tests/support/GuiTest.h"

namespace {

class NyTabSetTest : public GuiTest {
protected:
    void OpenWithTabs(int count, bool fitAll)
    {
        tabs.SetFitAllButtons(fitAll);
        window.AddLayout<NyLayoutTop>().Add(tabs);
        auto& stack = window.AddLayout<NyLayoutSwitch>();
        for (int i = 0; i < count; ++i) {
            pages.push_back(&window.Add<NyPanel>());
            stack.Add(*pages.back());
            lastTab = &tabs.AddTab(NyContentHandle::FromString(FormatText("Page {0}", i)), pages.back(), 70);
        }
        // Connected after the tabs are in place, so nothing from building the set is counted.
        tabs.NotifyEvent.Connect(&window, [this] { ++notices; });
        window.geometry.minClientSize = {300, 100};
        Open();
    }
    void ClickTab(int index) { Click(tabs, NyPoint{tabs.GetTabRect(index).left + 5, 10}); }
    // -1 unless it is exactly one.
    int ShownPage() const
    {
        const auto shown = std::ranges::find_if(pages, &NyControl::IsVisible);
        return std::ranges::count_if(pages, &NyControl::IsVisible) == 1 ? int(shown - pages.begin()) : -1;
    }
    bool IsInView(int index) const
    {
        // A tab cut off at either end gives a smaller intersection and does not count.
        return Intersection(tabs.GetTabRect(index), tabs.GetClientRect()) == tabs.GetTabRect(index);
    }

    NyTabSet& tabs = window.Add<NyTabSet>("Tabs");
    NyTabSet::Tab* lastTab = nullptr;
    std::vector<NyControl*> pages;
    int notices = 0;
};

} // namespace

TEST_F(NyTabSetTest, OnlyThePageOfTheSelectedTabIsShown)
{
    OpenWithTabs(3, true);
    EXPECT_EQ(tabs.GetTabRect(0).left, tabs.GetClientRect().left);
    EXPECT_EQ(tabs.GetTabRect(2).right, tabs.GetClientRect().right);
    EXPECT_EQ(ShownPage(), 0);
    ClickTab(2);
    // Right on the last tab goes nowhere, so the click and Left make the two notices.
    Key(NyKey::Right);
    EXPECT_EQ(ShownPage(), 2);
    Key(NyKey::Left);
    EXPECT_EQ(ShownPage(), 1);
    EXPECT_EQ(notices, 2);

    int shortcuts = 0;
    pages[1]->ShortcutEvent.Connect(&window, {'S'}, [&] { ++shortcuts; });
    Key('S');
    int stored = 7;
    // The 7 is out of range: the last tab is selected and 2 written back. That hides page 1, whose
    // shortcut then falls silent.
    tabs.BindSelected(&stored);
    Key('S');
    EXPECT_EQ(stored, 2);
    EXPECT_EQ(ShownPage(), 2);
    EXPECT_EQ(shortcuts, 1);
}

TEST_F(NyTabSetTest, TabsThatDoNotFitAreReachedByButtonsAndByTheMenu)
{
    OpenWithTabs(8, false);
    EXPECT_FALSE(Find("Down").IsEnabled());
    // Held down, the button scrolls to the end without touching the selection.
    Press(Find("Up"));
    Pass(2000);
    Release();
    EXPECT_TRUE(IsInView(7));
    EXPECT_FALSE(Find("Up").IsEnabled());
    EXPECT_EQ(ShownPage(), 0);
    Click(Find("Down"));
    EXPECT_FALSE(IsInView(7));

    RightClick(tabs);
    // The click lands in the bottom row of the menu, which belongs to the last tab.
    Click(TopWindow(), NyPoint{15, TopWindow().GetEffectiveSize().y - 12});
    EXPECT_EQ(ShownPage(), 7);
    EXPECT_TRUE(IsInView(7));

    NyXmlItem state;
    state.SetAttribute("selected", -4);
    tabs.LoadState(state);
    Settle();
    EXPECT_TRUE(IsInView(0));
    // One notice for the choice from the menu and the loaded state together.
    EXPECT_EQ(notices, 1);

    RightClick(tabs);
    delete &tabs;
    EXPECT_EQ(&TopWindow(), &window) << "its open menu goes with it";
}

TEST_F(NyTabSetTest, NeitherAMarkNorTheEmptyStripSelects)
{
    OpenWithTabs(2, false);
    bool isOn = false;
    int checked = -1;
    lastTab->check = &isOn;
    tabs.OnTabCheck.Connect(&window, [&](const NyOnItemParams<int>& tab) { checked = tab.item; });
    ClickTab(0);
    // The mark lies within its tab, yet a click there switches the bound value and reports tab 1
    // without selecting it.
    Click(tabs, NyPoint{lastTab->checkRect.right, 10});
    EXPECT_TRUE(isOn);
    EXPECT_EQ(checked, 1);
    EXPECT_EQ(ShownPage(), 0);

    ClickTab(1);
    // Tabs that are not fitted leave the right end of the strip empty.
    Click(tabs, NyPoint{tabs.GetClientRect().right - 2, 10});
    EXPECT_EQ(ShownPage(), 1);
}
