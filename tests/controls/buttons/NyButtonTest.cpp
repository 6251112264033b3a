/*
 * Checks when buttons, switches, groups and repeaters report a click, and how they look meanwhile.
 * The fixture writes one letter for each notice and click into a shared log, whose order shows
 * which came first. A test adds its buttons, opens the window, acts with pointer or keys and then
 * takes the log. Steps for a modal dialog are handed to Then beforehand, because ShowModal does
 * not return until the dialog ends.
 */
#include "controls/buttons/NyRepeaterButton.h"
#include "controls/buttons/NyStaticSwitchButton.h"

#include "controls/edits/NyEdit.h"
#include "gui/layouts/Layouts.h"
#include "io/xml/NyXmlItem.h"
#include "tests/support/GuiTest.h"

namespace {

class NyButtonTest : public GuiTest {
protected:
    template <class Kind = NyButton>
    Kind& AddButton(const NyString& id)
    {
        Kind& button = window.Add<Kind>(id, NyContentHandle::FromString(id));
        row.Add(button);
        button.NotifyEvent.Connect(&window, [this] { heard += 'n'; });
        button.ClickEvent.Connect(&window, [this] { heard += 'c'; });
        return button;
    }
    // Empties the log as well, so the next check hears only what came since.
    std::string Heard() { return std::exchange(heard, {}); }
    // Sends half a keystroke, to hold the key down or to deliver a release without its press.
    void Enter(bool isDown)
    {
        isDown ? display.PressKey(NyKey::Enter) : display.ReleaseKey(NyKey::Enter);
        Settle();
    }

    NyLayout& row = window.AddLayout<NyLayoutTop>();
    std::string heard;
};

} // namespace

TEST_F(NyButtonTest, ClicksOnceAtTheReleaseOverIt)
{
    NyButton& button = AddButton("Go");
    Open();
    MoveTo(button);
    const NyColor hovered = Pixel(button, NyPoint{3, 3});
    Press(button);
    EXPECT_NE(Pixel(button, NyPoint{3, 3}), hovered);
    EXPECT_EQ(Heard(), "");
    Release();
    EXPECT_EQ(Heard(), "c");
    DoubleClick(button);
    EXPECT_EQ(Heard(), "cc");

    // The drag lets go 200 below the button, and a right click does not count either.
    Drag(button, {}, {0, 200});
    RightClick(button);
    EXPECT_EQ(Heard(), "");
    Key(NyKey::Enter);
    EXPECT_EQ(Heard(), "c");
    Enter(false);
    EXPECT_EQ(Heard(), "") << "a release without its press";
}

TEST_F(NyButtonTest, ASwitchHasChangedWhenItsClickIsHeard)
{
    bool isOn = false;
    NyButton& button = AddButton("Pause");
    button.switchable = true;
    button.BindSwitchedValue(&isOn);
    button.SetSwitchedContent(NyContentHandle::FromString("Play"));
    Open();
    Click(button);
    EXPECT_TRUE(isOn);
    EXPECT_EQ(Heard(), "nc");
    EXPECT_EQ(button.GetContent()->GetText(), "Play");
    Click(button);
    EXPECT_FALSE(isOn);
    EXPECT_EQ(button.GetContent()->GetText(), "Pause");
}

TEST_F(NyButtonTest, OneOfAGroupIsOnAndIsSeenToBe)
{
    int mode = 0;
    NyButton* buttons[] = {&AddButton("A"), &AddButton("B")};
    for (int i = 0; i < 2; ++i) {
        buttons[i]->switchable = true;
        buttons[i]->handling.tabStop = false; // losing the focus would repaint it anyway
        buttons[i]->BindGroupValue(&mode);
        // A button is on while mode equals its own number; with mode 0, A begins.
        buttons[i]->SetSwitchedValue(i);
    }
    Open();
    const NyColor off = Pixel(*buttons[1], NyPoint{3, 3});
    ASSERT_NE(Pixel(*buttons[0], NyPoint{3, 3}), off);
    Click(*buttons[1]);
    // Clicking the one that is on changes nothing, until unswitchable below lets the click set
    // mode to -1.
    Click(*buttons[1]);
    EXPECT_EQ(mode, 1);
    EXPECT_EQ(Pixel(*buttons[0], NyPoint{3, 3}), off);

    buttons[1]->unswitchable = true;
    NyXmlItem state;
    buttons[1]->SaveState(state);
    // The saved state is on. Loading it must not act like a click, which would now switch the
    // button off.
    buttons[1]->LoadState(state);
    EXPECT_EQ(mode, 1) << "loading is no click";
    Click(*buttons[1]);
    EXPECT_EQ(mode, -1);
    buttons[1]->LoadState(state);
    EXPECT_EQ(mode, 1);
}

TEST_F(NyButtonTest, TheButtonsOfADialogEndIt)
{
    Open();
    NyWindow dialog(&window, "Dialog", "Dialog");
    dialog.SetClientControl(&dialog.Add<NyControl>("Field"));
    dialog.geometry.minClientSize = {200, 80};
    const NyDialogButtonBar bar = NyDialogButtonBar::CreateOkCancel(dialog);

    Then([&] { Click(Find("Field")), Key(NyKey::Enter); });
    EXPECT_EQ(dialog.ShowModal(), NyModalValue::Ok);

    // Neither the lone release nor Enter on a disabled Ok may end the dialog; otherwise the result
    // would be Ok, not Cancel.
    Then([&] { Enter(false); }); // of the key that has opened it
    Then([&] { bar.first->SetEnabled(false), Key(NyKey::Enter); });
    Then([&] { Click(*bar.second); });
    EXPECT_EQ(dialog.ShowModal(), NyModalValue::Cancel);
}

TEST_F(NyButtonTest, EnterHitTwiceInADialogPressesNothingBeneath)
{
    NyButton& paste = AddButton("Paste");
    auto& name = window.Add<NyEdit>("Name");
    row.Add(name);
    name.EnterEvent.Connect(&window, [this] { heard += 'e'; });
    Open();
    Click(paste);
    Heard();
    NyWindow dialog(&window, "Dialog", "Dialog");
    NyDialogButtonBar::CreateClose(dialog);
    Then([&] { display.HitKey(NyKey::Enter); });
    dialog.ShowModal();
    // The paste button has had the focus since its click, so a second Enter this soon after the
    // dialog would press it by accident. The edit does take such an Enter, and a later one presses
    // the button as usual.
    Pass(200);
    display.HitKey(NyKey::Enter);
    Settle();
    EXPECT_EQ(Heard(), "");
    name.SetFocus();
    display.HitKey(NyKey::Enter);
    Settle();
    EXPECT_EQ(Heard(), "e") << "what is typed counts";
    paste.SetFocus();
    Key(NyKey::Enter);
    EXPECT_EQ(Heard(), "c");
}

TEST_F(NyButtonTest, AFlatOneShowsTheFocusThatKeysBring)
{
    NyButton* flat[] = {&AddButton("A"), &AddButton("B")};
    for (NyButton* button : flat)
        button->SetShowBackground(false);
    Open();
    const auto look = [&](int index) { return Pixel(*flat[index], NyPoint{1, 1}); };
    const NyColor plain = look(1);
    MoveTo(*flat[1]);
    const NyColor hovered = look(1);
    // With the pointer away, only the focus can still change how a button looks.
    MoveTo(window, NyPoint{1, 1});
    EXPECT_EQ(look(0), plain) << "where the focus begins";
    Key(NyKey::Tab);
    EXPECT_EQ(look(1), hovered);
    Click(*flat[1]);
    MoveTo(window, NyPoint{1, 1});
    EXPECT_EQ(look(1), plain);
}

TEST_F(NyButtonTest, ARepeaterSpeedsUpUntilNothingHoldsIt)
{
    NyButton& button = AddButton<NyRepeaterButton>("More");
    Open();
    Press(button);
    EXPECT_EQ(Heard(), "c");
    Enter(true);
    Enter(true);
    // Each wait is nine tenths of the last, rounded down: 200, 180, 162, 145, 130, 117. The next,
    // 105, ends at 1039, within the 60 that pass after the release.
    Pass(1000); // at 200, 380, 542, 687, 817 and 934
    EXPECT_EQ(Heard(), "cccccc");
    Release();
    Pass(60);
    EXPECT_EQ(Heard(), "c") << "the key still holds it";
    Enter(false);
    Pass(500);
    EXPECT_EQ(Heard(), "");

    Press(button);
    button.SetEnabled(false);
    Pass(500);
    EXPECT_EQ(Heard(), "c");
    EXPECT_FALSE(button.IsTimerRunning());
}

TEST_F(NyButtonTest, AHandlerMayDeleteItsButton)
{
    const NyWatched<NyButton> button = &AddButton<NyRepeaterButton>("Once");
    // The repeater clicks at the press, so its button is deleted within that call; the time and
    // the release that follow must cope without it.
    button->ClickEvent.Connect(&window, [&] { delete button.Get(); });
    Open();
    Press(*button.Get());
    Pass(500);
    Release();
    EXPECT_FALSE(button);
    EXPECT_EQ(Heard(), "c");
}

TEST_F(NyButtonTest, ASwitchLabelFadesWithTheNextLayout)
{
    bool isOn = true;
    auto& label = Open(window.Add<NyStaticSwitchButton>("Peak", "Peak", &isOn));
    // The text gets its alpha during layout, so the notice asks for a new one.
    label.NotifyEvent.Connect(&window, [&] { window.Relayout(); });
    Click(label);
    EXPECT_FALSE(isOn);
    EXPECT_EQ(label.GetContent()->textAlpha, 80);
}
