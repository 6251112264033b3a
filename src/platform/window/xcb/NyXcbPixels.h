#pragma once

#include "platform/window/xcb/NyXcbConnection.h"

// How pictures get to a server: into windows, and into cursors.
class NyXcbPixels {
public:
    static constexpr std::uint8_t Depth = 24;

    explicit NyXcbPixels(NyXcbConnection& connection);

    void Put(xcb_window_t window, const std::uint32_t* pixels, int stride, NyWindowArea area);
    // For the caller to free. None when the server has no such cursors.
    xcb_cursor_t MakeCursor(const NyCursorImage& image);

    // For every window. None when the screen has no visual that takes 0x00RRGGBB.
    xcb_visualid_t visual = XCB_NONE;
    xcb_colormap_t colorMap = XCB_NONE;

private:
    void PutStrips(xcb_drawable_t target, xcb_gcontext_t context, std::uint8_t depth,
        const std::uint32_t* pixels, int stride, NyWindowArea area);
    std::uint32_t FindCursorFormat() const;

    NyXcbConnection& server;
    xcb_gcontext_t windowContext = XCB_NONE;
    std::optional<std::uint32_t> cursorFormat;
    std::vector<std::uint32_t> strip;
};
