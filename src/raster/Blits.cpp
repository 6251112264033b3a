#include "raster/NyRasteriser.h"

#include "graphics/NyAlphaMask.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace {

using Wide = std::int64_t;

int ToInt(Wide value)
{
    return static_cast<int>(
        std::clamp<Wide>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

// The part of a rectangle that can be drawn: the clip shows it, and the source has pixels for it.
struct Transfer {
    Transfer(const NyRect& rect, const NyRect& clip, const NyBaseBitmap& source, NyRasteriser::Point from)
        : left(Wide{rect.left} - from.x)
        , top(Wide{rect.top} - from.y)
    {
        const NyRect sourceRect{
            ToInt(left), ToInt(top), ToInt(left + source.Width() - 1), ToInt(top + source.Height() - 1)};
        area.Intersect(rect, NyRect().Intersect(clip, sourceRect));
    }
    int SourceX() const { return static_cast<int>(area.left - left); }
    int SourceY(int y) const { return static_cast<int>(y - top); }

    NyRect area;
    // Where the source's first pixel would lie.
    Wide left;
    Wide top;
};

// Within one bitmap a pixel may see what was written to the left of it in the same call.
void BlendRow(
    const NyPixelOperator& pixelOperator, NyColor* pixels, const NyColor* sources, int count, int alpha)
{
    if (pixels <= sources || pixels >= sources + count)
        return pixelOperator.blend(pixels, sources, count, alpha);
    for (int i = 0; i < count; ++i)
        pixelOperator.blend(pixels + i, sources + i, 1, alpha);
}

int Remainder(Wide value, int divisor)
{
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
    for (int y = area.top; y <= area.bottom; ++y)
        BlendRow(*pixelOperator, bitmap.Row(y) + area.left,
            source.Row(transfer.SourceY(y)) + transfer.SourceX(), area.Width(), alpha);
}

void NyRasteriser::BitBltCopy(const NyRect& rect, const NyBitmap& source, Point from)
{
    const Transfer transfer(rect, clip, source, from);
    const NyRect& area = transfer.area;
    if (area.IsEmpty())
        return;
    const auto copyRow = [&](int y) {
        std::memmove(bitmap.Row(y) + area.left, source.Row(transfer.SourceY(y)) + transfer.SourceX(),
            sizeof(NyColor) * static_cast<std::size_t>(area.Width()));
    };
    // Rows that move down within one bitmap go first from below, before they are overwritten.
    if (transfer.top > 0) {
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
    const bool isInside = NyRect().Intersect(tile, source.Bounds()) == tile;
    if (!pixelOperator || area.IsEmpty() || tile.IsEmpty() || !isInside)
        return;

    for (int y = area.top; y <= area.bottom; ++y) {
        const NyColor* sources = source.Row(tile.top + Remainder(Wide{y} - origin.y, tile.Height()));
        int column = tile.left + Remainder(Wide{area.left} - origin.x, tile.Width());
        for (int x = area.left; x <= area.right;) {
            const int count = std::min(tile.right - column, area.right - x) + 1;
            BlendRow(*pixelOperator, bitmap.Row(y) + x, sources + column, count, alpha);
            x += count;
            column = tile.left;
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

    const int shift = static_cast<int>(transfer.left);
    const auto coverRow = [&](int y, int first, int last) {
        pixelOperator->cover(
            bitmap.Row(y) + first, mask.Row(transfer.SourceY(y)) + (first - shift), last - first + 1, color);
    };
    if (!mask.Spans()) {
        for (int y = area.top; y <= area.bottom; ++y)
            coverRow(y, area.left, area.right);
        return;
    }
    const NyAlphaMask::Span* span = std::partition_point(mask.Spans()->begin(), mask.Spans()->end(),
        [firstRow = transfer.SourceY(area.top)](
            const NyAlphaMask::Span& above) { return above.y < firstRow; });
    for (; span != mask.Spans()->end(); ++span) {
        const int y = static_cast<int>(span->y + transfer.top);
        if (y > area.bottom)
            return;
        const int first = std::max(span->x0 + shift, area.left);
        const int last = std::min(span->x1 + shift, area.right);
        if (first <= last)
            coverRow(y, first, last);
    }
}
