#include "gui/NyInputRouter.h"
#include "gui/NyStyle.h"
#include "gui/windows/NyTopLevel.h"
#include "gui/windows/NyWindows.h"

// What every control does with input, and the focus, the capture and the cursor.

namespace {

using Kind = NySystemEvent::Kind;

// The order of the focus: a control, then each of its children with all within it.
void BuildTabOrder(NyControl& control, NyList<NyControl*>& order)
{
    order.Append(&control);
    for (NyControl* child : control.GetChildren())
        BuildTabOrder(*child, order);
}

void MoveFocus(NyControl& from, int step)
{
    NyList<NyControl*> ring;
    BuildTabOrder(from.GetRoot(), ring);
    const int count = ring.Count();
    const int start = static_cast<int>(std::ranges::find(ring, &from) - ring.begin());
    for (int distance = 1; distance < count; ++distance) {
        NyControl& candidate = *ring[(start + count + step * distance) % count];
        if (candidate.CanFocus())
            return candidate.SetFocus();
    }
}

// 1 for a key that moves the focus on, -1 for one that moves it back, else 0.
int GetFocusStep(const NySystemEvent& event)
{
    switch (event.keyCode) {
    case NyKey::Tab:
        return event.Holds(NyModifier::Shift) ? -1 : 1;
    case NyKey::Left:
    case NyKey::Up:
        return -1;
    case NyKey::Right:
    case NyKey::Down:
        return 1;
    default:
        return 0;
    }
}

NyStdCursor GetResizeCursor(NyEdges edges)
{
    const bool across = edges.left || edges.right;
    const bool down = edges.top || edges.bottom;
    if (across && down)
        return NyStdCursor::Size;
    return across ? NyStdCursor::ArrowLeftRight : down ? NyStdCursor::ArrowUpDown : NyStdCursor::Arrow;
}

// To whoever takes the keys now. Each scroller on the way up moves its part of the window.
void BringFocusIntoView(const NyControl& window)
{
    const NyWatched focused(window.GetFocusedControl());
    for (NyControl* above = focused.Get(); above; above = above->GetParent())
        above->BringIntoView(*focused.Get());
}

} // namespace

bool NyControl::DispatchSystemEvent(const NySystemEvent& event)
{
    return NyInputRouter(*this, event).Route();
}

bool NyControl::ForwardSystemEventTo(NyControl& target, NySystemEvent event) const
{
    if (event.IsPointer())
        event.position = event.position + GetScreenOrigin() - target.GetScreenOrigin();
    return target.DispatchSystemEvent(event);
}

bool NyControl::DispatchDropFiles(const NyStringList& paths)
{
    if (HasShownOwnedWindow())
        return false;
    NyControl* taker = &FindDeepestChildAt(GetCursorPosition());
    while (taker && !taker->handling.acceptsDrop)
        taker = taker->GetParent();
    return taker && taker->OnDropFiles(paths);
}

void NyControl::AddRootEventHook()
{
    NyList<NyWatched<>>& hooks = TopLevel().hooks;
    for (int i = hooks.Count() - 1; i >= 0; --i) {
        if (hooks[i].Get() == this)
            return;
        if (!hooks[i])
            hooks.RemoveAt(i);
    }
    hooks.Append(this);
}

bool NyControl::PreprocessSystemEvent(NyControl*, const NySystemEvent& event)
{
    if (event.kind == Kind::KeyDown || event.kind == Kind::KeyUp) {
        UpdateCursor(); // it may depend on a modifier
        return event.kind == Kind::KeyUp
            ? ShortcutEvent.HasPreviewShortcut(event.GetKeyPress())
            : ShortcutEvent.PostKey(NyEventProcessor::Global(), this, event.GetKeyPress(), true);
    }

    const bool isRelease = event.IsLeft(Kind::ButtonUp);
    if (!IsRoot() || !IsDragging() || (!isRelease && event.kind != Kind::PointerMove))
        return false;
    topLevel->drag.Track(event.position);
    if (isRelease) {
        topLevel->drag.End();
        ReleaseCapture();
    }
    return true;
}

bool NyControl::ProcessSystemEvent(const NySystemEvent& event)
{
    switch (event.kind) {
    case Kind::ButtonDown:
        return OnButtonDown(event);
    case Kind::ButtonUp:
        return OnButtonUp(event);
    case Kind::DoubleClick:
        return OnDoubleClick(event);
    case Kind::PointerMove:
        return OnPointerMove(event);
    case Kind::Wheel:
        return OnWheel(event);
    case Kind::KeyDown:
        return OnKeyDown(event);
    case Kind::KeyUp:
        return OnKeyUp(event);
    case Kind::Character:
        return OnCharacter(event);
    case Kind::PointerEnter:
        OnMouseEnter();
        break;
    case Kind::PointerLeave:
        OnMouseLeave();
        break;
    case Kind::FocusGained:
        OnFocusGained();
        break;
    case Kind::FocusLost:
        OnFocusLost();
        break;
    case Kind::WindowDeactivated:
        OnWindowDeactivated(event);
        break;
    case Kind::Hidden:
        OnBecameHidden();
        break;
    case Kind::MenuClosed:
        OnMenuClosed(event);
        break;
    case Kind::WindowActivated:
    case Kind::Collapsed:
        break;
    }
    return false;
}

bool NyControl::OnKeyDown(const NySystemEvent& event)
{
    if (const int step = GetFocusStep(event)) {
        const NyWatched root(&GetRoot());
        MoveFocus(*this, step);
        if (root) {
            root->topLevel->showsFocus = true;
            BringFocusIntoView(*root.Get());
        }
        return true;
    }
    if (event.keyCode != NyKey::Escape || !WindowOptions().closeOnEscape)
        return false;
    RequestClose();
    return true;
}

bool NyControl::OnKeyUp(const NySystemEvent& event)
{
    return GetFocusStep(event) != 0 || (event.keyCode == NyKey::Escape && WindowOptions().closeOnEscape);
}

bool NyControl::OnDropFiles(const NyStringList& paths)
{
    return links.parent && links.parent->OnDropFiles(paths);
}

bool NyControl::HitTest(NyPoint point) const
{
    return GetStyle().IsInClipRect(*this, ToLocal(point));
}

bool NyControl::IsDragArea(NyPoint local) const
{
    return GetStyle().IsInCaption(*this, local);
}

NyControl* NyControl::FindChildAt(NyPoint point) const
{
    for (NyControl* child : links.children) {
        if (child->IsSetVisible() && child->HitTest(point))
            return child;
    }
    return nullptr;
}

NyControl& NyControl::FindDeepestChildAt(NyPoint point)
{
    NyControl* const child = FindChildAt(point);
    return child ? child->FindDeepestChildAt(point) : *this;
}

bool NyControl::CanFocus() const
{
    return handling.tabStop && handling.acceptsInput && IsEnabled() && (IsVisible() || !IsWindowVisible());
}

void NyControl::SetFocus()
{
    const NyWatched watched(this);
    if (IsRoot())
        ActivateWindow();
    if (!watched || IsFocused() || !CanFocus())
        return;
    if (const NyWatched previous = std::exchange(TopLevel().focused, watched))
        previous->DispatchSystemEvent({.kind = Kind::FocusLost});
    if (watched && IsFocused())
        DispatchSystemEvent({.kind = Kind::FocusGained});
}

void NyControl::FocusNext()
{
    MoveFocus(*this, 1);
}

void NyControl::FocusPrevious()
{
    MoveFocus(*this, -1);
}

bool NyControl::IsFocusedByKeys() const
{
    return IsFocused() && TopLevel().showsFocus;
}

NyControl* NyControl::GetFocusedControl() const
{
    return TopLevel().focused.Get();
}

void NyControl::Capture()
{
    const NyWatched watched(this);
    for (NyControl* child = this; !child->IsRoot(); child = child->GetParent()) {
        NyInputRouter::SetHoverChild(*child->GetParent(), child);
        if (!watched)
            return;
    }
    ClearCapturePath();
    for (NyControl* child = this; !child->IsRoot(); child = child->GetParent())
        child->GetParent()->links.captureChild = child;
    TopLevel().SetCapture(true);
}

void NyControl::ReleaseCapture()
{
    if (!IsRoot() && links.parent->links.captureChild != this)
        return;
    ClearCapturePath();
    TopLevel().SetCapture(false);
}

void NyControl::ClearCapturePath()
{
    for (NyControl* control = &GetRoot(); control;)
        control = std::exchange(control->links.captureChild, nullptr);
}

bool NyControl::HasCapture() const
{
    return !IsRoot() && links.parent->links.captureChild == this && !links.captureChild;
}

NyPoint NyControl::GetCursorPosition() const
{
    return TopLevel().GetPointerPosition();
}

NyPoint NyControl::GetScreenCursorPosition()
{
    return NyWindows::Get().GetSystem().GetScreenCursorPos();
}

bool NyControl::SetCursorPosition(NyPoint local)
{
    const NyPoint point = ToWindow(local);
    return !NyWindows::Get().tabletMode && IsWindowVisible()
        && TopLevel().GetSystemWindow()->WarpPointer({point.x, point.y});
}

NyStdCursor NyControl::GetCursorAt(NyPoint local)
{
    if (IsRoot())
        return GetResizeCursor(HitTestResizeBorder(local));
    if (handling.clickable)
        return NyStdCursor::Link;
    if (handling.mouseTransparent)
        return links.parent->GetCursorAt(links.parent->ToLocal(ToWindow(local)));
    return NyStdCursor::Arrow;
}

void NyControl::SetCursorAt(NyPoint local)
{
    std::optional<NyStdCursor> cursor = NyWindows::Get().GetCursorOverride();
    if (!cursor && IsWindowActive()) {
        if (NyCursor* custom = GetCustomCursorAt(local))
            return TopLevel().SetCursor(*custom);
        cursor = GetCursorAt(local);
    }
    TopLevel().SetCursor(GetStyle().GetCursor(cursor.value_or(NyStdCursor::Arrow), this, GetStateFlags()));
}

void NyControl::UpdateCursor()
{
    if (!IsWindowVisible())
        return;
    const NyPoint point = GetCursorPosition();
    if (!HitTest(point))
        return;
    NyControl& beneath = FindDeepestChildAt(point);
    beneath.SetCursorAt(beneath.ToLocal(point));
}
