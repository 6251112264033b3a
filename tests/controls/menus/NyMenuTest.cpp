/*
 * Opens menus with submenus, a menu bar and a chooser of values, and works them with pointer and
 * keys. CountMenus tells how many menu windows are up, while the chosen value and the events heard
 * tell how an attempt ended. A modal menu blocks, so its user actions are queued with Then
 * beforehand; menus opened by Show or from the bar are worked directly afterwards.
 */
#include "controls/buttons/NyButton.h"
#include "controls/menus/NyMenuBar.h"
#include "controls/menus/NyValueMenu.h"
#include "gui/layouts/NyLayoutSide.h"
#include "tests/controls/Described.h"
#include "tests/support/GuiTest.h"
#include "values/NyValueList.h"

#include <ranges>

namespace {

class MenuTest : public GuiTest {
protected:
    static NyPoint At(const auto& control, int index) { return CenterOf(control.GetItemRect(index)); }
    void Keys(std::initializer_list<int> keys)
    {
        for (const int key : keys)
            Key(key);
    }
    // Takes the test's own window off the count, so it is right while that is the one other
    // window.
    int CountMenus() const { return static_cast<int>(display.Windows().size()) - 1; }
    void ClickOnDesktop()
    {
        display.Click({3, 1000});
        Settle();
    }
};

class NyMenuTest : public MenuTest {
protected:
    NyMenuTest()
    {
        inner.AddItem("Deep", {}).CreateSubmenu().AddItem("Deepest", {}, 30);
        inner.AddItem("Inner", NyStdIcon::Ok, 20);
        menu.AddSeparator();
        menu.AddItem("Off", {}, 2).enabled = false;
        menu.AddItem("Plain", NyStdIcon::Save, 3);
        Open();
        MoveTo(window);
    }

    NyMenu menu;
    // Made while the members are initialised, so More is item 0 before the constructor adds the
    // separator, Off and Plain as 1, 2 and 3. It must stay below menu, which it uses.
    NyMenu& inner = menu.AddItem("More", {}).CreateSubmenu();
};

TEST_F(NyMenuTest, SubmenusFollowThePointerAndTheFirstMenuReportsTheChoice)
{
    int heard = 0;
    inner.GetItem(1).OnChosen.Connect(&window, [&] { ++heard; });
    Then([&] {
        MoveTo(menu, At(menu, 0));
        EXPECT_EQ(inner.GetScreenOrigin().x, menu.GetScreenOrigin().x + menu.GetEffectiveSize().x);
        MoveTo(inner, At(inner, 0));
        EXPECT_EQ(CountMenus(), 3);
        // Off is disabled, so the click neither closes a menu nor chooses. Moving to Plain, which
        // has no submenu, then takes both open submenus down.
        Click(menu, At(menu, 2));
        EXPECT_EQ(CountMenus(), 3);
        MoveTo(menu, At(menu, 3));
        EXPECT_EQ(CountMenus(), 1);
        MoveTo(menu, At(menu, 0));
        Click(inner, At(inner, 1));
    });
    EXPECT_EQ(menu.ShowModal(&window), NyModalValue::Ok);
    EXPECT_EQ(menu.GetChosenValue(), 20);
    EXPECT_EQ(heard, 1);
    EXPECT_EQ(CountMenus(), 0);
    EXPECT_TRUE(window.IsWindowActive());
}

TEST_F(NyMenuTest, KeysPassOverWhatCannotBeChosen)
{
    using namespace NyKey;
    // Down goes from More over the separator and the disabled Off to Plain. In the second case
    // Right opens the submenus of More and Deep, and Space takes Deepest, 30. Escape in a submenu
    // ends the whole chain, not just that level.
    const struct {
        std::initializer_list<int> keys;
        int chosen;
    } cases[] = {{{Left, Down, Enter}, 3}, {{Up, Right, Right, Space}, 30},
        {{F1, Right, F1, Down, Left, End, Enter}, 3}, {{Home, Right, Escape}, NyMenu::NothingChosen}};
    for (const auto& one : cases) {
        Then([&] { Keys(one.keys); });
        EXPECT_EQ(menu.ShowModal(&window), one.chosen < 0 ? NyModalValue::Cancel : NyModalValue::Ok);
        EXPECT_EQ(menu.GetChosenValue(), one.chosen);
        EXPECT_EQ(CountMenus(), 0);
    }
}

TEST_F(NyMenuTest, TheWholeChainGoesAtAPressElsewhereOrWithItsOwnerAndStaysAway)
{
    const std::function<void()> ways[] = {[&] { ClickOnDesktop(); },
        [&] {
            Click(window, NyPoint{3, 3});
        },
        [&] {
            // Showing the owner again must not bring the menus back with it.
            window.HideWindow();
            Open();
        }};
    for (const auto& dismiss : ways) {
        menu.Show(&window);
        Settle();
        EXPECT_EQ(CountMenus(), 1);
        Key(NyKey::Right);
        EXPECT_EQ(CountMenus(), 2);
        dismiss();
        EXPECT_EQ(CountMenus(), 0);
        EXPECT_EQ(display.GrabWindow(), 0u);
        EXPECT_EQ(menu.GetChosenItem(), nullptr);
    }
}

TEST_F(NyMenuTest, WhoHearsThatItClosedMayDeleteIt)
{
    for (const int way : {0, 1, 2}) {
        auto doomed = std::make_unique<NyMenu>();
        NyMenu& below = doomed->AddItem("More", {}).CreateSubmenu();
        below.AddItem("Inner", {});
        // The handler destroys the menu that is raising the event, so the menu must not use its
        // members after that. It closes by a click in the submenu, by Enter there or by a press
        // elsewhere.
        doomed->HiddenEvent.Connect(&window, [&] { doomed.reset(); });
        doomed->Show(&window);
        Key(NyKey::Right);
        way == 0 ? Click(below) : way == 1 ? Key(NyKey::Enter) : ClickOnDesktop();
        EXPECT_EQ(doomed, nullptr);
        EXPECT_EQ(CountMenus(), 0);
    }
}

TEST_F(NyMenuTest, ALongOneSpreadsOverColumnsInsideTheWorkArea)
{
    for (int i = 0; i < 60; ++i)
        menu.AddItem("Row", {}, 100 + i);
    // The menu opens at the pointer, five pixels from the corner, and has to be moved back to end
    // exactly at 1920, 1080. The new rows follow four items, so index 63 is row 59 with the value
    // 159.
    display.MovePointer({1915, 1075});
    Then([&] {
        EXPECT_EQ(menu.GetColumnCount(), 2);
        EXPECT_EQ(menu.GetScreenOrigin() + menu.GetEffectiveSize(), (NyPoint{1920, 1080}));
        Click(menu, At(menu, 63));
    });
    menu.ShowModal(&window);
    EXPECT_EQ(menu.GetChosenValue(), 159);

    Then([&] { Keys({NyKey::End, NyKey::Left, NyKey::Left, NyKey::Right, NyKey::Enter}); });
    menu.ShowModal(&window);
    EXPECT_EQ(menu.GetChosenValue(), 158);
}

class NyMenuBarTest : public MenuTest {
protected:
    NyMenuBarTest()
    {
        bar.LoadFromXml(*Described(R"(<menubar>
            <item text="File"><item text="Open" id="1"/><item text="Recent"><item text="One" id="2"/></item></item>
            <item text="Edit"><item text="Copy" icon="clipboardcopy" id="3"/></item>
            <item text="About"/></menubar>)"));
        bar.OnMenu.Connect(&bar, [this](const NyOnMenuParams& event) {
            // A choice from a menu is noted by its value, an item of the bar itself by its text.
            const auto& item = *static_cast<NyMenuItem*>(event.item);
            heard += event.menu ? NyString::FromInt64(item.value) : item.GetText();
        });
        window.AddLayout<NyLayoutTop>().Add(bar);
        Open();
    }
    NyMenu& Menu(int index) const { return *bar.GetItem(index).GetSubmenu(); }

    NyMenuBar& bar = window.Add<NyMenuBar>("Bar");
    NyString heard;
};

TEST_F(NyMenuBarTest, TheOpenMenuFollowsThePointerUntilAPress)
{
    MoveTo(bar, At(bar, 1));
    EXPECT_EQ(CountMenus(), 0);
    Click(bar, At(bar, 0));
    EXPECT_EQ(&TopWindow(), &Menu(0));
    MoveTo(bar, At(bar, 1));
    EXPECT_EQ(CountMenus(), 1);
    EXPECT_EQ(Menu(1).GetScreenOrigin(),
        (bar.GetScreenOrigin() + NyPoint{bar.GetItemRect(1).left, bar.GetEffectiveSize().y}));
    Click(Menu(1));
    EXPECT_EQ(bar.GetCurrent(), -1);

    Click(bar, At(bar, 0));
    // The second press closes the menu but leaves File current.
    Click(bar, At(bar, 0));
    EXPECT_EQ(CountMenus(), 0);
    EXPECT_EQ(bar.GetCurrent(), 0);
    Click(bar, At(bar, 0));
    ClickOnDesktop();
    EXPECT_EQ(CountMenus(), 0);

    Click(bar, At(bar, 2));
    // Once its menu is destroyed, Edit acts like About: a press reports the item itself.
    delete &Menu(1);
    Click(bar, At(bar, 1));
    EXPECT_EQ(heard, "3AboutEdit");
}

TEST_F(NyMenuBarTest, KeysGoFromMenuToMenu)
{
    using namespace NyKey;
    Keys({Enter, Right});
    EXPECT_EQ(&TopWindow(), &Menu(1));
    Key(Escape);
    EXPECT_EQ(CountMenus(), 0);
    // By the last three keys File is open: Down reaches Recent, Right opens its submenu and Enter
    // takes One, 2.
    Keys({Enter, Left, Left, Down, Right, Enter});
    EXPECT_EQ(heard, "2");
    EXPECT_EQ(CountMenus(), 0);
    EXPECT_TRUE(window.IsWindowActive());

    bar.GetItem(1).enabled = false;
    Keys({Right, Enter, Home, Right, Escape});
    EXPECT_TRUE(window.IsWindowVisible());
    // With no menu open Escape goes to the window and hides it. That the window was still visible
    // before shows that the earlier Escape went to a menu.
    Keys({Right, Left, Escape});
    EXPECT_FALSE(window.IsWindowVisible()) << "no menu was open";
}

TEST_F(MenuTest, ManyStepsInFamiliesBecomeColumnsOfButtons)
{
    const auto family = [](const std::string& name, int count) {
        std::string names;
        for (int i = 1; i <= count; ++i)
            names += name + std::to_string(i) + ",";
        return names;
    };
    // Case does not separate families, so Sine and SINE make one column of 5 + 5 = 10. In the last
    // case Square and Noise, single names side by side, share a column of two.
    const struct {
        std::string steps;
        std::vector<int> columns; // none for a plain menu
    } cases[] = {
        {family("Mode ", 19), {}},
        {family("1/", 25), {}},
        {family("Sine ", 5) + family("SINE ", 5) + family("Saw ", 10), {10, 10}},
        {"Off," + family("Sine ", 6) + "Square,Noise," + family("Tri ", 16), {1, 6, 2, 16}},
    };
    Open();
    NyValueMenu menu;
    for (const auto& one : cases) {
        NyStringList names;
        NyString::FromUTF8(one.steps).Split(u',', names);
        const NyValueList value({}, names);
        int chosen = -1;
        if (!one.columns.empty()) {
            Then([&] {
                // Sorted by position, so the counts come out from left to right.
                std::map<int, int> buttonsAt;
                for (int step = 0; step < names.Count(); ++step)
                    ++buttonsAt[Find<NyButton>(NyString::FromInt64(step)).GetScreenOrigin().x];
                EXPECT_TRUE(std::ranges::equal(std::views::values(buttonsAt), one.columns)) << one.steps;
                Click(Find<NyButton>("7"));
            });
        }
        // The window of buttons has to be answered before Show returns, hence the steps queued
        // above; a plain menu stays open after the call and is clicked then.
        menu.Show(window, value, [&](int step) { chosen = step; });
        if (one.columns.empty())
            Click(Find<NyMenu>(), At(Find<NyMenu>(), 7));
        EXPECT_EQ(chosen, 7) << one.steps;

        // Enter keeps the present one.
        const NyValueList fourth(3, names);
        if (!one.columns.empty())
            Then([&] { Key(NyKey::Enter); });
        menu.Show(window, fourth, [&](int step) { chosen = step; });
        if (one.columns.empty())
            Key(NyKey::Enter);
        EXPECT_EQ(chosen, 3) << one.steps;
    }
}

} // namespace
