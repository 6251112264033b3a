/*
 * Talks to an X server through xcb and presents it as an NyDisplay. NextEvent takes raw events
 * from the connection and Translate sorts them: some become an NyDisplayEvent for the caller,
 * others are consumed by the selections or the keyboard. In the other direction, methods send
 * requests for windows, shapes, focus and pointer, and those that need an answer wait for the
 * server's reply. What belongs to the window manager is not done directly but asked for with
 * messages to the root window. All parts share one connection, and ConnectToXServer is the way in
 * from outside.
 */
#include "platform/window/NyWindowMessage.h"
#include "platform/window/xcb/NyXcbKeyboard.h"
#include "platform/window/xcb/NyXcbPixels.h"
#include "platform/window/xcb/NyXcbSelections.h"

#include <xcb/randr.h>
#include <xcb/shape.h>

namespace {

using Kind = NyDisplayEvent::Kind;

// GrabPointer uses this mask too, and a pointer grab accepts pointer events only. Key or exposure
// bits therefore belong in WindowEvents, or the server would refuse the grab.
constexpr std::uint16_t PointerEvents = XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE
    | XCB_EVENT_MASK_POINTER_MOTION | XCB_EVENT_MASK_LEAVE_WINDOW;
// Structure events bring the Configured and Destroyed kinds. Client messages and selection events
// need no bit here, since the server delivers them regardless of the mask.
constexpr std::uint32_t WindowEvents = PointerEvents | XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE
    | XCB_EVENT_MASK_FOCUS_CHANGE | XCB_EVENT_MASK_EXPOSURE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
// The same number serves in both directions: Minimize sends it in a request, and IsMinimized finds
// it in the property that the window manager writes.
constexpr std::uint32_t IconicState = 3;

// X reports the state as it was just before an event, so the button or modifier key that caused
// the event is not yet counted. ButtonEvent and the keyboard's Translate correct that afterwards.
std::uint8_t ModifiersOf(std::uint16_t state)
{
    constexpr std::pair<std::uint16_t, std::uint8_t> Bits[] = {
        {XCB_KEY_BUT_MASK_BUTTON_1, NyModifier::LeftButton},
        {XCB_KEY_BUT_MASK_BUTTON_2, NyModifier::MiddleButton},
        {XCB_KEY_BUT_MASK_BUTTON_3, NyModifier::RightButton},
        {XCB_KEY_BUT_MASK_CONTROL, NyModifier::Ctrl},
        {XCB_KEY_BUT_MASK_MOD_1, NyModifier::Alt},
        {XCB_KEY_BUT_MASK_SHIFT, NyModifier::Shift},
    };
    std::uint8_t modifiers = 0;
    for (const auto& [theirs, ours] : Bits)
        modifiers |= state & theirs ? ours : 0;
    return modifiers;
}

// Keys, buttons and movements have these in common.
template <class Input>
NyDisplayEvent InputEvent(Kind kind, const Input& input)
{
    // Positions are relative to the root. Subtracting the position within the window gives the
    // window's own corner without asking the server: a pointer at 500 on the root and 20 in the
    // window means an origin of 480.
    return {
        .kind = kind,
        .window = input.event,
        .time = input.time,
        .pointer = {{input.root_x, input.root_y}, ModifiersOf(input.state)},
        .origin = {input.root_x - input.event_x, input.root_y - input.event_y},
    };
}

// X has no wheel event: each notch is a press and a release of button 4 or 5. The press becomes
// the Wheel event, and the release falls through to the range check below and is dropped.
std::optional<NyDisplayEvent> ButtonEvent(Kind kind, const xcb_button_press_event_t& input)
{
    constexpr NyMouseButton Buttons[] = {NyMouseButton::Left, NyMouseButton::Middle, NyMouseButton::Right};
    constexpr int WheelUp = 4;
    constexpr int WheelDown = 5;
    NyDisplayEvent event = InputEvent(kind, input);
    if (kind == Kind::ButtonDown && (input.detail == WheelUp || input.detail == WheelDown)) {
        event.kind = Kind::Wheel;
        event.wheel = input.detail == WheelUp ? WheelNotch : -WheelNotch;
        return event;
    }
    // Button numbers start at 1. Whatever lies beyond the three known buttons, such as 6 and 7,
    // yields no event.
    if (input.detail < 1 || input.detail > std::size(Buttons))
        return std::nullopt;
    event.button = Buttons[input.detail - 1];
    const auto bit = static_cast<std::uint8_t>(event.button);
    // The button's value doubles as its modifier bit, so NyMouseButton and NyModifier must agree.
    // The bit is cleared and then set only for a press, because the server's state predates the
    // event: a released left button would otherwise still count as held.
    event.pointer.modifiers = (event.pointer.modifiers & ~bit) | (kind == Kind::ButtonDown ? bit : 0);
    return event;
}

// A window manager grabs the pointer for a moment at every click.
std::optional<NyDisplayEvent> LeaveEvent(const xcb_leave_notify_event_t& input)
{
    if (input.mode == XCB_NOTIFY_MODE_GRAB)
        return std::nullopt;
    return InputEvent(Kind::PointerLeave, input);
}

// The window under the pointer is told as well when the focus of an ancestor changes.
std::optional<NyDisplayEvent> FocusEvent(Kind kind, const xcb_focus_in_event_t& focus)
{
    if (focus.detail == XCB_NOTIFY_DETAIL_POINTER)
        return std::nullopt;
    return NyDisplayEvent{kind, focus.event};
}

class NyXcbDisplay final : public NyDisplay {
public:
    bool IsConnected() const override { return server.IsAlive(); }
    std::optional<NyDisplayEvent> NextEvent() override;
    bool Wait(int wakeDescriptor, int timeout) override;
    // The server handles requests in order, so once it has answered this one it has also handled
    // all those sent before it.
    void Synchronize() override { GetFocus(); }

    NyWindowId Create(const WindowSetup& setup) override;
    void Map(NyWindowId window) override { xcb_map_window(server, window); }
    void Destroy(NyWindowId window) override { xcb_destroy_window(server, window); }
    std::uint32_t SetBounds(NyWindowId window, NyWindowArea bounds) override;
    void SetSizeLimits(NyWindowId window, NySizeLimits limits) override;
    void SetTitle(NyWindowId window, const std::string& title) override;
    void SetShape(NyWindowId window, std::span<const NyWindowArea> shape) override;
    void SetCursor(NyWindowId window, const NyCursorImage* image) override;
    void AcceptFiles(NyWindowId window, bool accepts) override { selections.AcceptFiles(window, accepts); }
    bool MoveWithPointer(NyWindowId window) override;
    void Minimize(NyWindowId window) override;
    void LeaveFullScreen(NyWindowId window) override;
    void PutPixels(NyWindowId window, const std::uint32_t* picture, int stride, NyWindowArea area) override
    {
        pixels.Put(window, picture, stride, area);
    }

    bool IsViewable(NyWindowId window) override;
    bool IsMinimized(NyWindowId window) override;
    bool IsManaged(NyWindowId topLevel) override;
    std::optional<NyWindowPoint> GetOrigin(NyWindowId window) override;
    NyWindowId FindTopLevel(NyWindowId window) override;
    std::vector<Monitor> GetMonitors() override;

    void SetFocus(NyWindowId window) override;
    NyWindowId GetFocus() override;
    void SendKey(NyWindowId window, const NyDisplayEvent& key) override;
    NyPointerState GetPointer() override;
    void GrabPointer(NyWindowId window) override;
    std::optional<std::uint32_t> WarpPointer(NyWindowPoint distance) override;

    bool PutClipboard(const std::string& format, std::string bytes) override
    {
        return selections.PutClipboard(format, std::move(bytes));
    }
    std::optional<std::string> GetClipboard(const std::string& format) override
    {
        return selections.GetClipboard(format);
    }

private:
    std::optional<NyDisplayEvent> Translate(const xcb_generic_event_t& event);
    NyDisplayEvent KeyEvent(Kind kind, const xcb_key_press_event_t& input);
    NyDisplayEvent ConfigureEvent(const xcb_configure_notify_event_t& change);
    std::optional<NyDisplayEvent> MessageEvent(const xcb_client_message_event_t& message);
    void SetAtom(NyWindowId window, std::string_view property, std::string_view value);
    void DescribeDialog(NyWindowId window, const WindowSetup& setup);
    std::vector<xcb_randr_monitor_info_t> ListMonitors();
    std::vector<NyWindowArea> GetMonitorBounds();
    NyWindowArea GetWorkArea();
    void AskWindowManager(const xcb_client_message_event_t& message);
    bool IsWayland();
    bool IsXWayland();

    // The connection must stay the first member: the three below are constructed with it, and as
    // members are destroyed in reverse order it also outlives them.
    NyXcbConnection server;
    NyXcbPixels pixels{server};
    NyXcbKeyboard keyboard{server};
    NyXcbSelections selections{server};
    // Empty until IsWayland is first called, then fixed for the life of the display.
    std::optional<bool> isWayland;
};

// Loops past raw events that mean nothing to the caller, so an empty result means that the
// connection had no more to give, not that one event was ignored. Clipboard requests and keyboard
// changes are also handled inside this loop, and so depend on its being called.
std::optional<NyDisplayEvent> NyXcbDisplay::NextEvent()
{
    while (const NyXcbEvent raw = server.NextEvent()) {
        if (std::optional<NyDisplayEvent> event = Translate(*raw)) {
            // The number of the last request the server had handled when it made the event.
            // Callers can compare it with what SetBounds and WarpPointer return, to tell whether
            // an event is older than their request.
            event->sequence = raw->full_sequence;
            event->isSent = NyXcbConnection::IsSent(*raw);
            return event;
        }
    }
    return std::nullopt;
}

// Without a descriptor nothing can wake the sleeper from outside, so the caller's timeout is
// replaced by a short one: with -1 and 500, Sleep gets 20.
bool NyXcbDisplay::Wait(int wakeDescriptor, int timeout)
{
    constexpr int TimeWithoutDescriptor = 20; // the process had none left
    server.Sleep(wakeDescriptor, wakeDescriptor < 0 ? TimeWithoutDescriptor : timeout);
    return true;
}

// Errors come here too, and are ignored: any window may have died with its parent.
std::optional<NyDisplayEvent> NyXcbDisplay::Translate(const xcb_generic_event_t& event)
{
    // xcb declares the release events as other names for the press events, and focus-out for
    // focus-in, which is why one function can take both of a pair.
    switch (NyXcbConnection::TypeOf(event)) {
    case XCB_BUTTON_PRESS:
        return ButtonEvent(Kind::ButtonDown, As<xcb_button_press_event_t>(event));
    case XCB_BUTTON_RELEASE:
        return ButtonEvent(Kind::ButtonUp, As<xcb_button_release_event_t>(event));
    case XCB_MOTION_NOTIFY:
        return InputEvent(Kind::PointerMove, As<xcb_motion_notify_event_t>(event));
    case XCB_LEAVE_NOTIFY:
        return LeaveEvent(As<xcb_leave_notify_event_t>(event));
    case XCB_KEY_PRESS:
        return KeyEvent(Kind::KeyDown, As<xcb_key_press_event_t>(event));
    case XCB_KEY_RELEASE:
        return KeyEvent(Kind::KeyUp, As<xcb_key_release_event_t>(event));
    case XCB_FOCUS_IN:
        return FocusEvent(Kind::FocusIn, As<xcb_focus_in_event_t>(event));
    case XCB_FOCUS_OUT:
        return FocusEvent(Kind::FocusOut, As<xcb_focus_out_event_t>(event));
    // One event for each rectangle: when the server reports three exposed parts, the caller gets
    // three events and no union of them.
    case XCB_EXPOSE: {
        const auto& expose = As<xcb_expose_event_t>(event);
        return NyDisplayEvent{.kind = Kind::Exposed,
            .window = expose.window,
            .area = {expose.x, expose.y, expose.width, expose.height}};
    }
    case XCB_CONFIGURE_NOTIFY:
        return ConfigureEvent(As<xcb_configure_notify_event_t>(event));
    case XCB_DESTROY_NOTIFY:
        return NyDisplayEvent{Kind::Destroyed, As<xcb_destroy_notify_event_t>(event).window};
    case XCB_CLIENT_MESSAGE:
        return MessageEvent(As<xcb_client_message_event_t>(event));
    // Another program wants the clipboard's content or dragged data. It is answered on the spot,
    // and the caller of NextEvent hears nothing of it.
    case XCB_SELECTION_REQUEST:
        selections.Serve(As<xcb_selection_request_event_t>(event));
        return std::nullopt;
    case XCB_SELECTION_CLEAR:
        selections.LoseClipboard();
        return std::nullopt;
    default:
        // The server assigns the number of keyboard extension events at run time, so no case label
        // can name it. The keyboard compares the type itself and ignores the rest.
        keyboard.Notice(event);
        return std::nullopt;
    }
}

// The scan code and the raw state must be filled in before the keyboard translates, as it works
// from them. SendKey later needs the same two to pass the key on.
NyDisplayEvent NyXcbDisplay::KeyEvent(Kind kind, const xcb_key_press_event_t& input)
{
    NyDisplayEvent event = InputEvent(kind, input);
    event.scanCode = input.detail;
    event.keyState = input.state;
    keyboard.Translate(event);
    return event;
}

// The event's own position may be that in a window manager's frame.
NyDisplayEvent NyXcbDisplay::ConfigureEvent(const xcb_configure_notify_event_t& change)
{
    // This waits for the server and tells where the window is now, which may be newer than the
    // size in the event. If the window is already gone, the event's own position has to do.
    const NyWindowPoint origin = GetOrigin(change.window).value_or(NyWindowPoint{change.x, change.y});
    return {.kind = Kind::Configured,
        .window = change.window,
        .area = {origin.x, origin.y, change.width, change.height}};
}

std::optional<NyDisplayEvent> NyXcbDisplay::MessageEvent(const xcb_client_message_event_t& message)
{
    // The message type only says that some protocol is meant; the first number says which. Other
    // messages are offered to the drag and drop code.
    if (message.type == server.Atom("WM_PROTOCOLS")
        && message.data.data32[0] == server.Atom("WM_DELETE_WINDOW"))
        return NyDisplayEvent{Kind::CloseRequest, message.window};
    std::optional<NyDisplayEvent> drop = selections.FollowDrag(message);
    // A drop gets the window's origin here. If the window has vanished meanwhile, the default
    // point is used.
    if (drop)
        drop->origin = GetOrigin(drop->window).value_or(NyWindowPoint{});
    return drop;
}

// With a visual, a colour map and a border pixel of its own, a window fits into any parent.
NyWindowId NyXcbDisplay::Create(const WindowSetup& setup)
{
    if (pixels.visual == XCB_NONE)
        return 0;
    // The names are bound by position, so they must follow the order in which WindowSetup declares
    // its fields.
    const auto& [type, parent, bounds, isMenu] = setup;
    const xcb_window_t window = xcb_generate_id(server);
    // The server reads these values in the order of the mask's bits, lowest first: border pixel,
    // override redirect, event mask, colour map. A new attribute must be inserted at its bit's
    // place, or the others are misread. Override redirect is 1 for unmanaged windows, which the
    // window manager then leaves alone.
    const std::uint32_t values[] = {0, type == WindowSetup::Type::Unmanaged, WindowEvents, pixels.colorMap};
    // Only a child is created inside its parent. For the other types the window lies directly
    // below the root, and a managed one treats the parent as its owner.
    const auto request = xcb_create_window_checked(server, NyXcbPixels::Depth, window,
        type == WindowSetup::Type::Child ? parent : server.screen.root, bounds.x, bounds.y, bounds.width,
        bounds.height, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, pixels.visual,
        XCB_CW_BORDER_PIXEL | XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK | XCB_CW_COLORMAP, values);
    // The check waits for the server, so that a bad parent or a size of zero is noticed here and
    // gives 0. A lost connection produces no error record, hence the second test.
    if (NyXcbRecord(xcb_request_check(server, request)) || !IsConnected())
        return 0;
    // The window is not mapped yet, and must not be before this: window managers read these
    // properties when it is mapped.
    if (type == WindowSetup::Type::Managed)
        DescribeDialog(window, setup);
    if (isMenu) // for compositors
        SetAtom(window, "_NET_WM_WINDOW_TYPE", "_NET_WM_WINDOW_TYPE_POPUP_MENU");
    return window;
}

void NyXcbDisplay::SetAtom(NyWindowId window, std::string_view property, std::string_view value)
{
    server.SetNumbers(window, server.Atom(property), XCB_ATOM_ATOM, {server.Atom(value)});
}

// Without a frame, and above its owner.
void NyXcbDisplay::DescribeDialog(NyWindowId window, const WindowSetup& setup)
{
    SetAtom(window, "_NET_WM_WINDOW_TYPE", "_NET_WM_WINDOW_TYPE_DIALOG");
    SetAtom(window, "WM_PROTOCOLS", "WM_DELETE_WINDOW");
    // Without an owner the window keeps its own place in the taskbar, as there would be no other
    // way back to it there.
    if (setup.parent != 0) {
        // Writing the state directly works only because the window is still unmapped. Afterwards
        // it belongs to the window manager and has to be requested, as LeaveFullScreen does.
        SetAtom(window, "_NET_WM_STATE", "_NET_WM_STATE_SKIP_TASKBAR");
        server.SetNumbers(window, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW, {setup.parent});
    }

    constexpr std::uint32_t NamesDecorations = 2;
    const xcb_atom_t frameHints = server.Atom("_MOTIF_WM_HINTS");
    // The first number says that only the decorations field counts, and the 0 in that field asks
    // for none.
    server.SetNumbers(window, frameHints, frameHints, {NamesDecorations, 0, 0, 0, 0});
}

// The same hints ask that the window stands exactly where it was put. They claim no size of the user's: a
// window manager may then take the bounds from their obsolete fields.
void NyXcbDisplay::SetSizeLimits(NyWindowId window, NySizeLimits limits)
{
    enum : std::uint32_t { UserPosition = 1, NamesMin = 16, NamesMax = 32, NamesGravity = 512 };
    // Positions in the property's 18 numbers. Those left out stay 0, and no flag claims them.
    // Equal minimum and maximum, such as 400 and 400, ask for a fixed width.
    enum Field { Flags = 0, MinWidth = 5, MinHeight, MaxWidth, MaxHeight, Gravity = 17, FieldCount };
    std::vector<std::uint32_t> hints(FieldCount);
    hints[Flags] = UserPosition | NamesMin | NamesMax | NamesGravity;
    hints[MinWidth] = limits.minWidth;
    hints[MinHeight] = limits.minHeight;
    hints[MaxWidth] = limits.maxWidth;
    hints[MaxHeight] = limits.maxHeight;
    // With static gravity the position means the window's own corner, even if a window manager
    // puts a frame around it.
    hints[Gravity] = XCB_GRAVITY_STATIC;
    server.SetNumbers(window, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, hints);
}

// Only queues the request and returns its number. An event with a lower sequence was made before
// the server handled the change and may still carry the old bounds.
std::uint32_t NyXcbDisplay::SetBounds(NyWindowId window, NyWindowArea bounds)
{
    constexpr std::uint16_t Fields =
        XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y | XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT;
    const std::int32_t values[] = {bounds.x, bounds.y, bounds.width, bounds.height};
    return xcb_configure_window(server, window, Fields, values).sequence;
}

void NyXcbDisplay::SetTitle(NyWindowId window, const std::string& title)
{
    // The older property is written for window managers that don't know the newer one. Both carry
    // the same UTF-8 bytes and type.
    for (const xcb_atom_t property : {xcb_atom_t{XCB_ATOM_WM_NAME}, server.Atom("_NET_WM_NAME")})
        server.SetBytes(window, property, server.Atom("UTF8_STRING"), title);
}

void NyXcbDisplay::SetShape(NyWindowId window, std::span<const NyWindowArea> shape)
{
    if (!server.Has(xcb_shape_id))
        return;
    // An empty list takes the shape away and gives back the full rectangle; it does not make the
    // window vanish.
    if (shape.empty()) {
        xcb_shape_mask(server, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_BOUNDING, window, 0, 0, XCB_NONE);
        return;
    }
    std::vector<xcb_rectangle_t> rectangles;
    for (const NyWindowArea& area : shape) {
        rectangles.push_back({static_cast<std::int16_t>(area.x), static_cast<std::int16_t>(area.y),
            static_cast<std::uint16_t>(area.width), static_cast<std::uint16_t>(area.height)});
    }
    // A request has a limited length, so long lists are split. The first part replaces the old
    // shape and the later ones add to it: if 1000 fitted, 2500 rectangles would go as 1000 set,
    // then 1000 and 500 united.
    constexpr std::size_t MostInRequest = NyXcbConnection::LongestData / sizeof(xcb_rectangle_t);
    for (std::size_t first = 0; first < rectangles.size(); first += MostInRequest) {
        xcb_shape_rectangles(server, first == 0 ? XCB_SHAPE_SO_SET : XCB_SHAPE_SO_UNION,
            XCB_SHAPE_SK_BOUNDING, XCB_CLIP_ORDERING_UNSORTED, window, 0, 0,
            std::min(MostInRequest, rectangles.size() - first), &rectangles[first]);
    }
}

// The window keeps the cursor alive.
void NyXcbDisplay::SetCursor(NyWindowId window, const NyCursorImage* image)
{
    // Without an image the window is given no cursor of its own and shows its parent's.
    const xcb_cursor_t cursor = image ? pixels.MakeCursor(*image) : XCB_NONE;
    xcb_change_window_attributes(server, window, XCB_CW_CURSOR, &cursor);
    if (cursor != XCB_NONE)
        xcb_free_cursor(server, cursor);
}

// Some Wayland compositors ignore it when a window moves itself.
bool NyXcbDisplay::MoveWithPointer(NyWindowId window)
{
    enum : std::uint32_t { Move = 8, LeftButton = 1, FromProgram = 1 };
    if (!IsWayland())
        return false;
    const NyWindowPoint pointer = GetPointer().position;
    // The window manager has to grab the pointer itself to follow it, and cannot while this
    // program still holds it. The position is read first, as the message needs it.
    xcb_ungrab_pointer(server, XCB_CURRENT_TIME); // also the one that a press has by itself
    AskWindowManager(server.MakeMessage(window, "_NET_WM_MOVERESIZE",
        {static_cast<std::uint32_t>(pointer.x), static_cast<std::uint32_t>(pointer.y), Move, LeftButton,
            FromProgram}));
    return true;
}

void NyXcbDisplay::Minimize(NyWindowId window)
{
    // This is only a wish. Whether it was granted shows later, through IsMinimized.
    AskWindowManager(server.MakeMessage(window, "WM_CHANGE_STATE", {IconicState}));
}

void NyXcbDisplay::LeaveFullScreen(NyWindowId window)
{
    enum : std::uint32_t { Remove = 0, OnlyOne = 0, FromProgram = 1 };
    AskWindowManager(server.MakeMessage(
        window, "_NET_WM_STATE", {Remove, server.Atom("_NET_WM_STATE_FULLSCREEN"), OnlyOne, FromProgram}));
}

// The message names the window concerned but goes to the root, where the window manager has
// selected these events. Sent to the window itself, it would come back to this program.
void NyXcbDisplay::AskWindowManager(const xcb_client_message_event_t& message)
{
    server.Send(server.screen.root, message,
        XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY);
}

// Viewable means that the window and all its ancestors are mapped, so a mapped child in a hidden
// parent gives false. So does a window that no longer exists, as its reply is null.
bool NyXcbDisplay::IsViewable(NyWindowId window)
{
    const NyXcbRecord reply(
        xcb_get_window_attributes_reply(server, xcb_get_window_attributes(server, window), nullptr));
    return reply && reply->map_state == XCB_MAP_STATE_VIEWABLE;
}

bool NyXcbDisplay::IsMinimized(NyWindowId window)
{
    const std::vector<std::uint32_t> state = server.GetNumbers(window, "WM_STATE");
    return !state.empty() && state.front() == IconicState;
}

// The list is kept by the window manager. Without one it is empty, and no window counts as
// managed.
bool NyXcbDisplay::IsManaged(NyWindowId topLevel)
{
    const std::vector<std::uint32_t> managed = server.GetNumbers(server.screen.root, "_NET_CLIENT_LIST");
    return std::ranges::find(managed, topLevel) != managed.end();
}

// Asks where the window's point 0, 0 lies on the root, which takes all parents and frames into
// account. Empty if the window is gone or the connection lost.
std::optional<NyWindowPoint> NyXcbDisplay::GetOrigin(NyWindowId window)
{
    const auto request = xcb_translate_coordinates(server, window, server.screen.root, 0, 0);
    const NyXcbRecord reply(xcb_translate_coordinates_reply(server, request, nullptr));
    return reply ? std::optional(NyWindowPoint{reply->dst_x, reply->dst_y}) : std::nullopt;
}

// The first that a window manager has marked, else the last below the root.
NyWindowId NyXcbDisplay::FindTopLevel(NyWindowId window)
{
    // Take a child in a dialog in a frame below the root. If the dialog has the mark, the walk
    // ends there; if nothing has it, the walk goes on to the frame and returns that.
    while (server.GetNumbers(window, "WM_STATE").empty()) {
        const NyXcbRecord tree(xcb_query_tree_reply(server, xcb_query_tree(server, window), nullptr));
        // Either the window died during the walk or it was the root itself, which has no parent.
        if (!tree || tree->parent == XCB_NONE)
            return 0;
        if (tree->parent == tree->root)
            break;
        window = tree->parent;
    }
    return window;
}

std::vector<NyDisplay::Monitor> NyXcbDisplay::GetMonitors()
{
    const NyWindowArea workArea = GetWorkArea(); // one for all monitors
    std::vector<Monitor> monitors;
    for (const NyWindowArea& bounds : GetMonitorBounds()) {
        const NyWindowArea usable = bounds.Intersection(workArea);
        // With a work area of {0, 30, 3840, 1050}, a monitor of {0, 0, 1920, 1080} keeps {0, 30,
        // 1920, 1050}. A monitor outside the work area, or an unknown work area, leaves an empty
        // intersection, and then the whole monitor counts as usable.
        monitors.push_back({bounds, usable.IsEmpty() ? bounds : usable});
    }
    return monitors;
}

std::vector<xcb_randr_monitor_info_t> NyXcbDisplay::ListMonitors()
{
    // A function, so that the request is sent only when the extension exists: xcb shuts down the
    // connection over a request to a missing one.
    const auto list = [&] { return xcb_randr_get_monitors(server, server.screen.root, true); };
    const NyXcbRecord reply(
        server.Has(xcb_randr_id) ? xcb_randr_get_monitors_reply(server, list(), nullptr) : nullptr);
    std::vector<xcb_randr_monitor_info_t> all;
    auto monitors =
        reply ? xcb_randr_get_monitors_monitors_iterator(reply.get()) : xcb_randr_monitor_info_iterator_t{};
    // Each monitor is followed by a list of outputs of varying length, so the iterator must do the
    // stepping. The fixed part is copied, because the data belongs to the reply, which ends with
    // this method.
    for (; monitors.rem > 0; xcb_randr_monitor_info_next(&monitors))
        all.push_back(*monitors.data);
    return all;
}

std::vector<NyWindowArea> NyXcbDisplay::GetMonitorBounds()
{
    constexpr NyWindowArea WithoutServer{0, 0, 1920, 1080};
    std::vector<NyWindowArea> all;
    for (const xcb_randr_monitor_info_t& monitor : ListMonitors()) {
        // The primary monitor goes to the front and the others keep their order: A, B, C with B as
        // primary become B, A, C.
        all.insert(
            monitor.primary ? all.begin() : all.end(), {monitor.x, monitor.y, monitor.width, monitor.height});
    }
    // Without any monitors from the extension, the whole screen counts as one, so the list is
    // never empty.
    if (all.empty()) {
        const NyWindowArea screen{0, 0, server.screen.width_in_pixels, server.screen.height_in_pixels};
        all.push_back(screen.IsEmpty() ? WithoutServer : screen);
    }
    return all;
}

// Empty when no window manager says it.
NyWindowArea NyXcbDisplay::GetWorkArea()
{
    const std::vector<std::uint32_t> current = server.GetNumbers(server.screen.root, "_NET_CURRENT_DESKTOP");
    const std::vector<std::uint32_t> areas = server.GetNumbers(server.screen.root, "_NET_WORKAREA");
    // The property holds four numbers for each desktop. Desktop 2 starts at index 8 and needs at
    // least 12 numbers; a missing or shorter list gives the empty area. The first desktop is
    // assumed if the current one is unknown.
    const std::size_t first = current.empty() ? 0 : std::size_t{current.front()} * 4;
    if (first + 4 > areas.size())
        return {};
    // X coordinates have 16 bits. The cast restores the sign, so 0xFFFFFFF6 becomes -10.
    const auto number = [&](std::size_t i) -> int { return static_cast<std::int16_t>(areas[first + i]); };
    return {number(0), number(1), number(2), number(3)};
}

// Not with the time of the press: a host that takes the focus at the same press would then win.
void NyXcbDisplay::SetFocus(NyWindowId window)
{
    // Should the window become unviewable later, the focus passes to its parent. The server
    // refuses the focus to a window that is not viewable, and that error ends up ignored in
    // Translate.
    xcb_set_input_focus(server, XCB_INPUT_FOCUS_PARENT, window, XCB_CURRENT_TIME);
}

// X can also answer with None or PointerRoot, so a result other than 0 need not be a real window.
NyWindowId NyXcbDisplay::GetFocus()
{
    const NyXcbRecord reply(xcb_get_input_focus_reply(server, xcb_get_input_focus(server), nullptr));
    return reply ? reply->focus : 0;
}

void NyXcbDisplay::SendKey(NyWindowId window, const NyDisplayEvent& key)
{
    if (window == 0)
        return; // would mean the window under the pointer
    xcb_key_press_event_t event{};
    event.response_type = key.kind == Kind::KeyDown ? XCB_KEY_PRESS : XCB_KEY_RELEASE;
    // The scan code and state are passed on raw, as they arrived, so that the receiver can apply
    // its own keyboard map.
    event.detail = key.scanCode;
    event.time = key.time;
    event.root = server.screen.root;
    event.event = window;
    event.root_x = static_cast<std::int16_t>(key.pointer.position.x);
    event.root_y = static_cast<std::int16_t>(key.pointer.position.y);
    event.state = key.keyState;
    event.same_screen = true;
    server.Send(window, event);
}

NyPointerState NyXcbDisplay::GetPointer()
{
    const NyXcbRecord reply(
        xcb_query_pointer_reply(server, xcb_query_pointer(server, server.screen.root), nullptr));
    return reply ? NyPointerState{{reply->root_x, reply->root_y}, ModifiersOf(reply->mask)}
                 : NyPointerState{};
}

// A refused grab is done without. Letting go must not wait for the end of the handler that is running.
void NyXcbDisplay::GrabPointer(NyWindowId window)
{
    // Window 0 means letting go.
    if (window == 0) {
        xcb_ungrab_pointer(server, XCB_CURRENT_TIME);
    } else {
        // With owner events on, this program's other windows still get the events above them, and
        // the rest go to the given window. The asynchronous modes keep input flowing during the
        // grab.
        const auto request = xcb_grab_pointer(server, true, window, PointerEvents, XCB_GRAB_MODE_ASYNC,
            XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_CURRENT_TIME);
        // The reply is given up without waiting; otherwise xcb would store it for good.
        xcb_discard_reply(server, request.sequence);
    }
    xcb_flush(server);
}

// With neither a source nor a target window, the pointer moves by the distance from where it is.
// The returned number lets the caller tell movements before the warp from those after it; an empty
// result means that no warp was sent.
std::optional<std::uint32_t> NyXcbDisplay::WarpPointer(NyWindowPoint distance)
{
    if (IsWayland() || !IsConnected())
        return std::nullopt;
    return xcb_warp_pointer(server, XCB_NONE, XCB_NONE, 0, 0, 0, 0, distance.x, distance.y).sequence;
}

// Under Wayland a warp moves only the X server's idea of the pointer. The variable also reaches programs on
// other servers, but a compositor always brings a window manager.
bool NyXcbDisplay::IsWayland()
{
    if (isWayland)
        return *isWayland;
    const char* const compositor = std::getenv("WAYLAND_DISPLAY");
    const bool isNamed = compositor && *compositor != 0;
    // The window manager's property is fetched only if the variable is set and the server did not
    // already prove to be XWayland. The answer is stored, since finding it takes several waits for
    // the server.
    return isWayland.emplace(IsXWayland()
        || (isNamed && !server.GetNumbers(server.screen.root, "_NET_SUPPORTING_WM_CHECK").empty()));
}

// An extension gives it away. Older versions lack that, but most of them name their monitors so.
bool NyXcbDisplay::IsXWayland()
{
    constexpr std::string_view Name = "XWAYLAND";
    const NyXcbRecord extension(
        xcb_query_extension_reply(server, xcb_query_extension(server, Name.size(), Name.data()), nullptr));
    // The monitors are listed only when the extension is absent. Comparing the start of the name
    // lets numbered ones such as XWAYLAND0 match.
    return (extension && extension->present)
        || std::ranges::any_of(ListMonitors(), [&](const xcb_randr_monitor_info_t& monitor) {
               return server.NameOf(monitor.name).starts_with(Name);
           });
}

} // namespace

// The result is never null. Ask IsConnected whether there is a server behind it.
std::unique_ptr<NyDisplay> ConnectToXServer()
{
    return std::make_unique<NyXcbDisplay>();
}
