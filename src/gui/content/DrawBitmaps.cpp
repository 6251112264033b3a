/*
 * Draws a part of a bitmap into a rectangle, either in one fill or cut into nine pieces.
 * DrawBitmapNinePatch cuts the target and the source with the same corner size, copies the four
 * corners unscaled and hands the edges and the center to DrawBitmapWithLayout, each with its own
 * fill. Edges of rectangles are inclusive, which is where the ones in Cut come from.
 */
#include "gui/content/DrawBitmaps.h"

namespace {

// One of the three stretches into which the corners cut a side.
enum class Third { First, Middle, Last };

// Both ends are inclusive. With low 0, high 99 and a corner of 10, First is 0 to 9, Middle is 10
// to 89 and Last is 90 to 99, so neighbours meet without sharing a pixel.
std::pair<int, int> Cut(int low, int high, int corner, Third third)
{
    if (third == Third::Middle)
        return {low + corner, high - corner};
    return third == Third::First ? std::pair{low, low + corner - 1} : std::pair{high - corner + 1, high};
}

NyRect Cut(const NyRect& rect, NyVector2DT<int> corner, Third across, Third down)
{
    const auto [left, right] = Cut(rect.left, rect.right, corner.x, across);
    const auto [top, bottom] = Cut(rect.top, rect.bottom, corner.y, down);
    return {left, top, right, bottom};
}

} // namespace

void DrawBitmapWithLayout(NyDrawer& drawer, const NyRect& rect, const NyBitmap& bitmap, const NyRect& part,
    NyBitmapFill fill, std::uint8_t alpha, NyColorOp op)
{
    if (bitmap.IsEmpty() || part.IsEmpty())
        return;
    switch (fill) {
    case NyBitmapFill::Stretch:
        return drawer.StretchBlt(rect, bitmap, part, alpha, op);
    case NyBitmapFill::HPattern:
        return drawer.StretchBltV(rect, bitmap, part, alpha, op);
    case NyBitmapFill::VPattern:
        return drawer.StretchBltH(rect, bitmap, part, alpha, op);
    case NyBitmapFill::Pattern:
        return drawer.PatBlt(rect, bitmap, part, alpha, op);
    }
    throw NyException("Invalid bitmap layout flags specified for processing.");
}

void DrawBitmapNinePatch(NyDrawer& drawer, const NyRect& rect, const NyBitmap& bitmap, const NyRect& part,
    const NyNinePatch& patch, std::uint8_t alpha, NyColorOp op)
{
    using enum Third;
    if (bitmap.IsEmpty() || part.IsEmpty())
        return;
    // At the bitmap's own size nothing has to grow, so one copy replaces the nine pieces.
    if (rect.Width() == part.Width() && rect.Height() == part.Height())
        return drawer.BitBlt(rect, bitmap, {part.left, part.top}, alpha, op);

    const auto fill = [&](Third across, Third down, NyBitmapFill how) {
        DrawBitmapWithLayout(drawer, Cut(rect, patch.corner, across, down), bitmap,
            Cut(part, patch.corner, across, down), how, alpha, op);
    };
    for (const Third down : {First, Last})
        fill(Middle, down, patch.topAndBottom);
    for (const Third across : {First, Last}) {
        for (const Third down : {First, Last}) {
            const NyRect corner = Cut(part, patch.corner, across, down);
            // Source and target corners have the same size, so the source needs no more than its
            // top left point.
            drawer.BitBlt(
                Cut(rect, patch.corner, across, down), bitmap, {corner.left, corner.top}, alpha, op);
        }
    }
    for (const Third across : {First, Last})
        fill(across, Middle, patch.leftAndRight);
    fill(Middle, Middle, patch.center);
}
