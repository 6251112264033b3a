#pragma once

#include "bitmaps/NyBitmap.h"

// The smallest rectangle around all pixels that are not transparent black.
inline NyRect DrawnArea(const NyBitmap& bitmap)
{
    NyRect area;
    for (int y = 0; y < bitmap.Height(); ++y) {
        for (int x = 0; x < bitmap.Width(); ++x) {
            if (bitmap.Row(y)[x] != NyColor())
                area.Unite(area, {x, y, x, y});
        }
    }
    return area;
}
