/*
 * Draws a wave as filled columns with a line on top, and makes such a picture from a table of
 * samples.
 */
#include "graphs/signal/DrawWave.h"

#include "graphs/NyPixelScale.h"

#include <vector>

void DrawWave(NyDrawer& drawer, NyDrawer::Point base, std::span<const double> rows, const WaveLook& look)
{
    if (rows.empty())
        return;
    std::vector<int> ends;
    // The fill wants lengths from the base, not rows: row 12.4 over a base in row 20 gives -8.
    for (const double row : rows)
        ends.push_back(RoundToPixel(row) - base.y);
    drawer.FillColumns(base, ends, look.fill, look.op);

    double x = base.x;
    drawer.MoveToDouble({x, rows.front()});
    for (const double row : rows.subspan(1))
        drawer.LineToDouble({++x, row}, look.line, look.op);
}

NyBitmap MakeWavePicture(std::span<const float> table, NyVector2DT<int> size, int zeroRow, NyColor color)
{
    std::vector<double> rows(size.x);
    // Picks one sample for each column: with 1024 samples on 200 columns, column 100 reads sample
    // 512. With the zero row at 20, a value of 0.5 lies in row 10 and -1 in row 40.
    for (std::size_t x = 0; x < rows.size(); ++x)
        rows[x] = zeroRow * (1.0 - table[x * table.size() / rows.size()]);

    NyBitmap picture(size);
    picture.Fill(color.Faded(0));
    NyDrawer drawer(picture);
    const NyColor opaque = NyColor::FromRGB(color.red, color.green, color.blue);
    DrawWave(drawer, {0, zeroRow}, rows, {color.Inverted(), opaque, NyColorOp::Overlay});
    return picture;
}
