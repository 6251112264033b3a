#pragma once

#include <cstdint>

// What is held down with a key or during a movement of the pointer. AltGr is none of these.
namespace NyModifier {
enum : std::uint8_t { LeftButton = 1, MiddleButton = 2, RightButton = 4, Ctrl = 16, Alt = 32, Shift = 64 };
constexpr std::uint8_t AnyButton = LeftButton | MiddleButton | RightButton;
} // namespace NyModifier

enum class NyMouseButton : std::uint8_t {
    Left = NyModifier::LeftButton,
    Middle = NyModifier::MiddleButton,
    Right = NyModifier::RightButton,
};

// What one notch of the wheel counts in an event.
inline constexpr int WheelNotch = 120;

// The codes of keys. That of a digit or a letter is the digit or the capital: '7', 'A'. A key of the keypad
// has the code of its twin among the main keys, if it has one.
namespace NyKey {
enum : int {
    None = 0,
    Backspace = 8,
    Tab = 9,
    Enter = 13,
    Shift = 16,
    Ctrl = 17,
    Alt = 18,
    Pause = 19,
    Escape = 27,
    Space = 32,
    PageUp = 33,
    PageDown = 34,
    End = 35,
    Home = 36,
    Left = 37,
    Up = 38,
    Right = 39,
    Down = 40,
    Print = 42,
    Insert = 45,
    Delete = 46,
    Help = 47,
    ContextMenu = 93,
    Multiply = 106,
    Divide = 111,
    F1 = 112, // the others follow, up to F24
    Plus = 187,
    Comma = 188,
    Minus = 189,
    Period = 190,
};
} // namespace NyKey
