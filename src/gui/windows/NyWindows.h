#pragma once

#include "gui/NyControl.h"
#include "gui/windows/NyWindowSystem.h"

#include <functional>
#include <thread>

class NyControlInvalidator;

// What the windows need of the floors above them. Only the style is a must.
struct NyWindowServices {
    std::function<std::unique_ptr<NyStyle>()> makeStyle; // not loaded yet
    std::function<void(NyHelpMode mode, NyControl& control)> showHelp = {};
    std::function<bool(const NyString& question, NyControl& owner)> ask = {};  // true for yes
    std::function<bool(NyStyle& style, NyControl* owner)> configureStyle = {}; // see NyStyle::Configure
    // For the writers of the manual.
    std::function<void(NyControl& control)> saveDocumentation = {};
    std::function<void(NyControl& control)> saveScreenshot = {};
};

// The window manager: what all windows of the library share. There is one while there are controls, and it is
// made, used and destroyed on the GUI thread.
class NyWindows : public NyObject {
public:
    // Throws when the style cannot be loaded. The desktop must outlive it.
    NyWindows(NyDesktop& desktop, NyWindowServices usedServices);
    NyWindows(const NyWindows&) = delete;
    NyWindows& operator=(const NyWindows&) = delete;
    ~NyWindows() override;

    static NyWindows& Get();
    static NyWindows* Find(); // null while there is none; any thread may ask
    // From now on this library shares the window manager of another Ny library.
    static void Adopt(NyWindows* windows);

    NyWindowSystem& GetSystem() { return system; }
    NyStyle& GetDefaultStyle() const { return *defaultStyle; }
    // Measures and paints its windows anew, after a style was loaded again. Null is the default style.
    void RelayoutWindowsOfStyle(const NyStyle* style = nullptr);
    const NyWindowServices& GetServices() const { return services; }
    bool IsGUIThread() const { return std::this_thread::get_id() == guiThread; }

    // One cursor over all controls, such as that for waiting.
    void SetCursorOverride(std::optional<NyStdCursor> cursor);
    void ClearCursorOverride() { SetCursorOverride({}); }
    std::optional<NyStdCursor> GetCursorOverride() const { return cursorOverride; }

    // For a moment after a dialog has gone, clicks are dropped: they were meant to dismiss it. For longer,
    // Enter presses no button: whoever hits it twice in the dialog does not mean the one beneath.
    void BlockInput();
    bool IsInputAllowed() const;
    bool MayEnterPress() const;

    void ShowHelpWindow(NyHelpMode mode, NyControl& control);
    bool Ask(const NyString& question, NyControl& owner); // yes, when nobody can be asked

    bool closeOnDeactivate = false; // what new windows start with
    bool tabletMode = false;        // the pointer is never moved for the user

private:
    friend class NyControlInvalidator;
    void Register(NyControlInvalidator& invalidator);
    void Unregister(NyControlInvalidator& invalidator);
    bool HasPassedSinceBlock(int milliseconds) const;

    const std::thread::id guiThread = std::this_thread::get_id();
    NyWindowServices services;
    NyWindowSystem system;
    std::unique_ptr<NyStyle> defaultStyle;
    std::optional<NyStdCursor> cursorOverride;
    std::optional<std::int64_t> inputBlockedAt;
    NyList<NyControlInvalidator*> invalidators;
    std::unique_ptr<NyTimer> invalidatorTimer;
};

// Shows one cursor over all controls, or none in particular, until the end of its block.
class NyCursorOverride {
public:
    explicit NyCursorOverride(std::optional<NyStdCursor> cursor = NyStdCursor::Wait)
        : previous(NyWindows::Get().GetCursorOverride())
    {
        NyWindows::Get().SetCursorOverride(cursor);
    }
    NyCursorOverride(const NyCursorOverride&) = delete;
    NyCursorOverride& operator=(const NyCursorOverride&) = delete;
    ~NyCursorOverride() { NyWindows::Get().SetCursorOverride(previous); }

private:
    std::optional<NyStdCursor> previous;
};
