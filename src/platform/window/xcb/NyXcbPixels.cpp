/*
 * Sends 32-bit pixels to the X server, into windows or into the pixmap from which a cursor is
 * made. The constructor picks the visual, colour map and graphics context once, and does nothing
 * without a screen, so that the visual stays none. Put and MakeCursor share PutStrips, which cuts
 * a picture into requests of limited size. The server handles requests in order, so a resource can
 * be freed right after the last request that uses it.
 */
#include "platform/window/xcb/NyXcbPixels.h"

#include <xcb/render.h>

namespace {

constexpr std::uint8_t CursorDepth = 32;

// The root's own, if it will do.
xcb_visualid_t FindVisual(const xcb_screen_t& screen)
{
    // The first visual that fits is kept until the root's own turns up, which then stays: no later
    // one has its number.
    xcb_visualid_t found = XCB_NONE;
    for (auto depths = xcb_screen_allowed_depths_iterator(&screen); depths.rem > 0; xcb_depth_next(&depths)) {
        const std::span visuals(xcb_depth_visuals(depths.data), depths.data->visuals_len);
        for (const xcb_visualtype_t& visual : visuals) {
            const bool fits = depths.data->depth == NyXcbPixels::Depth
                && visual._class == XCB_VISUAL_CLASS_TRUE_COLOR && visual.red_mask == 0xFF0000;
            if (fits && (found == XCB_NONE || visual.visual_id == screen.root_visual))
                found = visual.visual_id;
        }
    }
    return found;
}

} // namespace

NyXcbPixels::NyXcbPixels(NyXcbConnection& connection)
    : server(connection)
{
    if (!server.screenInSetup)
        return;
    visual = FindVisual(*server.screenInSetup);
    colorMap = server.screen.default_colormap;
    // A window with another visual than its parent needs a colour map made for that visual; the
    // screen's default one belongs to the root's.
    if (visual != XCB_NONE && visual != server.screen.root_visual) {
        colorMap = xcb_generate_id(server);
        xcb_create_colormap(server, XCB_COLORMAP_ALLOC_NONE, colorMap, server.screen.root, visual);
    }

    // Made for a pixmap, since any window may have died with its parent by now.
    const xcb_pixmap_t model = xcb_generate_id(server);
    windowContext = xcb_generate_id(server);
    xcb_create_pixmap(server, Depth, model, server.screen.root, 1, 1);
    xcb_create_gc(server, windowContext, model, 0, nullptr);
    // The context outlives its model, as it works with every drawable of the same root and depth.
    xcb_free_pixmap(server, model);
}

void NyXcbPixels::Put(xcb_window_t window, const std::uint32_t* pixels, int stride, NyWindowArea area)
{
    PutStrips(window, windowContext, Depth, pixels, stride, area);
    xcb_flush(server);
}

void NyXcbPixels::PutStrips(xcb_drawable_t target, xcb_gcontext_t context, std::uint8_t depth,
    const std::uint32_t* pixels, int stride, NyWindowArea area)
{
    const int rowBytes = area.width * static_cast<int>(sizeof *pixels);
    // Whole rows only: if LongestData were 1000 bytes, a width of 100 would give 400 bytes a row
    // and strips of 2 rows. The width must be above 0, and one row must fit, or the loop would not
    // advance.
    const int stripHeight = static_cast<int>(NyXcbConnection::LongestData) / rowBytes;
    for (int y = area.y; y < area.y + area.height; y += stripHeight) {
        const int rows = std::min(stripHeight, area.y + area.height - y);
        // The area has the same place in the picture and in the target. The stride counts pixels,
        // not bytes.
        const std::uint32_t* data = pixels + std::ptrdiff_t{y} * stride + area.x;
        // A request has no field for a stride, so rows with gaps between them are first packed
        // into the strip, which keeps its memory for the next time.
        if (stride != area.width) {
            strip.clear();
            for (int row = 0; row < rows; ++row, data += stride)
                strip.insert(strip.end(), data, data + area.width);
            data = strip.data();
        }
        xcb_put_image(server, XCB_IMAGE_FORMAT_Z_PIXMAP, target, context, area.width, rows, area.x, y, 0,
            depth, rows * rowBytes, reinterpret_cast<const std::uint8_t*>(data));
    }
}

xcb_cursor_t NyXcbPixels::MakeCursor(const NyCursorImage& image)
{
    // Asked once for each object: a stored none also counts as an answer.
    if (!cursorFormat)
        cursorFormat = FindCursorFormat();
    const NyWindowArea area{0, 0, image.width, image.height};
    if (*cursorFormat == XCB_NONE || area.IsEmpty())
        return XCB_NONE;

    const xcb_pixmap_t pixmap = xcb_generate_id(server);
    const xcb_gcontext_t context = xcb_generate_id(server);
    const xcb_render_picture_t picture = xcb_generate_id(server);
    const xcb_cursor_t cursor = xcb_generate_id(server);
    xcb_create_pixmap(server, CursorDepth, pixmap, server.screen.root, area.width, area.height);
    xcb_create_gc(server, context, pixmap, 0, nullptr);
    PutStrips(pixmap, context, CursorDepth, image.pixels.data(), area.width, area);
    xcb_render_create_picture(server, picture, pixmap, *cursorFormat, 0, nullptr);
    // The server refuses a hot spot outside the picture. In one 32 pixels wide, an x of 40 becomes
    // 31.
    xcb_render_create_cursor(server, cursor, picture, std::clamp(image.hotSpot.x, 0, area.width - 1),
        std::clamp(image.hotSpot.y, 0, area.height - 1));
    xcb_render_free_picture(server, picture);
    xcb_free_gc(server, context);
    xcb_free_pixmap(server, pixmap);
    return cursor;
}

std::uint32_t NyXcbPixels::FindCursorFormat() const
{
    if (!server.Has(xcb_render_id))
        return XCB_NONE;
    const NyXcbRecord reply(
        xcb_render_query_pict_formats_reply(server, xcb_render_query_pict_formats(server), nullptr));
    if (!reply)
        return XCB_NONE;
    const std::span formats(xcb_render_query_pict_formats_formats(reply.get()), reply->num_formats);
    // Alpha from bit 24 and red from bit 16 are the places in a 0xAARRGGBB word.
    const auto found = std::ranges::find_if(formats, [](const xcb_render_pictforminfo_t& format) {
        return format.depth == CursorDepth && format.direct.alpha_shift == 24
            && format.direct.red_shift == 16;
    });
    return found == formats.end() ? XCB_NONE : found->id;
}
