#pragma once

#include "platform/window/NyMemoryDisplay.h"

#include <random>

class NyControl;

// A user who does anything at all: presses, drags, wheels, keys, and closing in the middle of them.
class Monkey {
public:
    Monkey(NyMemoryDisplay& usedDisplay, unsigned seed)
        : display(usedDisplay)
        , random(seed)
    {
    }

    // Does one thing, mostly to the window that was shown last.
    void Act();

private:
    int Below(int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); }
    template <class List>
    auto OneOf(const List& list)
    {
        return list[Below(static_cast<int>(std::size(list)))];
    }

    NyControl* ChooseWindow();
    NyWindowPoint ChoosePoint(NyControl& window);
    void UsePointer(NyControl& window);
    void UseKeyboard();
    void ToggleButton(NyMouseButton button);

    NyMemoryDisplay& display;
    std::mt19937 random;
};
