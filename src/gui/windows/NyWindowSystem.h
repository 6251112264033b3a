#pragma once

#include "core/containers/NyList.h"
#include "gui/NyGeometry.h"

#include <cstdint>
#include <optional>

class NyBitmap;
class NyControl;
class NyDesktop;
class NySystemWindow;

// The desktop in the terms of controls: what concerns no single window. For the GUI thread, unless noted.
class NyWindowSystem {
public:
    explicit NyWindowSystem(NyDesktop& usedDesktop)
        : desktop(usedDesktop)
    {
    }

    NyDesktop& GetDesktop() const { return desktop; }

    // What windows may cover of the monitor nearest to the point, or of the primary one.
    NyRect GetWorkArea(std::optional<NyPoint> near = {}) const;
    NyPoint GetScreenCursorPos() const;
    std::uint8_t GetInputModifiers() const;

    // The windows that exist, shown or not, the oldest first.
    const NyList<NyControl*>& GetWindows() const { return windows; }
    // The active one. Null while another program has the focus.
    NyControl* GetForegroundControl() const;
    NyControl* FindRootOf(const NySystemWindow* window) const;
    // For a dialog that was given none: what the user works in, but nothing that soon goes by itself.
    NyControl* FindOwnerForDialog() const;
    // An opaque picture of the whole window of the control, freshly painted. It need not be shown.
    static void CaptureWindowImage(NyControl& control, NyBitmap& image);

    void SetInputEnabled(bool mouse, bool keyboard);
    bool IsMouseEnabled() const { return mouseEnabled; }
    bool IsKeyboardEnabled() const { return keyboardEnabled; }

    // For long work: lets waiting input and painting happen. False: give the work up.
    bool ProcessMessages();
    void RunMainLoop();
    void Quit(); // any thread
    void Wake(); // any thread: posted events will run soon

private:
    friend class NyTopLevel;

    NyDesktop& desktop;
    NyList<NyControl*> windows;
    bool mouseEnabled = true;
    bool keyboardEnabled = true;
};
