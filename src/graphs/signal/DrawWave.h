#pragma once

#include "graphics/NyDrawer.h"

#include <span>

struct WaveLook {
    NyColor fill;
    NyColor line;
    NyColorOp op = NyColorOp::Alphablend;
};

// A line through one point in each column, over a fill that reaches to the row of the base. The columns begin
// at that of the base.
void DrawWave(NyDrawer& drawer, NyDrawer::Point base, std::span<const double> rows, const WaveLook& look);

// A whole table on a transparent ground. A value of 0 lies in the given row, and 1 in the first.
NyBitmap MakeWavePicture(std::span<const float> table, NyVector2DT<int> size, int zeroRow, NyColor color);
