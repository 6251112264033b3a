#pragma once

#include "platform/window/NyDesktop.h"
#include "platform/window/NySystemWindow.h"

// Decides which window of a desktop is active. The server's focus and the grab of the pointer only follow.
class NyFocusRules {
public:
    explicit NyFocusRules(NyDesktop& desktop);

    NySystemWindow* Active() const { return active; }
    // The shown window that was active last; null when none is shown.
    NySystemWindow* ActiveLast() const { return history.empty() ? nullptr : history.back(); }

    void Activate(NySystemWindow* window);
    // At every press: takes the focus from other programs, and a second time if one takes it right back.
    void TakeFromOthers(NySystemWindow& window);
    // Activates the first owner of the active window that is no popup.
    void LeavePopups();

    void Shown(NySystemWindow& window) { history.insert(history.begin(), &window); }
    void FirstExposed(NySystemWindow& window);
    // Before a window is hidden, and after those that it owns. Calls no receiver: Announce does.
    void Withdraw(NySystemWindow& window);
    void Forget(const NySystemWindow& window);
    // Tells the window that has lost the activation and the one that has it.
    void Announce(bool dismisses);

    // What the server says.
    void FocusCameTo(NySystemWindow& window);
    void FocusWent();

private:
    void SetActive(NySystemWindow* window);
    void GiveFocusTo(NySystemWindow* window);
    void CheckFocus();
    bool IsFocusAroundEditor() const;
    bool HasFocus() const { return desktop.Find(desktop.Display().GetFocus()) != nullptr; }
    static bool IsAppearing(const NySystemWindow* window);
    static NySystemWindow* BelowPopups(NySystemWindow* window);

    NyDesktop& desktop;
    NySystemWindow* active = nullptr;
    NySystemWindow* announced = nullptr;  // the last one that was told it is active
    std::vector<NySystemWindow*> history; // the shown windows, the one that was active last at the end
    NyWindowId grab = 0;

    NyTimer checkTimer;
    std::int64_t retakeUntil = 0; // a focus that goes before this time is taken once more
    bool shallRetake = false;
    bool wasRetaken = false;
    bool wentByPress = false; // a button was down when the focus went
};
