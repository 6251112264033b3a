/*
 * Sends random pointer, keyboard, clock and close events to a display in memory, one action for
 * each call of Act. Act first looks for windows covered by GalleryKeepOut and only closes those;
 * otherwise it draws a number that decides between the kinds of input. Which buttons are down is
 * asked of the display each time, so drags can stretch over many actions.
 */
#include "tools/gallery/Monkey.h"

#include "gui/windows/NyTopLevel.h"
#include "gui/windows/NyWindows.h"
#include "tools/gallery/GalleryPage.h"

namespace {

using enum NyMouseButton;

// Repeated entries are weights: four of six clicks are left ones, and half of the modifier choices
// are none.
constexpr NyMouseButton Buttons[] = {Left, Left, Left, Left, Right, Middle};
constexpr std::uint8_t Modifiers[] = {
    0, 0, 0, 0, NyModifier::Ctrl, NyModifier::Shift, NyModifier::Alt, NyModifier::Ctrl | NyModifier::Shift};
constexpr int Keys[] = {NyKey::Tab, NyKey::Enter, NyKey::Space, NyKey::Backspace, NyKey::Delete,
    NyKey::Insert, NyKey::Left, NyKey::Right, NyKey::Up, NyKey::Down, NyKey::Home, NyKey::End, NyKey::PageUp,
    NyKey::PageDown, NyKey::F1, 'A', 'C', 'V', 'X', 'Z'};
constexpr const char32_t* Texts[] = {U"7", U"-0.5", U"1e99", U"word ", U"<&>", U"\u017E", U"\U0001F3B5"};

NyWindowId IdOf(const NyControl& window)
{
    return NyTopLevel::Of(window).GetSystemWindow()->Id();
}

void AppendVisible(NyControl& control, std::vector<NyControl*>& controls)
{
    // A hidden or fully clipped control takes its children out as well.
    if (control.geometry.clipRect.IsEmpty() || !control.IsSetVisible())
        return;
    controls.push_back(&control);
    for (NyControl* child : control.GetChildren())
        AppendVisible(*child, controls);
}

} // namespace

void Monkey::Act()
{
    NyControl* const window = ChooseWindow();
    if (!window)
        return;
    // Looks at every visible window, not only the chosen one, because input could reach any of
    // them.
    for (const NyControl* other : NyWindows::Get().GetSystem().GetWindows()) {
        if (other->IsWindowVisible() && GalleryKeepOut::Covers(*other))
            return display.RequestClose(IdOf(*other));
    }

    // Of 200 numbers, 130 go to the pointer and 45 to the keyboard, but only 2 to Escape and 1 to
    // closing, so that a page stays open long enough to be used.
    const int chance = Below(200);
    if (chance < 130)
        UsePointer(*window);
    else if (chance < 175)
        UseKeyboard();
    else if (chance < 185)
        display.HoldKeys(OneOf(Modifiers));
    else if (chance < 197)
        display.MoveClock(Below(600));
    else if (chance < 199)
        display.HitKey(NyKey::Escape);
    else
        display.RequestClose(IdOf(*window));
}

NyControl* Monkey::ChooseWindow()
{
    std::vector<NyControl*> shown;
    std::ranges::copy_if(
        NyWindows::Get().GetSystem().GetWindows(), std::back_inserter(shown), &NyControl::IsWindowVisible);
    if (shown.empty())
        return nullptr;
    return Below(10) == 0 ? OneOf(shown) : std::ranges::max(shown, {}, [](auto* w) { return IdOf(*w); });
}

// Small controls get as much as large ones, and some points lie just beside.
NyWindowPoint Monkey::ChoosePoint(NyControl& window)
{
    constexpr int Margin = 2;

    // The window is put in first, so the list is never empty, even if AppendVisible adds nothing.
    std::vector<NyControl*> controls{&window};
    AppendVisible(window, controls);
    const NyControl& control = *OneOf(controls);
    const NyRect seen = control.geometry.clipRect.MovedBy(control.GetScreenOrigin());
    // For a control 10 wide this gives left - 2 to left + 11, two pixels beyond either edge.
    return {seen.left - Margin + Below(seen.Width() + 2 * Margin),
        seen.top - Margin + Below(seen.Height() + 2 * Margin)};
}

void Monkey::UsePointer(NyControl& window)
{
    constexpr int Reach = 150;

    const bool isHeld = display.GetPointer().modifiers & NyModifier::AnyButton;
    const int chance = Below(20);
    if (isHeld && chance < 6) {
        for (const NyMouseButton button : {Left, Right, Middle}) {
            if (display.GetPointer().modifiers & static_cast<int>(button))
                display.Release(button);
        }
    } else if (isHeld && chance < 17) {
        // Each axis moves by -150 to 149, from wherever the pointer is, which makes a drag.
        const NyWindowPoint jump{Below(2 * Reach) - Reach, Below(2 * Reach) - Reach};
        display.MovePointer(display.GetPointer().position + jump);
    } else if (isHeld) {
        ToggleButton(OneOf(Buttons));
    } else if (const NyWindowPoint point = ChoosePoint(window); chance < 8) {
        display.Click(point, OneOf(Buttons));
    } else if (chance < 10) {
        display.DoubleClick(point, OneOf(Buttons));
    } else {
        display.MovePointer(point);
        // Of the ten numbers left, four toggle a button, three turn the wheel and three only move.
        if (chance < 14)
            ToggleButton(OneOf(Buttons));
        else if (chance < 17)
            display.TurnWheel(Below(7) - 3);
    }
}

void Monkey::UseKeyboard()
{
    if (Below(4) == 0)
        display.Type(OneOf(Texts));
    else if (const int key = OneOf(Keys); Below(10) == 0)
        display.PressKey(key); // and never lets go
    else
        display.HitKey(key);
}

void Monkey::ToggleButton(NyMouseButton button)
{
    // Asking the display keeps presses and releases of a button in turn.
    if (display.GetPointer().modifiers & static_cast<int>(button))
        display.Release(button);
    else
        display.Press(button);
}
