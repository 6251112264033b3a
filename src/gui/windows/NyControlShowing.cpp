/*
 * Turns a root control into a window and takes it through showing, activating and closing. Show
 * and ShowModal record the kind of showing and go through ShowWindow, which prepares sizes and
 * state before the system window appears. Closing runs through EndModal: a modal window only
 * leaves its loop there and is hidden by ShowModal, while others are hidden by Hide. Owned windows
 * are shown and hidden along with their owner, with showRequested telling which of them should
 * come back. NyWatched guards stand around calls that can delete a window, and are tested before
 * it is touched again.
 */
#include "core/containers/RemoveFromList.h"
#include "gui/NyInputRouter.h"
#include "gui/NyStyle.h"
#include "gui/windows/NyTopLevel.h"
#include "gui/windows/NyWindows.h"

// How a control becomes a window, and how that is shown, activated and closed. Each of these steps calls
// handlers, which may delete the window.

namespace {

using Showing = NyTopLevel::Showing;

NyControl* FindFirstTabStop(NyControl& control)
{
    // A hidden control rules out its whole subtree. Otherwise the search goes depth first, with a
    // control before its children.
    if (!control.IsSetVisible())
        return nullptr;
    if (control.CanFocus())
        return &control;
    for (NyControl* child : control.GetChildren()) {
        if (NyControl* found = FindFirstTabStop(*child))
            return found;
    }
    return nullptr;
}

// Shows and activates a window, which must not take the focus changes of that for a dismissal.
bool ShowAndActivate(NyControl& root)
{
    const NyWatched watched(&root);
    const bool closes = std::exchange(root.WindowOptions().closeOnDeactivate, false);
    const bool isShown = root.ShowWindow();
    if (isShown)
        root.ActivateWindow();
    // The option is put back after a failed showing too, but not on a deleted window.
    if (watched)
        root.WindowOptions().closeOnDeactivate = closes;
    return watched && isShown;
}

} // namespace

void NyControl::CreateWindow(NyControl* owner, const NyString& caption, NyCaptionType captionType,
    NyPoint screenPosition, NySize styleSize)
{
    if (!IsRoot())
        throw NyException("Only a control without a parent can be a window.");
    SetOwner(owner);
    using enum NyControlType;
    // Only these plain types become Window; a more specific type is kept.
    if (traits.type == Empty || traits.type == NoBackground || traits.type == Control)
        traits.type = Window;
    traits.caption = caption;
    traits.captionType = captionType == NyCaptionType::None ? NyCaptionType::Large : captionType;
    geometry.position = screenPosition;
    // The unscaled size is kept beside the scaled one, which is at least 1 by 1.
    topLevel->styleSize = styleSize;
    geometry.size = LargerOf({ScaleX(styleSize.x), ScaleY(styleSize.y)}, {1, 1});
    handling.tabStop = false;
    topLevel->options.movable = true;
    topLevel->options.resizable = {true, true};

    // Does nothing when the system window exists already; the title is then still updated.
    topLevel->CreateSystemWindow();
    topLevel->GetSystemWindow()->SetTitle(caption.ToUTF8String());
    AddRootEventHook();
}

NyWindowOptions& NyControl::WindowOptions() const
{
    return TopLevel().options;
}

void NyControl::SetOwner(NyControl* owner)
{
    NyControl* const wanted = owner ? &owner->GetRoot() : nullptr;
    NyTopLevel& window = TopLevel();
    // If A owns B, making B the owner of A is refused: the climb from B reaches A. A window as its
    // own owner fails at the first step.
    for (const NyControl* above = wanted; above; above = above->GetOwner()) {
        if (above == &GetRoot())
            return; // no window owns itself
    }
    if (wanted == window.owner)
        return;
    // The link has two ends, the owner here and the list there, and both must change together.
    if (window.owner)
        RemoveFromList(window.owner->TopLevel().ownedWindows, &GetRoot());
    window.owner = wanted;
    if (wanted)
        wanted->TopLevel().ownedWindows.Append(&GetRoot());
    UseStyleOf(wanted);
}

NyControl* NyControl::GetOwner() const
{
    return TopLevel().owner;
}

void NyControl::SetParentWindow(std::uintptr_t hostWindow)
{
    const NyWatched root(&GetRoot());
    // Hidden before the host changes, because the host is only consulted when the window is shown.
    // Handlers of the hiding may delete the root.
    if (hostWindow != TopLevel().hostWindow && IsWindowVisible())
        HideWindow();
    if (root)
        root->topLevel->hostWindow = hostWindow;
}

bool NyControl::IsEmbedded() const
{
    return TopLevel().hostWindow != 0;
}

void NyControl::PrepareShow()
{
    if (!IsRoot())
        return GetRoot().PrepareShow();
    NyTopLevel& window = TopLevel();
    NyWindowOptions& options = window.options;

    // Stays false while sizes are being worked out, and turns true just before the shape and
    // geometry are updated.
    window.isPrepared = false;
    // The state is read once, at the first showing with autoSaveState on. Without that option the
    // mark is left untouched, so turning it on later still loads the state.
    const bool readsState = options.autoSaveState && !std::exchange(window.stateLoaded, true);
    if (readsState)
        LoadStateFile();
    if (IsCollapsed())
        geometry.collapsedSize = GetStyle().GetCollapsedSize(*this);
    if (!std::exchange(options.sizesAdapted, true))
        AdaptSizes();
    // Computed once; later showings keep the result. The layout's fill flags then decide which
    // axes can be resized, replacing what CreateWindow set.
    if (sizing.autoDetectMinimalSize && !options.minimalSizeComputed) {
        ApplyStyleSizes();
        ComputeMinimalSize();
        options.minimalSizeComputed = true;
        options.resizable = GetFillFlags();
    }
    window.isPrepared = true;

    window.UpdateShape();
    UpdateGeometryAll();
    // The request is used up either way, but a position restored in this same pass wins over
    // centring.
    if (std::exchange(options.moveToScreenCenter, false) && !(readsState && window.positionRestored))
        CenterOnScreen();
    // Comes after centring, so that Restore returns to the centred place, and after the fill
    // flags, since CanMaximize needs both axes resizable.
    if (std::exchange(window.opensMaximized, false))
        Maximize();
    window.SendBounds();
    Invalidate();
    UpdateCursor();
}

bool NyControl::ShowWindow()
{
    if (!IsRoot())
        return GetRoot().ShowWindow();
    const NyWatched watched(this);
    NyTopLevel& window = TopLevel();
    window.showRequested = true;
    status.visible = true;
    geometry.size = LargerOf(geometry.size, geometry.minSize);
    PrepareShow();
    // A focus that is set already is kept.
    if (NyControl* first = window.focused ? nullptr : FindFirstTabStop(*this))
        first->SetFocus();

    // A window that failed to appear is hidden again, which takes back the visible status set
    // above.
    if (!watched || !window.ShowSystemWindow()) {
        if (watched)
            HideWindow();
        return false;
    }
    // Brings back owned windows that went away with this one. Hide clears their request, so those
    // closed on their own stay away.
    for (const NyWatched<>& owned : WatchAll(window.ownedWindows)) {
        if (owned && owned->topLevel->showRequested && !owned->IsWindowVisible())
            owned->ShowWindow();
    }
    return static_cast<bool>(watched);
}

NyModalValue NyControl::ShowModal(std::optional<NyControl*> owner)
{
    if (!IsRoot())
        return GetRoot().ShowModal(owner);
    NyTopLevel& window = TopLevel();
    if (window.showing == Showing::Modal && window.IsShown())
        return NyModalValue::Cancel; // it is running already
    if (owner)
        SetOwner(*owner);
    // Without an owner the dialog borrows one for this run and gives it back at the end.
    const bool hasOwner = window.owner != nullptr;
    if (!hasOwner)
        SetOwner(NyWindows::Get().GetSystem().FindOwnerForDialog());
    window.showing = Showing::Modal;
    window.modalResult = NyModalValue::None;

    const NyWatched watched(this);
    // A handler may have chosen a result while the window appeared; the loop is then not entered
    // at all.
    if (ShowAndActivate(*this) && window.modalResult == NyModalValue::None)
        window.GetSystemWindow()->RunModal();
    if (!watched)
        return NyModalValue::Cancel;

    // A loop that ended without a choice counts as cancelled.
    if (window.modalResult == NyModalValue::None)
        window.modalResult = NyModalValue::Cancel;
    const NyModalValue result = window.modalResult;
    // Read before hiding, which clears the shown state. A window that is already hidden does not
    // activate its owner.
    const NyWatched next(window.IsShown() ? window.owner : nullptr);
    window.showRequested = false;
    HideWindow();
    if (watched && !hasOwner)
        SetOwner(nullptr);
    if (next)
        next->ActivateWindow();
    return result;
}

void NyControl::Show(std::optional<NyControl*> owner)
{
    if (!IsRoot())
        return GetRoot().Show(owner);
    if (owner)
        SetOwner(*owner);
    topLevel->showing = Showing::Modeless;
    topLevel->modalResult = NyModalValue::None;

    const NyWatched watched(this);
    // If the window still exists but did not appear, it is reported as cancelled and hidden, so
    // whoever waits for its end hears of it.
    if (ShowAndActivate(*this) || !watched)
        return;
    topLevel->modalResult = NyModalValue::Cancel;
    topLevel->showRequested = false;
    OnHide();
}

void NyControl::ShowModeless()
{
    const NyWatched watched(this);
    Show();
    if (watched)
        UpdateWindowNow();
}

bool NyControl::IsWindowPrepared() const
{
    return TopLevel().isPrepared;
}

bool NyControl::IsWindowVisible() const
{
    return TopLevel().IsShown();
}

bool NyControl::IsShownWithOwner() const
{
    return TopLevel().showing != Showing::Plain;
}

void NyControl::EndModal(NyModalValue result)
{
    NyTopLevel& window = TopLevel();
    // A modeless window stores its result and then hides. A plain one hides without storing any.
    if (window.showing == Showing::Modeless)
        window.modalResult = result;
    if (window.showing != Showing::Modal)
        return Hide();
    // The first result stands; a second call while the loop is ending changes nothing.
    if (window.modalResult != NyModalValue::None)
        return;
    SetModalResult(result);
}

NyModalValue NyControl::GetModalResult() const
{
    return TopLevel().modalResult;
}

void NyControl::SetModalResult(NyModalValue result)
{
    NyTopLevel& window = TopLevel();
    window.modalResult = result;
    NySystemWindow* const system = window.GetSystemWindow();
    // Setting None only resets the result and leaves the loop running.
    if (system && window.showing == Showing::Modal && result != NyModalValue::None)
        system->EndModal();
}

void NyControl::RequestClose()
{
    const NyWatched root(&GetRoot());
    // The question may run handlers that delete the root, so it is tested again after the answer.
    if (root->QueryClose() && root)
        root->Close();
}

bool NyControl::QueryClose()
{
    return !WindowOptions().confirmClose
        || NyWindows::Get().Ask(Translate("Are you sure you want to close the application?"), *this);
}

void NyControl::Close()
{
    const NyWatched root(&GetRoot());
    // Owned windows go first. Closing one may delete another, hence the test of each entry.
    for (const NyWatched<>& owned : WatchAll(TopLevel().ownedWindows)) {
        if (owned)
            owned->Close();
    }
    if (root)
        root->EndModal(NyModalValue::Cancel);
}

void NyControl::Hide()
{
    const NyWatched root(&GetRoot());
    for (const NyWatched<>& owned : WatchAll(TopLevel().ownedWindows)) {
        if (owned)
            owned->Hide();
    }
    if (!root)
        return;
    // Cleared even for an invisible window, so that its owner does not bring it back.
    root->topLevel->showRequested = false;
    if (!root->IsWindowVisible())
        return;

    // Fetched before hiding, after which the root may be gone.
    const NyWatched owner(root->GetOwner());
    root->HideWindow();
    if (owner)
        owner->ActivateWindow();
    if (root)
        root->OnHide();
}

void NyControl::HideWindow()
{
    if (!IsRoot())
        return GetRoot().HideWindow();
    const NyWatched watched(this);
    NyTopLevel& window = TopLevel();
    // Plain from here on, so a nested call does not treat the window as modal again. A modal
    // window also loses its request and does not return with its owner.
    if (std::exchange(window.showing, Showing::Plain) == Showing::Modal) {
        window.showRequested = false;
        if (window.modalResult == NyModalValue::None)
            window.modalResult = NyModalValue::Cancel;
    }
    // None is no refusal: with saveStateOnlyOnOk, a window hidden without a choice is still saved,
    // but one ended with Cancel is not.
    const bool isRefused = window.modalResult != NyModalValue::None && window.modalResult != NyModalValue::Ok;
    if (window.IsShown() && window.options.autoSaveState && !(window.options.saveStateOnlyOnOk && isRefused))
        SaveStateFile();

    for (const NyWatched<>& owned : WatchAll(window.ownedWindows)) {
        if (owned && owned->IsWindowVisible())
            owned->HideWindow();
    }
    if (watched)
        NyInputRouter::LoseCapture(*this);
    if (watched)
        window.HideSystemWindow();
    // The exchange lets the notification run once per showing. It also covers a window that never
    // appeared, as ShowWindow sets the status beforehand.
    if (watched && std::exchange(status.visible, false)) {
        window.backBuffer.Free();
        NotifyHidden();
    }
}

void NyControl::ActivateWindow()
{
    // A dialog open above this window is activated in its place.
    const NyControl* const dialog = FindActivationTarget();
    const NyTopLevel& window = (dialog ? dialog : this)->TopLevel();
    if (window.IsShown())
        window.GetSystemWindow()->Activate();
}

bool NyControl::IsWindowActive() const
{
    const NyTopLevel& window = TopLevel();
    return window.IsShown() && window.GetSystemWindow()->IsActive();
}

NyControl* NyControl::FindShownOwnedWindow() const
{
    for (NyControl* owned : TopLevel().ownedWindows) {
        // A window with a result is about to go and is passed over, but the windows it owns are
        // still searched.
        const bool isLeaving = owned->GetModalResult() != NyModalValue::None;
        if (owned->IsShownWithOwner() && owned->IsWindowVisible() && !isLeaving)
            return owned;
        if (NyControl* deeper = owned->FindShownOwnedWindow())
            return deeper;
    }
    return nullptr;
}

NyControl* NyControl::FindActivationTarget() const
{
    const NyControl* base = this;
    // A plain window stands for its owner: the climb stops at a window shown by Show or ShowModal,
    // or at the topmost one.
    while (!base->IsShownWithOwner() && base->GetOwner())
        base = base->GetOwner();
    NyControl* deepest = nullptr;
    // Descends to the innermost window: with a dialog that has opened another, the second is
    // returned. Null means that nothing is open above.
    while (NyControl* dialog = base->FindShownOwnedWindow())
        base = deepest = dialog;
    return deepest;
}

void NyControl::OnWindowDeactivated(const NySystemEvent& event)
{
    if (!IsRoot() || !event.dismisses || !WindowOptions().closeOnDeactivate || !IsShownWithOwner())
        return;
    // Opening a menu does not dismiss the window it belongs to, but moving from one popup to
    // another does dismiss the first.
    const bool opensMenu = event.other && event.other->topLevel->IsPopup() && !topLevel->IsPopup();
    if (!opensMenu && !FindShownOwnedWindow())
        EndModal(NyModalValue::Cancel);
}

bool NyControl::ProcessMessages()
{
    return NyWindows::Get().GetSystem().ProcessMessages();
}
