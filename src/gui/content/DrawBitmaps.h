#pragma once

#include "graphics/NyDrawer.h"
#include "values/StandardEnumerations.h"

// Fills a rectangle with a part of a bitmap. HPattern repeats it across and stretches it down, VPattern the
// other way round. An empty part draws nothing.
void DrawBitmapWithLayout(NyDrawer& drawer, const NyRect& rect, const NyBitmap& bitmap, const NyRect& part,
    NyBitmapFill fill, std::uint8_t alpha, NyColorOp op);

// How a picture grows while its four corners stay as they are.
struct NyNinePatch {
    NyVector2DT<int> corner; // its size
    NyBitmapFill center = NyBitmapFill::Stretch;
    NyBitmapFill topAndBottom = NyBitmapFill::Stretch;
    NyBitmapFill leftAndRight = NyBitmapFill::Stretch;
};

void DrawBitmapNinePatch(NyDrawer& drawer, const NyRect& rect, const NyBitmap& bitmap, const NyRect& part,
    const NyNinePatch& patch, std::uint8_t alpha, NyColorOp op);
