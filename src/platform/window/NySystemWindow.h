#pragma once

#include "platform/window/NyDisplay.h"
#include "platform/window/NyTimer.h"
#include "platform/window/NyWindowMessage.h"

// A window without a frame: the editor inside the host's window, a dialog or a menu. The server knows it
// only from showing to hiding; all that is set here lasts beyond that.
//
// The receiver may show, hide and destroy any window. It hears of the focus and of hidden windows at once,
// inside the call that causes it.
class NySystemWindow {
public:
    using Point = NyWindowPoint;
    using Area = NyWindowArea;
    using Receiver = std::function<bool(const NyWindowMessage&)>; // true: taken
    enum class Role { Dialog, Popup };

    NySystemWindow(NyDesktop& desktop, Receiver receiver);
    NySystemWindow(const NySystemWindow&) = delete;
    NySystemWindow& operator=(const NySystemWindow&) = delete;
    // Hides it, without another word to its own receiver.
    ~NySystemWindow();

    // Both are false without a server, and leave a window as it is that is shown there already.
    bool ShowInside(std::uintptr_t hostWindow);
    // No owner means the shown window that was active last, if any. A hidden owner passes the window on to
    // its own owner; one that was last shown inside a host refuses it.
    bool ShowAbove(NySystemWindow* owner, Role role);
    // With all that it owns, and cancels their modal runs.
    void Hide();
    bool IsShown() const { return id != 0; }
    // False as well before its first expose, and soon after the host has hidden its own window.
    bool IsViewable() const { return isViewable; }
    // Asks the server. A window stays open while it is minimised or on another desktop, or its host's is.
    bool IsOpen() const;
    NyWindowId Id() const { return id; }

    // On the screen. They hold as soon as they are set; inside a host only the size can be.
    Area Bounds();
    void SetBounds(Area bounds);
    // A window manager holds SetBounds to them as well, so they are set first.
    void SetSizeLimits(NySizeLimits limits);
    // The size that the host wants. Like one from the server it is taken, with a Resized, once no drag runs
    // and the last SetBounds is 200 ms old.
    void SuggestSize(int width, int height);
    void SetTitle(std::string title);
    // The parts that are seen; none for all of it.
    void SetShape(std::vector<Area> shape);
    void AcceptFiles(bool accepts);
    // For the first movement of a drag by its caption. True where it now follows the pointer by itself, as
    // under Wayland; the capture is then lost, for no release will come.
    bool MoveWithPointer();
    void Minimize();
    void Restore();
    bool IsMinimized() const;

    // Does nothing while the host or another program has the focus. A dialog takes that by itself when it
    // appears.
    void Activate();
    bool IsActive() const;

    // All pointer messages come here, until the buttons that are held now are found released.
    void SetCapture(bool captures);
    // Null for the usual arrow. Setting the same again costs nothing.
    void SetCursor(std::shared_ptr<const NyCursorImage> cursor);
    // In the window.
    Point PointerPosition();
    // Movements that are on their way are shifted along. False where the pointer cannot be moved.
    bool WarpPointer(Point position);

    // All areas become one Paint.
    void Invalidate(Area area);
    void PaintNow();
    // Shows an area of a picture of the whole window, 0x00RRGGBB; the stride counts pixels.
    void Present(const std::uint32_t* pixels, int stride, Area area);

    // Until EndModal, which may have come since the showing. False when cancelled: the window is not shown
    // any more, or the desktop unwinds. A run that ends beneath another has its window hidden at once.
    bool RunModal();
    void EndModal();

private:
    friend class NyDesktop;
    friend class NyFocusRules;
    friend class NyInputRules;

    // Null once the window has gone.
    using Watch = std::shared_ptr<NySystemWindow*>;

    bool Tell(const NyWindowMessage& message) const;
    bool Open(NyDisplay::WindowSetup::Type type, NyWindowId parent);
    void Close(bool tellsItself);
    void Withdraw(std::vector<Watch>& hidden);
    NyWindowId TopLevel() const;
    bool IsEmbedded() const { return host != 0; }
    bool IsPopup() const { return role == Role::Popup; }
    void Exposed(Area area);
    void Configured(const NyDisplayEvent& event);
    void SetOrigin(Point origin);
    void TakeSuggestedBounds();
    void SendBounds();
    bool PaintIfViewable();

    NyDesktop& desktop;
    Receiver receiver;
    const Watch watch = std::make_shared<NySystemWindow*>(this);

    NyWindowId id = 0;
    NyWindowId host = 0; // these four stay after hiding
    NySystemWindow* owner = nullptr;
    Role role = Role::Dialog;
    bool isManaged = false;
    bool isModalEnded = false;

    Area bounds{0, 0, 1, 1};
    NySizeLimits sizeLimits;
    std::optional<Area> suggestedBounds; // from the server or the host, until they are taken
    std::optional<Area> hostBounds;      // what the host has suggested last
    NyTimer suggestionTimer;
    std::int64_t ownBoundsUntil = 0;
    std::int64_t placedUntil = 0; // the first place that is heard of before is that of the showing
    std::optional<std::uint32_t> boundsRequest;
    std::uint64_t originTurn = 0; // in which the origin inside a host was last seen

    std::string title;
    std::vector<Area> shape;
    std::shared_ptr<const NyCursorImage> cursor;
    bool acceptsFiles = false;

    Area dirty;
    bool wasExposed = false;
    bool isViewable = false;
    std::int64_t viewableUntil = 0;
};
