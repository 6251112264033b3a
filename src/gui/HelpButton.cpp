/*
 * Handles clicks on the help button of a control's caption: they show help, or run a saving
 * service while three modifiers are held.
 */
#include "gui/NyControl.h"
#include "gui/windows/NyWindows.h"

namespace {

bool AreAllModifiersHeld()
{
    constexpr std::uint8_t All = NyModifier::Ctrl | NyModifier::Alt | NyModifier::Shift;
    // Comparing with All demands the three bits together; a test for nonzero would accept Ctrl
    // alone.
    return (GetInputModifiers() & All) == All;
}

} // namespace

void NyControl::OnHelpButtonClick()
{
    const auto& saveDocumentation = NyWindows::Get().GetServices().saveDocumentation;
    if (saveDocumentation && AreAllModifiersHeld())
        saveDocumentation(*this);
    else
        ShowHelp(NyHelpMode::Explicit, *this);
}

void NyControl::OnHelpButtonRightClick()
{
    const auto& saveScreenshot = NyWindows::Get().GetServices().saveScreenshot;
    if (saveScreenshot && AreAllModifiersHeld())
        saveScreenshot(*this);
}
