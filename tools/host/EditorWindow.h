#pragma once

#include "bitmaps/NyBitmap.h"
#include "platform/window/xcb/NyXcbKeyboard.h"
#include "tools/host/HostedPlugin.h"

// A window of the host's own, with the editor of a plug-in in it. Each follows the other's size.
class EditorWindow {
public:
    // Throws when there is no server, or no editor.
    EditorWindow(HostedPlugin& shownPlugin, const std::string& title);
    EditorWindow(const EditorWindow&) = delete;
    EditorWindow& operator=(const EditorWindow&) = delete;
    ~EditorWindow();

    // What a host's loop does: handles events and lets the editor idle, at least once and for so long.
    void Serve(int milliseconds);
    bool IsCloseRequested() const { return isCloseRequested || !server.IsAlive(); }
    // The editor has not taken the space bar.
    std::function<void()> onSpace = [] {};

    void Resize(NyEditorSize newSize);
    NyBitmap TakePicture();

    // What careless hosts do: the window goes before the editor is closed, or that is never closed.
    void DestroyEarly();
    void ForgetPlugin() { plugin = nullptr; }

    NyXcbConnection server;
    const xcb_window_t id = xcb_generate_id(server);

private:
    void Handle(const xcb_generic_event_t& event);
    void HandleKey(const xcb_generic_event_t& event, bool isDown);
    void FollowWindow(NyEditorSize newSize);

    HostedPlugin* plugin;
    NyXcbKeyboard keyboard{server};
    NyEditorSize size;                      // of both, as last agreed
    std::optional<NyEditorSize> windowSize; // as the server has said since
    NyEditorSize refusedSize;
    std::uint32_t sizeRequest = 0;
    bool isCloseRequested = false;
};
