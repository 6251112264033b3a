/*
 * Plays a display server, its user and its clock in memory, so that window code runs without a
 * screen. User actions and window requests change the pointer, the focus and the window list, and
 * queue events through Report, which NextEvent hands out in order. Wait runs one queued step where
 * a loop would sleep; the clock moves only when a step or a caller moves it. Windows lie in one
 * vector from bottom to top, and a child's bounds are relative to its parent.
 */
#include "platform/window/NyMemoryDisplay.h"

#include "platform/window/NyWindowMessage.h"

#include <utility>

#include <poll.h>

namespace {

using Event = NyDisplayEvent::Kind;

constexpr int LongestRealWait = 60'000;
constexpr int RealSleep = 5;
constexpr int ClickPause = 1000;

// Alt gives no text. Ctrl with a letter gives its control code: for C, 67 - 65 + 1 = 3. Shift
// matters only for letters; other keys type themselves if they are in the list below, and nothing
// otherwise.
std::u32string TextOf(int key, std::uint8_t modifiers)
{
    const auto character = static_cast<char32_t>(key);
    const bool isLetter = key >= 'A' && key <= 'Z';
    if (modifiers & NyModifier::Alt)
        return {};
    if (modifiers & NyModifier::Ctrl)
        return isLetter ? std::u32string{character - 'A' + 1} : U"";
    if (isLetter)
        return {modifiers & NyModifier::Shift ? character : character - 'A' + 'a'};
    const bool typesItself =
        std::u32string_view(U"\b\t\r\x1B 0123456789").find(character) != std::u32string::npos;
    return typesItself ? std::u32string{character} : U"";
}

// Gives a key only where TextOf would give text for it: 'a' becomes 65 and '7' stays 55, but '!'
// gives None.
int KeyOf(char32_t character)
{
    const auto code =
        static_cast<int>(character >= 'a' && character <= 'z' ? character - 'a' + 'A' : character);
    return code < 128 && !TextOf(code, 0).empty() ? code : NyKey::None;
}

} // namespace

void NyMemoryDisplay::Then(std::function<void()> step)
{
    // True removes the step after its single run.
    steps.push_back([step = std::move(step)](int, int) {
        step();
        return true;
    });
}

void NyMemoryDisplay::ThenWait(int milliseconds)
{
    // The rest is kept between sleeps, and the clock never passes the loop's own timeout. With 100
    // to wait and a timeout of 30 at each sleep, it moves by 30, 30, 30 and 10.
    steps.push_back([this, rest = milliseconds](int, int timeout) mutable {
        const int time = timeout == Forever ? rest : std::min(rest, timeout);
        MoveClock(time);
        return (rest -= time) <= 0;
    });
}

void NyMemoryDisplay::ThenWaitUntil(std::function<bool()> condition)
{
    steps.push_back([this, isOver = std::move(condition), waited = 0](int wakeDescriptor, int) mutable {
        if (isOver())
            return true;
        pollfd wake{wakeDescriptor, POLLIN, 0};
        // Zero means that the time ran out without a wake-up. Only such quiet sleeps move the
        // clock and count towards the limit, so it gives up after 60000 / 5 = 12000 of them.
        if (poll(&wake, 1, RealSleep) == 0) {
            MoveClock(RealSleep);
            waited += RealSleep;
        }
        return waited >= LongestRealWait;
    });
}

bool NyMemoryDisplay::Wait(int wakeDescriptor, int timeout)
{
    if (steps.empty()) {
        if (onOutOfSteps)
            onOutOfSteps();
        // The result stays false even if the callback has queued new steps.
        return false;
    }
    Step step = std::move(steps.front()); // it may begin a loop that runs the next ones
    steps.pop_front();
    // An unfinished step goes back to the front, so that later steps can't overtake it.
    if (!step(wakeDescriptor, timeout))
        steps.push_front(std::move(step));
    return true;
}

std::optional<NyDisplayEvent> NyMemoryDisplay::NextEvent()
{
    if (events.empty() || !isConnected)
        return std::nullopt;
    NyDisplayEvent event = std::move(events.front());
    events.pop_front();
    return event;
}

// Stamps the event with the state of this moment, so callers must change the pointer or the
// sequence first. Foreign windows, unknown ones and 0 get nothing, which lets callers pass an id
// without checking it.
void NyMemoryDisplay::Report(NyWindowId window, NyDisplayEvent event)
{
    if (!IsOurs(window))
        return;
    event.window = window;
    event.sequence = sequence;
    event.time = static_cast<std::uint32_t>(now) + serverTimeAhead;
    event.pointer = pointer;
    event.origin = ScreenBounds(window).Origin();
    Queue(std::move(event));
}

// During a grab our own windows still get their events, and the grabbing window gets the rest.
// Without one, the window of the first press keeps the pointer until all buttons are up.
NyWindowId NyMemoryDisplay::PointerTarget() const
{
    const NyWindowId below = WindowAt(pointer.position);
    if (grab != 0)
        return IsOurs(below) ? below : grab;
    return pressed != 0 ? pressed : below;
}

void NyMemoryDisplay::MovePointer(NyWindowPoint position)
{
    pointer.position = position;
    const NyWindowId below = WindowAt(position);
    // The window left behind hears of it before the move is reported, even if it still holds the
    // pointer through a pressed button.
    if (below != hovered)
        Report(std::exchange(hovered, below), {Event::PointerLeave});
    Report(PointerTarget(), {Event::PointerMove});
}

// A foreign window takes the focus when it is clicked.
void NyMemoryDisplay::Press(NyMouseButton button)
{
    const NyWindowId target = PointerTarget();
    // Set before the report, so the event's pointer state already contains this button.
    pointer.modifiers |= static_cast<std::uint8_t>(button);
    // With a second button this changes nothing, since the target is then the pressed window
    // itself.
    if (grab == 0)
        pressed = target;
    if (IsOurs(target))
        Report(target, {.kind = Event::ButtonDown, .button = button});
    else
        SetFocus(target);
}

void NyMemoryDisplay::Release(NyMouseButton button)
{
    // Cleared before the report, while the pressed window is kept until after it: the event shows
    // the button as up and still reaches the window of the press.
    pointer.modifiers &= ~static_cast<std::uint8_t>(button);
    Report(PointerTarget(), {.kind = Event::ButtonUp, .button = button});
    if (pointer.modifiers & NyModifier::AnyButton)
        return;
    // The window got moves from outside during the drag, after its first PointerLeave, so it needs
    // another one now.
    if (const NyWindowId window = std::exchange(pressed, 0); window != hovered)
        Report(window, {Event::PointerLeave});
}

void NyMemoryDisplay::PauseBetweenClicks()
{
    // Moves only the time stamps of events. The clock stands still, so no timer comes due by it.
    serverTimeAhead += ClickPause;
}

void NyMemoryDisplay::Click(NyWindowPoint position, NyMouseButton button)
{
    PauseBetweenClicks();
    MovePointer(position);
    Press(button);
    Release(button);
}

// Only the first click begins with a pause, so both presses have the same time and place.
void NyMemoryDisplay::DoubleClick(NyWindowPoint position, NyMouseButton button)
{
    Click(position, button);
    Press(button);
    Release(button);
}

void NyMemoryDisplay::TurnWheel(int notches)
{
    Report(PointerTarget(), {.kind = Event::Wheel, .wheel = notches * WheelNotch});
}

void NyMemoryDisplay::HoldKeys(std::uint8_t modifiers)
{
    // Replaces the held keys but keeps the mouse buttons, which share the same bits.
    pointer.modifiers = (pointer.modifiers & NyModifier::AnyButton) | (modifiers & ~NyModifier::AnyButton);
}

// Goes to the focused window and is lost if that is foreign or 0. The scan code is the low byte of
// the key, the same as in ReleaseKey, so a press and its release match.
void NyMemoryDisplay::PressKey(int key, std::u32string text)
{
    Report(focus,
        {.kind = Event::KeyDown,
            .key = key,
            .text = std::move(text),
            .scanCode = static_cast<std::uint8_t>(key)});
}

void NyMemoryDisplay::ReleaseKey(int key)
{
    Report(focus, {.kind = Event::KeyUp, .key = key, .scanCode = static_cast<std::uint8_t>(key)});
}

void NyMemoryDisplay::HitKey(int key, std::uint8_t modifiers)
{
    // The given modifiers are added to those already held, and only the latter remain afterwards.
    const std::uint8_t held = pointer.modifiers;
    HoldKeys(held | modifiers);
    PressKey(key, TextOf(key, pointer.modifiers));
    ReleaseKey(key);
    HoldKeys(held);
}

// Leaves the modifiers alone: 'A' comes as key 65 with its text but without Shift. A character
// without a key still arrives as text, with the key None.
void NyMemoryDisplay::Type(std::u32string_view text)
{
    for (const char32_t character : text) {
        PressKey(KeyOf(character), {character});
        ReleaseKey(KeyOf(character));
    }
}

void NyMemoryDisplay::DropFiles(NyWindowPoint position, std::vector<std::string> paths)
{
    // Set directly, so a drop reports neither a move nor a leave.
    pointer.position = position;
    const Window* const window = Find(WindowAt(position));
    if (window && window->acceptsFiles)
        Report(window->id, {.kind = Event::FilesDropped, .paths = std::move(paths)});
}

// It is mapped at once, above all the others, and has no pixels. As it is foreign, Report queues
// nothing for it.
NyWindowId NyMemoryDisplay::CreateForeignWindow(NyWindowArea bounds, NyWindowId parent)
{
    const WindowSetup::Type type = parent != 0 ? WindowSetup::Type::Child : WindowSetup::Type::Managed;
    windows.push_back({.id = ++lastId, .setup = {type, parent, bounds}, .isForeign = true, .isMapped = true});
    return lastId;
}

void NyMemoryDisplay::Unmap(NyWindowId window)
{
    if (Window* const found = Edit(window))
        found->isMapped = false;
    // The focus may be on a child of the hidden window, so this asks whether it is still on the
    // screen.
    if (focus != 0 && !IsOnScreen(focus))
        SetFocus(0);
}

void NyMemoryDisplay::RequestClose(NyWindowId window)
{
    Report(window, {Event::CloseRequest});
}

// The pointer holds until a window is created or destroyed, since the vector may then move its
// elements.
const NyMemoryDisplay::Window* NyMemoryDisplay::Find(NyWindowId window) const
{
    const auto found = std::ranges::find(windows, window, &Window::id);
    return found == windows.end() ? nullptr : &*found;
}

// Searches from the newest window down. A child is created after its parent and is therefore found
// before it.
NyWindowId NyMemoryDisplay::WindowAt(NyWindowPoint position) const
{
    const auto topmost = std::find_if(windows.rbegin(), windows.rend(), [&](const Window& window) {
        return IsOnScreen(window.id) && ScreenBounds(window.id).Contains(position);
    });
    return topmost == windows.rend() ? 0 : topmost->id;
}

bool NyMemoryDisplay::IsOurs(NyWindowId window) const
{
    return Find(window) && !Find(window)->isForeign;
}

bool NyMemoryDisplay::IsOnScreen(NyWindowId window) const
{
    return Find(window) && Find(window)->isMapped && (ParentOf(window) == 0 || IsOnScreen(ParentOf(window)));
}

// Only a child has a parent here. A parent given in the setup of another type neither moves, hides
// nor destroys that window.
NyWindowId NyMemoryDisplay::ParentOf(NyWindowId window) const
{
    const Window* const found = Find(window);
    return found && found->setup.type == WindowSetup::Type::Child ? found->setup.parent : 0;
}

NyWindowArea NyMemoryDisplay::ScreenBounds(NyWindowId window) const
{
    const Window* const found = Find(window);
    if (!found)
        return {};
    // Adds up the origins to the top: a child at 10, 20 in a window at 100, 50 lies at 110, 70.
    // The empty area for an unknown id ends the recursion.
    return found->setup.bounds.At(found->setup.bounds.Origin() + ScreenBounds(ParentOf(window)).Origin());
}

NyWindowId NyMemoryDisplay::Create(const WindowSetup& setup)
{
    // Returns 0 on failure, which is never an id, since the first one is 1.
    if (!isConnected || (setup.type == WindowSetup::Type::Child && !Find(setup.parent)))
        return 0;
    windows.push_back({.id = ++lastId, .setup = setup});
    windows.back().pixels.resize(static_cast<std::size_t>(setup.bounds.width) * setup.bounds.height);
    return lastId;
}

void NyMemoryDisplay::Map(NyWindowId window)
{
    if (Window* const found = Edit(window)) {
        found->isMapped = true;
        found->isMinimized = false;
        Expose(window);
    }
}

// The window comes before its children, each with its whole area in its own coordinates. A hidden
// child is skipped together with all below it.
void NyMemoryDisplay::Expose(NyWindowId window)
{
    if (!IsOnScreen(window))
        return;
    Report(window, {.kind = Event::Exposed, .area = ScreenBounds(window).At({})});
    for (const Window& other : windows) {
        if (ParentOf(other.id) == window)
            Expose(other.id);
    }
}

void NyMemoryDisplay::Destroy(NyWindowId window)
{
    if (!Find(window))
        return;
    const auto findChild = [&] {
        return std::ranges::find_if(
            windows, [&](const Window& other) { return ParentOf(other.id) == window; });
    };
    // Searched anew each time, because the inner call erases from the vector and invalidates
    // iterators.
    for (auto child = findChild(); child != windows.end(); child = findChild())
        Destroy(child->id);

    // Must come before the erasure, as Report drops events for windows it can't find. The FocusOut
    // below needs the entry too.
    Report(window, {Event::Destroyed});
    if (focus == window)
        SetFocus(IsOnScreen(ParentOf(window)) ? ParentOf(window) : 0);
    // A remaining id would keep drawing the pointer's events to a window that is gone.
    for (NyWindowId* user : {&grab, &pressed, &hovered}) {
        if (*user == window)
            *user = 0;
    }
    std::erase_if(windows, [window](const Window& other) { return other.id == window; });
}

// A window forgets its picture with its size.
std::uint32_t NyMemoryDisplay::SetBounds(NyWindowId window, NyWindowArea bounds)
{
    // Counted even for an unknown window. The Configured event carries the number returned here,
    // so the caller can match it to this request.
    ++sequence;
    Window* const found = Edit(window);
    if (!found)
        return sequence;
    // Both areas are moved to the same origin, so only their sizes are compared; a mere move keeps
    // the picture.
    const bool isResized = std::exchange(found->setup.bounds, bounds).At({}) != bounds.At({});
    Report(window, {.kind = Event::Configured, .area = ScreenBounds(window)});
    if (isResized && !found->isForeign) {
        found->pixels.assign(static_cast<std::size_t>(bounds.width) * bounds.height, 0);
        Expose(window);
    }
    return sequence;
}

void NyMemoryDisplay::SetTitle(NyWindowId window, const std::string& title)
{
    if (Window* const found = Edit(window))
        found->title = title;
}

void NyMemoryDisplay::SetSizeLimits(NyWindowId window, NySizeLimits limits)
{
    if (Window* const found = Edit(window))
        found->sizeLimits = limits;
}

void NyMemoryDisplay::SetShape(NyWindowId window, std::span<const NyWindowArea> shape)
{
    if (Window* const found = Edit(window))
        found->shape.assign(shape.begin(), shape.end());
}

void NyMemoryDisplay::SetCursor(NyWindowId window, const NyCursorImage* cursor)
{
    if (Window* const found = Edit(window))
        found->cursor = cursor ? std::optional(*cursor) : std::nullopt;
}

void NyMemoryDisplay::AcceptFiles(NyWindowId window, bool accepts)
{
    if (Window* const found = Edit(window))
        found->acceptsFiles = accepts;
}

void NyMemoryDisplay::Minimize(NyWindowId window)
{
    // Set apart from isMapped, so a window hidden by Unmap alone doesn't count as minimized. Map
    // clears it.
    if (Window* const found = Edit(window))
        found->isMinimized = true;
    Unmap(window);
}

bool NyMemoryDisplay::IsMinimized(NyWindowId window)
{
    return Find(window) && Find(window)->isMinimized;
}

void NyMemoryDisplay::PutPixels(NyWindowId window, const std::uint32_t* pixels, int stride, NyWindowArea area)
{
    Window* const found = Edit(window);
    if (!found)
        return;
    // Keeps the copy inside the window's pixels. The source is addressed from the window's corner,
    // not the area's: with a stride of 200 pixels, an area at 10, 5 begins at 5 * 200 + 10 = 1010.
    area = area.Intersection(found->setup.bounds.At({}));
    for (std::ptrdiff_t y = area.y; y < area.y + area.height; ++y) {
        std::copy_n(pixels + y * stride + area.x, area.width,
            found->pixels.begin() + y * found->setup.bounds.width + area.x);
    }
    ++found->presentations;
    found->lastPresented = area;
}

std::optional<NyWindowPoint> NyMemoryDisplay::GetOrigin(NyWindowId window)
{
    return Find(window) ? std::optional(ScreenBounds(window).Origin()) : std::nullopt;
}

NyWindowId NyMemoryDisplay::FindTopLevel(NyWindowId window)
{
    if (!Find(window))
        return 0;
    return ParentOf(window) == 0 ? window : FindTopLevel(ParentOf(window));
}

void NyMemoryDisplay::SetFocus(NyWindowId window)
{
    // Zero takes the focus from all windows, while a window that is not on the screen can't get
    // it.
    if (window == focus || (window != 0 && !IsOnScreen(window)))
        return;
    // The focus has already changed when FocusOut is queued, and FocusOut comes before FocusIn. If
    // a foreign window is involved, only our side hears of it.
    Report(std::exchange(focus, window), {Event::FocusOut});
    Report(window, {Event::FocusIn});
}

void NyMemoryDisplay::SendKey(NyWindowId window, const NyDisplayEvent& key)
{
    // Only recorded for the caller to inspect; no event is queued.
    sentKeys.push_back(key);
    sentKeys.back().window = window;
}

void NyMemoryDisplay::GrabPointer(NyWindowId window)
{
    grab = window;
    // The grab replaces the hold of a pressed button. When 0 ends it, the pointer belongs to the
    // window below, even with a button still down.
    pressed = 0;
}

std::optional<std::uint32_t> NyMemoryDisplay::WarpPointer(NyWindowPoint distance)
{
    if (!canWarp)
        return std::nullopt;
    // Raised before the move, so the events of the warp carry the returned number and those queued
    // earlier a lower one.
    ++sequence;
    MovePointer(pointer.position + distance);
    return sequence;
}

bool NyMemoryDisplay::PutClipboard(const std::string& format, std::string bytes)
{
    // Replaces the whole clipboard, so it holds one format at a time. Without a connection the old
    // content stays.
    if (isConnected)
        clipboard = {{format, std::move(bytes)}};
    return isConnected;
}

std::optional<std::string> NyMemoryDisplay::GetClipboard(const std::string& format)
{
    const auto found = clipboard.find(format);
    return isConnected && found != clipboard.end() ? std::optional(found->second) : std::nullopt;
}

NyMemoryDesktop::NyMemoryDesktop(std::function<void()> afterEachTurn)
    : NyDesktop(
        [this] {
            auto made = std::make_unique<NyMemoryDisplay>();
            server = made.get();
            return made;
        },
        std::move(afterEachTurn))
{
    // By now the members are initialized. Had the factory run in the base constructor, the
    // initializer of server would have overwritten its pointer with null.
    Connect();
}

void NyMemoryDesktop::Settle()
{
    Wake();
    while (Turn()) { }
}

void NyMemoryDesktop::Pass(int milliseconds)
{
    Settle();
    // Single milliseconds let work that comes due midway see the clock at its own time: what is
    // due after 3 of 10 runs at 3, not at 10.
    for (int i = 0; i < milliseconds; ++i) {
        server->MoveClock(1);
        while (Turn()) { }
    }
}
