#pragma once

#include "core/events/NyOnKeyboardShortcut.h"
#include "gui/NyGeometry.h"
#include "platform/window/Keys.h"
#include "values/StandardEnumerations.h"

class NyControl;

// One input on its way through the controls of a window. Fields that its kind does not use are zero.
struct NySystemEvent {
    enum class Kind {
        // These go to the control that has captured the pointer, else to the one beneath it.
        ButtonDown,
        ButtonUp,
        DoubleClick, // in place of the second press; when nobody takes it, that press follows
        PointerMove,
        Wheel,
        // These go to each control whose edge the pointer crosses.
        PointerEnter,
        PointerLeave,
        // These go to the control with the focus.
        KeyDown, // repeats while the key is held
        KeyUp,
        Character,
        // These stay with the control that they are sent to.
        FocusGained,
        FocusLost,
        WindowActivated,
        WindowDeactivated,
        Collapsed, // or expanded
        Hidden,
        MenuClosed,
    };

    bool IsPointer() const { return kind <= Kind::PointerLeave; }
    bool IsKeyboard() const { return kind >= Kind::KeyDown && kind <= Kind::Character; }
    bool IsLeft(Kind wanted) const { return kind == wanted && button == NyMouseButton::Left; }
    // Whether all of these NyModifier bits are held.
    bool Holds(std::uint8_t bits) const { return (modifiers & bits) == bits; }
    // In notches, away from the user. Less than a notch counts as one.
    int GetWheelSteps() const
    {
        const int notches = wheelDelta / WheelNotch;
        return notches != 0 ? notches : (wheelDelta > 0) - (wheelDelta < 0);
    }
    NyKeyPress GetKeyPress() const { return {keyCode, modifiers, position.x, position.y}; }

    Kind kind = Kind::PointerMove;
    NyMouseButton button = NyMouseButton::Left;
    NyPoint position{};         // of the pointer in the window, also with keys; see NyControl::ToLocal
    std::uint8_t modifiers = 0; // NyModifier
    int keyCode = 0;            // NyKey
    char16_t character = 0;     // one beyond 16 bits comes as its two halves
    int wheelDelta = 0;
    // WindowDeactivated: our window that becomes active, if any. MenuClosed: the menu.
    NyControl* other = nullptr;
    // WindowDeactivated: the user has turned to something else, and not just passed over it.
    bool dismisses = false;
    NyModalValue menuResult = NyModalValue::None; // MenuClosed: Ok when something was chosen
};

// The buttons and modifier keys that are held now: NyModifier bits.
std::uint8_t GetInputModifiers();
