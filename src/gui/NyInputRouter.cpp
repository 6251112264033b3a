/*
 * Takes one event a step down the tree of controls. Route sends it by its kind to RoutePointer, to
 * RouteKey or straight to the control; the style's filter comes before any handling, and what
 * stays untaken goes to OfferLeftover. Children are reached through DispatchSystemEvent, and
 * HandleItself wraps the control's own handler between focus, press and click bookkeeping. The
 * hoverChild links form a chain from the root to the control beneath the pointer, and the static
 * methods unwind it. Handlers may delete the control, so isThere is asked again after calls that
 * can run them.
 */
#include "gui/NyInputRouter.h"

#include "gui/NyStyle.h"
#include "gui/windows/NyTopLevel.h"

namespace {

using Kind = NySystemEvent::Kind;

void SendCrossing(NyControl& control, Kind kind)
{
    control.DispatchSystemEvent(
        {.kind = kind, .position = control.GetCursorPosition(), .modifiers = GetInputModifiers()});
}

// The child on the way to the focus. A control that could not take the focus now gets no keys either.
NyControl* FindFocusChild(const NyControl& control)
{
    // Climbs from the focused control until it meets a direct child. Null when the control itself
    // has the focus or when something on the way is hidden; RouteKey then lets the control handle
    // the key.
    NyControl* const focused = control.GetFocusedControl();
    if (!focused || !focused->IsEnabled())
        return nullptr;
    for (NyControl* child = focused; child && child->IsSetVisible(); child = child->GetParent()) {
        if (child->GetParent() == &control)
            return child;
    }
    return nullptr;
}

} // namespace

bool NyInputRouter::Route()
{
    bool isTaken;
    // Relies on the order of Kind: everything up to Wheel goes by position. PointerEnter and
    // PointerLeave come after it and stay with the control that they were sent to.
    if (event.kind <= Kind::Wheel)
        isTaken = RoutePointer();
    else if (event.IsKeyboard())
        isTaken = RouteKey();
    else
        isTaken = IsFiltered() || HandleItself();

    // Waits until the release has gone all the way down, because PostprocessMouse and the test for
    // a foreign release still need the pressed bits.
    if (isThere && control.IsRoot() && event.kind == Kind::ButtonUp)
        ForgetButton();
    return isTaken || !isThere || OfferLeftover();
}

bool NyInputRouter::RoutePointer()
{
    // Watched, since the crossing events sent by TrackHover can run handlers that delete the
    // child.
    const NyWatched child(control.FindChildAt(event.position));
    TrackHover(child.Get());
    if (!isThere || IsFiltered())
        return true;
    // Preprocessing ends the way down but leaves the event untaken, so Route still offers it to
    // hooks. RouteKey counts the same answer as taken.
    if (control.PreprocessSystemEvent(child.Get(), event) || !isThere)
        return false;
    if (control.links.captureChild)
        return control.links.captureChild->DispatchSystemEvent(event);

    const bool goesDown = child && child->IsEnabled() && child->handling.acceptsInput && child->IsVisible()
        && !control.HasCapture();
    // A child that declines lets the event fall through to this control, so it climbs back one
    // level at a time.
    if (goesDown && (child->DispatchSystemEvent(event) || !isThere))
        return true;
    // Asked before HandleItself, which clears the bit. A button pressed elsewhere and released
    // here thus makes no click.
    const bool isForeignRelease = event.kind == Kind::ButtonUp && !control.IsButtonDown(event.button);
    const bool isTaken = !isForeignRelease && HandleItself();
    if (isThere && !goesDown)
        control.SetCursorAt(control.ToLocal(event.position));
    return isTaken;
}

bool NyInputRouter::RouteKey()
{
    if (IsFiltered() || control.PreprocessSystemEvent(FindFocusChild(control), event) || !isThere)
        return true;
    // Looked up again, as the filter or the preprocessing may have moved the focus or deleted the
    // first child.
    NyControl* const child = FindFocusChild(control);
    return child ? child->DispatchSystemEvent(event) : HandleItself();
}

bool NyInputRouter::IsFiltered()
{
    // A control deleted by the filter counts as filtered, so that callers stop at once.
    return control.GetStyle().FilterSystemEvent(control, event) || !isThere;
}

bool NyInputRouter::OfferLeftover()
{
    bool isTaken = false;
    // The shortcut runs on the press. The release is only claimed, so that both halves of the key
    // end at the same control.
    if (event.kind == Kind::KeyDown)
        isTaken =
            control.ShortcutEvent.PostKey(NyEventProcessor::Global(), &control, event.GetKeyPress(), false);
    else if (event.kind == Kind::KeyUp)
        isTaken = control.ShortcutEvent.HasShortcut(event.GetKeyPress());

    if (control.IsRoot()) {
        // Walks a copy of the list, because a hook may add or remove hooks while it runs. The
        // first one to take the event ends the calls.
        for (const NyWatched<>& hook : NyList(control.TopLevel().hooks))
            isTaken = isTaken || (hook && hook->OnRootEvent(event));
        if (!isThere)
            return true;
        if (event.kind == Kind::KeyDown && event.keyCode == NyKey::F1 && control.WindowOptions().f1Help) {
            // Key events carry the pointer's position too, so help is about the control beneath
            // the pointer and not the focused one.
            NyControl& beneath = control.FindDeepestChildAt(event.position);
            beneath.ShowHelp(NyHelpMode::Silent, beneath);
            return true;
        }
    }
    // A press goes no further up, where it would move the window.
    return isTaken
        || (event.kind == Kind::ButtonDown && !control.handling.captionPart
            && control.WindowOptions().dragByCaptionOnly);
}

void NyInputRouter::TrackHover(NyControl* child)
{
    // Hovering stands still during a capture or a drag; otherwise controls that are merely passed
    // over would be entered.
    if (control.links.captureChild || control.HasCapture() || (control.IsRoot() && control.IsDragging()))
        return;
    SetHoverChild(control, child);
    if (!isThere || std::exchange(control.status.mouseInside, true))
        return;
    // Leave goes down by these links. A control that was entered but not linked would get no
    // PointerLeave.
    if (NyControl* parent = control.GetParent())
        parent->links.hoverChild = &control;
    SendCrossing(control, Kind::PointerEnter);
}

// A press that nobody took was seen by every control on its way, but only one of them gets the release.
void NyInputRouter::ForgetButton()
{
    for (NyControl* passed = &control; passed; passed = passed->links.hoverChild)
        passed->status.buttonsDown &= ~static_cast<int>(event.button);
}

void NyInputRouter::SetHoverChild(NyControl& control, NyControl* child)
{
    // This also ends the recursion with Leave, at the control that has no hover child.
    if (control.links.hoverChild == child)
        return;
    const NyWatched watched(&control);
    const NyWatched entered(child);
    // The link is cut before any handler runs, so a nested call does not leave the same child
    // twice. If the new child is deleted meanwhile, the link stays null.
    if (NyControl* left = std::exchange(control.links.hoverChild, nullptr))
        Leave(*left);
    if (watched)
        control.links.hoverChild = entered.Get();
}

void NyInputRouter::Leave(NyControl& control)
{
    const NyWatched watched(&control);
    // Inner controls leave first, so a parent hears of it after its children.
    SetHoverChild(control, nullptr);
    if (!watched)
        return;
    const bool wasPressed = std::exchange(control.status.buttonsDown, 0) != 0;
    // The exchange stands before the || so that the flag is reset in either case. A pressed
    // control is told even if it was not marked as entered.
    if (std::exchange(control.status.mouseInside, false) || wasPressed)
        SendCrossing(control, Kind::PointerLeave);
}

void NyInputRouter::LoseCapture(NyControl& root)
{
    // The capture links lead from the root to the innermost holder, which is the one to be told.
    NyControl* holder = &root;
    while (holder->links.captureChild)
        holder = holder->links.captureChild;
    // Read before the drag ends and the capture is released, while the state still shows whether
    // anything was held.
    const bool wasHeld = holder != &root || root.status.buttonsDown != 0 || root.IsDragging();

    const NyWatched watched(&root);
    root.TopLevel().drag.End();
    root.ReleaseCapture();
    if (wasHeld)
        holder->OnCaptureLost();
    if (watched)
        Leave(root);
}

bool NyInputRouter::HandleItself()
{
    PreprocessMouse();
    if (!isThere)
        return true;
    const bool isTaken = control.ProcessSystemEvent(event);
    if (isThere)
        PostprocessMouse();
    return isTaken;
}

void NyInputRouter::PreprocessMouse()
{
    const bool isLeft = event.button == NyMouseButton::Left;
    switch (event.kind) {
    case Kind::ButtonDown:
        control.SetFocus();
        if (!isThere)
            return;
        // A focus that came by a press is not shown.
        if (control.IsFocused())
            control.TopLevel().showsFocus = false;
        if (isLeft && control.handling.clickable && IsOverContent())
            control.PressEvent.Post(&control, event.position.x, event.position.y);
        // Only the left button can do without capture; the others take it regardless of
        // noCaptureOnPress.
        return Press(!isLeft || !control.handling.noCaptureOnPress);
    case Kind::DoubleClick:
        // Stands in for the second press, so it must set the pressed bit, or the release after it
        // would count as foreign.
        return Press(true);
    case Kind::PointerEnter:
    case Kind::PointerLeave:
        return RepaintState();
    case Kind::FocusGained:
    case Kind::FocusLost:
        if (!control.handling.mouseTransparent)
            control.Invalidate();
        return;
    case Kind::WindowActivated:
        return control.UpdateCursor();
    default:
        return;
    }
}

void NyInputRouter::PostprocessMouse()
{
    if (event.kind == Kind::DoubleClick)
        PostClick(control.DoubleClickEvent, control.RightDoubleClickEvent, control.MiddleDoubleClickEvent);
    if (event.kind != Kind::ButtonUp)
        return;
    control.status.buttonsDown &= ~static_cast<int>(event.button);
    // With left and right held, releasing left keeps the capture until right comes up too.
    if (control.status.buttonsDown == 0)
        control.ReleaseCapture();
    RepaintState();
    // A control with decidesClicks gets no left ClickEvent from here; right and middle clicks are
    // still posted.
    if (event.button != NyMouseButton::Left || !control.handling.decidesClicks)
        PostClick(control.ClickEvent, control.RightClickEvent, control.MiddleClickEvent);
}

void NyInputRouter::Press(bool captures)
{
    if (captures)
        control.Capture();
    if (!isThere)
        return;
    control.status.buttonsDown |= static_cast<int>(event.button);
    RepaintState();
}

void NyInputRouter::RepaintState()
{
    if (control.look.hasStateLook && !control.handling.mouseTransparent)
        control.Invalidate();
}

void NyInputRouter::PostClick(
    NyEvent<NyOnClickParams>& left, NyEvent<NyOnClickParams>& right, NyEvent<NyOnClickParams>& middle)
{
    auto& click = event.button == NyMouseButton::Left ? left
        : event.button == NyMouseButton::Right        ? right
                                                      : middle;
    // Moving off the content before the release cancels the click.
    if (IsOverContent())
        click.Post(&control, event.position.x, event.position.y);
}
