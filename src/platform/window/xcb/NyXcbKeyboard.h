#pragma once

#include "platform/window/xcb/NyXcbConnection.h"

#include <xkbcommon/xkbcommon-compose.h>
#include <xkbcommon/xkbcommon.h>

// What the keys of a server mean: its keymap, and the user's table of dead keys. Both are read at the first
// key, which spares an editor's opening that time.
class NyXcbKeyboard {
public:
    explicit NyXcbKeyboard(NyXcbConnection& connection);

    // Fills in the key and its text from the scan code and the state.
    void Translate(NyDisplayEvent& event);
    // Gets the events that nobody else knows. When one says that the keymap has changed, it is read anew.
    void Notice(const xcb_generic_event_t& event);

private:
    template <class Object>
    using Owned = std::unique_ptr<Object, void (*)(Object*)>;

    bool LoadKeymap();
    void LoadComposeTable();
    int FindKey(xkb_keycode_t scanCode) const;
    char32_t Type(xkb_keycode_t scanCode);

    NyXcbConnection& server;
    std::uint8_t eventType = 0; // of the extension; 0 without it
    Owned<xkb_context> context{nullptr, xkb_context_unref};
    Owned<xkb_state> state{nullptr, xkb_state_unref};
    Owned<xkb_compose_state> compose{nullptr, xkb_compose_state_unref};
};
