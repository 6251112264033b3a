/*
 * Keeps the state of one frameless window and passes it to the display while a server window
 * exists. Open creates that window and sends it the stored title, shape, cursor and limits; Close
 * and Withdraw take it down together with the windows it owns. Bounds that come from the server or
 * a host wait in suggestedBounds until TakeSuggestedBounds may apply them. A receiver can destroy
 * any window, so ShowInside, ShowAbove and Close check a Watch after calls in which that may have
 * happened.
 */
#include "platform/window/NySystemWindow.h"

#include "platform/window/NyFocusRules.h"
#include "platform/window/NyInputRules.h"

#include <utility>

namespace {

using Type = NyDisplay::WindowSetup::Type;

constexpr int OwnBoundsTime = 200; // so long a host or a window manager may still repeat older bounds
constexpr int PlacingTime = 1000;  // so long a window manager may take to show a window
constexpr int SuggestionPeriod = 20;
constexpr int ViewablePeriod = 500;

// A length of 0 or -5 becomes 1, so a server window is not asked for without a size.
int PossibleLength(int length)
{
    return std::clamp(length, 1, NySizeLimits::Largest);
}

NyWindowArea WithPossibleSize(NyWindowArea area)
{
    return {area.x, area.y, PossibleLength(area.width), PossibleLength(area.height)};
}

} // namespace

NySystemWindow::NySystemWindow(NyDesktop& ofDesktop, Receiver messageReceiver)
    : desktop(ofDesktop)
    , receiver(std::move(messageReceiver))
    , suggestionTimer(desktop, [this] { TakeSuggestedBounds(); })
{
    desktop.windows.push_back(this);
}

NySystemWindow::~NySystemWindow()
{
    // Without a receiver Tell does nothing, so whatever Hide sets off cannot call into an owner
    // that is being torn down.
    receiver = nullptr;
    Hide();
    desktop.focus->Forget(*this);
    std::erase(desktop.windows, this);
    // No owner pointer may be left to a destroyed window. If A owns B and B owns C, C belongs to A
    // once B is gone.
    for (NySystemWindow* other : desktop.windows) {
        if (other->owner == this)
            other->owner = owner;
    }
    *watch = nullptr;
}

bool NySystemWindow::Tell(const NyWindowMessage& message) const
{
    const Receiver function = receiver; // it may outlive the window
    return function && function(message);
}

bool NySystemWindow::ShowInside(std::uintptr_t hostWindow)
{
    const auto parent = static_cast<NyWindowId>(hostWindow);
    const Watch self = watch;
    // Another host needs a new server window, since the parent is given at creation. A hostWindow
    // of 0 also hides a window that is inside a host, before false is returned.
    if (host != parent)
        Hide();
    // The window may have been destroyed during Hide or Connect, so self is read after each of
    // them.
    if (parent == 0 || !*self || !desktop.Connect() || !*self)
        return false;
    if (IsShown())
        return true;
    host = parent;
    owner = nullptr;
    role = Role::Dialog;
    return Open(Type::Child, parent);
}

bool NySystemWindow::ShowAbove(NySystemWindow* wantedOwner, Role newRole)
{
    if (IsShown())
        return true;
    // The host stays set after hiding, so IsEmbedded still answers for the last showing of a
    // hidden owner.
    while (wantedOwner && !wantedOwner->IsShown()) {
        if (wantedOwner->IsEmbedded())
            return false;
        wantedOwner = wantedOwner->owner;
    }
    const Watch self = watch;
    if (wantedOwner ? !desktop.Display().IsConnected() : !desktop.Connect() || !*self)
        return false;
    host = 0;
    owner = wantedOwner ? wantedOwner : desktop.focus->ActiveLast();
    role = newRole;
    // A managed window would lie beneath an owner that is not.
    const bool isUnmanaged = IsPopup() || (owner && !owner->IsEmbedded() && !owner->isManaged);
    // A managed window gets its owner's top-level window as parent; for an owner inside a host
    // that is the one found from the host.
    return isUnmanaged ? Open(Type::Unmanaged, 0) : Open(Type::Managed, owner ? owner->TopLevel() : 0);
}

bool NySystemWindow::Open(Type type, NyWindowId parent)
{
    NyDisplay& display = desktop.Display();
    // Inside a host the window lies at the parent's origin, while bounds keeps the place on the
    // screen: {300, 200, 400, 250} is created as {0, 0, 400, 250}.
    id = display.Create({type, parent, IsEmbedded() ? bounds.At({}) : bounds, IsPopup()});
    if (!IsShown())
        return false;
    isManaged = type == Type::Managed;
    // An EndModal left from an earlier showing must not end the first run of this one.
    isModalEnded = false;
    if (isManaged)
        display.SetSizeLimits(id, sizeLimits);
    // What was set while the window was hidden is sent before Map, so that it appears complete.
    display.SetTitle(id, title);
    display.SetShape(id, shape);
    display.SetCursor(id, cursor.get());
    display.AcceptFiles(id, acceptsFiles);
    display.Map(id);
    placedUntil = desktop.Now() + PlacingTime;
    desktop.focus->Shown(*this);
    return true;
}

bool NySystemWindow::IsOpen() const
{
    return IsShown() && (desktop.Display().IsViewable(id) || desktop.Display().IsManaged(TopLevel()));
}

NyWindowId NySystemWindow::TopLevel() const
{
    return IsEmbedded() ? desktop.Display().FindTopLevel(host) : id;
}

void NySystemWindow::Hide()
{
    Close(false);
}

// All windows are gone from the screen before the first receiver hears of it.
void NySystemWindow::Close(bool tellsItself)
{
    if (!IsShown())
        return;
    std::vector<Watch> hidden;
    Withdraw(hidden);
    // Withdraw adds this window last, so dropping the last entry silences it alone.
    if (!tellsItself)
        hidden.pop_back();
    if (IsEmbedded())
        desktop.Display().Synchronize(); // the host destroys the parent next

    desktop.focus->Announce(false);
    // A receiver may destroy or show again a window whose turn is still to come. This object may
    // be gone as well, so the loop uses none of its members.
    for (const Watch& window : hidden) {
        if (*window && !(*window)->IsShown())
            (*window)->Tell({NyWindowMessage::Kind::Hidden});
    }
}

void NySystemWindow::Withdraw(std::vector<Watch>& hidden)
{
    // Owned windows go first: if A owns B and B owns C, hidden becomes C, B, A.
    for (NySystemWindow* other : desktop.windows) {
        if (other->owner == this && other->IsShown())
            other->Withdraw(hidden);
    }
    desktop.focus->Withdraw(*this);
    desktop.input->SetCapture(*this, false);
    desktop.EndRun(*this, NyDesktop::ModalRun::State::Cancelled);
    // The id is already 0 when Destroy is entered, so IsShown is false from then on.
    desktop.Display().Destroy(std::exchange(id, 0));
    suggestionTimer.Stop();
    // Nothing that waited for this server window may carry over to the next one.
    suggestedBounds = hostBounds = std::nullopt;
    boundsRequest.reset();
    wasExposed = isViewable = false;
    hidden.push_back(watch);
}

// A host moves its window without a word to those inside.
NyWindowArea NySystemWindow::Bounds()
{
    // While depth is not 0, one answer serves for the whole turn. Without an answer the last known
    // origin stays.
    if (IsShown() && IsEmbedded() && (originTurn != desktop.turnCount || desktop.depth == 0))
        SetOrigin(desktop.Display().GetOrigin(id).value_or(bounds.Origin()));
    return bounds;
}

// A Wayland compositor may put a dialog elsewhere, or leave it where it was, and only input tells.
void NySystemWindow::SetOrigin(Point origin)
{
    if (IsEmbedded()) {
        bounds = bounds.At(origin);
        originTurn = desktop.turnCount;
    } else if (isManaged && origin != bounds.Origin() && !desktop.input->IsCapturedBy(*this)
        && desktop.Now() >= ownBoundsUntil) {
        // A size that still waits is kept and only its origin replaced; without one the present
        // size is used.
        suggestedBounds = suggestedBounds.value_or(bounds).At(origin);
        TakeSuggestedBounds();
    }
}

void NySystemWindow::SetBounds(Area newBounds)
{
    // Inside a host at {300, 200}, a wish for {0, 0, 500, 0} becomes {300, 200, 500, 1}.
    newBounds = WithPossibleSize(IsShown() && IsEmbedded() ? newBounds.At(bounds.Origin()) : newBounds);
    if (newBounds == bounds)
        return;
    const bool shrinks = newBounds.width < bounds.width || newBounds.height < bounds.height;
    bounds = newBounds;
    suggestedBounds = hostBounds = std::nullopt;
    if (IsShown())
        ownBoundsUntil = desktop.Now() + OwnBoundsTime;
    // Some window managers take a window that fills the screen for a full-screen one, and hold it there.
    if (IsShown() && isManaged && shrinks)
        desktop.Display().LeaveFullScreen(id);
    SendBounds();
}

void NySystemWindow::SendBounds()
{
    // The result marks this request, so that Configured can drop events that are older.
    if (IsShown())
        boundsRequest = desktop.Display().SetBounds(id, IsEmbedded() ? bounds.At({}) : bounds);
}

void NySystemWindow::SetSizeLimits(NySizeLimits limits)
{
    // A maximum of 0 becomes 1 and does not mean that there is no limit. The present bounds are
    // not adjusted.
    for (int* length : {&limits.minWidth, &limits.minHeight, &limits.maxWidth, &limits.maxHeight})
        *length = PossibleLength(*length);
    if (std::exchange(sizeLimits, limits) != limits && IsShown() && isManaged)
        desktop.Display().SetSizeLimits(id, limits);
}

void NySystemWindow::SuggestSize(int width, int height)
{
    // The second copy lets Configured bring the size back when an echo arrives before it is taken.
    suggestedBounds = hostBounds = WithPossibleSize({bounds.x, bounds.y, width, height});
    TakeSuggestedBounds();
}

// The echo of our own SetBounds must not replace a size that the host has suggested. It does cancel one that
// came from the server: a host may first give the window its old size once more, and then the new one.
void NySystemWindow::Configured(const NyDisplayEvent& event)
{
    if (boundsRequest && event.IsOlderThan(*boundsRequest))
        return;
    const bool hasSameSize = event.area.At(bounds.Origin()) == bounds;
    const bool isEcho = IsEmbedded() && hasSameSize;
    // Some window managers shift a window when they show it, by the frame that it does not have. They put it
    // right when they are asked once more.
    const bool isPlaced = desktop.Now() < std::exchange(placedUntil, 0);
    // placedUntil is 0 by now, so this happens at most once for each showing. Bounds of {100, 100,
    // 300, 200} reported as {104, 126, 300, 200} are sent again.
    if (isPlaced && isManaged && hasSameSize && event.area != bounds)
        SendBounds();
    // If the host suggests 500 by 300 during a drag and an echo of the old 400 by 300 follows, 500
    // by 300 goes on waiting. Without a host's suggestion the echo clears what waits.
    suggestedBounds = isEcho ? hostBounds : WithPossibleSize(event.area);
    TakeSuggestedBounds();
}

void NySystemWindow::TakeSuggestedBounds()
{
    // The timer calls this method again until the suggestion may be taken. A newer one simply
    // replaces it, so steps in between are never reported.
    if (suggestedBounds && (desktop.input->IsCapturedBy(*this) || desktop.Now() < ownBoundsUntil)) {
        suggestionTimer.Start(SuggestionPeriod);
        return;
    }
    suggestionTimer.Stop();
    hostBounds.reset();
    const Area suggested = std::exchange(suggestedBounds, std::nullopt).value_or(bounds);
    const Area taken = IsEmbedded() ? suggested.At(bounds.Origin()) : suggested;
    if (taken == bounds)
        return;
    bounds = taken;
    // A size from SuggestSize has not reached the server window yet.
    if (IsEmbedded())
        SendBounds();
    // This comes last, because the receiver may destroy the window.
    Tell({.kind = NyWindowMessage::Kind::Resized, .area = bounds});
}

void NySystemWindow::SetTitle(std::string newTitle)
{
    title = std::move(newTitle);
    if (IsShown())
        desktop.Display().SetTitle(id, title);
}

void NySystemWindow::SetShape(std::vector<Area> newShape)
{
    if (newShape == shape)
        return;
    shape = std::move(newShape);
    if (IsShown())
        desktop.Display().SetShape(id, shape);
}

void NySystemWindow::AcceptFiles(bool accepts)
{
    if (std::exchange(acceptsFiles, accepts) != accepts && IsShown())
        desktop.Display().AcceptFiles(id, accepts);
}

bool NySystemWindow::MoveWithPointer()
{
    const bool isHeld = desktop.Pointer().modifiers & NyModifier::LeftButton;
    if (!IsShown() || !isManaged || !isHeld || !desktop.Display().MoveWithPointer(id))
        return false;
    desktop.input->LoseCapture();
    return true;
}

void NySystemWindow::Minimize()
{
    if (IsShown() && isManaged)
        desktop.Display().Minimize(id);
}

void NySystemWindow::Restore()
{
    if (IsMinimized())
        desktop.Display().Map(id);
}

bool NySystemWindow::IsMinimized() const
{
    return IsShown() && isManaged && desktop.Display().IsMinimized(id);
}

void NySystemWindow::Activate()
{
    if (IsShown() && desktop.ActiveWindow())
        desktop.focus->Activate(this);
}

bool NySystemWindow::IsActive() const
{
    return desktop.ActiveWindow() == this;
}

void NySystemWindow::SetCapture(bool captures)
{
    // For a hidden window a request to capture turns into a release.
    desktop.input->SetCapture(*this, captures && IsShown());
}

void NySystemWindow::SetCursor(std::shared_ptr<const NyCursorImage> newCursor)
{
    // Pointers are compared, not pictures. The stored one keeps the image alive, as the display
    // gets only a plain pointer.
    if (newCursor == cursor)
        return;
    cursor = std::move(newCursor);
    if (IsShown())
        desktop.Display().SetCursor(id, cursor.get());
}

NyWindowPoint NySystemWindow::PointerPosition()
{
    // Bounds() is used because the host may have moved: a pointer at {350, 260} over a window at
    // {300, 200} gives {50, 60}.
    return desktop.Pointer().position - Bounds().Origin();
}

bool NySystemWindow::WarpPointer(Point position)
{
    return IsShown() && desktop.input->Warp(Bounds().Origin() + position);
}

void NySystemWindow::Invalidate(Area area)
{
    // The union also covers the gap between areas: {0, 0, 10, 10} and {90, 0, 10, 10} become {0,
    // 0, 100, 10}.
    dirty = dirty.Union(area.Intersection(bounds.At({})));
}

void NySystemWindow::Exposed(Area area)
{
    Invalidate(area);
    isViewable = true;
    viewableUntil = desktop.Now() + ViewablePeriod;
    // Only Withdraw resets wasExposed, so FirstExposed is called once for each showing.
    if (!std::exchange(wasExposed, true))
        desktop.focus->FirstExposed(*this);
}

// A host may hide its window and say nothing. Painting then rests until the next expose.
bool NySystemWindow::PaintIfViewable()
{
    if (!isViewable || dirty.IsEmpty())
        return false;
    // For 500 ms after an expose or a check the window counts as viewable without a question to
    // the server. If the answer is no, dirty keeps its area for later.
    if (const std::int64_t now = desktop.Now(); now >= viewableUntil) {
        viewableUntil = now + ViewablePeriod;
        isViewable = desktop.Display().IsViewable(id);
        if (!isViewable)
            return false;
    }
    PaintNow();
    return true;
}

void NySystemWindow::PaintNow()
{
    if (!IsShown())
        return;
    // Emptied before the receiver runs, so that an Invalidate during Paint is kept for the next
    // one. The window may have shrunk since the area was added, hence the second clipping.
    const Area area = std::exchange(dirty, {}).Intersection(bounds.At({}));
    if (!area.IsEmpty())
        Tell({.kind = NyWindowMessage::Kind::Paint, .area = area});
}

void NySystemWindow::Present(const std::uint32_t* pixels, int stride, Area area)
{
    // Clipping leaves pixels and stride alone, since they describe the whole picture and not the
    // area.
    area = area.Intersection(bounds.At({}));
    if (IsShown() && !area.IsEmpty())
        desktop.Display().PutPixels(id, pixels, stride, area);
}

bool NySystemWindow::RunModal()
{
    // An end that came before the run is used up here, and the run does not start.
    if (std::exchange(isModalEnded, false))
        return true;
    return IsShown() && desktop.RunModal(*this);
}

void NySystemWindow::EndModal()
{
    const auto& runs = desktop.runs;
    // Without a run the end is remembered for RunModal, but only while the window is shown. If B
    // runs above A and A is ended, A's RunModal cannot return before B's does, so A is closed
    // here.
    if (std::ranges::find(runs, this, &NyDesktop::ModalRun::window) == runs.end())
        isModalEnded = IsShown();
    else if (desktop.EndRun(*this, NyDesktop::ModalRun::State::Ended) && runs.back()->window != this)
        Close(true);
}
