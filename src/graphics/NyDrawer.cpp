/*
 * Draws on a bitmap in the coordinates of a drawer, which may be only a part of another one. The
 * primitives shift their coordinates by the origin and leave the work to a rasteriser made on the
 * spot for the bitmap. The clip rectangle and the current point sit in the bitmap, so drawers on
 * the same bitmap share them, whereas style, control and state belong to each drawer and decide
 * fonts, colours and the shadow of text. The clip guard changes the shared clip rectangle for the
 * length of a block.
 */
#include "graphics/NyDrawer.h"

#include <utility>

namespace {

// Sizes here are one less than the number of pixels.
NyVector2DT<int> Extent(const NyRect& rect)
{
    return {rect.right - rect.left, rect.bottom - rect.top};
}

// Keeps the proportions and never enlarges. A size of 200 by 100 in a room of 50 by 50 becomes 50
// by 25. The size must be positive in both directions, because it is divided by.
NyVector2DT<int> ShrinkToFit(NyVector2DT<int> size, NyVector2DT<int> room)
{
    if (size.x <= room.x && size.y <= room.y)
        return size;
    // The product is formed in 64 bits, as two large lengths could overflow an int.
    const auto scaled = [](int length, int to, int from) {
        return static_cast<int>(std::int64_t{length} * to / from);
    };
    // Compares room.y / size.y with room.x / size.x without dividing. When the height is the
    // tighter side it fills the room and the width follows; otherwise it is the other way round.
    if (std::int64_t{room.y} * size.x < std::int64_t{room.x} * size.y)
        return {scaled(size.x, room.y, size.y), room.y};
    return {room.x, scaled(size.y, room.x, size.x)};
}

} // namespace

NyDrawer::NyDrawer(NyBitmap& target)
    : bitmap(&target)
{
}

NyDrawer::NyDrawer(NyBitmap& target, NyDrawnStyle& usedStyle, NyDrawnControl* drawnControl)
    : NyDrawer(target)
{
    style = &usedStyle;
    // Without a control the defaults stay: font 0, the enabled state and no text shadow.
    if (!drawnControl)
        return;
    control = drawnControl->GetControl();
    controlFont = drawnControl->GetFontIndex();
    state = drawnControl->GetStateFlags();
    if (drawnControl->HasTextShadow())
        textShadowAlpha = style->GetTextShadowAlpha(control);
}

// Copies the parent first, so the part starts with its style, control and state; a later SetState
// on either does not reach the other. Origins add up: a part at 10 within a part at 30 lies at 40
// on the bitmap. With a size of 0, a part at 30 of a parent 200 wide answers 170.
NyDrawer::NyDrawer(const NyDrawer& parent, Point originInParent, Point ownSize)
    : NyDrawer(parent)
{
    isPart = true;
    origin = parent.origin + originInParent;
    size = {ownSize.x ? ownSize.x : parent.GetWidth() - originInParent.x,
        ownSize.y ? ownSize.y : parent.GetHeight() - originInParent.y};
}

NyDrawnStyle& NyDrawer::Style() const
{
    if (!style)
        throw NyException::NotImplemented("NyDrawnStyle");
    return *style;
}

NyFont& NyDrawer::GetFont(int index) const
{
    // The index -1 is replaced before the style is asked, and the current state goes along, so
    // SetState can change which font comes back.
    return Style().GetFont(index == -1 ? controlFont : index, control, state);
}

int NyDrawer::GetStateAlpha() const
{
    enum { AlphaEnabled = 10, AlphaDisabled = 11 }; // among the values of the style
    return GetStyleValue(state & NyStateFlags::Enabled ? AlphaEnabled : AlphaDisabled);
}

void NyDrawer::BitBlt(
    const NyRect& rect, const NyBitmap& source, Point from, std::uint8_t alpha, NyColorOp op)
{
    // The copy takes no alpha, so the argument has no effect with this operation.
    if (op == NyColorOp::Copy)
        Target().BitBltCopy(Moved(rect), source, from);
    else
        Target().BitBlt(Moved(rect), source, from, alpha, op);
}

void NyDrawer::PatBlt(
    const NyRect& rect, const NyBitmap& source, const NyRect& part, std::uint8_t alpha, NyColorOp op)
{
    const NyRect place = Moved(rect);
    // The tiles are anchored at the moved corner, so the pattern travels with the rectangle and
    // does not depend on where that lies on the bitmap.
    Target().PatBlt(place, source, part, alpha, op, {place.left, place.top});
}

void NyDrawer::StretchBlt(
    const NyRect& rect, const NyBitmap& source, const NyRect& part, std::uint8_t alpha, NyColorOp op)
{
    Target().StretchBlt(Moved(rect), source, part, alpha, op);
}

void NyDrawer::StretchBltH(
    const NyRect& rect, const NyBitmap& source, const NyRect& part, std::uint8_t alpha, NyColorOp op)
{
    Target().StretchBltH(Moved(rect), source, part, alpha, op);
}

void NyDrawer::StretchBltV(
    const NyRect& rect, const NyBitmap& source, const NyRect& part, std::uint8_t alpha, NyColorOp op)
{
    Target().StretchBltV(Moved(rect), source, part, alpha, op);
}

void NyDrawer::DrawBitmapFitted(const NyRect& rect, const NyBitmap& source, const NyRect& part, int fitFlags,
    std::uint8_t alpha, NyColorOp op)
{
    const Point room = Extent(rect);
    const Point partSize = Extent(part);
    // Also keeps zero out of the divisions in ShrinkToFit.
    if (partSize.x <= 0 || partSize.y <= 0 || room.x <= 0 || room.y <= 0)
        return;

    Point drawn = ShrinkToFit(partSize, room);
    // Filling sets one side and leaves the other as it was, so the proportions may change: 100 by
    // 50 in a room of 300 by 80 becomes 300 by 50 with FillWidth.
    if (fitFlags & NyFitFlags::FillWidth)
        drawn.x = room.x;
    if (fitFlags & NyFitFlags::FillHeight)
        drawn.y = room.y;

    // Centred unless a flag says otherwise; a height of 25 in a room of 50 starts 12 below the
    // top. If both flags of a direction are set, Left and Top win.
    Point at{rect.left + (room.x - drawn.x) / 2, rect.top + (room.y - drawn.y) / 2};
    if (fitFlags & NyFitFlags::Left)
        at.x = rect.left;
    else if (fitFlags & NyFitFlags::Right)
        at.x = rect.right - drawn.x;
    if (fitFlags & NyFitFlags::Top)
        at.y = rect.top;
    else if (fitFlags & NyFitFlags::Bottom)
        at.y = rect.bottom - drawn.y;

    const NyRect place{at.x, at.y, at.x + drawn.x, at.y + drawn.y};
    // At its own size the picture needs no stretching, so its pixels are taken one to one.
    if (drawn == partSize)
        BitBlt(place, source, {part.left, part.top}, alpha, op);
    else
        StretchBlt(place, source, part, alpha, op);
}

void NyDrawer::FillRectangleGradientMirrored(
    const NyRect& rect, NyColor edge, NyColor middle, Gradient direction, NyColorOp op)
{
    NyRect first = rect;
    NyRect second = rect;
    // Edges are inclusive, so the second half starts one further on. Rows 0 to 9 split into 0 to 4
    // and 5 to 9; a shared row would be blended twice. With a single row the second half is empty
    // and draws nothing.
    if (direction == Gradient::TopToBottom) {
        first.bottom = (rect.top + rect.bottom) / 2;
        second.top = first.bottom + 1;
    } else {
        first.right = (rect.left + rect.right) / 2;
        second.left = first.right + 1;
    }
    FillRectangleGradient(first, edge, middle, direction, op);
    FillRectangleGradient(second, middle, edge, direction, op);
}

void NyDrawer::MaskBlt(const NyRect& rect, const NyAlphaMask& mask, Point from, NyColor color, NyColorOp op)
{
    Target().MaskBlt(Moved(rect), mask, from, color, op);
}

void NyDrawer::AlignedTextOut(
    NyFont& font, const NyRect& rect, const NyString& text, int textFlags, NyColor color, NyColorOp op)
{
    constexpr int MinHeightForShadow = 11;
    if (color.alpha == 0)
        return;
    // Laid out once and placed twice, for the shadow and for the text.
    const NyTextLayout layout(text, font, rect.Width(), textFlags);
    const auto draw = [&](const NyRect& place, NyColor ink) {
        layout.Place(place, [&](const NyAlphaMask& mask, Point at) {
            Target().MaskBlt(
                mask.Bounds().MovedBy(at), mask, {0, 0}, ink, isPart ? NyColorOp::Alphablend : op);
        });
    };

    // The shadow fades with the text. Adding 1 lets opaque text keep the full shadow: 256 * 128 >>
    // 8 is 128, while a text alpha of 127 halves that to 64.
    const int shadowAlpha = (color.alpha + 1) * textShadowAlpha >> 8;
    // Drawn before the text, which then covers it, one pixel to the right and down in the inverse
    // colour.
    if (shadowAlpha > 0 && font.LineHeight() >= MinHeightForShadow)
        draw(Moved(rect).MovedBy({1, 1}),
            NyColor::FromRGB(255 - color.red, 255 - color.green, 255 - color.blue, shadowAlpha));
    draw(Moved(rect), color);
}

void NyDrawer::MoveTo(Point to)
{
    // Kept in the bitmap's own coordinates, so a drawer with another origin can continue the line.
    // It could not be kept in the rasteriser, as Target makes a new one for each call.
    bitmap->currentPoint = to + origin;
}
void NyDrawer::LineTo(Point to, NyColor color, NyColorOp op)
{
    Target().LineTo(to + origin, color, op);
}
void NyDrawer::DottedLine(Point from, Point to, NyColor evenColor, NyColor oddColor)
{
    Target().DottedLine(from + origin, to + origin, evenColor, oddColor);
}
void NyDrawer::MoveToDouble(PointDouble to)
{
    // A point of its own, separate from the one that MoveTo sets.
    bitmap->currentPointDouble = {to.x + origin.x, to.y + origin.y};
}
void NyDrawer::LineToDouble(PointDouble to, NyColor color, NyColorOp op)
{
    Target().LineToDouble({to.x + origin.x, to.y + origin.y}, color, op);
}

void NyDrawer::Curve(
    int left, std::vector<double> rows, std::span<const Point> offsets, NyColor color, NyColorOp op)
{
    // The rows are the function's own copy and can be shifted in place. The offsets go on
    // unshifted.
    for (double& row : rows)
        row += origin.y;
    Target().Curve(left + origin.x, rows, offsets, color, op);
}

NyPointList NyDrawer::Moved(NyPointList points) const
{
    for (Point& point : points)
        point = point + origin;
    return points;
}
void NyDrawer::PolyLine(const NyPointList& points, NyColor color, NyColorOp op)
{
    Target().PolyLine(Moved(points), color, op);
}
void NyDrawer::FillPolygon(const NyPointList& points, NyColor color, NyColorOp op)
{
    Target().FillPolygon(Moved(points), color, op);
}

void NyDrawer::Rectangle(const NyRect& rect, NyColor color, NyColorOp op)
{
    Target().Rectangle(Moved(rect), color, op);
}
// An opaque colour replaces what is there, exactly.
void NyDrawer::FillRectangle(const NyRect& rect, NyColor color, NyColorOp op)
{
    // An alpha of 254, or another operation than Alphablend, goes through unchanged.
    const bool replaces = op == NyColorOp::Alphablend && color.alpha == 255;
    Target().FillRectangle(Moved(rect), color, replaces ? NyColorOp::Copy : op);
}
void NyDrawer::FillRectangleGradient(
    const NyRect& rect, NyColor from, NyColor to, Gradient direction, NyColorOp op)
{
    Target().FillRectangleGradient(Moved(rect), from, to, direction, op);
}
void NyDrawer::FillStripes(const NyRect& rect, const std::uint8_t* coverages, NyColor color, NyColorOp op)
{
    Target().FillStripes(Moved(rect), coverages, color, op);
}
void NyDrawer::FillColumns(Point base, std::span<const int> ends, NyColor color, NyColorOp op)
{
    Target().FillColumns(base + origin, ends, color, op);
}
void NyDrawer::DrawSelection(const NyRect& corners, NyStdColor color)
{
    constexpr int WashAlpha = 50;
    // Puts the corners in order, since a rectangle with left beyond right would count as empty. A
    // selection from 40 back to 10 becomes 10 to 40.
    const auto [left, right] = std::minmax(corners.left, corners.right);
    const auto [top, bottom] = std::minmax(corners.top, corners.bottom);
    // A drawer without a style throws here, before anything is drawn.
    FillRectangle({left, top, right, bottom}, GetStyleColor(color).Faded(WashAlpha), NyColorOp::Alphablend);
    Rectangle(
        {left, top, right, bottom}, NyColor::FromRGB(static_cast<int>(color), 0, 0), NyColorOp::Alphablend);
}
void NyDrawer::RoundRectangle(const NyRect& rect, int radius, NyColor color, NyColorOp op)
{
    Target().RoundRectangle(Moved(rect), radius, color, op);
}
void NyDrawer::FillRoundRectangle(const NyRect& rect, int radius, NyColor color, NyColorOp op)
{
    Target().FillRoundRectangle(Moved(rect), radius, color, op);
}
void NyDrawer::Circle(Point center, int radius, NyColor color, NyColorOp op)
{
    Target().Circle(center + origin, radius, color, op);
}
void NyDrawer::FillCircle(Point center, int radius, NyColor color, NyColorOp op)
{
    Target().FillCircle(center + origin, radius, color, op);
}

NyColor NyDrawer::GetPixel(Point at) const
{
    const Point pixel = at + origin;
    const bool isVisible = bitmap->ClipRect().Contains(pixel);
    // The method being const does not make the bitmap behind the pointer const, so as_const is
    // needed to choose the Row for reading.
    return isVisible ? std::as_const(*bitmap).Row(pixel.y)[pixel.x] : NyColor::FromRGB(0, 0, 0);
}
void NyDrawer::SetPixel(Point at, NyColor color)
{
    const Point pixel = at + origin;
    // The pixel is compared in the bitmap's coordinates, after the shift, and one outside the clip
    // rectangle is ignored.
    if (bitmap->ClipRect().Contains(pixel))
        bitmap->Row(pixel.y)[pixel.x] = color;
}

// The old rectangle is saved in the drawer's coordinates and shifted back when restored. As the
// clip rectangle is shared through the bitmap, guards have to end in the reverse order of their
// start, as nested blocks do.
NyDrawerClipGuard::NyDrawerClipGuard(NyDrawer& clippedDrawer, const NyRect& rect, Mode mode)
    : drawer(clippedDrawer)
    , saved(clippedDrawer.GetClipRect())
{
    // Intersect can only narrow the area, while Replace may also reach beyond the former one.
    drawer.SetClipRect(mode == Intersect ? NyRect().Intersect(rect, saved) : rect);
}
