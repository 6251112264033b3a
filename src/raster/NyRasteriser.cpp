/*
 * Draws straight lines, outlined and filled rectangles and linear gradients by breaking them down
 * into inclusive rectangles for FillRectangle. There the operation is looked up, the rectangle is
 * cut to the clip and the rest goes to the operator's fill with full coverage. Only AreaOf turns
 * coordinates into a pixel pointer, so it must come after that cut.
 */
#include "raster/NyRasteriser.h"

#include <algorithm>

// For a rectangle that lies inside the clip.
NyPixelOperator::Area NyRasteriser::AreaOf(const NyRect& rect)
{
    return {bitmap.Row(rect.top) + rect.left, bitmap.Width(), rect.Width(), rect.Height()};
}

void NyRasteriser::HLine(int x1, int y, int x2, NyColor color, NyColorOp op)
{
    // The ends are sorted because a reversed rectangle would fill nothing.
    FillRectangle({std::min(x1, x2), y, std::max(x1, x2), y}, color, op);
}

void NyRasteriser::VLine(int x, int y1, int y2, NyColor color, NyColorOp op)
{
    FillRectangle({x, std::min(y1, y2), x, std::max(y1, y2)}, color, op);
}

void NyRasteriser::ModulateHLineSetAlpha(int x1, int y, int x2, NyColor color, std::uint8_t alpha)
{
    ModulateSetAlpha({std::min(x1, x2), y, std::max(x1, x2), y}, color, alpha);
}

void NyRasteriser::ModulateVLineSetAlpha(int x, int y1, int y2, NyColor color, std::uint8_t alpha)
{
    ModulateSetAlpha({x, std::min(y1, y2), x, std::max(y1, y2)}, color, alpha);
}

void NyRasteriser::ModulateSetAlpha(const NyRect& rect, NyColor color, std::uint8_t alpha)
{
    // The alpha is written afterwards, so it replaces whatever the modulation left there.
    FillRectangle(rect, color, NyColorOp::Modulate);
    const NyRect area = NyRect().Intersect(rect, clip);
    for (int y = area.top; y <= area.bottom; ++y) {
        for (int x = area.left; x <= area.right; ++x)
            bitmap.Row(y)[x].alpha = alpha;
    }
}

// Opposite edges that fall together are drawn twice.
void NyRasteriser::Rectangle(const NyRect& rect, NyColor color, NyColorOp op)
{
    const auto [top, bottom] = std::minmax(rect.top, rect.bottom);
    HLine(rect.left, top, rect.right, color, op);
    HLine(rect.left, bottom, rect.right, color, op);
    if (top == bottom)
        return;
    // The sides leave out the corner rows, which the horizontal edges have already drawn; blending
    // them again would show. With two rows this rectangle is reversed and fills nothing.
    FillRectangle({rect.left, top + 1, rect.left, bottom - 1}, color, op);
    FillRectangle({rect.right, top + 1, rect.right, bottom - 1}, color, op);
}

void NyRasteriser::FillRectangle(const NyRect& rect, NyColor color, NyColorOp op)
{
    const NyPixelOperator* pixelOperator = NyPixelOperator::Find(op);
    const NyRect area = NyRect().Intersect(rect, clip);
    if (!pixelOperator || area.IsEmpty())
        return;
    pixelOperator->fill(AreaOf(area), color, 255);
}

void NyRasteriser::FillRectangleGradient(
    const NyRect& rect, NyColor first, NyColor last, Gradient direction, NyColorOp op)
{
    const NyRect area = NyRect().Intersect(rect, clip);
    if (area.IsEmpty())
        return;

    const bool across = direction == Gradient::LeftToRight;
    const std::int64_t start = across ? rect.left : rect.top;
    // Measured on the uncut rectangle, so clipping doesn't shift the colours. At least 1, so a
    // single column or row divides safely and gets the first colour.
    const std::int64_t extent = std::max<std::int64_t>(1, (across ? rect.right : rect.bottom) - start);
    const int end = across ? area.right : area.bottom;
    for (int position = across ? area.left : area.top; position <= end; ++position) {
        const int weight = static_cast<int>(255 * (position - start) / extent);
        // The weights add up to 255 but the shift divides by 256: from 0 to 255 at weight 127
        // gives 32385 >> 8 = 126.
        const auto mix = [weight](int from, int to) { return ((255 - weight) * from + weight * to) >> 8; };
        const NyColor color = NyColor::FromRGB(mix(first.red, last.red), mix(first.green, last.green),
            mix(first.blue, last.blue), mix(first.alpha, last.alpha));
        if (across)
            FillRectangle({position, area.top, position, area.bottom}, color, op);
        else
            FillRectangle({area.left, position, area.right, position}, color, op);
    }
}
