/*
 * Creates and destroys controls, links them into trees and changes their properties. A control
 * with a parent joins its list of children; one without gets the NyTopLevel through which the
 * whole tree finds its style and focus. SetVisible, SetEnabled and SetCollapsed store the new
 * state before they pass it to linked controls. Handlers may delete the control meanwhile, which a
 * NyWatched made from links.self reveals.
 */
#include "gui/NyControl.h"

#include "core/containers/RemoveFromList.h"
#include "core/text/NyStringUtils.h"
#include "gui/NyCaptionButton.h"
#include "gui/NyControlSurface.h"
#include "gui/NyStyle.h"
#include "gui/layouts/NyLayout.h"
#include "gui/windows/NyTopLevel.h"
#include "gui/windows/NyWindows.h"

// The life of a control, its tree and its properties. Sizing, painting, input, help, saved state, the
// attributes in XML and the window have files of their own.

namespace {

constinit std::uint64_t controlsWithoutID = 0;

// Does something only in builds with QUELLMERE_SANITIZED. Even there any thread passes while no
// window manager exists.
void AssertGUIThread()
{
#ifdef QUELLMERE_SANITIZED
    if (const NyWindows* windows = NyWindows::Find(); windows && !windows->IsGUIThread())
        std::terminate();
#endif
}

} // namespace

NyControl::NyControl(NyControl* parent, const NyString& id)
    : surface(std::make_unique<NyControlSurface>(*this))
{
    AssertGUIThread();
    traits.idIsGiven = !id.IsEmpty();
    traits.id = traits.idIsGiven ? id : NyStringUtils::UInt64ToText(controlsWithoutID++);
    // The deleter must do nothing: with the usual one, the reset in Unlink would delete the
    // control a second time.
    links.self = std::shared_ptr<NyControl>(this, [](NyControl*) {});
    links.parent = parent;
    links.root = parent ? parent->links.root : this;
    if (parent)
        parent->links.children.Append(this);
    else
        topLevel = std::make_unique<NyTopLevel>(*this);
}

NyControl::~NyControl()
{
    AssertGUIThread();
    GuardEntrance("NyControl::~NyControl", [this] {
        if (!IsRoot())
            return;
        // Owned windows are set free and closed, not deleted, as they belong to whoever made them.
        // The owner is cleared first, so that closing them does not lead back to this control.
        while (!topLevel->ownedWindows.IsEmpty()) {
            NyControl* const owned = topLevel->ownedWindows.Take(0);
            owned->topLevel->owner = nullptr;
            if (owned->IsWindowVisible())
                owned->Close();
        }
        if (IsWindowVisible())
            Hide();
    });
    Unlink();
    ownTimer.reset();
    ClearLayouts();
    // GetStyle goes through links.root to the top level. That is a member of the root and outlasts
    // this body, so the children deleted below still find their style too.
    if (status.knownToStyle)
        GetStyle().ReleaseControl(*this);
    ClearCaptionButtons();
    styleData.reset();
    // Each child takes itself off this list at the end of its own destructor, which is what ends
    // the loop.
    while (!links.children.IsEmpty())
        delete links.children.Last();
    if (links.parent)
        RemoveFromList(links.parent->links.children, this);
}

// From here on nobody points to the control but its parent's list of children.
void NyControl::Unlink()
{
    // Watchers, linked and collapseNext hold weak pointers to this one, so all of them turn null
    // here.
    links.self.reset();
    if (IsRoot()) {
        topLevel->isPrepared = false;
        if (topLevel->owner)
            RemoveFromList(topLevel->owner->topLevel->ownedWindows, this);
        return;
    }
    if (links.parent->links.captureChild == this)
        ReleaseCapture();
    if (placing.ownerLayout)
        placing.ownerLayout->Remove(*this);
    for (NyControl** link : {&links.parent->links.hoverChild, &links.parent->links.client}) {
        if (*link == this)
            *link = nullptr;
    }
}

NyTopLevel& NyControl::TopLevel() const
{
    AssertGUIThread();
    return *links.root->topLevel;
}

NyLayout& NyControl::AppendLayout(std::unique_ptr<NyLayout> made)
{
    links.layouts.Append(std::move(made));
    return *links.layouts.Last();
}

void NyControl::SetClientControl(NyControl* child)
{
    links.client = child;
    // Makes SetVisible lay out the parent when this child is shown or hidden, instead of only
    // repainting its rectangle.
    if (child)
        child->placing.layoutPlaced = true;
}

void NyControl::SetLinkedControl(NyControl* control)
{
    // Held weakly, so the other control may go first; SetVisible and SetEnabled then find null and
    // pass it over.
    links.linked = control ? control->links.self : nullptr;
}

void NyControl::SetCollapseNext(NyControl* control)
{
    links.collapseNext = control ? control->links.self : nullptr;
}

void NyControl::ClearLayouts()
{
    links.layouts.Clear();
}

bool NyControl::DeleteChildren(int first)
{
    const NyWatched focused = TopLevel().focused;
    // Taken before anything is deleted, to tell at the end a focus that was lost from one that was
    // never there.
    const bool hadFocus = static_cast<bool>(focused);
    links.client = nullptr;
    ClearLayouts();
    if (first == 0 && std::exchange(status.knownToStyle, false))
        GetStyle().ReleaseControl(*this);

    const NyList<NyWatched<>> children = WatchAll(links.children);
    // From index 0 all children go, even those marked keepOnClear; from a later index the marked
    // ones stay. With five children and first = 3, only 4 and 3 are looked at. A child that went
    // along with another is skipped, as its watcher is null.
    for (int i = children.Count() - 1; i >= std::max(first, 0); --i) {
        if (children[i] && (first == 0 || !children[i]->handling.keepOnClear))
            delete children[i].Get();
    }
    geometry.scrollOffset = {};
    return hadFocus && !focused;
}

bool NyControl::Contains(const NyControl* other) const
{
    // Climbs from the other control, so a control contains itself, and null gives false.
    while (other && other != this)
        other = other->links.parent;
    return other != nullptr;
}

void NyControl::SetID(const NyString& id)
{
    if (id.IsEmpty() || id == traits.id)
        return;
    traits.id = id;
    traits.idIsGiven = true;
}

NyString NyControl::GetPath(int maxIDLength) const
{
    // With a length of 3, a control "Volume" in a root "Main" has the path "Mai_Vol".
    const NyString own = maxIDLength < 0 ? traits.id : traits.id.Mid(0, maxIDLength);
    return IsRoot() ? own : links.parent->GetPath(maxIDLength) + "_" + own;
}

NyStyle& NyControl::GetStyle() const
{
    NyStyle* const own = TopLevel().style;
    return own ? *own : NyWindows::Get().GetDefaultStyle();
}

void NyControl::SetStyle(NyStyle* style)
{
    NyTopLevel& window = TopLevel();
    const NyWindows* windows = NyWindows::Find();
    // The default style is stored as null, so that naming it and passing null count as the same
    // and no style data are dropped in vain.
    if (windows && style == &windows->GetDefaultStyle())
        style = nullptr;
    if (style == window.style)
        return;
    // Has to come before the new style is stored: DropStyleData asks GetStyle which style is to
    // release the controls.
    GetRoot().DropStyleData();
    window.style = style;
    GetRoot().InvalidateMinimalSize();
}

void NyControl::UseStyleOf(const NyControl* other)
{
    if (other)
        SetStyle(other->TopLevel().style);
}

void NyControl::DropStyleData()
{
    surface->DropPicture();
    // The flag is cleared along with the release, so the destructor does not release the control
    // again.
    if (std::exchange(status.knownToStyle, false))
        GetStyle().ReleaseControl(*this);
    for (int i = 0; i < links.children.Count(); ++i)
        links.children[i]->DropStyleData();
}

int NyControl::ScaleX(int styleUnits) const
{
    return GetStyle().ScaleX(styleUnits);
}

int NyControl::ScaleY(int styleUnits) const
{
    return GetStyle().ScaleY(styleUnits);
}

void NyControl::SetControlType(NyControlType type)
{
    traits.type = type;
    Invalidate();
}

void NyControl::SetFont(NyStdFont font)
{
    traits.font = font;
    Invalidate();
}

NyFont& NyControl::GetFont()
{
    return GetStyle().GetFont(traits.font, this, GetStateFlags());
}

NyColor NyControl::GetColor(NyStdColor color)
{
    return GetStyle().GetColor(color, this, GetStateFlags());
}

std::uint8_t NyControl::GetStateFlags() const
{
    std::uint8_t flags = 0;
    if (IsEnabled())
        flags |= NyStateFlags::Enabled;
    if (IsFocused())
        flags |= NyStateFlags::Focused;
    if (look.hasStateLook && IsMouseInside())
        flags |= NyStateFlags::Highlighted;
    if (look.hasPressedLook && IsButtonDown(NyMouseButton::Left))
        flags |= NyStateFlags::Clicked;
    return flags;
}

void NyControl::SetCaption(const NyString& text, NyCaptionType type)
{
    traits.captionContent.reset();
    if (type == traits.captionType && NyStringUtils::CompareNoCase(text, traits.caption) == 0)
        return;
    traits.caption = text;
    if (NySystemWindow* window = IsRoot() ? topLevel->GetSystemWindow() : nullptr)
        window->SetTitle(text.ToUTF8String());
    // Called even when the type stays the same, because its Relayout makes room for the new text.
    SetCaptionType(type);
}

void NyControl::SetCaptionType(NyCaptionType type)
{
    traits.captionType = type;
    Relayout();
}

void NyControl::SetCaptionContent(const NyContentHandle& content)
{
    traits.captionContent = std::make_unique<NyContentHandle>(content);
}

NyContentHandle NyControl::GetCaptionContent() const
{
    return traits.captionContent ? *traits.captionContent : NyContentHandle::FromString(traits.caption);
}

void NyControl::SetCaptionButtons(std::uint8_t buttons)
{
    if (std::exchange(traits.standardButtons, buttons) != buttons)
        Relayout();
}

NyCaptionButton& NyControl::AddCaptionButton(std::unique_ptr<NyCaptionButton> button)
{
    traits.ownButtons.Append(std::move(button));
    return *traits.ownButtons.Last();
}

void NyControl::ClearCaptionButtons()
{
    traits.ownButtons.Clear();
}

void NyControl::SetVisible(bool visible)
{
    if (status.visible == visible)
        return;
    const NyWatched watched(this);
    // IsVisible reads status.visible, so it is asked before the change. When the control is being
    // shown the flag is still off, so wasSeen is false and no hidden notice goes out.
    const bool wasSeen = IsVisible();
    status.visible = visible;
    if (wasSeen)
        NotifyHidden();
    // Two controls may be linked to each other: the state is already stored, so the call that
    // comes back returns at the top.
    if (NyControl* linked = watched ? links.linked.lock().get() : nullptr)
        linked->SetVisible(visible);
    if (!watched || !IsWindowPrepared())
        return;

    // The focus must not stay in something hidden. Moving it can run handlers that delete this
    // control, hence the test that follows.
    if (!visible && ContainsFocus())
        FocusNext();
    if (!watched)
        return;
    if (IsRoot()) {
        Invalidate();
    } else if (placing.layoutPlaced) {
        links.parent->Relayout();
    } else {
        if (visible)
            UpdateGeometryAll(); // layouts have passed it over
        links.parent->InvalidateRect(GetRectInParent());
    }
}

void NyControl::NotifyHidden()
{
    // Copied before the event, whose handlers may delete children or this control. After the
    // dispatch only this local list is used, and children that were already set hidden are passed
    // over.
    const NyList<NyWatched<>> children = WatchAll(links.children);
    surface->DropPicture();
    DispatchSystemEvent({.kind = NySystemEvent::Kind::Hidden});
    for (const NyWatched<>& child : children) {
        if (child && child->status.visible)
            child->NotifyHidden();
    }
}

bool NyControl::IsVisible() const
{
    for (const NyControl* control = this; control; control = control->links.parent) {
        if (!control->status.visible)
            return false;
    }
    return !GetLocalRect().IsEmpty();
}

void NyControl::SetEnabled(bool enabled)
{
    if (std::exchange(status.enabled, enabled) == enabled)
        return;
    const NyWatched watched(this);
    Invalidate();
    if (NyControl* linked = links.linked.lock().get())
        linked->SetEnabled(enabled);
    if (watched && !enabled && ContainsFocus())
        FocusNext();
}

bool NyControl::IsEnabled() const
{
    if (!status.enabled || IsRoot())
        return status.enabled;
    // A parent without childrenEnabled disables its content but not controls marked captionPart. A
    // parent that is itself disabled disables both.
    return (handling.captionPart || links.parent->handling.childrenEnabled) && links.parent->IsEnabled();
}

void NyControl::SetCollapsed(bool collapsed)
{
    if (std::exchange(status.collapsed, collapsed) == collapsed)
        return;
    const NyWatched watched(this);
    OnCollapse();
    // A ring ends by itself: A passes the state to B, B to C, and C back to A, which already has
    // it and returns at once.
    if (NyControl* next = watched ? links.collapseNext.lock().get() : nullptr)
        next->SetCollapsed(collapsed);
    if (!watched || !IsWindowPrepared())
        return;

    DispatchSystemEvent({.kind = NySystemEvent::Kind::Collapsed});
    if (!watched)
        return;
    if (links.parent) {
        links.parent->UpdateGeometryAll();
        links.parent->Invalidate();
        return;
    }
    Relayout();
    if (topLevel->GetSystemWindow())
        OnWindowResized(GetEffectiveSize(), GetEffectiveSize());
}

void NyControl::StartTimer(int milliseconds)
{
    if (milliseconds <= 0)
        return StopTimer();
    // The timer is made once and started again later. Its callback holds this, so the destructor
    // resets it before the control is taken apart.
    if (!ownTimer) {
        ownTimer = std::make_unique<NyTimer>(NyWindows::Get().GetSystem().GetDesktop(),
            [this] { GuardEntrance("NyWindowProc (messages)", [this] { OnTimer(); }); });
    }
    ownTimer->Start(milliseconds);
    status.timerRunning = true;
}

void NyControl::StopTimer()
{
    // StartTimer sets the flag only after it has made ownTimer, so the pointer needs no test here.
    if (std::exchange(status.timerRunning, false))
        ownTimer->Stop();
}
