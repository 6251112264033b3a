#pragma once

#include "platform/window/Keys.h"
#include "platform/window/NyWindowArea.h"

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

// The server's number of a window, ours or not. No window has 0.
using NyWindowId = std::uint32_t;

struct NyCursorImage {
    int width = 0;
    int height = 0;
    NyWindowPoint hotSpot{};
    std::vector<std::uint32_t> pixels{}; // 0xAARRGGBB from the top, the colours multiplied by alpha
};

// Between which a window manager lets the user resize a window.
struct NySizeLimits {
    static constexpr int Largest = 32767; // of any window

    int minWidth = 1;
    int minHeight = 1;
    int maxWidth = Largest;
    int maxHeight = Largest;

    bool operator==(const NySizeLimits&) const = default;
};

struct NyPointerState {
    NyWindowPoint position{};   // on the screen
    std::uint8_t modifiers = 0; // NyModifier
};

// What the server says about one of our windows.
struct NyDisplayEvent {
    enum class Kind {
        ButtonDown,
        ButtonUp,
        PointerMove,
        PointerLeave,
        Wheel,
        KeyDown,
        KeyUp,
        FocusIn,
        FocusOut,
        Exposed,
        Configured,
        Destroyed,
        CloseRequest,
        FilesDropped,
    };

    Kind kind;
    NyWindowId window = 0;
    std::uint32_t sequence = 0; // of the last request that the server had carried out
    std::uint32_t time = 0;     // the server's, in milliseconds
    NyPointerState pointer{};   // as it is after the event
    NyWindowPoint origin{};     // of the window on the screen, with pointer, keys and files
    NyMouseButton button = NyMouseButton::Left;
    int wheel = 0;
    int key = NyKey::None;
    std::u32string text{};      // what the key types
    std::uint8_t scanCode = 0;  // the server's own number of the key
    std::uint16_t keyState = 0; // and its own modifiers
    bool isSent = false;        // by a program, not by the server
    NyWindowArea area{};        // Exposed: in the window; Configured: on the screen
    std::vector<std::string> paths{};

    bool IsOlderThan(std::uint32_t request) const
    {
        return static_cast<std::int32_t>(sequence - request) < 0;
    }
};

// The raw requests and events of a server, without any rule: those are NyDesktop's. A request that fails
// does nothing, as do all once the connection is lost. Texts are UTF-8.
class NyDisplay {
public:
    struct WindowSetup {
        enum class Type { Child, Managed, Unmanaged };

        Type type;
        NyWindowId parent; // of a child; of the others, the top level that they stay above, or 0
        NyWindowArea bounds;
        bool isMenu = false;
    };

    struct Monitor {
        NyWindowArea bounds;
        NyWindowArea workArea;
    };

    static constexpr int Forever = -1;

    virtual ~NyDisplay() = default;

    virtual bool IsConnected() const = 0;
    // In milliseconds, from any start.
    virtual std::int64_t Now() const;
    // Never waits.
    virtual std::optional<NyDisplayEvent> NextEvent() = 0;
    // Until there may be an event, the descriptor is readable or the time is over. False when nothing will
    // ever come.
    virtual bool Wait(int wakeDescriptor, int timeout) = 0;
    // Returns when the server has carried out all requests.
    virtual void Synchronize() = 0;

    // 0 when there is no such parent. The window is shown by Map.
    virtual NyWindowId Create(const WindowSetup& setup) = 0;
    virtual void Map(NyWindowId window) = 0;
    virtual void Destroy(NyWindowId window) = 0;
    // In the parent. Gives the sequence number of the request.
    virtual std::uint32_t SetBounds(NyWindowId window, NyWindowArea bounds) = 0;
    // Of a managed window. It needs them before it is mapped.
    virtual void SetSizeLimits(NyWindowId window, NySizeLimits limits) = 0;
    virtual void SetTitle(NyWindowId window, const std::string& title) = 0;
    virtual void SetShape(NyWindowId window, std::span<const NyWindowArea> shape) = 0;
    virtual void SetCursor(NyWindowId window, const NyCursorImage* cursor) = 0;
    virtual void AcceptFiles(NyWindowId window, bool accepts) = 0;
    // Leaves a drag that has begun to the server. False where programs move their windows themselves.
    virtual bool MoveWithPointer(NyWindowId window) = 0;
    virtual void Minimize(NyWindowId window) = 0;
    virtual void LeaveFullScreen(NyWindowId window) = 0;
    // The pixels are those of the whole window.
    virtual void PutPixels(NyWindowId window, const std::uint32_t* pixels, int stride, NyWindowArea area) = 0;

    virtual bool IsViewable(NyWindowId window) = 0;
    virtual bool IsMinimized(NyWindowId window) = 0;
    // Whether a window manager keeps it, also where it is minimised or on another desktop.
    virtual bool IsManaged(NyWindowId topLevel) = 0;
    virtual std::optional<NyWindowPoint> GetOrigin(NyWindowId window) = 0;
    // The ancestor that the user knows as a window.
    virtual NyWindowId FindTopLevel(NyWindowId window) = 0;
    // The primary one first; never none.
    virtual std::vector<Monitor> GetMonitors() = 0;

    virtual void SetFocus(NyWindowId window) = 0;
    virtual NyWindowId GetFocus() = 0;
    virtual void SendKey(NyWindowId window, const NyDisplayEvent& key) = 0;

    virtual NyPointerState GetPointer() = 0;
    // Our other windows still get their own events. 0 lets go.
    virtual void GrabPointer(NyWindowId window) = 0;
    // Gives the sequence number of the request, or nothing when the pointer cannot be moved.
    virtual std::optional<std::uint32_t> WarpPointer(NyWindowPoint distance) = 0;

    virtual bool PutClipboard(const std::string& format, std::string bytes) = 0;
    virtual std::optional<std::string> GetClipboard(const std::string& format) = 0;
};

// With the X server that the environment names. Never null, but perhaps not connected.
std::unique_ptr<NyDisplay> ConnectToXServer();
