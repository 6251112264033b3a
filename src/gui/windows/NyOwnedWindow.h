#pragma once

#include "gui/NyControl.h"

#include <memory>

// Deletes a window without telling anybody that it is hidden. One that is still open hides itself as it goes:
// too late for its owner, which is going too, to ask it for a choice.
struct NyWindowEnd {
    NyWindowEnd() = default;
    template <class Window>
    NyWindowEnd(std::default_delete<Window>) // so that std::make_unique makes one
    {
    }

    void operator()(NyControl* window) const
    {
        window->HiddenEvent.DisconnectAll();
        delete window;
    }
};

// A menu or another window of a control that listens to its HiddenEvent.
template <class Window>
using NyOwnedWindow = std::unique_ptr<Window, NyWindowEnd>;
