#pragma once

#include "platform/window/NyDesktop.h"

#include <map>

// A server in memory with one monitor, together with its user, a host and a clock: for tests and pictures.
//
// The clock stands still unless it is moved. A loop that would sleep runs the next of the queued steps
// instead, so modal code needs no thread:
//
//     display.Then([&] { display.Click({20, 30}); });
//     dialog.RunModal();
class NyMemoryDisplay final : public NyDisplay {
public:
    struct Window {
        NyWindowId id = 0;
        WindowSetup setup; // its bounds are kept up to date
        bool isForeign = false;
        bool isMapped = false;
        bool isMinimized = false;
        bool acceptsFiles = false;
        std::string title{};
        NySizeLimits sizeLimits{};
        std::vector<NyWindowArea> shape{};
        std::optional<NyCursorImage> cursor{};
        std::vector<std::uint32_t> pixels{}; // row by row
        int presentations = 0;
        NyWindowArea lastPresented{};
    };

    // Steps.
    void Then(std::function<void()> step);
    void ThenWait(int milliseconds);
    // For what another thread does: the loop really sleeps, and the clock follows. Gives up after a minute.
    void ThenWaitUntil(std::function<bool()> condition);
    bool HasSteps() const { return !steps.empty(); }
    // Called when a loop would sleep and no step is left. That loop is then cancelled.
    std::function<void()> onOutOfSteps;
    void MoveClock(int milliseconds) { now += milliseconds; }

    // The user. Points are on the screen.
    void MovePointer(NyWindowPoint position);
    void Press(NyMouseButton button = NyMouseButton::Left);
    void Release(NyMouseButton button = NyMouseButton::Left);
    void PauseBetweenClicks(); // the next press is not the second half of a double click
    // Begins with that pause.
    void Click(NyWindowPoint position, NyMouseButton button = NyMouseButton::Left);
    void DoubleClick(NyWindowPoint position, NyMouseButton button = NyMouseButton::Left);
    void TurnWheel(int notches);
    // Ctrl, Alt and Shift, until the next call.
    void HoldKeys(std::uint8_t modifiers);
    void PressKey(int key, std::u32string text = {});
    void ReleaseKey(int key);
    // Down and up with these modifiers, and with the character that an English keyboard gives.
    void HitKey(int key, std::uint8_t modifiers = 0);
    void Type(std::u32string_view text);
    void DropFiles(NyWindowPoint position, std::vector<std::string> paths);

    // The host and the window manager. They also call Map, Destroy, SetBounds and SetFocus.
    NyWindowId CreateForeignWindow(NyWindowArea bounds, NyWindowId parent = 0);
    void Unmap(NyWindowId window);
    void RequestClose(NyWindowId window);
    void Queue(NyDisplayEvent event) { events.push_back(std::move(event)); }
    void LoseConnection() { isConnected = false; }

    // What the server knows.
    const std::vector<Window>& Windows() const { return windows; } // the topmost last
    const Window* Find(NyWindowId window) const;
    NyWindowId WindowAt(NyWindowPoint position) const;
    NyWindowId GrabWindow() const { return grab; }
    std::vector<NyDisplayEvent> sentKeys; // each with the window that it was sent to
    std::map<std::string, std::string> clipboard;
    std::vector<Monitor> monitors{{{0, 0, 1920, 1080}, {0, 0, 1920, 1080}}};
    bool canWarp = true;

    bool IsConnected() const override { return isConnected; }
    std::int64_t Now() const override { return now; }
    std::optional<NyDisplayEvent> NextEvent() override;
    bool Wait(int wakeDescriptor, int timeout) override;
    void Synchronize() override { }
    NyWindowId Create(const WindowSetup& setup) override;
    void Map(NyWindowId window) override;
    void Destroy(NyWindowId window) override;
    std::uint32_t SetBounds(NyWindowId window, NyWindowArea bounds) override;
    void SetTitle(NyWindowId window, const std::string& title) override;
    void SetSizeLimits(NyWindowId window, NySizeLimits limits) override;
    void SetShape(NyWindowId window, std::span<const NyWindowArea> shape) override;
    void SetCursor(NyWindowId window, const NyCursorImage* cursor) override;
    void AcceptFiles(NyWindowId window, bool accepts) override;
    bool MoveWithPointer(NyWindowId) override { return false; }
    void Minimize(NyWindowId window) override;
    void LeaveFullScreen(NyWindowId) override { }
    void PutPixels(NyWindowId window, const std::uint32_t* pixels, int stride, NyWindowArea area) override;
    bool IsViewable(NyWindowId window) override { return IsOnScreen(window); }
    bool IsMinimized(NyWindowId window) override;
    bool IsManaged(NyWindowId topLevel) override { return IsMinimized(topLevel); }
    std::optional<NyWindowPoint> GetOrigin(NyWindowId window) override;
    NyWindowId FindTopLevel(NyWindowId window) override;
    std::vector<Monitor> GetMonitors() override { return monitors; }
    void SetFocus(NyWindowId window) override;
    NyWindowId GetFocus() override { return focus; }
    void SendKey(NyWindowId window, const NyDisplayEvent& key) override;
    NyPointerState GetPointer() override { return pointer; }
    void GrabPointer(NyWindowId window) override;
    std::optional<std::uint32_t> WarpPointer(NyWindowPoint distance) override;
    bool PutClipboard(const std::string& format, std::string bytes) override;
    std::optional<std::string> GetClipboard(const std::string& format) override;

private:
    // Gets the loop's descriptor and timeout. False: once more at the next sleep.
    using Step = std::function<bool(int, int)>;

    Window* Edit(NyWindowId window) { return const_cast<Window*>(Find(window)); }
    bool IsOurs(NyWindowId window) const;
    bool IsOnScreen(NyWindowId window) const;
    NyWindowId ParentOf(NyWindowId window) const;
    NyWindowArea ScreenBounds(NyWindowId window) const;
    NyWindowId PointerTarget() const;
    void Report(NyWindowId window, NyDisplayEvent event);
    void Expose(NyWindowId window);

    std::vector<Window> windows;
    std::deque<NyDisplayEvent> events;
    std::deque<Step> steps;
    bool isConnected = true;
    std::int64_t now = 0;
    std::uint32_t serverTimeAhead = 0;
    std::uint32_t sequence = 0;
    NyWindowId lastId = 0;
    NyPointerState pointer;
    NyWindowId hovered = 0;
    NyWindowId pressed = 0; // has the pointer while a button is held
    NyWindowId grab = 0;
    NyWindowId focus = 0;
};

// A desktop on a display in memory, which the calling thread drives.
class NyMemoryDesktop : public NyDesktop {
public:
    explicit NyMemoryDesktop(std::function<void()> afterEachTurn = [] {});

    // Another one once it has connected anew.
    NyMemoryDisplay& Server() const { return *server; }
    // Does all that waits.
    void Settle();
    // The same for every millisecond of this time.
    void Pass(int milliseconds);

private:
    NyMemoryDisplay* server = nullptr;
};
