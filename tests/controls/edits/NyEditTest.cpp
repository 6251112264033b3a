/*
 * Checks typing, selecting, scrolling, the clipboard, the menu and the companion windows of
 * single-line and multi-line edits. The fixture opens one edit, counts its notices and draws text,
 * caret and selection as one string for the tests to compare. The clipboard and the keys sent to a
 * host are kept by the test display, where they can be set and read directly.
 */
#include "controls/buttons/NyButton.h"
#include "controls/edits/NyComboEdit.h"
#include "controls/edits/NyKeyboardControl.h"
#include "controls/menus/NyMenu.h"
#include "controls/scrolling/NyScrollBar.h"
#include "io/xml/NyXmlItem.h"
#include "platform/window/NyClipboard.h"
#include "tests/support/GuiTest.h"

using NyModifier::Ctrl;
using NyModifier::Shift;

namespace {

class NyEditTest : public GuiTest {
protected:
    // Further arguments go to the constructor of the chosen kind. The pointer kept in edit lets
    // State and Behind work for derived kinds too.
    template <class Kind = NyEdit, class... Arguments>
    Kind& OpenEdit(const NyString& text, Arguments... arguments)
    {
        auto& made = window.Add<Kind>("Edit", text, arguments...);
        made.NotifyEvent.Connect(&window, [this] { ++notices; });
        edit = &made;
        return Open(made);
    }

    // "a[bc]|d": the selection and the caret.
    std::string State() const
    {
        NyString shown;
        const NyEdit::Selection selection = edit->GetSelection();
        // Goes one round past the last character, so that a caret or bracket at the end is drawn
        // too.
        for (int i = 0; i <= edit->GetText().Length(); ++i) {
            shown.Append(u']', edit->HasSelection() && i == selection.end);
            shown.Append(u'|', i == edit->GetCursorPos());
            shown.Append(u'[', edit->HasSelection() && i == selection.start);
            shown += edit->GetText().Mid(i, 1);
        }
        return shown.ToUTF8String();
    }
    // Where the caret stands behind this text, in the first line.
    NyPoint Behind(const NyString& text) const
    {
        const NyRect area = edit->geometry.contentRect;
        return {area.left + edit->GetFont().GetTextWidth(text), area.top + 3};
    }
    void Choose(int index)
    {
        auto& menu = Find<NyMenu>();
        const NyRect row = menu.GetItemRect(index);
        Click(menu, NyPoint{row.left + 10, row.top + 5});
    }
    std::string& Clipboard() { return display.clipboard[NyClipboard::Text]; }

    NyEdit* edit = nullptr;
    int notices = 0;
};

} // namespace

TEST_F(NyEditTest, KeysOfASingleLine)
{
    using namespace NyKey;
    constexpr auto Shift = NyModifier::Shift;
    OpenEdit(u"ab😀cd");
    // Each row starts from the result of the one before. An arrow without Shift drops a selection
    // and goes to its edge, and the emoji is crossed or deleted in one step.
    const std::tuple<int, std::uint8_t, std::string> steps[] = {
        {Backspace, 0, "|ab😀cd"},
        {Right, 0, "a|b😀cd"},
        {Right, Shift, "a[b]|😀cd"},
        {Right, Shift, "a[b😀]|cd"},
        {Left, 0, "a|b😀cd"},
        {End, Shift, "a[b😀cd]|"},
        {Home, Shift, "|[a]b😀cd"},
        {Right, 0, "a|b😀cd"},
        {Delete, 0, "a|😀cd"},
        {Right, 0, "a😀|cd"},
        {Backspace, 0, "a|cd"},
        {Tab, NyModifier::Ctrl, "a\t|cd"},
        {'A', NyModifier::Ctrl, "[a\tcd]|"},
        {'X', NyModifier::Ctrl, "[a\tcd]|"},
        {'X', Shift, "X|"},
    };
    for (const auto& [key, modifiers, expected] : steps) {
        Key(key, modifiers);
        ASSERT_EQ(State(), expected);
    }
    EXPECT_EQ(notices, 5);
    edit->SetText("x");
    Settle();
    EXPECT_EQ(State(), "x|");
    EXPECT_EQ(notices, 5);
}

TEST_F(NyEditTest, OfTheLettersTheHostHearsOnlyThatForSaving)
{
    window.SetParentWindow(display.CreateForeignWindow({0, 0, 400, 300}));
    OpenEdit("name");
    Click(*edit);
    for (const bool isReadOnly : {false, true}) {
        edit->SetReadOnly(isReadOnly);
        Key('S', Ctrl);
        // Ctrl with S reaches the host whether or not the edit is read-only; the log is emptied
        // for the next round.
        EXPECT_EQ(std::exchange(display.sentKeys, {}).size(), 2u);
    }
    edit->SetReadOnly(false);
    for (const int key : {'X', 'Z'})
        Key(key, Ctrl);
    Key('S');
    EXPECT_TRUE(display.sentKeys.empty());
}

TEST_F(NyEditTest, ThePointerPlacesTheCaretAndSelects)
{
    OpenEdit(u"one-kůň two");
    Drag(*edit, Behind("on"), Behind("one-k") - Behind("on"));
    EXPECT_EQ(State(), "on[e-k]|ůň two");
    // The hyphen ends a word, the accented letters do not. The caret stays where it was clicked,
    // inside the selection.
    DoubleClick(*edit, Behind("one-k"));
    EXPECT_EQ(State(), "one-[k|ůň] two");
    DoubleClick(*edit, NyPoint{Behind(u"one-kůň t").x, 0});
    EXPECT_EQ(State(), "one-kůň [t|wo]") << "the frame belongs to the text";
    // Position 180 lies behind the text. Had the old selection stayed, the exclamation mark would
    // replace it.
    Drag(*edit, NyPoint{180, 5}, {1, 0});
    Type(U"!");
    EXPECT_EQ(State(), "one-kůň two!|") << "a drag without a distance selects nothing";
}

TEST_F(NyEditTest, ALongLineFollowsItsCaret)
{
    OpenEdit(NyString().Append(u'm', 100));
    Key(NyKey::End);
    const int first = edit->GetHorizontalScroll();
    EXPECT_GT(first, 50);
    Click(*edit, Behind("mm"));
    // In a single line the scroll counts characters: a click behind two visible letters gives
    // first + 2.
    EXPECT_EQ(edit->GetCursorPos(), first + 2);
    Key('A', Ctrl);
    Type(U"a");
    EXPECT_EQ(edit->GetHorizontalScroll(), 0) << "what was typed can be seen";
}

TEST_F(NyEditTest, KeysAndWheelOfManyLines)
{
    OpenEdit<NyMultiLineEdit>("1111\n1\n111");
    Key(NyKey::End);
    Key(NyKey::Left);
    Key(NyKey::Down, Shift);
    // The second line has one character, so the caret lands at its end. Going on down it keeps
    // that column 1, not the 3 it came from.
    EXPECT_EQ(State(), "111[1\n1]|\n111");
    Key(NyKey::Down);
    Key(NyKey::Enter);
    EXPECT_EQ(State(), "1111\n1\n1\n|11");
    Key(NyKey::PageUp);
    EXPECT_EQ(State(), "|1111\n1\n1\n11");

    for (int i = 0; i < 30; ++i)
        Key(NyKey::Enter);
    const int first = edit->GetFirstVisibleLine();
    EXPECT_EQ(first + Find<NyScrollBar>("VScrollBar").GetPage() - 1, 30);
    Wheel(*edit, 3);
    Click(*edit, Behind({}));
    EXPECT_EQ(edit->GetCursorLine(), first - 3);

    edit->SetWrapLines(false);
    Type(std::u32string(60, U'm'));
    // Here the scroll is in pixels. The caret behind the 60th letter stands in the last visible
    // column.
    EXPECT_EQ(edit->GetHorizontalScroll() + edit->geometry.contentRect.Width() - 1,
        60 * edit->GetFont().GetAdvance(u'm'));
}

TEST_F(NyEditTest, QuickClicksOnAnArrowScrollAndSelectNothing)
{
    OpenEdit<NyMultiLineEdit>("0\n1\n2\n3\n4\n5\n6\n7\n8\n9");
    auto& bar = Find<NyScrollBar>("VScrollBar");
    // Two quick clicks on the arrow scroll two lines and are not taken for a double click on a
    // word.
    DoubleClick(bar, NyPoint{5, bar.GetEffectiveSize().y - 5});
    EXPECT_EQ(edit->GetFirstVisibleLine(), 2);
    EXPECT_FALSE(edit->HasSelection());
}

TEST_F(NyEditTest, WhatIsTypedAndPastedKeepsToTheLimits)
{
    OpenEdit({});
    edit->SetFilter(NyCharFilter::FloatFilter);
    edit->SetMaxLength(6);
    // The comma becomes a point, while the blank and the letters are dropped. Of the pasted x1234
    // only 1 and 2 still fit into 6 characters, and the 9 comes too late.
    Type(U"-6,5 dB");
    EXPECT_EQ(State(), "-6.5|");
    Clipboard() = "x1234";
    Key('V', Ctrl);
    Type(U"9");
    EXPECT_EQ(State(), "-6.512|");

    edit->SetFilter(NyCharFilter::AllFilter);
    Clipboard() = "a\nbcd😀";
    Key('A', Ctrl);
    // The line break becomes a blank. These 5 characters leave room for one unit, and the emoji
    // needs two, so it is left out whole.
    Key('V', Ctrl);
    Type(U"😀");
    EXPECT_EQ(State(), "a bcd|") << "no half of a character";
    Type(U"e");
    edit->SetSelectionRange(0, 2);
    Type(U"😀");
    EXPECT_EQ(State(), "😀|bcde") << "what is selected makes room";

    edit->SetReadOnly(true);
    Key('A', Ctrl);
    for (const int key : {int{'X'}, int{NyKey::Delete}})
        Key(key);
    Key('V', Ctrl);
    Key('C', Ctrl);
    EXPECT_EQ(State(), "[😀bcde]|");
    EXPECT_EQ(Clipboard(), "😀bcde");
}

TEST_F(NyEditTest, TheContextMenuCutsToTheClipboard)
{
    OpenEdit("abcd");
    edit->SetSelectionRange(1, 3);
    RightClick(*edit);
    // Row 2 cuts what is selected; row 3 below empties the text although nothing is selected.
    Choose(2);
    EXPECT_EQ(State(), "a|d");
    EXPECT_EQ(Clipboard(), "bc");

    RightClick(*edit);
    EXPECT_FALSE(Find<NyMenu>().GetItem(0).enabled);
    Key(NyKey::Escape);
    RightClick(*edit);
    Choose(3);
    EXPECT_EQ(State(), "|");
    EXPECT_EQ(notices, 2);

    display.clipboard.clear();
    // Pasting from an empty clipboard brings up a message that waits for an answer, so the Enter
    // is arranged beforehand.
    Then([&] { Key(NyKey::Enter); }); // the error
    Key('V', Ctrl);
}

TEST_F(NyEditTest, AMaskedTextIsNeitherShownNorCopiedNorSaved)
{
    OpenEdit("***");
    const NyBitmap stars = Picture(*edit);
    NyXmlItem state;
    edit->SaveState(state);
    EXPECT_EQ(state.GetAttribute("text", {}), "***");

    edit->SetText("key");
    edit->SetMaskChar(u'*');
    const NyBitmap masked = Picture(*edit);
    // Three plain stars and a masked word of three letters must give the same pixels.
    // Row(Height()) is one past the last row.
    EXPECT_TRUE(std::equal(stars.Pixels(), stars.Row(stars.Height()), masked.Pixels()));
    Key('A', Ctrl);
    Key('C', Ctrl);
    EXPECT_EQ(Clipboard(), "");
    // The first save has left a text attribute, which would otherwise still be there.
    state.Clear();
    edit->SaveState(state);
    EXPECT_FALSE(state.HasAttribute("text"));
}

TEST_F(NyEditTest, TheCaretBlinksAlone)
{
    OpenEdit(" ");
    const NyColor shown = Pixel(*edit, Behind({}));
    Pass(200);
    EXPECT_NE(Pixel(*edit, Behind({})), shown);
    // The repaint was one pixel wide: the caret and nothing beside it.
    EXPECT_EQ(Seen(window)->lastPresented.width, 1);
    Pass(200);
    EXPECT_EQ(Pixel(*edit, Behind({})), shown);
}

TEST_F(NyEditTest, EnterGoesToTheDefaultButtonUnlessSomebodyListens)
{
    int clicks = 0;
    int enters = 0;
    OpenEdit({});
    NyButton& ok = *NyDialogButtonBar::CreateOkCancel(window).first;
    ok.ClickEvent.Connect(&window, [&] { ++clicks; });
    // Without a modal value the click does not close the window, and the second Enter can follow.
    ok.modalValue = NyModalValue::None;
    window.InvalidateMinimalSize();
    Key(NyKey::Enter);
    // From here on the listener takes Enter and the button gets none, which leaves one of each.
    edit->EnterEvent.Connect(&window, [&] { ++enters; });
    Key(NyKey::Enter);
    EXPECT_EQ(std::pair(clicks, enters), std::pair(1, 1));
}

TEST_F(NyEditTest, AComboEditTakesTheChosenText)
{
    auto& combo = OpenEdit<NyComboEdit>({});
    NyXmlItem element;
    element.SetAttribute("text", "take");
    element.SetAttribute("maxlength", -1);
    element.SetAttribute("selectionstart", -7);
    element.SetAttribute("selectionend", 2);
    NyXmlItem& items = element.AddSubItem("items");
    for (const char* text : {"<b>", "Take"})
        items.AddSubItem("item").SetAttribute("text", NyString::FromConstant(text));
    combo.LoadFromXml(element);
    // The start of -7 becomes 0, and the maximum length of -1 does not shorten the text.
    EXPECT_EQ(State(), "|[ta]ke");

    Key(NyKey::Down);
    Choose(1);
    EXPECT_EQ(combo.GetText(), "Take");
    Click(Find("Menu"));
    Choose(0);
    Key(NyKey::Up);
    Key(NyKey::Escape);
    EXPECT_EQ(combo.GetText(), "<b>");

    items.AddSubItem("item");
    EXPECT_THROW(combo.LoadFromXml(element), NyException);
}

TEST_F(NyEditTest, TheKeyboardWindowEditsACopyUntilItCloses)
{
    OpenEdit({}, true);
    Click(Find("Key"));
    for (const char* key :
        {"H", "I", "!", "Spacebar", "A", "X", "BackSpace", "CapsLock", "B", "NoCapsLock", ".", "C"})
        Click(Find(NyString::FromConstant(key)));
    EXPECT_THROW(Find("Enter"), std::runtime_error);
    EXPECT_TRUE(Find<NyEdit>().IsFocused());
    // The typed text is still in the edit of the keyboard window; the one beneath gets it at
    // Close, with a single notice.
    EXPECT_EQ(State(), "|");
    Click(Find<NyButton>("Close"));
    EXPECT_EQ(State(), "Hi! AB.c|");
    EXPECT_EQ(notices, 1);

    edit->SetText("1");
    edit->SetFilter(NyCharFilter::IntegerFilter);
    Click(Find("Key"));
    EXPECT_EQ(Find<NyEdit>().GetText(), "1") << "not the text of last time";
    EXPECT_THROW(Find("Letters"), std::runtime_error);
    EXPECT_FALSE(Find(".").IsEnabled());
    delete edit; // under its open window
    Settle();
    EXPECT_EQ(&TopWindow(), &window);
}
