/*
 * Draws rectangles taken from a bitmap, a repeated tile or an alpha mask into the rasteriser's
 * bitmap. A call first cuts its rectangle to the clip and, except for tiles, to what the source
 * covers. It then hands the pixel operator the area, a pointer to the first source pixel and the
 * source's width as pitch. Copies within one bitmap move whole rows instead and use no operator.
 * An unknown operation or an empty area draws nothing.
 */
#include "raster/NyRasteriser.h"

#include "bitmaps/NyAlphaMask.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace {

using Wide = std::int64_t;

// Values out of range stop at its ends. If they wrapped around, a source far to the right could
// turn up inside the clip.
int ToInt(Wide value)
{
    return static_cast<int>(
        std::clamp<Wide>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

// The part of a rectangle that can be drawn: the clip shows it, and the source has pixels for it.
struct Transfer {
    // With rect.left 10 and from.x 3, left is 7, so column 10 shows source column 3. With from.x
    // -2 it is 12, and columns 10 and 11 stay unpainted.
    Transfer(const NyRect& rect, const NyRect& clip, const NyBaseBitmap& source, NyRasteriser::Point from)
        : left(Wide{rect.left} - from.x)
        , top(Wide{rect.top} - from.y)
    {
        const NyRect sourceRect{
            ToInt(left), ToInt(top), ToInt(left + source.Width() - 1), ToInt(top + source.Height() - 1)};
        area.Intersect(rect, NyRect().Intersect(clip, sourceRect));
    }
    // Only meaningful while the area is not empty; then the result lies within the source.
    int SourceX() const { return static_cast<int>(area.left - left); }
    int SourceY(int y) const { return static_cast<int>(y - top); }

    NyRect area;
    // Where the source's first pixel would lie.
    Wide left;
    Wide top;
};

// Within one bitmap a pixel sees what was written above it, and to the left of it, in the same call.
void Blend(const NyPixelOperator& pixelOperator, const NyPixelOperator::Area& area, const NyColor* sources,
    int pitch, int alpha)
{
    const auto distance =
        reinterpret_cast<std::intptr_t>(area.pixels) - reinterpret_cast<std::intptr_t>(sources);
    const std::intptr_t width = 4 * std::intptr_t{area.width};
    // Only a target that starts less than a row's width after its source needs single steps. Ten
    // pixels moved 3 to the right give 12, between 0 and 40: a group would read its sources before
    // the pixels to their left have been written.
    if (distance <= 0 || distance >= width)
        return pixelOperator.blend(area, sources, pitch, alpha);
    for (int y = 0; y < area.height; ++y) {
        for (int x = 0; x < area.width; ++x)
            pixelOperator.blend(
                {area.pixels + y * area.pitch + x, 0, 1, 1}, sources + y * pitch + x, 0, alpha);
    }
}

// Several tiles side by side. Drawn alone, a tile of a few pixels would take longer than its pixels.
NyBitmap JoinTiles(const NyBitmap& source, const NyRect& tile, int minWidth)
{
    // Rounds up to whole tiles: to reach 64, a tile 5 wide is taken 13 times, which gives 65.
    const int count = (minWidth + tile.Width() - 1) / tile.Width();
    NyBitmap joined({count * tile.Width(), tile.Height()});
    for (int x = 0; x < joined.Width(); x += tile.Width())
        NyRasteriser(joined).BitBltCopy(
            {x, 0, x + tile.Width() - 1, tile.Height() - 1}, source, {tile.left, tile.top});
    return joined;
}

int Remainder(Wide value, int divisor)
{
    // The sign of % follows the value: -1 % 5 is -1, which becomes 4.
    const int remainder = static_cast<int>(value % divisor);
    return remainder < 0 ? remainder + divisor : remainder;
}

} // namespace

void NyRasteriser::BitBlt(
    const NyRect& rect, const NyBitmap& source, Point from, std::uint8_t alpha, NyColorOp op)
{
    const NyPixelOperator* pixelOperator = NyPixelOperator::Find(op);
    const Transfer transfer(rect, clip, source, from);
    const NyRect& area = transfer.area;
    if (!pixelOperator || area.IsEmpty())
        return;
    const NyColor* sources = source.Row(transfer.SourceY(area.top)) + transfer.SourceX();
    Blend(*pixelOperator, AreaOf(area), sources, source.Width(), alpha);
}

// Unlike BitBlt, a copy within one bitmap gives what the source held before the call.
void NyRasteriser::BitBltCopy(const NyRect& rect, const NyBitmap& source, Point from)
{
    if (&source != &bitmap)
        return BitBlt(rect, source, from, 255, NyColorOp::Copy);

    const Transfer transfer(rect, clip, source, from);
    const NyRect& area = transfer.area;
    if (area.IsEmpty())
        return;
    const auto copyRow = [&](int y) {
        std::memmove(bitmap.Row(y) + area.left, source.Row(transfer.SourceY(y)) + transfer.SourceX(),
            sizeof(NyColor) * static_cast<std::size_t>(area.Width()));
    };
    // What moves down goes from below, before it is overwritten.
    if (transfer.top > 0) {
        // With top 2, row 5 is filled from row 3 before row 3 is itself replaced.
        for (int y = area.bottom; y >= area.top; --y)
            copyRow(y);
    } else {
        for (int y = area.top; y <= area.bottom; ++y)
            copyRow(y);
    }
}

void NyRasteriser::PatBlt(const NyRect& rect, const NyBitmap& source, const NyRect& tile, std::uint8_t alpha,
    NyColorOp op, Point origin)
{
    const NyPixelOperator* pixelOperator = NyPixelOperator::Find(op);
    const NyRect area = NyRect().Intersect(rect, clip);
    // The tile's size sets the period of the pattern, so a tile that reaches outside the source is
    // not cut but draws nothing.
    const bool isInside = NyRect().Intersect(tile, source.Bounds()) == tile;
    if (!pixelOperator || area.IsEmpty() || tile.IsEmpty() || !isInside)
        return;
    const int minWidth = std::min(area.Width(), 64);
    if (tile.Width() < minWidth && tile.Height() <= area.Height()) {
        const NyBitmap joined = JoinTiles(source, tile, minWidth);
        // Whole tiles keep the pattern in place relative to the origin. They are at least minWidth
        // wide, so the second call does not join again.
        return PatBlt(area, joined, joined.Bounds(), alpha, op, origin);
    }

    int height = 0;
    for (int y = area.top; y <= area.bottom; y += height) {
        const int row = tile.top + Remainder(Wide{y} - origin.y, tile.Height());
        height = std::min(tile.bottom - row, area.bottom - y) + 1;
        int width = 0;
        for (int x = area.left; x <= area.right; x += width) {
            // For tile columns 2 to 6, origin 0 and x 12, this is column 4 and the piece is 3
            // wide; at 15 the next tile starts with column 2.
            const int column = tile.left + Remainder(Wide{x} - origin.x, tile.Width());
            width = std::min(tile.right - column, area.right - x) + 1;
            Blend(*pixelOperator, AreaOf({x, y, x + width - 1, y + height - 1}), source.Row(row) + column,
                source.Width(), alpha);
        }
    }
}

void NyRasteriser::MaskBlt(
    const NyRect& rect, const NyAlphaMask& mask, Point from, NyColor color, NyColorOp op)
{
    const NyPixelOperator* pixelOperator = NyPixelOperator::Find(op);
    const Transfer transfer(rect, clip, mask, from);
    const NyRect& area = transfer.area;
    if (!pixelOperator || area.IsEmpty())
        return;

    const std::uint8_t* coverages = mask.Row(transfer.SourceY(area.top)) + transfer.SourceX();
    // Ink leaves pixels without coverage alone. Cover runs the operation on them too, and Copy
    // then gives them the color with alpha 0.
    const auto draw = mask.isInk || mask.Spans() ? pixelOperator->ink : pixelOperator->cover;
    draw(AreaOf(area), coverages, mask.Width(), color);
}
