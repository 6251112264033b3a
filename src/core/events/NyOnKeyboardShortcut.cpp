/*
 * Matches key presses against the shortcuts of the connected handlers. PostKey strips the mouse
 * buttons and posts only when some handler matches; when the handlers are called, Accepts tests
 * each one again and puts its values into the parameters.
 */
#include "core/events/NyOnKeyboardShortcut.h"

bool NyKeyboardShortcut::Matches(const NyKeyPress& key, bool inPreview) const
{
    // With atLeast, extra modifiers are masked away: 3 held against 2 wanted leaves 2, which
    // matches.
    const int held = atLeast ? key.modifiers & modifiers : key.modifiers;
    return key.keyCode == keyCode && held == modifiers && inPreview == preview;
}

bool NyKeyboardShortcut::Accepts(NyOnKeyboardShortcutParams& params) const
{
    std::ranges::copy(values, params.values);
    return Matches(params.key, params.preview);
}

bool NyOnKeyboardShortcut::PostKey(
    NyEventProcessor& processor, NyObject* control, NyKeyPress key, bool preview)
{
    constexpr int Buttons = NyModifier::LeftButton | NyModifier::MiddleButton | NyModifier::RightButton;
    key.modifiers &= ~Buttons;
    return Has(key, preview) && PostOn(processor, control, key, preview);
}

bool NyOnKeyboardShortcut::Has(const NyKeyPress& key, bool preview) const
{
    const auto current = handlers.Current();
    return current && std::ranges::any_of(*current, [&](const auto& handler) {
        return handler->additionals.Matches(key, preview);
    });
}
