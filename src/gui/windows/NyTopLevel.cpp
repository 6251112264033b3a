/*
 * Connects a root control with its system window. Messages from the system enter through the
 * callback of CreateSystemWindow and go to Receive, which turns them into events for the root or
 * into calls on it. In the other direction, SendBounds, UpdateShape and Paint hand the root's
 * geometry, outline and pixels to the system. The flag isShown gates most of this traffic, and
 * hasCapture decides whether pointer messages are still wanted from outside the window.
 */
#include "gui/windows/NyTopLevel.h"

#include "bitmaps/NyAlphaMask.h"
#include "bitmaps/NyCursor.h"
#include "core/containers/RemoveFromList.h"
#include "core/files/Paths.h"
#include "core/text/NyStringList.h"
#include "core/text/UTF8.h"
#include "gui/NyControlSurface.h"
#include "gui/NyInputRouter.h"
#include "gui/NyStyle.h"
#include "gui/windows/NyWindows.h"

namespace {

using Kind = NySystemEvent::Kind;

NyWindowArea ToArea(const NyRect& rect)
{
    return {rect.left, rect.top, rect.Width(), rect.Height()};
}

NySystemEvent ToEvent(const NyWindowMessage& message, Kind kind)
{
    // A character event carries no key code; ReceiveKey fills in its character, one UTF-16 unit at
    // a time.
    return {.kind = kind,
        .button = message.button,
        .position = {message.position.x, message.position.y},
        .modifiers = message.modifiers,
        .keyCode = kind == Kind::Character ? NyKey::None : message.key,
        .wheelDelta = message.wheel};
}

// For the log, when a handler fails.
const char* NameEntrance(NyWindowMessage::Kind kind)
{
    using enum NyWindowMessage::Kind;
    switch (kind) {
    case KeyDown:
        return "Processing keyboard event NySystemEvent::KeyDown";
    case KeyUp:
        return "Processing keyboard event NySystemEvent::KeyUp";
    case Character:
        return "Processing keyboard event NySystemEvent::Character";
    case ButtonDown:
    case ButtonUp:
    case DoubleClick:
    case PointerMove:
    case Wheel:
        return "WndProcMouse";
    default:
        return "NyWindowProc (messages)";
    }
}

// A cursor of a style in the form that the system takes.
class NySystemCursor : public NyObject {
public:
    explicit NySystemCursor(const NyCursor& cursor)
    {
        const NyBitmap& source = cursor.image;
        // An empty bitmap leaves the image null.
        if (source.IsEmpty())
            return;
        NyCursorImage made{source.Width(), source.Height(), {cursor.hotSpot.x, cursor.hotSpot.y}};
        // The row after the last one marks the end of the pixels. Each pixel is a copy, so the
        // style's bitmap stays unchanged.
        for (NyColor pixel : std::span(source.Pixels(), source.Row(source.Height()))) {
            // Transparency becomes all or nothing: with a minAlpha of 128, an alpha of 127 gives 0
            // and 128 gives an opaque pixel.
            const bool isSeen = pixel.alpha >= cursor.minAlpha;
            pixel.alpha = 255;
            made.pixels.push_back(isSeen ? pixel.ToARGB() : 0);
        }
        image = std::make_shared<const NyCursorImage>(std::move(made));
    }

    std::shared_ptr<const NyCursorImage> image;
};

} // namespace

NyTopLevel::NyTopLevel(NyControl& rootControl)
    : drag(rootControl)
    , root(rootControl)
{
    // Windows can be made without an NyWindows; the option then keeps its own default.
    if (const NyWindows* windows = NyWindows::Find())
        options.closeOnDeactivate = windows->closeOnDeactivate;
}

NyTopLevel::~NyTopLevel()
{
    // The root is in that list only if CreateSystemWindow has run, which appends it.
    if (system)
        RemoveFromList(NyWindows::Get().GetSystem().windows, &root);
}

void NyTopLevel::CreateSystemWindow()
{
    if (system)
        return;
    NyWindowSystem& windowSystem = NyWindows::Get().GetSystem();
    // The callback holds a bare pointer to this object, which owns the system window.
    system = std::make_unique<NySystemWindow>(windowSystem.GetDesktop(), [this](const auto& message) {
        return GuardEntrance(NameEntrance(message.kind), false, [&] { return Receive(message); });
    });
    windowSystem.windows.Append(&root);
}

bool NyTopLevel::ShowSystemWindow()
{
    if (!system)
        return false;
    const NyWatched watched(&root);
    // Sent first, so that the window appears with its current place and size.
    SendBounds();
    system->AcceptFiles(root.handling.acceptsDrop);
    isShown = true; // its owner may ask while it appears
    // A host takes precedence over an owner: an embedded window is shown inside it, and others
    // above their owner.
    const bool hasAppeared = hostWindow
        ? system->ShowInside(hostWindow)
        : system->ShowAbove(owner ? owner->TopLevel().GetSystemWindow() : nullptr,
            IsPopup() ? NySystemWindow::Role::Popup : NySystemWindow::Role::Dialog);
    if (watched && !hasAppeared)
        isShown = false;
    // Handlers may have hidden the window while it appeared, so the flag is read again.
    return watched && isShown;
}

void NyTopLevel::HideSystemWindow()
{
    // A second call does nothing, so input is blocked once for each hiding.
    if (!std::exchange(isShown, false))
        return;
    if (!IsPopup() && !hostWindow)
        NyWindows::Get().BlockInput();
    system->Hide();
}

void NyTopLevel::SendBounds()
{
    if (!system)
        return;
    // Must come first: an old position would otherwise pull an embedded window back from where its
    // host has put it.
    FetchPosition();
    const NySize size = LargerOf(root.surface->GetDrawnSize(), {1, 1});
    // The limits are widened to contain the current size: a minimum of 300 with a size of 200
    // gives a lower limit of 200. A collapsed window has both limits at its size and cannot be
    // resized.
    const NySize least = root.IsCollapsed() ? size : SmallerOf(root.geometry.minSize, size);
    const NySize most = root.IsCollapsed() ? size : LargerOf(root.GetMaxTrackSize(), size);
    system->SetSizeLimits({least.x, least.y, most.x, most.y});

    const NyWindowArea bounds = ToArea(RectAt(root.geometry.position, size));
    // Unchanged bounds are not sent again.
    if (bounds != system->Bounds())
        system->SetBounds(bounds);
}

void NyTopLevel::FetchPosition()
{
    // Only a shown window inside a host is asked; for the others the stored position counts.
    if (!hostWindow || !isShown)
        return;
    const NyWindowArea bounds = system->Bounds();
    root.geometry.position = {bounds.x, bounds.y};
}

void NyTopLevel::UpdateShape()
{
    constexpr std::uint8_t LeastCoverage = 100;

    NyAlphaMask mask;
    // With a background bitmap the mask stays empty, and so does the region.
    if (!options.backgroundBitmap)
        root.GetStyle().PrepareWindow(root, mask);
    NyList<NyRect> region = mask.IsEmpty() ? NyList<NyRect>() : mask.ToRegion(LeastCoverage);
    // Without a system window the new region is not stored, so a later call still finds a
    // difference and sends it.
    if (!system || region == shape)
        return;
    shape = std::move(region);
    std::vector<NyWindowArea> areas;
    std::ranges::transform(shape, std::back_inserter(areas), ToArea);
    system->SetShape(std::move(areas));
}

void NyTopLevel::SetCapture(bool captures)
{
    // Noted even when there is no system window to tell.
    hasCapture = captures;
    if (system)
        system->SetCapture(captures);
}

void NyTopLevel::SetCursor(NyCursor& cursor)
{
    if (!system)
        return;
    // Made at the first use and kept with the cursor. The cast below relies on nothing else
    // storing another type there.
    if (!cursor.systemCursor)
        cursor.systemCursor = std::make_unique<NySystemCursor>(cursor);
    system->SetCursor(static_cast<NySystemCursor&>(*cursor.systemCursor).image);
}

NyPoint NyTopLevel::GetPointerPosition() const
{
    // A window that is not shown works it out from the screen position of the pointer.
    if (!isShown)
        return NyControl::GetScreenCursorPosition() - root.geometry.position;
    const NyWindowPoint point = system->PointerPosition();
    return {point.x, point.y};
}

void NyTopLevel::Invalidate(const NyRect& rect)
{
    if (isShown)
        system->Invalidate(ToArea(rect));
}

NyRect NyTopLevel::Render()
{
    const NySize size = LargerOf(root.surface->GetDrawnSize(), {1, 1});
    // A new buffer has no earlier picture to build on, so all of it is marked for drawing.
    const bool isNew = backBuffer.Size() != size;
    if (isNew)
        backBuffer.Create(size);
    const NyRect changed =
        root.surface->PropagateDirty(isNew || options.repaintAll ? backBuffer.Bounds() : NyRect());
    root.surface->RenderDirty();
    return changed;
}

void NyTopLevel::Paint(NyWindowArea area)
{
    const NyRect changed = Render();
    system->AcceptFiles(root.handling.acceptsDrop);
    // Drawing may have changed more than the system asked for, so both areas are shown, cut to
    // what the buffer holds.
    const NyWindowArea shown = area.Union(ToArea(changed)).Intersection(ToArea(backBuffer.Bounds()));
    if (!shown.IsEmpty())
        system->Present(
            reinterpret_cast<const std::uint32_t*>(backBuffer.Pixels()), backBuffer.Width(), shown);
}

// Whatever reaches a control may delete the root, and this object with it.
bool NyTopLevel::Receive(const NyWindowMessage& message)
{
    using enum NyWindowMessage::Kind;
    switch (message.kind) {
    case ButtonDown:
        return ReceivePointer(message, Kind::ButtonDown);
    case ButtonUp:
        return ReceivePointer(message, Kind::ButtonUp);
    case PointerMove:
        return ReceivePointer(message, Kind::PointerMove);
    case Wheel:
        return ReceivePointer(message, Kind::Wheel);
    case DoubleClick: {
        // A double click that nobody takes is offered once more as a plain press, unless the first
        // attempt deleted the root.
        const NyWatched watched(&root);
        return ReceivePointer(message, Kind::DoubleClick)
            || (watched && ReceivePointer(message, Kind::ButtonDown));
    }
    case KeyDown:
        return ReceiveKey(message, Kind::KeyDown);
    case KeyUp:
        return ReceiveKey(message, Kind::KeyUp);
    case Character:
        return ReceiveKey(message, Kind::Character);
    case FilesDropped:
        return ReceiveFiles(message);
    case PointerLeave:
        // During a capture the controls still follow the pointer outside; ReceivePointer makes up
        // for the leave after the release.
        if (!hasCapture && NyWindows::Get().GetSystem().IsMouseEnabled())
            NyInputRouter::Leave(root);
        break;
    case CaptureLost:
        NyInputRouter::LoseCapture(root);
        break;
    case FocusGained:
        GainFocus();
        break;
    case FocusLost:
        LoseFocus(message);
        break;
    case Paint:
        // The qualification is needed because the enumerator Paint hides the method here.
        NyTopLevel::Paint(message.area);
        break;
    case Resized:
        // Stored directly and before the resize, so that handlers of the new layout find the right
        // position.
        root.geometry.position = {message.area.x, message.area.y};
        root.OnSystemResize({message.area.width, message.area.height});
        break;
    case CloseRequest:
        root.RequestClose();
        break;
    case Hidden:
        root.Close();
        break;
    }
    return true;
}

bool NyTopLevel::ReceivePointer(const NyWindowMessage& message, Kind kind)
{
    const NyWatched watched(&root);
    const NySystemEvent event = ToEvent(message, kind);
    FetchPosition();
    if (!AdmitsPointer(event)) {
        // A release that is turned away must still end the capture, or the control would go on
        // holding it.
        if (watched && hasCapture && kind == Kind::ButtonUp)
            NyInputRouter::LoseCapture(root);
        if (watched)
            root.UpdateCursor();
        return false;
    }
    // While input is blocked, presses and wheel turns count as taken and go no further. Moves
    // pass, and so does whatever belongs to a capture.
    if (kind != Kind::PointerMove && !hasCapture && !NyWindows::Get().IsInputAllowed())
        return true;

    const bool isTaken = root.DispatchSystemEvent(event);
    // The capture has ended outside the window, and the leave message that came during it was
    // ignored, so the leaving is done now.
    if (watched && kind == Kind::ButtonUp && !hasCapture && !root.HitTest(event.position))
        NyInputRouter::Leave(root);
    return isTaken;
}

// An inactive window waits for a press, unless it or the control beneath the pointer says otherwise.
bool NyTopLevel::AdmitsPointer(const NySystemEvent& event)
{
    // An open owned window keeps the pointer from its owner, even during a capture.
    if (!isShown || !NyWindows::Get().GetSystem().IsMouseEnabled() || root.HasShownOwnedWindow())
        return false;
    if (hasCapture || system->IsActive()
        || root.FindDeepestChildAt(event.position).handling.pointerWhileInactive)
        return true;
    // A press activates the window and is then passed on. Moves and wheel turns are dropped unless
    // inputWhileInactive is set, and then they activate it as well.
    if (event.kind != Kind::ButtonDown && event.kind != Kind::DoubleClick && !options.inputWhileInactive)
        return false;
    const NyWatched watched(&root);
    root.ActivateWindow();
    return static_cast<bool>(watched);
}

bool NyTopLevel::ReceiveKey(const NyWindowMessage& message, Kind kind)
{
    // A disabled keyboard counts as taken, whereas an open owned window leaves the key untaken.
    if (!NyWindows::Get().GetSystem().IsKeyboardEnabled())
        return true;
    if (root.HasShownOwnedWindow())
        return false;
    NySystemEvent event = ToEvent(message, kind);
    FetchPosition();
    if (kind != Kind::Character)
        return root.DispatchSystemEvent(event);

    const NyWatched watched(&root);
    bool isTaken = true;
    // One character can give two events: U+1F600 arrives as D83D and DE00. After a unit that is
    // not taken the rest is not dispatched, and once the root is deleted the remaining units count
    // as taken.
    EmitUTF16(message.character, [&](char16_t unit) {
        event.character = unit;
        isTaken = isTaken && (!watched || root.DispatchSystemEvent(event));
    });
    return isTaken;
}

bool NyTopLevel::ReceiveFiles(const NyWindowMessage& message)
{
    NyStringList paths;
    for (const std::string& path : message.paths)
        paths.Append(NormalizePath(FromSystemPath(path)));
    return root.DispatchDropFiles(paths);
}

void NyTopLevel::GainFocus()
{
    // Focus that lands on a window beneath a dialog is sent on to the dialog.
    if (root.HasShownOwnedWindow())
        root.ActivateWindow();
    else
        root.DispatchSystemEvent({.kind = Kind::WindowActivated});
}

void NyTopLevel::LoseFocus(const NyWindowMessage& message)
{
    if (!isShown)
        return;
    const NyWatched watched(&root);
    // Watched, because losing the capture below may delete the other window; the event then
    // carries null.
    const NyWatched other(NyWindows::Get().GetSystem().FindRootOf(message.other));
    if (other && hasCapture)
        NyInputRouter::LoseCapture(root); // the release will go there
    if (watched)
        root.DispatchSystemEvent(
            {.kind = Kind::WindowDeactivated, .other = other.Get(), .dismisses = message.dismisses});
}
