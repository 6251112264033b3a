#pragma once

#include "bitmaps/NyBitmap.h"
#include "core/NyRect.h"
#include "raster/NyPixelOperator.h"

#include <cstdint>
#include <span>

class NyAlphaMask;

// Draws into a bitmap: every pixel that anybody sees comes from here.
//
//     NyRasteriser(bitmap).FillCircle({20, 20}, 8, color, NyColorOp::Alphablend);
//
// Nothing outside the bitmap's clip rectangle changes, whatever the coordinates. Rectangles include all four
// edges; in one that is reversed there is nothing to fill. The last argument says how the pixels combine with
// those that are there: Alphablend ends up to one level below the exact result, so that an opaque 255 gives
// 254, and Copy puts the colour there as it is, with its alpha. None does nothing at all.
class NyRasteriser {
public:
    using Point = NyVector2DT<int>;
    using PointDouble = NyVector2DT<double>;

    explicit NyRasteriser(NyBitmap& target)
        : bitmap(target)
        , clip(target.ClipRect())
    {
    }

    // Another bitmap, pixel by pixel. `from` is the source's pixel for the top left corner of the rectangle.
    // BitBltCopy takes the pixels with their alpha, also from another place of the same bitmap.
    void BitBlt(const NyRect& rect, const NyBitmap& source, Point from, std::uint8_t alpha, NyColorOp op);
    void BitBltCopy(const NyRect& rect, const NyBitmap& source, Point from);
    // Repeats a part of another bitmap like tiles, one of which starts at the origin.
    void PatBlt(const NyRect& rect, const NyBitmap& source, const NyRect& tile, std::uint8_t alpha,
        NyColorOp op, Point origin);
    // Stretches a part of another bitmap, corner to corner. The second stretches the width and repeats the
    // rows, the third stretches the height and repeats the columns.
    void StretchBlt(
        const NyRect& rect, const NyBitmap& source, const NyRect& part, std::uint8_t alpha, NyColorOp op);
    void StretchBltH(
        const NyRect& rect, const NyBitmap& source, const NyRect& part, std::uint8_t alpha, NyColorOp op);
    void StretchBltV(
        const NyRect& rect, const NyBitmap& source, const NyRect& part, std::uint8_t alpha, NyColorOp op);
    // A colour through a mask. Of a glyph's mask and of ink only the inked pixels are drawn.
    void MaskBlt(const NyRect& rect, const NyAlphaMask& mask, Point from, NyColor color, NyColorOp op);

    // Both ends are drawn, in either order.
    void HLine(int x1, int y, int x2, NyColor color, NyColorOp op);
    void VLine(int x, int y1, int y2, NyColor color, NyColorOp op);
    // Modulate the pixels and give them an alpha.
    void ModulateHLineSetAlpha(int x1, int y, int x2, NyColor color, std::uint8_t alpha);
    void ModulateVLineSetAlpha(int x, int y1, int y2, NyColor color, std::uint8_t alpha);

    void Rectangle(const NyRect& rect, NyColor color, NyColorOp op);
    void FillRectangle(const NyRect& rect, NyColor color, NyColorOp op);
    // Between two opaque colours the alpha is 254.
    enum class Gradient { LeftToRight, TopToBottom };
    void FillRectangleGradient(
        const NyRect& rect, NyColor first, NyColor last, Gradient direction, NyColorOp op);
    // Each column of the rectangle with a coverage of its own, from the left. One without any stays as it is.
    void FillStripes(const NyRect& rect, const std::uint8_t* coverages, NyColor color, NyColorOp op);
    // Columns side by side, each from the row of the base to its own end, which is counted from there.
    void FillColumns(Point base, std::span<const int> ends, NyColor color, NyColorOp op);

    // Lines between pixels, lightly smoothed. LineTo starts at the bitmap's current point and moves it;
    // PolyLine leaves it at the last point.
    void Line(Point from, Point to, NyColor color, NyColorOp op);
    void LineTo(Point to, NyColor color, NyColorOp op);
    void PolyLine(std::span<const Point> points, NyColor color, NyColorOp op);
    // Two colours in turn, like a chess board that the line uncovers.
    void DottedLine(Point from, Point to, NyColor evenColor, NyColor oddColor);
    // Lines between any two points, for curves. What is not a finite number is not drawn.
    void LineDouble(PointDouble from, PointDouble to, NyColor color, NyColorOp op);
    void LineToDouble(PointDouble to, NyColor color, NyColorOp op);
    // Such lines through one point in each column, drawn once for each offset of a pixel or two.
    void Curve(
        int left, std::span<const double> rows, std::span<const Point> offsets, NyColor color, NyColorOp op);

    // The radius reaches from the middle of the centre pixel to the middle of the outermost ones.
    void Circle(Point center, int radius, NyColor color, NyColorOp op);
    void FillCircle(Point center, int radius, NyColor color, NyColorOp op);
    // The radius is at most half of the shorter side.
    void RoundRectangle(const NyRect& rect, int radius, NyColor color, NyColorOp op);
    void FillRoundRectangle(const NyRect& rect, int radius, NyColor color, NyColorOp op);
    // The outline closes itself and belongs to the polygon. Where it crosses itself, all that it goes around
    // is filled. Edges are not smoothed.
    void FillPolygon(std::span<const Point> points, NyColor color, NyColorOp op);

private:
    NyPixelOperator::Area AreaOf(const NyRect& rect);
    void ModulateSetAlpha(const NyRect& rect, NyColor color, std::uint8_t alpha);

    NyBitmap& bitmap;
    const NyRect& clip;
};

// Stretches a whole picture. A size without pixels leaves it as it is.
void Resize(NyBitmap& bitmap, const NyVector2DT<int>& size);
