#include "platform/window/NyFocusRules.h"

#include <utility>

namespace {
constexpr int CheckDelay = 50;  // the focus leaves for a moment at every click
constexpr int RetakeTime = 300; // so long after a press a host may win it back unasked
} // namespace

NyFocusRules::NyFocusRules(NyDesktop& ofDesktop)
    : desktop(ofDesktop)
    , checkTimer(desktop, [this] { CheckFocus(); })
{
}

void NyFocusRules::Activate(NySystemWindow* window)
{
    if (window == active)
        return;
    SetActive(window);
    GiveFocusTo(window);
    Announce(true);
}

void NyFocusRules::TakeFromOthers(NySystemWindow& window)
{
    GiveFocusTo(&window);
    retakeUntil = desktop.Now() + RetakeTime;
}

void NyFocusRules::LeavePopups()
{
    Activate(BelowPopups(active));
}

// A server refuses the focus to a window that is not on the screen yet.
void NyFocusRules::FirstExposed(NySystemWindow& window)
{
    if (window.IsEmbedded() || window.IsPopup())
        return;
    if (active)
        GiveFocusTo(active);
    else
        Activate(&window);
}

void NyFocusRules::Withdraw(NySystemWindow& window)
{
    std::erase(history, &window);
    if (active != &window)
        return;
    SetActive(window.owner);
    if (active)
        GiveFocusTo(active);
    else if (const NyWindowId host = window.IsEmbedded() && HasFocus() ? window.TopLevel() : 0)
        desktop.Display().SetFocus(host);
}

void NyFocusRules::Forget(const NySystemWindow& window)
{
    if (announced == &window)
        announced = nullptr;
}

// Either receiver may activate, hide or destroy windows, and so come here again.
void NyFocusRules::Announce(bool dismisses)
{
    using enum NyWindowMessage::Kind;
    if (announced && announced != active) {
        const NySystemWindow& loser = *std::exchange(announced, nullptr);
        loser.Tell({.kind = FocusLost,
            .other = active,
            .dismisses = loser.IsShown() && (dismisses || loser.IsPopup())});
    }
    if (active && announced != active) {
        announced = active;
        active->Tell({FocusGained});
    }
}

void NyFocusRules::FocusCameTo(NySystemWindow& window)
{
    if (active || !HasFocus())
        return;
    SetActive(&window);
    Announce(false);
}

void NyFocusRules::FocusWent()
{
    if (!active)
        return;
    wentByPress =
        (wentByPress && checkTimer.IsRunning()) || desktop.Pointer().modifiers & NyModifier::AnyButton;
    shallRetake = desktop.Now() < retakeUntil;
    checkTimer.Start(CheckDelay);
}

void NyFocusRules::CheckFocus()
{
    if (std::ranges::any_of(history, IsAppearing))
        return; // a slow window manager has the focus nowhere meanwhile
    checkTimer.Stop();
    const bool isRefused = std::exchange(wasRetaken, false);
    if (!active || HasFocus())
        return;
    if (std::exchange(shallRetake, false)) {
        retakeUntil = 0;
        GiveFocusTo(active);
    } else if (!isRefused || !IsFocusAroundEditor()) {
        SetActive(nullptr);
        Announce(wentByPress);
        return;
    }
    wasRetaken = true;
    checkTimer.Start(CheckDelay);
}

// A Wayland compositor may leave the focus to top levels only. The editor and its menus then stay active
// while the host's has it; no event tells when that ends.
bool NyFocusRules::IsFocusAroundEditor() const
{
    const NySystemWindow* const holder = BelowPopups(active);
    return holder && holder->IsEmbedded() && desktop.Display().GetFocus() == holder->TopLevel();
}

// The pointer is grabbed exactly while the active window is a popup.
void NyFocusRules::SetActive(NySystemWindow* window)
{
    active = window;
    if (window) {
        std::erase(history, window);
        history.push_back(window);
    } else {
        checkTimer.Stop();
    }
    const NyWindowId wanted = window && window->IsPopup() ? window->id : 0;
    if (std::exchange(grab, wanted) != wanted)
        desktop.Display().GrabPointer(wanted);
}

void NyFocusRules::GiveFocusTo(NySystemWindow* window)
{
    const NySystemWindow* const holder = BelowPopups(window);
    if (holder && !IsAppearing(holder))
        desktop.Display().SetFocus(holder->id);
}

bool NyFocusRules::IsAppearing(const NySystemWindow* window)
{
    return !window->IsEmbedded() && !window->IsPopup() && !window->wasExposed;
}

NySystemWindow* NyFocusRules::BelowPopups(NySystemWindow* window)
{
    while (window && window->IsPopup())
        window = window->owner;
    return window;
}
