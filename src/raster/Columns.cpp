/*
 * Fills shapes that are described column by column, cut to the clip. FillStripes repeats one row
 * of coverages down a rectangle. FillColumns fills each column from a common base row to its own
 * end, and passes what is not a full rectangle to FillStripes one row at a time.
 */
#include "raster/NyRasteriser.h"

#include <algorithm>
#include <array>

void NyRasteriser::FillStripes(const NyRect& rect, const std::uint8_t* coverages, NyColor color, NyColorOp op)
{
    const NyPixelOperator* pixelOperator = NyPixelOperator::Find(op);
    const NyRect area = NyRect().Intersect(rect, clip);
    // The coverages count from rect.left, so a cut on the left skips some. Pitch 0 uses the same
    // ones for every row.
    if (pixelOperator && !area.IsEmpty())
        pixelOperator->ink(AreaOf(area), coverages + (area.left - rect.left), 0, color);
}

// Pixels lie in rows, so a few columns are filled at a time: what all of them cover as a rectangle, and their
// ragged ends row by row.
void NyRasteriser::FillColumns(Point base, std::span<const int> ends, NyColor color, NyColorOp op)
{
    constexpr int StripWidth = 32;
    // Stops one row outside the clip, not at its edge: otherwise a column wholly above would paint
    // the top row.
    const auto rowOf = [&](int end) {
        return static_cast<int>(
            std::clamp<std::int64_t>(std::int64_t{base.y} + end, clip.top - 1, clip.bottom + 1));
    };
    const int baseRow = rowOf(0);
    const int right = static_cast<int>(std::min<std::int64_t>(base.x + std::ssize(ends) - 1, clip.right));

    for (int left = std::max(base.x, clip.left); left <= right; left += StripWidth) {
        const int width = std::min(StripWidth, right - left + 1);
        std::array<int, StripWidth> tops{};
        std::array<int, StripWidth> bottoms{};
        NyRect any;
        NyRect all{left, clip.top, left + width - 1, clip.bottom};
        for (int i = 0; i < width; ++i) {
            const int endRow = rowOf(ends[left - base.x + i]);
            // Both ends are filled: base 10 and end -3 give rows 7 to 10.
            tops[i] = std::min(baseRow, endRow);
            bottoms[i] = std::max(baseRow, endRow);
            const NyRect rows{all.left, tops[i], all.right, bottoms[i]};
            any.Unite(any, rows);
            all.Intersect(all, rows);
        }

        FillRectangle(all, color, op);
        for (int y = any.top; y <= any.bottom; ++y) {
            // Painted already; a second pass would blend these rows twice.
            if (all.top <= y && y <= all.bottom)
                continue;
            std::array<std::uint8_t, StripWidth> coverages;
            // In a narrow strip the entries from width on mean nothing, and the rectangle ends
            // before them.
            for (int i = 0; i < StripWidth; ++i)
                coverages[i] = (tops[i] <= y) & (y <= bottoms[i]) ? 255 : 0;
            FillStripes({all.left, y, all.right, y}, coverages.data(), color, op);
        }
    }
}
