#pragma once

#include "core/events/NyEvent.h"
#include "platform/window/Keys.h"

struct NyKeyPress {
    int keyCode;
    std::uint8_t modifiers = 0;
    int x = 0; // of the pointer
    int y = 0;
};

struct NyOnKeyboardShortcutParams : NyOnNotifyParams {
    NyKeyPress key;
    bool preview; // the children of the control have not seen the key yet
    int values[2] = {};
};

// The key that a handler waits for.
struct NyKeyboardShortcut {
    int keyCode = 0;
    std::uint8_t modifiers = 0;
    bool atLeast = false; // more modifiers may be held
    bool preview = false;
    int values[2] = {}; // for the handler

    bool Matches(const NyKeyPress& key, bool inPreview) const;
    // Completes the parameters for the handler.
    bool Accepts(NyOnKeyboardShortcutParams& params) const;
};

// The keyboard shortcuts of a control.
//
//     ShortcutEvent.Connect(this, {'S', NyModifier::Ctrl}, &Editor::Save);
class NyOnKeyboardShortcut : public NyEvent<NyOnKeyboardShortcutParams, NyKeyboardShortcut> {
public:
    // True when there is a handler for the key. Buttons of the mouse do not matter.
    bool PostKey(NyEventProcessor& processor, NyObject* control, NyKeyPress key, bool preview);

    bool HasShortcut(const NyKeyPress& key) const { return Has(key, false); }
    bool HasPreviewShortcut(const NyKeyPress& key) const { return Has(key, true); }

private:
    bool Has(const NyKeyPress& key, bool preview) const;
};
