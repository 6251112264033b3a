/*
 * Turns raw pointer and key events into messages for the right window, or swallows them. Handle
 * notes the pointer, then picks the receiver: keys go to the active window if there is one, and a
 * captured pointer can redirect what happens over another window. A press may have to activate its
 * target first; it is then held, and a later turn delivers it. Receivers may destroy windows or
 * run nested loops, so the held press and the capture are changed before a message goes out. Warps
 * are remembered until events show that the server has carried them out.
 */
#include "platform/window/NyInputRules.h"

#include "platform/window/NyFocusRules.h"

#include <utility>

namespace {

using Message = NyWindowMessage::Kind;

constexpr std::uint32_t DoubleClickTime = 400;
constexpr int DoubleClickDistance = 4;

// The enumerators are the NyModifier bits themselves, so droppedButtons can hold several buttons
// at once.
std::uint8_t BitOf(NyMouseButton button)
{
    return static_cast<std::uint8_t>(button);
}

// A host deletes with them what is selected in a window of its own, such as other plug-ins.
bool IsDeletingKey(int key)
{
    return key == NyKey::Delete || key == NyKey::Backspace;
}

} // namespace

// What the user did before a warp counts as if it had come after: else every movement that was on its way
// would be counted again from the new place.
void NyInputRules::ShiftByWarps(NyDisplayEvent& event)
{
    // With a warp of request 50 by (10, 0), an event of sequence 49 at x 100 becomes 110. One of
    // sequence 50 already includes the warp and removes it from the list.
    while (!warps.empty() && !event.IsOlderThan(warps.front().request))
        warps.pop_front();
    for (const Shift& warp : warps)
        event.pointer.position = event.pointer.position + warp.distance;
}

void NyInputRules::Handle(NySystemWindow& window, const NyDisplayEvent& event)
{
    const bool isKey =
        event.kind == NyDisplayEvent::Kind::KeyDown || event.kind == NyDisplayEvent::Kind::KeyUp;
    if (!(isKey && event.isSent)) { // programs that send keys seldom say where the pointer is
        pointer = event.pointer;
        // Copied before SetOrigin, because the window may be gone afterwards and its own member
        // could not be read.
        const NySystemWindow::Watch watch = window.watch;
        window.SetOrigin(event.origin);
        if (!*watch || !window.IsShown())
            return;
    }
    NySystemWindow& keyTarget = desktop.ActiveWindow() ? *desktop.ActiveWindow() : window;
    switch (event.kind) {
    case NyDisplayEvent::Kind::ButtonDown:
        return Press(window, event);
    case NyDisplayEvent::Kind::ButtonUp:
        return Release(window, event);
    case NyDisplayEvent::Kind::PointerMove:
        return Move(window, event);
    case NyDisplayEvent::Kind::KeyDown:
        return KeyDown(keyTarget, event);
    case NyDisplayEvent::Kind::KeyUp:
        return KeyUp(keyTarget, event);
    case NyDisplayEvent::Kind::PointerLeave:
        // While the window has the capture, the pointer still belongs to it outside its bounds.
        if (!IsCapturedBy(window))
            Deliver(window, Message::PointerLeave, event);
        return;
    case NyDisplayEvent::Kind::Wheel:
        Deliver(PointerTarget(window), Message::Wheel, event);
        return;
    case NyDisplayEvent::Kind::FilesDropped:
        Deliver(window, Message::FilesDropped, event);
        return;
    default:
        return;
    }
}

void NyInputRules::Press(NySystemWindow& window, const NyDisplayEvent& event)
{
    if (IsBesidePopups(window, event)) {
        // The press only closes the popups. Its bit is kept so that Release swallows the matching
        // release too, and no window gets a ButtonUp without a ButtonDown.
        droppedButtons |= BitOf(event.button);
        desktop.focus->LeavePopups();
        return;
    }
    NySystemWindow& target = PointerTarget(window);
    // The first click has opened what this one would dismiss, or another window has come under the pointer.
    if (FollowsFirstClick(event) && (event.window != firstClick->window || IsOwnerOfActive(target))) {
        droppedButtons |= BitOf(event.button);
        // The focus goes to the window that the first click opened, if one is active, not to the
        // one under the pointer.
        desktop.focus->TakeFromOthers(desktop.ActiveWindow() ? *desktop.ActiveWindow() : target);
        return;
    }
    // A bit left from an earlier press whose release never came would swallow the release of this
    // one.
    droppedButtons &= ~BitOf(event.button);
    desktop.focus->TakeFromOthers(target);
    if (target.IsActive()) {
        DeliverPress(target, event);
        return;
    }
    heldPress = event; // a dialog that is dismissed now shall unwind first
    // The target may differ from the window under the pointer, and DeliverHeldPress looks it up by
    // this id.
    heldPress->window = target.id;
    // Comes after the press is stored, since its receivers may run a nested loop, which must find
    // the press waiting.
    desktop.focus->Activate(&target);
}

bool NyInputRules::DeliverHeldPress()
{
    if (!heldPress)
        return false;
    // Emptied before delivery, or a nested loop in the handler would deliver the same press again.
    const NyDisplayEvent press = *std::exchange(heldPress, std::nullopt);
    pointer = press.pointer;
    if (NySystemWindow* const window = desktop.Find(press.window))
        DeliverPress(*window, press);
    // Counts as a message even when the window has gone meanwhile and the press is lost.
    return true;
}

void NyInputRules::DeliverPress(NySystemWindow& window, const NyDisplayEvent& event)
{
    const bool isDouble = FollowsFirstClick(event) && event.window == firstClick->window;
    // A double click clears the memory, so three quick clicks give ButtonDown, DoubleClick,
    // ButtonDown.
    firstClick = isDouble ? std::nullopt : std::optional(event);
    Deliver(window, isDouble ? Message::DoubleClick : Message::ButtonDown, event);
}

// The grab reports a press on a foreign window to the popup.
bool NyInputRules::IsBesidePopups(NySystemWindow& window, const NyDisplayEvent& event) const
{
    const NySystemWindow* const active = desktop.ActiveWindow();
    return active && active->IsPopup()
        && !(window.IsPopup() && window.Bounds().Contains(event.pointer.position));
}

bool NyInputRules::IsOwnerOfActive(const NySystemWindow& window) const
{
    const NySystemWindow* owned = desktop.ActiveWindow();
    // Climbs from the active window through its owners, so an indirect owner counts too, but the
    // active window itself does not.
    while (owned && owned->owner != &window)
        owned = owned->owner;
    return owned != nullptr;
}

// As the second half of a double click does, in whatever window it lands.
bool NyInputRules::FollowsFirstClick(const NyDisplayEvent& press) const
{
    if (!firstClick || firstClick->button != press.button)
        return false;
    const NyWindowPoint distance = press.pointer.position - firstClick->pointer.position;
    // The unsigned difference survives the wrap of the server's time: from 4294967200 to 100 it is
    // 196 ms. The distance counts per axis, so (4, -4) still passes and (5, 0) does not.
    return press.time - firstClick->time <= DoubleClickTime
        && std::max(std::abs(distance.x), std::abs(distance.y)) <= DoubleClickDistance;
}

void NyInputRules::Release(NySystemWindow& window, const NyDisplayEvent& event)
{
    if (droppedButtons & BitOf(event.button))
        droppedButtons &= ~BitOf(event.button);
    else
        Deliver(PointerTarget(window), Message::ButtonUp, event);
}

void NyInputRules::Move(NySystemWindow& window, const NyDisplayEvent& event)
{
    const NySystemWindow::Watch watch = window.watch;
    // The capture ends at the first move with none of its buttons down, even if their release was
    // never seen. One that was taken without a button has 0 here and is not ended by moves.
    if (captureButtons != 0 && (event.pointer.modifiers & captureButtons) == 0)
        LoseCapture();
    // The receiver of CaptureLost may have destroyed or hidden the window.
    if (*watch && window.IsShown())
        Deliver(PointerTarget(window), Message::PointerMove, event);
}

void NyInputRules::SetCapture(NySystemWindow& window, bool captures)
{
    // A window can give up only its own capture, not one that another has taken since.
    if (!captures && capture != &window)
        return;
    const NySystemWindow* const loser = std::exchange(capture, captures ? &window : nullptr);
    captureButtons = captures ? Pointer().modifiers & NyModifier::AnyButton : 0;
    // Told last, when the new capture is complete, as the loser may call SetCapture itself. A
    // window that captures again is told nothing.
    if (loser && loser != &window)
        loser->Tell({Message::CaptureLost});
}

void NyInputRules::LoseCapture()
{
    captureButtons = 0;
    if (const NySystemWindow* const loser = std::exchange(capture, nullptr))
        loser->Tell({Message::CaptureLost});
}

// Space starts and stops a host's transport, so inside a host only what takes characters can take it.
void NyInputRules::KeyDown(NySystemWindow& window, const NyDisplayEvent& event)
{
    const NySystemWindow::Watch watch = window.watch;
    const std::uint64_t turn = desktop.turnCount;
    // A changed turn count means that a handler ran a nested loop. The rest of this key is then
    // out of date and is dropped.
    const auto isUndisturbed = [&] { return *watch && window.IsShown() && desktop.turnCount == turn; };

    keysOfHost[event.scanCode] = false;
    const bool isCharacterOnly = window.IsEmbedded() && event.key == NyKey::Space;
    bool isTaken = !isCharacterOnly && event.key != NyKey::None && Deliver(window, Message::KeyDown, event);
    // Each character is offered even after the key or an earlier character was taken.
    for (const char32_t character : event.text)
        isTaken |= isUndisturbed() && Deliver(window, Message::Character, event, character);

    // The host gets only what nobody took. A key that a program sent is not passed on, so the host
    // never gets its own back.
    if (isTaken || !isUndisturbed() || !window.IsEmbedded() || event.isSent || IsDeletingKey(event.key))
        return;
    // Remembered by scan code, so that the host also gets the release of each key whose press it
    // got.
    keysOfHost[event.scanCode] = true;
    desktop.Display().SendKey(window.TopLevel(), event);
}

void NyInputRules::KeyUp(NySystemWindow& window, const NyDisplayEvent& event)
{
    if (keysOfHost[event.scanCode] && !event.isSent) {
        keysOfHost[event.scanCode] = false;
        // A dialog or menu may have become active since the press, so the embedded window is
        // sought among the owners.
        const NySystemWindow* editor = &window;
        while (editor->owner)
            editor = editor->owner;
        if (editor->IsEmbedded())
            desktop.Display().SendKey(editor->TopLevel(), event);
    }
    // Space is left out as in KeyDown, so an embedded window gets no KeyUp for a KeyDown it never
    // had.
    if (event.key != NyKey::None && !(window.IsEmbedded() && event.key == NyKey::Space))
        Deliver(window, Message::KeyUp, event);
}

bool NyInputRules::Deliver(
    NySystemWindow& window, Message kind, const NyDisplayEvent& event, char32_t character)
{
    // Positions become relative to the window: the pointer at (130, 90) over an origin of (100,
    // 50) gives (30, 40). With a capture they may be negative or beyond its size.
    return window.Tell({
        .kind = kind,
        .position = event.pointer.position - window.Bounds().Origin(),
        .modifiers = event.pointer.modifiers,
        .button = event.button,
        .key = kind == Message::Character ? NyKey::None : event.key,
        .character = character,
        .wheel = event.wheel,
        .paths = event.paths,
    });
}

NyPointerState NyInputRules::Pointer()
{
    // Within a turn the known state is used again. Outside any loop nothing would renew it, so the
    // server is asked each time.
    if (!pointer || desktop.depth == 0)
        pointer = desktop.Display().GetPointer();
    return *pointer;
}

bool NyInputRules::Warp(NyWindowPoint position)
{
    const NyWindowPoint distance = position - Pointer().position;
    const std::optional<std::uint32_t> request = desktop.Display().WarpPointer(distance);
    if (!request)
        return false;
    // Events already on their way still have the old position; ShiftByWarps corrects them with
    // this entry.
    warps.push_back({*request, distance});
    // A second Warp in this turn measures its distance from here, not from where the pointer was
    // before.
    pointer->position = position;
    return true;
}

void NyInputRules::Reset()
{
    // Request numbers start anew with a new connection, so old warps would shift its events
    // wrongly.
    warps.clear();
    heldPress.reset();
    firstClick.reset();
}
