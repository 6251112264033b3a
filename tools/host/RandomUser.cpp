/*
 * Plays a user who clicks, drags, scrolls, types and resizes at random. Act and OpenMenuOrDialog
 * look up the windows afresh, the editor as a child of the host's window, menus and dialogs as
 * children of the root, and aim at one of them. Mouse and key events then go through Send, on the
 * host window's own connection, while TypeThroughHost calls the plug-in directly.
 */
#include "tools/host/RandomUser.h"

namespace {
enum Button { Left = 1, Right = 3, WheelUp = 4 };
}

// Returns a copy, as the children lie within the reply, which is freed on return. A window that is
// gone gives an empty list.
std::vector<xcb_window_t> ListChildren(NyXcbConnection& server, xcb_window_t parent)
{
    const NyXcbRecord tree(xcb_query_tree_reply(server, xcb_query_tree(server, parent), nullptr));
    if (!tree)
        return {};
    const xcb_window_t* const children = xcb_query_tree_children(tree.get());
    return {children, children + tree->children_len};
}

RandomUser::RandomUser(EditorWindow& hostWindow, HostedPlugin& shownPlugin, Random& source)
    : window(hostWindow)
    , server(window.server)
    , plugin(shownPlugin)
    , random(source)
{
}

void RandomUser::Act()
{
    const std::vector<Target> others = FindOthers();
    // With something open, seven acts in eight go to the topmost window, the last of the list, and
    // the eighth to the editor.
    const bool aimsAtEditor = others.empty() || Below(8) == 0;
    const std::optional<Target> target = aimsAtEditor ? FindEditor() : others.back();
    if (!target)
        return;
    const bool mayPress = aimsAtEditor || IsMenu(*target);
    // For the editor with nothing else open, 0 to 7 click, 8 to 10 drag, 11 and 12 turn the wheel,
    // 13 and 14 press a key, 15 types, 16 resizes and the rest move the pointer. A case whose
    // condition fails falls to the next that fits: in a dialog 0 to 12 all turn the wheel, and 15
    // and 16 ask it to close.
    const int choice = Below(20);
    if (choice < 8 && mayPress)
        Click(*target, PointIn(*target), choice == 0 ? Right : Left);
    else if (choice < 11 && mayPress)
        Drag(*target);
    else if (choice < 13)
        Click(*target, PointIn(*target), WheelUp + Below(2));
    else if (choice < 15)
        PressHarmlessKey(*target);
    else if (choice < 16 && others.empty())
        TypeThroughHost();
    else if (choice < 17 && aimsAtEditor)
        window.Resize({100 + Below(1200), 100 + Below(800)});
    else if (choice < 17)
        server.Send(
            target->id, server.MakeMessage(target->id, "WM_PROTOCOLS", {server.Atom("WM_DELETE_WINDOW")}));
    else
        Send(*target, XCB_MOTION_NOTIFY, 0, PointIn(*target));
}

// One sight is enough: a busy editor has clicks left over, and may close with one what another has opened.
bool RandomUser::OpenMenuOrDialog()
{
    constexpr int InCaption = 14;
    constexpr int MostClicks = 600;
    for (int i = 0; i < MostClicks; ++i) {
        if (!FindOthers().empty())
            return true;
        if (const std::optional<Target> editor = FindEditor())
            Click(*editor, {PointIn(*editor).x, InCaption}, Left);
        // The wait grows from 20 ms after the first click to 169 after the last.
        window.Serve(20 + i / 4); // ever slower, until the editor keeps up
    }
    return false;
}

// Nothing when it is not on the screen.
std::optional<RandomUser::Target> RandomUser::Describe(xcb_window_t id) const
{
    // A window may vanish after it was listed; the null reply then counts as not on the screen.
    const NyXcbRecord state(
        xcb_get_window_attributes_reply(server, xcb_get_window_attributes(server, id), nullptr));
    const NyXcbRecord place(xcb_get_geometry_reply(server, xcb_get_geometry(server, id), nullptr));
    if (!state || !place || state->map_state != XCB_MAP_STATE_VIEWABLE)
        return std::nullopt;
    return Target{id, {place->x, place->y, place->width, place->height}}; // the host's window lies at 0, 0
}

std::optional<RandomUser::Target> RandomUser::FindEditor() const
{
    const std::vector<xcb_window_t> children = ListChildren(server, window.id);
    return children.empty() ? std::nullopt : Describe(children.front());
}

// The host's windows are the only ones that can be closed and have no type.
std::vector<RandomUser::Target> RandomUser::FindOthers() const
{
    std::vector<Target> others;
    for (const xcb_window_t id : ListChildren(server, server.screen.root)) {
        const bool isOfHost = !server.GetNumbers(id, "WM_PROTOCOLS").empty()
            && server.GetNumbers(id, "_NET_WM_WINDOW_TYPE").empty();
        if (const std::optional<Target> target = isOfHost ? std::nullopt : Describe(id))
            others.push_back(*target);
    }
    return others;
}

bool RandomUser::IsMenu(const Target& target) const
{
    // The list must hold this one type alone; a window that names others too gets no presses.
    return server.GetNumbers(target.id, "_NET_WM_WINDOW_TYPE")
        == std::vector{server.Atom("_NET_WM_WINDOW_TYPE_POPUP_MENU")};
}

void RandomUser::Click(const Target& target, NyWindowPoint point, int button)
{
    // Event times are in milliseconds, so clicks lie a second apart however fast they are sent,
    // too far for a usual double click.
    time += 1000;
    Send(target, XCB_MOTION_NOTIFY, 0, point);
    Send(target, XCB_BUTTON_PRESS, button, point);
    Send(target, XCB_BUTTON_RELEASE, button, point);
}

void RandomUser::Drag(const Target& target)
{
    NyWindowPoint point = PointIn(target);
    Send(target, XCB_BUTTON_PRESS, Left, point);
    // Makes one to five moves of up to 50 each way, which may lead out of the window. The state
    // tells the buttons held before an event, so the press has none and the release still has the
    // first.
    for (int i = Below(5); i >= 0; --i) {
        point = point + NyWindowPoint{Below(101) - 50, Below(101) - 50};
        Send(target, XCB_MOTION_NOTIFY, 0, point, XCB_BUTTON_MASK_1);
    }
    Send(target, XCB_BUTTON_RELEASE, Left, point, XCB_BUTTON_MASK_1);
}

void RandomUser::PressHarmlessKey(const Target& target)
{
    constexpr int ScanCodes[] = {9, 9, 23, 111, 113, 114, 116}; // Escape, Tab and the arrows
    const int key = ScanCodes[Below(std::size(ScanCodes))];
    Send(target, XCB_KEY_PRESS, key, {});
    Send(target, XCB_KEY_RELEASE, key, {});
}

// These reach the editor itself only.
void RandomUser::TypeThroughHost()
{
    const int virtualKey = Below(VKEY_HELP);
    // Half of the keys carry no character, the others one from ' ' to '}', drawn apart from the
    // virtual key, so the two need not match.
    const auto character = static_cast<char32_t>(Below(2) == 0 ? 0 : ' ' + Below('~' - ' '));
    for (const bool isDown : {true, false})
        plugin.PassKey({isDown, virtualKey, character});
}

// Keys, buttons and movements have the same fields.
void RandomUser::Send(
    const Target& target, std::uint8_t type, int detail, NyWindowPoint point, std::uint16_t state)
{
    const auto narrow = [](int number) { return static_cast<std::int16_t>(number); };
    // In a window at 300, 200 the point 10, 5 is 310, 205 on the screen; the event carries both.
    const NyWindowPoint onScreen = target.bounds.Origin() + point;
    server.Send(target.id,
        xcb_button_press_event_t{type, static_cast<std::uint8_t>(detail), 0, time, server.screen.root,
            target.id, XCB_NONE, narrow(onScreen.x), narrow(onScreen.y), narrow(point.x), narrow(point.y),
            state, true, 0});
}
