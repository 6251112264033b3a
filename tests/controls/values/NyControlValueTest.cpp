/*
 * Checks the controls that edit a value: knob, tracker, button, switcher and selector, plus the
 * help text, the form layout and the progress bar. Show replaces the control in the window by a
 * new one on the fixture's values, which the control uses through pointers. The tests then act by
 * pointer, wheel, keys or dialog and read the value itself. Changes told by the control add up in
 * notices until Notices fetches them.
 */
#include "controls/values/AddValueControl.h"
#include "controls/values/NyKnob.h"
#include "controls/values/NyProgressBar.h"
#include "controls/values/NySelector.h"
#include "controls/values/NySwitcher.h"
#include "controls/values/NyTracker.h"
#include "controls/values/NyValueButton.h"

#include "controls/messages/NyEditTextDialog.h"
#include "io/xml/NyXmlItem.h"
#include "tests/support/GuiTest.h"
#include "values/NyValueList.h"
#include "values/NyValueNumber.h"

namespace {

class NyControlValueTest : public GuiTest {
protected:
    // The values are members of this class and are destroyed before the window of the base class.
    // The controls that point to them have to go first.
    ~NyControlValueTest() override { window.DeleteChildren(); }

    // Deletes the former control before the new one is made, so two of them don't share a value.
    // Without arguments the control is made with no value at all.
    template <class Kind, class... Values>
    Kind& Show(Values*... values)
    {
        window.DeleteChildren();
        window.Hide();
        Kind& control = window.Add<Kind>("Edited", values...);
        control.NotifyEvent.Connect(&window, [this] { ++notices; });
        return Open(control, {300, 60});
    }
    // Returns the count and sets it back to zero, so each call covers the time since the last one.
    int Notices() { return std::exchange(notices, 0); }
    // Expects a dialog on top and leaves the window on top again. Ctrl+A selects the old text so
    // that typing replaces it. The assertion at the start returns from this function alone; the
    // calling test goes on.
    void EnterText(std::u32string_view text)
    {
        ASSERT_NE(&TopWindow(), &window);
        Key('A', NyModifier::Ctrl);
        Type(text);
        Key(NyKey::Enter);
        EXPECT_EQ(&TopWindow(), &window);
    }

    // One step of a number is 1.
    NyValueNumber<double> number{500.0, 0.0, 1000.0};
    NyValueNumber<double> upper{800.0, 0.0, 1000.0};
    NyValueList list{0, {"Sine", "Saw", "Square"}};
    int notices = 0;
};

constexpr NyPoint OnDial{10, 10};

} // namespace

TEST_F(NyControlValueTest, AKnobFollowsTheDragWhileThePointerStays)
{
    NyKnob& knob = Show<NyKnob>(&number);
    for (const bool canWarp : {true, false}) {
        display.canWarp = canWarp;
        Press(knob, OnDial);
        // Upwards a pixel is worth 4, and the 3 pixels sideways don't count: 500 + 15 * 4 = 560.
        // With Ctrl a pixel is worth 1, so 7 down give 553.
        MoveBy({3, -10});
        MoveBy({0, -5});
        EXPECT_EQ(number.Get(), 560);
        // A display that can warp puts the pointer back where it was pressed; on another one it
        // moves away. The value has to be the same in both cases.
        EXPECT_EQ(display.GetPointer().position == OnScreen(knob, OnDial), canWarp);
        Hold(NyModifier::Ctrl);
        MoveBy({0, 7});
        Hold(0);
        EXPECT_EQ(number.Get(), 553);

        // Escape restores the value from before the press but doesn't end the drag: one more pixel
        // down gives 496. After the release, moves change nothing.
        Key(NyKey::Escape);
        EXPECT_EQ(number.Get(), 500);
        MoveBy({0, 1});
        Release();
        MoveBy({0, 9});
        EXPECT_EQ(number.Get(), 496);
        EXPECT_EQ(knob.GetContent()->GetText(), number.GetText());
        RightClick(knob);
        EXPECT_EQ(number.Get(), 500);
    }
}

TEST_F(NyControlValueTest, WheelAndKeysStepAndTellOnlyOfChanges)
{
    // The right click sets the default of 500 and the first Notices drops its notice. Up, Right
    // and Down add 1 in sum to the wheel's steps. Six notices are due, for the wheel, the three
    // arrow keys, Home and the first End; the second End and the last Up find the value at 1000
    // already.
    const auto check = [this](NyControl& control, int stepsPerNotch) {
        RightClick(control, OnDial);
        Notices();
        Wheel(control, 1);
        Key(NyKey::Up), Key(NyKey::Right), Key(NyKey::Down);
        EXPECT_EQ(number.Get(), 501 + stepsPerNotch);
        Key(NyKey::Home);
        EXPECT_EQ(number.Get(), 0);
        Key(NyKey::End), Key(NyKey::End), Key(NyKey::Up);
        EXPECT_EQ(number.Get(), 1000);
        EXPECT_EQ(Notices(), 6);
    };
    check(Show<NyRotator>(&number), 1);
    check(Show<NyValueButton>(&number), 1);
    check(Show<NyTracker>(&number), 4);
}

TEST_F(NyControlValueTest, ATrackerGoesToThePointerAndEveryDragEnds)
{
    NyTracker& tracker = Show<NyTracker>(&number);
    // Without Ctrl the value jumps to the place of the pointer, and beyond the right edge it stays
    // at the maximum.
    Press(tracker, NyPoint{60, 10});
    EXPECT_NEAR(number.Get(), 250, 30);
    MoveBy({500, 90});
    EXPECT_EQ(number.Get(), 1000);
    // Backspace sets the default in the middle of the drag, and the release must not put the value
    // back to the pointer.
    Key(NyKey::Backspace);
    Release();
    EXPECT_EQ(number.Get(), 500);

    // With Ctrl the drag is relative even on a tracker: 5 pixels up from 500 give 505, with
    // whichever button. The move after the release shows that the drag of that button has ended.
    Hold(NyModifier::Ctrl);
    for (const Button button : {Button::Left, Button::Middle, Button::Right}) {
        number.SetDefault();
        Drag(tracker, OnDial, {0, -5}, button);
        MoveBy({0, 3});
        EXPECT_EQ(number.Get(), 505);
    }
}

TEST_F(NyControlValueTest, AnIntervalHasAButtonForEachEndAndStaysInOrder)
{
    number.format = upper.format = "{0.0}";
    NyTracker& tracker = Show<NyTracker>(&number, &upper);
    // The left button and the plain keys move the lower end, the right button and Alt the upper
    // one.
    Click(tracker, OnDial);
    Key(NyKey::Up, NyModifier::Alt);
    EXPECT_LT(number.Get(), 100);
    EXPECT_EQ(upper.Get(), 801);

    Press(tracker, NyPoint{60, 10}, Button::Right);
    EXPECT_NEAR(upper.Get(), 250, 30);
    Key(NyKey::Escape);
    Release(Button::Right);
    // End sends the lower end to 1000, past the upper one at 801. The two change places, so the
    // text still begins with the smaller number.
    Key(NyKey::End);
    EXPECT_EQ(tracker.GetContent()->GetText(), "801 .. 1000");

    NyXmlItem state;
    tracker.SaveState(state);
    tracker.ResetToDefault();
    tracker.LoadState(state);
    EXPECT_EQ(tracker.GetContent()->GetText(), "801 .. 1000");
    // A state with a single value and no children sets the lower end, here clamped from -5 to 0.
    // The upper end doesn't keep its 1000 but gets its default of 800.
    state.children.Clear();
    state.SetAttribute("value", -5);
    tracker.LoadState(state);
    EXPECT_EQ(number.Get(), 0);
    EXPECT_EQ(upper.Get(), 800);
}

TEST_F(NyControlValueTest, AnEndThatIsDraggedPastTheOtherLeavesItInPlace)
{
    NyTracker& tracker = Show<NyTracker>(&number, &upper);
    // The lower end is dragged past 800 and back within one drag. Beyond 800 the moving end is the
    // upper one and the lower one rests at 800; on the way back the upper end has to be at 800
    // again.
    const auto dragPastAndBack = [&](NyPoint step) {
        Press(tracker, NyPoint{100, 10});
        MoveBy(step), MoveBy(step);
        EXPECT_EQ(number.Get(), 800);
        EXPECT_GT(upper.Get(), 800);
        MoveBy(NyPoint{} - step), MoveBy(NyPoint{} - step);
        EXPECT_LT(number.Get(), 600);
        EXPECT_EQ(upper.Get(), 800);
        Release();
    };
    dragPastAndBack({65, 0});
    // The same with a relative drag, where twice 200 pixels are 400 steps.
    Hold(NyModifier::Ctrl);
    dragPastAndBack({0, -200});
}

TEST_F(NyControlValueTest, AValueIsTypedIntoADialog)
{
    NyKnob& knob = Show<NyKnob>(&number);
    Click(knob, NyPoint{200, 20});
    EXPECT_EQ(Find<NyEditTextDialog>().GetEdit().GetText(), number.GetText());
    EnterText(U"12.5");
    EXPECT_EQ(number.Get(), 12.5);
    // Escape drops the typed 7, so the one notice belongs to the 12.5 entered before.
    Click(knob, NyPoint{200, 20});
    Type(U"7");
    Key(NyKey::Escape);
    EXPECT_EQ(number.Get(), 12.5);
    EXPECT_EQ(Notices(), 1);
    const NyPoint onValue{30, 42}; // beneath the dial
    // Ten pixels are a drag: 12.5 + 10 * 4 = 52.5, and no dialog opens. The move by one pixel
    // below still counts as a click and opens it.
    Drag(knob, onValue, {1, -10});
    EXPECT_EQ(number.Get(), 52.5);
    EXPECT_EQ(&TopWindow(), &window);
    Drag(knob, onValue, {1, -1});
    EnterText(U"12.5");
    Click(knob, onValue - NyPoint{0, 12});
    EXPECT_EQ(&TopWindow(), &window);
    // Where no text can be entered there is no click to wait for, so a single pixel already
    // changes the value by 4.
    knob.textEntryAllowed = false;
    Drag(knob, NyPoint{200, 20}, {0, -1});
    EXPECT_EQ(number.Get(), 16.5);

    NyValueButton& button = Show<NyValueButton>(&number);
    DoubleClick(button);
    EnterText(U"5000");
    // The dialog took over in the middle of a double click, and the pointer's return must not go
    // on with a drag. The 5000 was clamped to 1000.
    MoveTo(button, NyPoint{5, 15});
    EXPECT_EQ(number.Get(), 1000);

    // The lower value stands at 1000, above the upper one at 800, and has to be back in order
    // before both form an interval.
    number.SetDefault();
    NyTracker& interval = Show<NyTracker>(&number, &upper);
    Hold(NyModifier::Shift);
    RightClick(interval, OnDial);
    Hold(0);
    EnterText(U"600");
    EXPECT_EQ(upper.Get(), 600);
}

TEST_F(NyControlValueTest, StepsAreChosenFromAMenuOrInTurn)
{
    NySwitcher& switcher = Show<NySwitcher>(&list);
    Click(Find("Up"));
    EXPECT_EQ(list.Get(), 1);
    // The arrows step directly, without a menu.
    Click(Find("Down"));
    EXPECT_EQ(&TopWindow(), &window);
    Wheel(switcher, 1);
    EXPECT_EQ(Notices(), 3);
    Click(switcher, OnDial);
    // The last entry lies 12 pixels above the lower edge of the menu.
    Click(TopWindow(), NyPoint{15, TopWindow().GetEffectiveSize().y - 12});
    EXPECT_EQ(switcher.GetContent()->GetText(), "Square");
    Click(switcher, OnDial); // it is deleted with its menu open

    NyValueButton& button = Show<NyValueButton>(&list);
    Click(button);
    // The middle of the menu is the second of three entries, which is step 1.
    Click(TopWindow());
    EXPECT_EQ(list.Get(), 1);
    button.cycleMode = true;
    // In cycle mode a click goes on by one and wraps around: 1, 2, 0. The right click goes the
    // other way, from 0 to 2, instead of setting the default.
    Click(button), Click(button);
    EXPECT_EQ(list.Get(), 0);
    RightClick(button);
    EXPECT_EQ(list.Get(), 2);
}

TEST_F(NyControlValueTest, WithoutAValueNothingHappens)
{
    // Puts a control without a value through drags, clicks, wheel and keys; it must neither open a
    // window nor tell of a change.
    const auto use = [this](NyControl& control) {
        Drag(control, OnDial, {20, -5});
        RightClick(control), DoubleClick(control), Wheel(control, 1);
        Key(NyKey::Up), Key(NyKey::End), Key(NyKey::Enter);
        EXPECT_EQ(&TopWindow(), &window);
        EXPECT_EQ(Notices(), 0);
    };
    use(Show<NySwitcher>());
    use(Show<NyTracker>());
    use(Show<NyKnob>());
    use(Show<NyValueButton>());
    use(Show<NySelector>());
}

TEST_F(NyControlValueTest, HelpSpeaksOfTypingOnlyWhereItIsAllowed)
{
    NyTracker& interval = Show<NyTracker>(&number, &upper);
    for (const auto& [isAllowed, lines] : {std::pair{true, 7}, {false, 5}}) {
        interval.textEntryAllowed = isAllowed;
        NyXmlItem help;
        interval.GetHelpText(help);
        EXPECT_EQ(help.GetRequiredAttribute("controlname"), "Interval tracker");
        EXPECT_EQ(help.children.Count(), lines);
    }
}

TEST_F(NyControlValueTest, AKnobTakesAWholeRowOfAForm)
{
    const auto add = [this](NyValueControlKind kind, const NyString& id) {
        AddValueControl(window, kind, NyContentHandle::FromString(id), id, &number);
    };
    add(NyValueControlKind::Knob, "Gain");
    add(NyValueControlKind::Tracker, "Mix");
    Open();
    // The knob begins where the labels begin and ends where the controls end, so it takes both
    // columns. The tracker shares its row with a label, which is found under its id with "Label"
    // added and is disabled along with it.
    const NyRect knob = Find("Gain").GetRectInParent();
    const NyRect label = Find("MixLabel").GetRectInParent();
    const NyRect tracker = Find("Mix").GetRectInParent();
    EXPECT_EQ(knob.left, label.left);
    EXPECT_EQ(knob.right, tracker.right);
    EXPECT_LT(knob.bottom, tracker.top);
    EXPECT_LT(label.right, tracker.left);
    Find("Mix").SetEnabled(false);
    EXPECT_FALSE(Find("MixLabel").IsEnabled());
}

TEST_F(NyControlValueTest, ASelectorWritesItsValueAndFollowsIt)
{
    NySelector& selector = Show<NySelector>(&list);
    Click(selector);
    EXPECT_EQ(list.Get(), 1);
    // The second Right finds the last item selected and tells nothing. Neither do the change from
    // outside and the loading of a state, where 9 is clamped to 2, so two notices remain.
    Key(NyKey::Right), Key(NyKey::Right);
    EXPECT_EQ(list.Get(), 2);
    list.SetStep(0);
    selector.Actualise();
    EXPECT_EQ(selector.GetSelected(), 0);
    NyXmlItem state;
    state.SetAttribute("selected", 9);
    selector.LoadState(state);
    Settle();
    EXPECT_EQ(list.Get(), 2);
    EXPECT_EQ(Notices(), 2);

    selector.vertical = true;
    Key(NyKey::Down), Key(NyKey::Up);
    EXPECT_EQ(list.Get(), 1) << "the focus stays";
    selector.vertical = false;

    // The rectangle is 100 pixels wide, as both edges count. Three items get 33, 33 and 34,
    // without a gap or an overlap.
    selector.geometry.contentRect = {0, 0, 99, 19};
    EXPECT_EQ(selector.GetItemRect(1), (NyRect{33, 0, 65, 19}));
    EXPECT_EQ(selector.GetItemRect(2), (NyRect{66, 0, 99, 19}));

    // The selector owns this value. Being given the same pointer again must not delete it.
    selector.SetValue(std::make_unique<NyValueNumber<int>>(3, 0, 4));
    selector.SetValue(selector.GetValue());
    EXPECT_EQ(selector.GetValue()->GetText(), "3") << "it keeps what it owns";
}

TEST_F(NyControlValueTest, AProgressBarThatCreepsLooksAsIfPaintedAnew)
{
    NyProgressBar& bar = Open(window.Add<NyProgressBar>("Progress"), {900, 30});
    // Small steps let the bar repaint just a part. That picture is compared, pixel by pixel, with
    // the one painted after the whole bar was invalidated.
    for (double position = 0; position < 3; position += 0.13) {
        bar.SetPosition(position + 40);
        const NyBitmap crept = Picture(bar);
        bar.Invalidate();
        const NyBitmap anew = Picture(bar);
        for (int y = 0; y < anew.Height(); ++y)
            ASSERT_TRUE(std::equal(anew.Row(y), anew.Row(y) + anew.Width(), crept.Row(y))) << position;
    }
}
