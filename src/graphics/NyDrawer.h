#pragma once

#include "core/containers/NyList.h"
#include "graphics/NyDrawnControl.h"
#include "graphics/NyTextLayout.h"
#include "raster/NyRasteriser.h"
#include "values/StandardEnumerations.h"

#include <vector>

using NyPointList = NyList<NyVector2DT<int>>;

// How a picture lies in a larger rectangle: one value of each line, added up. It is centred otherwise.
namespace NyFitFlags {
enum : int {
    Left = 1,
    Right = 2,
    FillWidth = 4,
    Top = 8,
    Bottom = 16,
    FillHeight = 32,
};
}

// The one road by which controls, styles and graphs draw: primitives on a bitmap, and the look that the style
// gives to what is being drawn.
//
// Rectangles include all four edges; an empty one draws nothing. What lies outside the clip rectangle of the
// bitmap stays as it is. The last argument tells how colours combine.
class NyDrawer {
public:
    using Point = NyVector2DT<int>;
    using PointDouble = NyVector2DT<double>;
    using Gradient = NyRasteriser::Gradient;

    // The bitmap, the style and the control must live longer than the drawer.
    explicit NyDrawer(NyBitmap& target);
    NyDrawer(NyBitmap& target, NyDrawnStyle& usedStyle, NyDrawnControl* drawnControl = nullptr);
    // A part of another drawer, with coordinates of its own. The size is only what it answers when asked; 0
    // reaches to the end. Text is always drawn with Alphablend there.
    NyDrawer(const NyDrawer& parent, Point originInParent, Point ownSize = {});

    int GetWidth() const { return isPart ? size.x : bitmap->Width(); }
    int GetHeight() const { return isPart ? size.y : bitmap->Height(); }
    NyRect GetClipRect() const { return bitmap->ClipRect().MovedBy(Point{} - origin); }
    void SetClipRect(const NyRect& rect) { bitmap->SetClipRect(Moved(rect)); }

    // The look, by the style's own numbers. A drawer without a style throws.
    const NyBitmap& GetIcon(int index) const { return Style().GetIcon(index, control, state); }
    const NyBitmap& GetStyleBitmap(int index) const
    {
        return Style().GetMessageBitmap(index, control, state);
    }
    NyFont& GetFont(int index) const; // -1 is the font of the control
    NyColor GetStyleColor(int index) const { return Style().GetColor(index, control, state); }
    int GetStyleValue(int index) const { return Style().GetValue(index); }
    // And by their names.
    const NyBitmap& GetIcon(NyStdIcon icon) const { return GetIcon(static_cast<int>(icon)); }
    const NyBitmap& GetStyleBitmap(NyStdBitmap picture) const
    {
        return GetStyleBitmap(static_cast<int>(picture));
    }
    NyFont& GetFont(NyStdFont font) const { return GetFont(static_cast<int>(font)); }
    NyColor GetStyleColor(NyStdColor color) const { return GetStyleColor(static_cast<int>(color)); }
    int GetStyleValue(NyStdValue value) const { return GetStyleValue(static_cast<int>(value)); }
    int ScaleX(int length) const { return Style().ScaleX(length); }
    int ScaleY(int length) const { return Style().ScaleY(length); }
    // NyStateFlags: those of the control, until somebody sets others.
    std::uint8_t GetState() const { return state; }
    void SetState(std::uint8_t flags) { state = flags; }
    // The alpha that dims what belongs to a disabled control.
    int GetStateAlpha() const;

    // Pictures, with an alpha for the whole of them. `from` is the source's pixel for the top left corner.
    // Copy takes the pixels as they are.
    void BitBlt(const NyRect& rect, const NyBitmap& source, Point from, std::uint8_t alpha, NyColorOp op);
    // Repeats a part of the source like tiles, from the top left corner on.
    void PatBlt(
        const NyRect& rect, const NyBitmap& source, const NyRect& part, std::uint8_t alpha, NyColorOp op);
    // Stretch a part of the source: to both sides, or to one side while it repeats along the other.
    void StretchBlt(
        const NyRect& rect, const NyBitmap& source, const NyRect& part, std::uint8_t alpha, NyColorOp op);
    void StretchBltH(
        const NyRect& rect, const NyBitmap& source, const NyRect& part, std::uint8_t alpha, NyColorOp op);
    void StretchBltV(
        const NyRect& rect, const NyBitmap& source, const NyRect& part, std::uint8_t alpha, NyColorOp op);
    // Makes a part of the source smaller when it does not fit, and larger only to fill a side.
    void DrawBitmapFitted(const NyRect& rect, const NyBitmap& source, const NyRect& part, int fitFlags,
        std::uint8_t alpha, NyColorOp op);
    // A colour through a mask.
    void MaskBlt(const NyRect& rect, const NyAlphaMask& mask, Point from, NyColor color, NyColorOp op);
    // With a shadow when the control has one and the letters are large enough for it.
    void AlignedTextOut(
        NyFont& font, const NyRect& rect, const NyString& text, int textFlags, NyColor color, NyColorOp op);

    // All drawers on one bitmap share the point where the next line starts.
    void MoveTo(Point to);
    void LineTo(Point to, NyColor color, NyColorOp op);
    void MoveToDouble(PointDouble to);
    void LineToDouble(PointDouble to, NyColor color, NyColorOp op);
    // Two colours in turn, like a chess board that the line uncovers.
    void DottedLine(Point from, Point to, NyColor evenColor, NyColor oddColor);
    // See NyRasteriser.
    void Curve(
        int left, std::vector<double> rows, std::span<const Point> offsets, NyColor color, NyColorOp op);
    void PolyLine(const NyPointList& points, NyColor color, NyColorOp op);
    void FillPolygon(const NyPointList& points, NyColor color, NyColorOp op);

    void Rectangle(const NyRect& rect, NyColor color, NyColorOp op);
    void FillRectangle(const NyRect& rect, NyColor color, NyColorOp op);
    void FillRectangleGradient(
        const NyRect& rect, NyColor from, NyColor to, Gradient direction, NyColorOp op);
    // From one colour to the other in the middle, and back.
    void FillRectangleGradientMirrored(
        const NyRect& rect, NyColor edge, NyColor middle, Gradient direction, NyColorOp op);
    // See NyRasteriser.
    void FillStripes(const NyRect& rect, const std::uint8_t* coverages, NyColor color, NyColorOp op);
    void FillColumns(Point base, std::span<const int> ends, NyColor color, NyColorOp op);
    // A wash of a style colour in a dark outline. The corners may come in any order.
    void DrawSelection(const NyRect& corners, NyStdColor color);
    void RoundRectangle(const NyRect& rect, int radius, NyColor color, NyColorOp op);
    void FillRoundRectangle(const NyRect& rect, int radius, NyColor color, NyColorOp op);
    void Circle(Point center, int radius, NyColor color, NyColorOp op);
    void FillCircle(Point center, int radius, NyColor color, NyColorOp op);

    // Opaque black outside the clip rectangle.
    NyColor GetPixel(Point at) const;
    void SetPixel(Point at, NyColor color);

private:
    NyDrawnStyle& Style() const;
    NyRasteriser Target() { return NyRasteriser(*bitmap); }
    NyRect Moved(const NyRect& rect) const { return rect.MovedBy(origin); }
    NyPointList Moved(NyPointList points) const;

    NyBitmap* bitmap;
    bool isPart = false;
    Point origin; // of a part
    Point size;

    NyDrawnStyle* style = nullptr;
    NyControl* control = nullptr;
    int controlFont = 0;
    std::uint8_t state = NyStateFlags::Enabled;
    std::uint8_t textShadowAlpha = 0;
};

// Narrows the clip rectangle of a drawer, or replaces it, until the end of its block.
class NyDrawerClipGuard {
public:
    enum Mode { Replace, Intersect };

    NyDrawerClipGuard(NyDrawer& clippedDrawer, const NyRect& rect, Mode mode);
    NyDrawerClipGuard(const NyDrawerClipGuard&) = delete;
    NyDrawerClipGuard& operator=(const NyDrawerClipGuard&) = delete;
    ~NyDrawerClipGuard() { drawer.SetClipRect(saved); }

private:
    NyDrawer& drawer;
    NyRect saved;
};
