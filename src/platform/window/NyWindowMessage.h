#pragma once

#include "platform/window/Keys.h"
#include "platform/window/NyWindowArea.h"

#include <span>
#include <string>

class NySystemWindow;

// What a window is told.
struct NyWindowMessage {
    enum class Kind {
        ButtonDown,
        ButtonUp,
        DoubleClick, // in place of the second ButtonDown
        PointerMove,
        PointerLeave,
        Wheel,
        CaptureLost, // not by its own SetCapture
        KeyDown,     // again and again while the key is held
        KeyUp,
        Character, // after its KeyDown; Backspace, Tab, Enter, Escape and Ctrl+letter give control codes
        FocusGained,
        FocusLost,
        Paint,   // to be answered with Present
        Resized, // or moved, and not by its own SetBounds
        CloseRequest,
        Hidden, // not by its own Hide
        FilesDropped,
    };

    Kind kind;
    NyWindowPoint position{};   // of the pointer in the window: with pointer, keys and files
    std::uint8_t modifiers = 0; // NyModifier, as it is after the event
    NyMouseButton button = NyMouseButton::Left;
    int key = NyKey::None;
    char32_t character = 0;
    int wheel = 0;                        // positive away from the user
    NyWindowArea area{};                  // Paint: in the window; Resized: the new bounds
    NySystemWindow* other = nullptr;      // FocusLost: who gets it, if that is one of ours
    bool dismisses = false;               // FocusLost: a press or Activate caused it, or this is a popup
    std::span<const std::string> paths{}; // FilesDropped, as the system spells them
};
