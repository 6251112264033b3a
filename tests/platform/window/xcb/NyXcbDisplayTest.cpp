/*
 * Drives windows against an X server of their own, once with a window manager and once without.
 * The fixture plays a host window with a socket in it and shows the editor there; both probes
 * write the messages they get into one shared log. Desktop and test run in the same thread, so a
 * test causes something and then waits in Until, Await or AwaitAtHost, which turn the desktop
 * meanwhile. Input comes from a tool outside the process, and results are read back from the
 * server or from the log.
 */
#include "platform/window/NyClipboard.h"
#include "platform/window/NyDesktop.h"
#include "platform/window/xcb/NyXcbConnection.h"
#include "tests/platform/window/ProbeWindow.h"
#include "tests/support/XServer.h"

#include <gtest/gtest.h>

#include <chrono>
#include <future>
#include <numeric>
#include <thread>

// What only a real server shows, with and without a window manager. The test plays the host on a connection
// of its own. Nothing here counts on how fast anything is: every step waits for what it has caused.

namespace {

using namespace std::chrono_literals;
using Role = NySystemWindow::Role;

std::string Shell(const std::string& command)
{
    // Reads in the caller's thread, which cannot turn the desktop meanwhile. A command that needs
    // an answer from the desktop has to run in another thread.
    return ChildProcess({"sh", "-c", command}).Read();
}

// GoogleTest makes a new object for each test, so no window, log or server is carried over. The
// parameter is true when a window manager is to run.
class NyXcbDisplayTest : public testing::TestWithParam<bool> {
protected:
    void SetUp() override
    {
        if (GetParam()) {
            manager.emplace(std::vector<std::string>{"openbox", "--sm-disable"});
            // The root has no _NET_WORKAREA until the manager sets it, so waiting for it keeps the
            // first window from being mapped before the manager is at work.
            ASSERT_TRUE(Until([&] { return !host.GetNumbers(root, "_NET_WORKAREA").empty(); }));
        }
        // The socket begins 20 below the top of the host window and is 500 by 380, just the size
        // of the editor. A manager may move the host window, so tests ask the editor for its
        // bounds and do not count on 100,120.
        top = MakeWindow(root, {100, 100, 500, 400});
        socket = MakeWindow(top, {0, 20, 500, 380});
        ASSERT_TRUE(editor.ShowInside(socket));
        // A manager gives the new host window the focus in its own time. Without this wait that
        // could happen in the middle of a test and take the focus away again.
        ASSERT_TRUE(Until([&] { return editor.IsViewable() && (!manager || Focus() == top); }));
    }

    xcb_window_t MakeWindow(xcb_window_t parent, NyWindowArea area)
    {
        const xcb_window_t window = xcb_generate_id(host);
        // White is what shows wherever the editor leaves the socket uncovered.
        const std::uint32_t white = host.screen.white_pixel;
        xcb_create_window(host, 0, window, parent, area.x, area.y, area.width, area.height, 0,
            XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, XCB_CW_BACK_PIXEL, &white);
        xcb_map_window(host, window);
        // The server handles the requests of a connection in order, so once this reply is here the
        // window exists, and the desktop's own connection can use its id.
        Focus(); // a round trip
        return window;
    }

    bool Until(const std::function<bool()>& isReached)
    {
        // The limit only ends a test that has failed; a condition that comes true is noticed
        // within a pass. The condition is called on every pass, so it may do work of its own, such
        // as fetching events.
        const auto end = std::chrono::steady_clock::now() + 60s;
        for (; std::chrono::steady_clock::now() < end; std::this_thread::sleep_for(2ms)) {
            // The window manager overlooks what came while it started, until something else comes.
            host.SetBytes(root, XCB_ATOM_CUT_BUFFER0, XCB_ATOM_STRING, "");
            xcb_flush(host);
            // Handles all that is pending before the condition is checked, so a check may find
            // more done than it waits for.
            while (desktop.Turn()) { }
            if (isReached())
                return true;
        }
        return false;
    }
    // The log up to this entry.
    std::string Await(const std::string& entry)
    {
        // The separator belongs to the search: without it "editor character 32" would also be
        // found in "editor character 320".
        EXPECT_TRUE(Until([&] { return log.find(entry + "; ") != std::string::npos; }))
            << entry << " in " << log;
        // Empties the log, so the next Await cannot be satisfied by an old entry.
        return std::exchange(log, {});
    }
    template <class Event>
    Event AwaitAtHost(int type)
    {
        NyXcbEvent event;
        const auto hasCome = [&] {
            // Events of other types are dropped on the way, so waits must follow the order in
            // which the events come. After a timeout the caller gets an event of zeros.
            do
                event = host.NextEvent();
            while (event && NyXcbConnection::TypeOf(*event) != type);
            return event != nullptr;
        };
        return Until(hasCome) ? As<Event>(*event) : Event{};
    }

    static void User(const std::string& actions) { Shell("xdotool " + actions); }
    static std::string MoveTo(NyWindowPoint point)
    {
        // Ends with a space, so that further actions can be appended to the same command.
        return "mousemove " + std::to_string(point.x) + " " + std::to_string(point.y) + " ";
    }
    void ClickEditor()
    {
        User(MoveTo(editor.Bounds().Origin() + NyWindowPoint{10, 20}) + "click 1");
        EXPECT_NE(Await("editor up").find("editor down 10,20"), std::string::npos);
        // The focus can arrive later than the click. Clearing the log only after this wait keeps
        // those entries out of the exact comparisons that follow.
        EXPECT_TRUE(Until([&] { return Focus() == editor.Id() && editor.IsActive(); }));
        log.clear();
    }

    xcb_window_t Focus()
    {
        return NyXcbRecord(xcb_get_input_focus_reply(host, xcb_get_input_focus(host), nullptr))->focus;
    }
    bool IsPointerGrabbed()
    {
        // A second client cannot grab a pointer that is already held, so a failed attempt tells of
        // a grab by someone else. The attempt is undone before its reply is read, and undoing a
        // failed one leaves the other client's grab alone.
        const auto request = xcb_grab_pointer(host, false, root, 0, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC,
            XCB_NONE, XCB_NONE, XCB_CURRENT_TIME);
        xcb_ungrab_pointer(host, XCB_CURRENT_TIME);
        return NyXcbRecord(xcb_grab_pointer_reply(host, request, nullptr))->status != XCB_GRAB_STATUS_SUCCESS;
    }
    std::uint32_t Pixel(NyWindowPoint point)
    {
        // An image of the root includes the windows on it, so this is what can be seen on the
        // screen. The mask clears the top byte, so an expected colour must have zero there.
        const auto request =
            xcb_get_image(host, XCB_IMAGE_FORMAT_Z_PIXMAP, root, point.x, point.y, 1, 1, 0xFFFFFF);
        const NyXcbRecord image(xcb_get_image_reply(host, request, nullptr));
        return *reinterpret_cast<const std::uint32_t*>(xcb_get_image_data(image.get()));
    }

    // Members are made in this order and destroyed in reverse: the server comes before and goes
    // after whatever connects to it, and the log and the desktop outlive the probes that refer to
    // them.
    XServer server;
    std::optional<ChildProcess> manager;
    NyXcbConnection host;
    const xcb_window_t root = host.screen.root;
    xcb_window_t top = 0;
    xcb_window_t socket = 0;

    std::string log;
    NyDesktop desktop{ConnectToXServer, [] {}};
    ProbeWindow editor{desktop, log, "editor", {0, 0, 500, 380}};
    ProbeWindow other{desktop, log, "other", {700, 300, 200, 100}};
};

INSTANTIATE_TEST_SUITE_P(, NyXcbDisplayTest, testing::Bool(),
    [](const auto& test) { return test.param ? "WithWindowManager" : "Bare"; });

} // namespace

TEST_P(NyXcbDisplayTest, ShowsPixelsWithinItsShape)
{
    constexpr int Stride = 512;
    // Each pixel holds its own index, so a wrong offset or stride shows as a wrong colour: point
    // 3,2 must be 2 * 512 + 3 = 1027. The rows are longer than the window is wide.
    std::vector<std::uint32_t> picture(Stride * 380);
    std::iota(picture.begin(), picture.end(), 0);
    editor.SetCursor(std::make_shared<NyCursorImage>(NyCursorImage{2, 1, {}, {0xFF00FF00, 0}}));
    editor.SetShape({{0, 0, 400, 380}});
    // The area starts at 3,2 and reaches far beyond the window, so Present has to cut it. Point
    // 3,2 is its first pixel and 399,379 the last one within the shape.
    editor.handler = [&](const NyWindowMessage&) {
        return editor.Present(picture.data(), Stride, {3, 2, 999, 999}), true;
    };
    editor.Invalidate({0, 0, 1, 1});

    const auto shows = [&](NyWindowPoint point, std::uint32_t color) {
        return Until([&] { return Pixel(editor.Bounds().Origin() + point) == color; });
    };
    for (const NyWindowPoint point : {NyWindowPoint{399, 379}, {3, 2}, {77, 200}})
        EXPECT_TRUE(shows(point, picture[point.y * Stride + point.x]));
    // The first pixel to the right of the shape, where the white socket shows through.
    EXPECT_TRUE(shows({400, 379}, 0xFFFFFF));
    // The point lies off the screen, yet gets the area of the screen.
    EXPECT_EQ(desktop.WorkArea({-50, 9000}), (NyWindowArea{0, 0, 1600, 1000}));
}

TEST_P(NyXcbDisplayTest, TakesKeysAfterAClickAndGivesSpaceBack)
{
    std::uint8_t modifiers = 0;
    editor.handler = [&](const NyWindowMessage& message) {
        modifiers |= message.character != 0 ? message.modifiers : 0;
        // Refuses the space and takes everything else; what the editor refuses has to reach the
        // host.
        return message.character != ' ';
    };
    ClickEditor();
    User("click 5 key shift+1 KP_Enter Delete ctrl+c space");
    // Shift+1 gives keys 16 and 49 and then character 33, the exclamation mark. Enter on the
    // number pad counts as 13, Delete has a key but no character, and Ctrl+C ends in character 3.
    EXPECT_EQ(Await("editor character 32"),
        "editor wheel -120; editor key 16; editor key 49; editor character 33; "
        "editor key 13; editor character 13; "
        "editor key 46; editor key 17; editor key 67; editor character 3; editor character 32; ");
    // MakeWindow selects no events, so the server itself reports no key there: press and release
    // have been sent to the host window. The press is awaited first, as AwaitAtHost would drop it
    // while looking for the release.
    const auto space = AwaitAtHost<xcb_key_press_event_t>(XCB_KEY_PRESS);
    EXPECT_EQ(space.event, top);
    EXPECT_EQ(AwaitAtHost<xcb_key_release_event_t>(XCB_KEY_RELEASE).detail, space.detail);

    // Shift and Ctrl have left their marks here. Starting again from zero shows that the character
    // typed with AltGr comes without modifiers.
    modifiers = 0;
    Shell("setxkbmap de");
    // Numbers are key codes, which stay with the place on the keyboard when the layout changes.
    // AltGr and the accent log nothing by themselves: the accent joins the E to give 233, and the
    // old place of Y gives 122, a z.
    User("keydown 108 key 24 keyup 108 key 21 26 29"); // AltGr+Q, the accent and E, and where Y was
    EXPECT_EQ(Await("editor character 122"),
        "editor key 81; editor character 64; editor key 69; editor character 233; editor key 90; "
        "editor character 122; ");
    EXPECT_EQ(modifiers, 0);
}

TEST_P(NyXcbDisplayTest, ADialogStandsWhereItIsPutAndTakesTheFocus)
{
    ClickEditor();
    ASSERT_TRUE(other.ShowAbove(&editor, Role::Dialog));
    other.Activate();
    EXPECT_TRUE(Until([&] { return Focus() == other.Id() && other.IsViewable(); }));
    // The dialog is shown above the editor but must name the top window, the one a window manager
    // knows.
    EXPECT_EQ(host.GetNumbers(other.Id(), "WM_TRANSIENT_FOR"), std::vector{top});
    for (const NyWindowArea bounds : {other.Bounds(), NyWindowArea{650, 50, 300, 120}}) {
        // Smallest and largest size are the same, as for a dialog of fixed size. In the second
        // round they are 300 by 120 while the window still has its old size, and SetBounds must
        // nevertheless get through.
        other.SetSizeLimits({bounds.width, bounds.height, bounds.width, bounds.height});
        other.SetBounds(bounds);
        EXPECT_TRUE(Until([&] {
            // Asks the server where the content lies on the root, which leaves out any frame the
            // manager has put around it. Bounds has to agree with that.
            const auto request = xcb_translate_coordinates(host, other.Id(), root, 0, 0);
            const NyXcbRecord origin(xcb_translate_coordinates_reply(host, request, nullptr));
            return NyWindowPoint{origin->dst_x, origin->dst_y} == bounds.Origin() && other.Bounds() == bounds;
        }));
    }

    // Sends what a window manager sends when its close button is pressed. The log since the click
    // must not show that the dialog lost the focus before.
    host.Send(other.Id(), host.MakeMessage(other.Id(), "WM_PROTOCOLS", {host.Atom("WM_DELETE_WINDOW")}));
    EXPECT_EQ(Await("other close").find("other lost"), std::string::npos);
    editor.Hide();
    EXPECT_TRUE(Until([&] { return Focus() == top; }));
}

TEST_P(NyXcbDisplayTest, AWindowManagerKeepsADialogWithinItsLimitsAndMinimisesIt)
{
    if (!manager)
        return;
    // At least 200 by 80 and at most 200 by 150, so the request for 50 by 500 has to end at 200 by
    // 150.
    other.SetSizeLimits({200, 80, 200, 150});
    ASSERT_TRUE(other.ShowAbove(nullptr, Role::Dialog));
    ASSERT_TRUE(Until([&] { return other.IsViewable(); }));
    User("windowsize " + std::to_string(other.Id()) + " 50 500");
    Await("other resized 200,150");

    other.Minimize();
    EXPECT_TRUE(Until([&] { return other.IsMinimized(); }));
    other.Restore();
    EXPECT_TRUE(Until([&] { return !other.IsMinimized(); }));

    // A largest size of 200 by 150 would contradict the full screen that is asked for next.
    other.SetSizeLimits({});
    const xcb_atom_t fullScreen = host.Atom("_NET_WM_STATE_FULLSCREEN");
    // The 1 asks to add the state. Such a request goes to the root with these masks, which is how
    // it reaches the window manager.
    host.Send(root, host.MakeMessage(other.Id(), "_NET_WM_STATE", {1, fullScreen}),
        XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY);
    Await("other resized 1600,1000");
    other.SetBounds({650, 50, 300, 120});
    EXPECT_TRUE(Until(
        [&] { return std::ranges::count(host.GetNumbers(other.Id(), "_NET_WM_STATE"), fullScreen) == 0; }));
}

TEST_P(NyXcbDisplayTest, AnEditorStaysOpenInAMinimisedHostButNotInAHiddenOne)
{
    const auto isOutOfSight = [&] {
        // Until calls this on every pass, so the editor is invalidated again and again until it
        // finds that it cannot be seen.
        editor.Invalidate({0, 0, 1, 1});
        return !editor.IsViewable();
    };
    if (manager) {
        User("windowminimize " + std::to_string(top));
        EXPECT_TRUE(Until(isOutOfSight));
        EXPECT_TRUE(editor.IsOpen());
        // Mapping a minimised window brings it back, and the editor must be seen again without
        // having been closed.
        xcb_map_window(host, top);
        EXPECT_TRUE(Until([&] { return editor.IsViewable(); }));
    }
    // Here the host itself withdraws its window, and the editor has to close in both setups.
    xcb_unmap_window(host, top);
    EXPECT_TRUE(Until(isOutOfSight));
    EXPECT_TRUE(Until([&] { return !editor.IsOpen(); }));
}

TEST_P(NyXcbDisplayTest, AMenuHasThePointerUntilAPressBesideIt)
{
    ClickEditor();
    ASSERT_TRUE(other.ShowAbove(&editor, Role::Popup));
    other.Activate();
    // The grab goes out on the desktop's connection. Waiting for a reply there makes sure that the
    // server has handled it before the host tries its own.
    desktop.Pointer(); // a round trip
    EXPECT_TRUE(IsPointerGrabbed());
    log.clear();
    // The menu lies at 700,300, so the first click is at 5,6 within it. The press at 1500,900 is
    // beside it and only dismisses it: no second "other down" may be logged.
    User(MoveTo({705, 306}) + "click 3 key Down " + MoveTo({1500, 900}) + "click 1");
    EXPECT_EQ(Await("editor gained"),
        "other down 5,6; other up; other key 40; other dismissed to editor; editor gained; ");
    EXPECT_TRUE(Until([&] { return !IsPointerGrabbed(); }));
}

TEST_P(NyXcbDisplayTest, AWarpShiftsTheMovementsThatWereOnTheirWay)
{
    // The variable names a Wayland display in the run without a manager. The outcome has to be the
    // same in both.
    const ScopedVariable ofAnotherDisplay("WAYLAND_DISPLAY", manager ? "" : "wayland-0");
    ClickEditor();
    int dragged = 0;
    editor.handler = [&](const NyWindowMessage& message) {
        // Height 20 is where the warp puts the pointer, so the movement that the warp itself
        // causes is not counted.
        if (message.kind == ProbeWindow::Kind::PointerMove && message.position.y != 20) {
            dragged += message.position.y - 20;
            EXPECT_TRUE(editor.WarpPointer({10, 20}));
        }
        return true;
    };
    // Three movements of 7 make 21. If the later ones came in unshifted, at 34 and 41 instead of
    // 27, the sum would be 7 + 14 + 21 = 42. The last click turns the wheel the other way, so its
    // entry marks the end.
    User("mousemove_relative 0 7 click 4 mousemove_relative 0 7 click 4 mousemove_relative 0 7 click 5");
    Await("editor wheel -120");
    EXPECT_EQ(dragged, 21);
    EXPECT_EQ(editor.PointerPosition(), (NyWindowPoint{10, 20}));
}

TEST_P(NyXcbDisplayTest, SharesTheClipboardWithAnotherProgram)
{
    NyClipboard clipboard(desktop);
    EXPECT_FALSE(clipboard.Get(NyClipboard::Text));
    const std::string text = Shell("seq 500000"); // 3 MB come in pieces
    ASSERT_TRUE(clipboard.Put(NyClipboard::Text, text));
    // The other program gets its text only while the desktop is turned, so it has to run beside
    // this thread; calling Shell here would leave both waiting.
    auto pasted = std::async(std::launch::async, Shell, "xclip -o -selection clipboard");
    EXPECT_TRUE(Until([&] { return pasted.wait_for(0s) == std::future_status::ready; }));
    // Compared outside the macro, so that a failure does not print megabytes.
    EXPECT_TRUE(pasted.get() == text);
    EXPECT_FALSE(clipboard.Get("Other"));

    // Through exec the program takes the place of the shell, so the signal below reaches the owner
    // of the clipboard itself. The extra 0 tells its text from the one put before.
    const ChildProcess owner({"bash", "-c", "exec xclip -quiet -selection clipboard < <(seq 0 500000)"});
    EXPECT_TRUE(Until([&] { return clipboard.Get(NyClipboard::Text) == "0\n" + text; }));
    owner.Signal(SIGSTOP);
    // A stopped owner does not answer, and Get has to give up instead of waiting for good.
    EXPECT_FALSE(clipboard.Get(NyClipboard::Text));
}

TEST_P(NyXcbDisplayTest, TakesDroppedFiles)
{
    editor.AcceptFiles(true);
    const NyWindowPoint at = editor.Bounds().Origin() + NyWindowPoint{30, 40};
    EXPECT_EQ(host.GetNumbers(editor.Id(), "XdndAware").size(), 1);
    const auto send = [&](const char* type, std::initializer_list<std::uint32_t> data) {
        host.Send(editor.Id(), host.MakeMessage(editor.Id(), type, data));
    };
    // The host window plays the source of the drag. It must own the selection before the drop,
    // when the editor asks for the files.
    xcb_set_selection_owner(host, top, host.Atom("XdndSelection"), XCB_CURRENT_TIME);
    // The high byte of the second number is the protocol version. A type that does not help comes
    // first, so the editor has to look further than that.
    send("XdndEnter", {top, 5 << 24, XCB_ATOM_STRING, host.Atom("text/uri-list")});
    send("XdndPosition", {top, 0, static_cast<std::uint32_t>(at.x << 16 | at.y)});
    EXPECT_EQ(AwaitAtHost<xcb_client_message_event_t>(XCB_CLIENT_MESSAGE).data.data32[1], 1) << "accepted";

    const std::string longName(3000, 'n');
    send("XdndDrop", {top});
    xcb_flush(host);
    // Declared after the name and joined at the end of the scope, so the thread is done before
    // what it refers to is gone.
    const std::jthread source([&] { // the drop waits for it
        const NyXcbEvent event = host.WaitFor(
            [](const auto& any) { return NyXcbConnection::TypeOf(any) == XCB_SELECTION_REQUEST; }, 60'000);
        const auto& request = As<xcb_selection_request_event_t>(*event);
        // Two of the five lines must come through, the second and the last. The second keeps its
        // broken escapes as they are, and the last loses the host name and needs no line end. A
        // comment, another scheme and a path with a zero byte are left out.
        host.SetBytes(request.requestor, request.property, request.target,
            "#file:///no\r\nfile:///a%20b%E9%zz%4\r\nhttp://no/x\r\nfile:///cut%00here\r\nfile://pc/"
                + longName);
        // The notification must follow the data, since it tells the editor that the property can
        // be read.
        host.Send(request.requestor,
            xcb_selection_notify_event_t{XCB_SELECTION_NOTIFY, 0, 0, 0, request.requestor, request.selection,
                request.target, request.property});
        xcb_flush(host);
    });
    Await("editor files at 30,40 </a b\xE9%zz%4> </" + longName + ">");
}

TEST_P(NyXcbDisplayTest, OutlivesItsParentAndItsServer)
{
    ASSERT_TRUE(other.ShowAbove(&editor, Role::Popup));
    // The editor's window goes with the socket it lies in. The popup above it must then end, or
    // RunModal would not return.
    xcb_destroy_window(host, socket);
    xcb_flush(host);
    EXPECT_FALSE(other.RunModal());
    EXPECT_FALSE(editor.IsShown());
    EXPECT_FALSE(editor.ShowInside(socket));

    ASSERT_TRUE(editor.ShowInside(top) && other.ShowAbove(&editor, Role::Dialog));
    // Writing to a connection whose server is gone raises this signal, which ends the process by
    // default.
    const auto before = std::signal(SIGPIPE, SIG_IGN); // the GUI thread has it blocked
    server.End();
    EXPECT_FALSE(other.RunModal());
    EXPECT_FALSE(editor.IsShown());
    std::signal(SIGPIPE, before);

    // With no display to connect to, showing windows and using the clipboard must fail quietly,
    // while the work area must still not be empty.
    const ScopedVariable noDisplay("DISPLAY", "");
    EXPECT_FALSE(editor.ShowInside(top) || other.ShowAbove(nullptr, Role::Dialog));
    EXPECT_FALSE(
        NyClipboard(desktop).Put(NyClipboard::Text, "x") || NyClipboard(desktop).Get(NyClipboard::Text));
    EXPECT_FALSE(desktop.WorkArea().IsEmpty());
    const XServer next;
    EXPECT_TRUE(other.ShowAbove(nullptr, Role::Dialog));
    other.Hide();
    // The new server is a local and ends before the fixture's desktop does, so the desktop lets go
    // of it first.
    desktop.Disconnect();
}
