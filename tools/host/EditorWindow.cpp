/*
 * Holds a plug-in's editor in an X11 window and keeps the two at one size. The constructor creates
 * the window, opens the editor inside it and maps it; after that Serve does the work, handing
 * events to Handle, passing the window's new size on to the editor through FollowWindow and giving
 * the editor its idle time. A wish of the editor goes the other way, through onEditorResize to
 * Resize.
 */
#include "tools/host/EditorWindow.h"

#include "core/NyException.h"

#include <chrono>

namespace {

constexpr int IdlePeriod = 20;

// Inverts TranslateHostKey by trying one virtual key after the other: the first whose translation
// starts with this key wins, and 0 means that there is none.
int VirtualKeyOf(int key)
{
    for (int virtualKey = VKEY_BACK; virtualKey <= VKEY_HELP; ++virtualKey) {
        const std::vector<NyWindowMessage> meaning = TranslateHostKey({false, virtualKey, 0}, 0);
        if (!meaning.empty() && meaning.front().key == key)
            return virtualKey;
    }
    return 0;
}

} // namespace

EditorWindow::EditorWindow(HostedPlugin& shownPlugin, const std::string& title)
    : plugin(&shownPlugin)
{
    if (!server.IsAlive())
        throw NyException("There is no display to show the editor on.");
    const std::uint32_t values[] = {server.screen.black_pixel,
        XCB_EVENT_MASK_STRUCTURE_NOTIFY | XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE};
    xcb_create_window(server, XCB_COPY_FROM_PARENT, id, server.screen.root, 0, 0, 1, 1, 0,
        XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, XCB_CW_BACK_PIXEL | XCB_CW_EVENT_MASK, values);
    server.SetBytes(id, XCB_ATOM_WM_NAME, XCB_ATOM_STRING, title);
    server.SetNumbers(id, server.Atom("WM_PROTOCOLS"), XCB_ATOM_ATOM, {server.Atom("WM_DELETE_WINDOW")});

    // Those round trips have made sure that the plug-in's own connection finds the window.
    if (!plugin->OpenEditor(id))
        throw NyException("The plug-in shows no editor.");
    // Set only after the last throw, since a constructor that throws runs no destructor to take
    // the captured pointer out again.
    plugin->onEditorResize = [this](NyEditorSize wanted) { Resize(size = wanted); };
    Resize(size = plugin->GetEditorSize());
    xcb_map_window(server, id);
    xcb_flush(server);
}

EditorWindow::~EditorWindow()
{
    if (!plugin)
        return;
    plugin->CloseEditor();
    plugin->onEditorResize = [](NyEditorSize) {};
}

void EditorWindow::Serve(int milliseconds)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    do {
        server.Sleep(-1, std::min(milliseconds, IdlePeriod));
        while (const NyXcbEvent event = server.NextEvent())
            Handle(*event);
        // Of several size changes in one round only the last is left here, so the editor is
        // resized once.
        if (windowSize)
            FollowWindow(*std::exchange(windowSize, std::nullopt));
        plugin->Idle();
    } while (std::chrono::steady_clock::now() < end && !IsCloseRequested());
}

void EditorWindow::Handle(const xcb_generic_event_t& event)
{
    const int type = NyXcbConnection::TypeOf(event);
    if (type == XCB_KEY_PRESS || type == XCB_KEY_RELEASE) {
        HandleKey(event, type == XCB_KEY_PRESS);
    } else if (type == XCB_CLIENT_MESSAGE) {
        isCloseRequested |=
            As<xcb_client_message_event_t>(event).data.data32[0] == server.Atom("WM_DELETE_WINDOW");
    } else if (type == XCB_CONFIGURE_NOTIFY && event.full_sequence >= sizeRequest) {
        // Notices older than the last own request do not get here: after request 50, one with
        // sequence 49 still tells the former size and would undo the resize.
        const auto& change = As<xcb_configure_notify_event_t>(event);
        windowSize = {change.width, change.height};
    } else {
        keyboard.Notice(event);
    }
}

// A key that was sent comes back from the editor. Hosts pass on a letter without its Shift.
void EditorWindow::HandleKey(const xcb_generic_event_t& event, bool isDown)
{
    NyDisplayEvent key{
        .kind = NyDisplayEvent::Kind::KeyDown, .scanCode = As<xcb_key_press_event_t>(event).detail};
    keyboard.Translate(key);
    const char32_t character = key.text.empty() || key.text.front() < ' ' ? 0 : key.text.front();
    const bool isTaken =
        !NyXcbConnection::IsSent(event) && plugin->PassKey({isDown, VirtualKeyOf(key.key), character});
    if (!isTaken && isDown && key.key == NyKey::Space)
        onSpace();
}

void EditorWindow::FollowWindow(NyEditorSize newSize)
{
    if (newSize == size)
        return;
    size = plugin->ResizeEditor(newSize);
    // Example: asked for 200 x 100, the editor takes 300 x 200, and the window is set back to
    // that. When 200 x 100 comes once more it is left alone, so the two do not fight without end.
    if (size != newSize && std::exchange(refusedSize, newSize) != newSize) // a window manager may insist
        Resize(size);
}

void EditorWindow::Resize(NyEditorSize newSize)
{
    const std::int32_t values[] = {newSize.width, newSize.height};
    // Callers in this class set size first, so the notice that follows changes nothing. A call
    // from outside does not, and the notice then makes the editor follow.
    sizeRequest =
        xcb_configure_window(server, id, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, values).sequence;
}

NyBitmap EditorWindow::TakePicture()
{
    const auto request =
        xcb_get_image(server, XCB_IMAGE_FORMAT_Z_PIXMAP, id, 0, 0, size.width, size.height, UINT32_MAX);
    const NyXcbRecord image(xcb_get_image_reply(server, request, nullptr));
    if (!image)
        throw NyException("The window is not wholly on the screen.");
    const auto* pixel = reinterpret_cast<const std::uint32_t*>(xcb_get_image_data(image.get()));
    NyBitmap picture({size.width, size.height});
    // Reads 32 bits a pixel with no gap between rows; the OR makes them opaque, 0x00336699
    // becoming 0xFF336699.
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x)
            picture.Row(y)[x] = NyColor::FromARGB(*pixel++ | 0xFF000000);
    }
    return picture;
}

void EditorWindow::DestroyEarly()
{
    xcb_destroy_window(server, id);
    xcb_flush(server);
}
