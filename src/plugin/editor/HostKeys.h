#pragma once

#include "platform/window/NyWindowMessage.h"

#include <vector>

// The numbers by which both standards name keys that have no character.
enum VstVirtualKey {
    VKEY_BACK = 1,
    VKEY_TAB = 2,
    VKEY_RETURN = 4,
    VKEY_ESCAPE = 6,
    VKEY_SPACE = 7,
    VKEY_NEXT = 8,
    VKEY_END = 9,
    VKEY_HOME = 10,
    VKEY_LEFT = 11,
    VKEY_UP = 12,
    VKEY_RIGHT = 13,
    VKEY_DOWN = 14,
    VKEY_PAGEUP = 15,
    VKEY_PAGEDOWN = 16,
    VKEY_PRINT = 18,
    VKEY_ENTER = 19,
    VKEY_INSERT = 21,
    VKEY_DELETE = 22,
    VKEY_HELP = 23,
};

// A key as a host passes it on.
struct HostKey {
    bool isDown;
    int virtualKey; // counts only without a character
    char32_t character;
};

// What a window is told of it, in this order. Hosts do not apply Shift to the character.
std::vector<NyWindowMessage> TranslateHostKey(const HostKey& key, std::uint8_t modifiers);
