/*
 * Sizes, places and draws pictures, rules, patches of colour and indicator bars. A subclass
 * supplies its natural size and its content; the shared Draw enlarges that size by the width and
 * height rules, aligns it in the rectangle and passes the result to DrawContent.
 */
#include "richtext/NySTMLObject.h"

#include "graphics/NyDrawer.h"
#include "io/xml/NyAttributeReader.h"

#include <cmath>

namespace {

// Narrows two edges to a size, at the start, in the middle or at the end. What is too large is cut.
template <class Layout>
void Align(int& low, int& high, int size, Layout layout)
{
    if (size > high - low)
        return;
    // Both edges belong to the range, so 10 to 109 is 100 pixels. A size of 21 is centred at 49 to
    // 69; a layout ordered after Center puts it at 89 to 109.
    if (layout == Layout::Center)
        low = std::max(low, (low + high - size) / 2);
    else if (layout > Layout::Center)
        low = high - size + 1;
    high = low + size - 1;
}

} // namespace

void NySTMLObject::ReadAttributes(const NyAttributeReader& attributes)
{
    attributes.Read("width", widthRule);
    attributes.Read("height", heightRule);
    attributes.Read("align", align);
    attributes.Read("valign", verticalAlign);
}

int NySTMLObject::ComputeHeight(const NySTMLContext& context, Size) const
{
    const int natural = GetSize(context).y;
    // A percentage needs the final rectangle, so it does not count here and is applied in Draw.
    return heightRule.IsPercent() ? natural : std::max(natural, heightRule.GetHeight(context.drawer));
}

void NySTMLObject::Draw(const NySTMLContext& context, const NyRect& rect, bool invert) const
{
    Size size = GetSize(context);
    // A rule can only enlarge: a picture 32 wide whose rule comes to 20 pixels stays at 32.
    if (widthRule.IsGiven())
        size.x = std::max(size.x, widthRule.GetWidthIn(context.drawer, rect.Width()));
    if (heightRule.IsGiven())
        size.y = std::max(size.y, heightRule.GetHeightIn(context.drawer, rect.Height()));

    NyRect place = rect;
    Align(place.left, place.right, size.x, align);
    Align(place.top, place.bottom, size.y, verticalAlign);
    DrawContent(context, place, invert);
}

// ---- Line

void NySTMLLine::ReadAttributes(const NyAttributeReader& attributes)
{
    NySTMLObject::ReadAttributes(attributes);
    attributes.ReadPixels("size", thickness);
    attributes.Read("color", color);
    attributes.Read("alpha", alpha);
    attributes.ReadPixels("hspace", space.x);
    attributes.ReadPixels("vspace", space.y);
}

void NySTMLLine::DrawContent(const NySTMLContext& context, const NyRect& rect, bool invert) const
{
    const NyColor ink = context.drawer.GetStyleColor(color).Faded(alpha);
    const int top = (rect.top + rect.bottom - thickness) / 2;
    // The horizontal space is taken off both ends. At the natural width of 13, from 0 to 12, a
    // space of 6 leaves the one pixel at 6.
    if (ink.alpha > 0)
        context.drawer.FillRectangle({rect.left + space.x, top, rect.right - space.x, top + thickness - 1},
            invert ? ink.Inverted() : ink, NyColorOp::Alphablend);
}

// ---- Rectangle

void NySTMLRectangle::ReadAttributes(const NyAttributeReader& attributes)
{
    NySTMLObject::ReadAttributes(attributes);
    attributes.Read("color", color);
    attributes.Read("bordercolor", borderColor);
}

void NySTMLRectangle::DrawContent(const NySTMLContext& context, const NyRect& rect, bool) const
{
    const bool hasBorder = borderColor.alpha > 0;
    if (hasBorder)
        context.drawer.Rectangle(rect, borderColor, NyColorOp::Alphablend);
    // The fill stays inside the border, as blending over it would change its colour.
    if (color.alpha > 0)
        context.drawer.FillRectangle(hasBorder ? rect.ShrunkBy(1) : rect, color, NyColorOp::Alphablend);
}

// ---- Indicator

void NySTMLIndicator::ReadAttributes(const NyAttributeReader& attributes)
{
    NySTMLRectangle::ReadAttributes(attributes);
    attributes.Read("value", value);
    attributes.Read("min", minimum);
    attributes.Read("max", maximum);
    attributes.Read("middle", middle);
}

// In a range without a length everything lies at the left end.
int NySTMLIndicator::GetPosition(const NyRect& rect, double number) const
{
    // In a range from -1 to 1, on a rectangle from 0 to 100, the number 0.5 lies at 100 * 1.5 / 2
    // = 75. Equal limits divide by zero, and the infinity or NaN is caught below. The clamp comes
    // before the cast because converting a double that an int cannot hold is undefined.
    const double offset = (rect.right - rect.left) * (number - minimum) / (maximum - minimum);
    return rect.left
        + (std::isfinite(offset) ? static_cast<int>(std::clamp<double>(offset, -MaxSize, MaxSize)) : 0);
}

void NySTMLIndicator::DrawContent(const NySTMLContext& context, const NyRect& rect, bool) const
{
    const NyRect inner = rect.ShrunkBy(1);
    const int mark = GetPosition(rect, middle);
    if (color.alpha > 0) {
        // Not std::clamp, which is undefined when the minimum exceeds the maximum.
        const int end = GetPosition(rect, value < minimum ? minimum : std::min(value, maximum));
        // The value may lie on either side of the mark, so the ends are sorted.
        const auto [left, right] = std::minmax(mark, end);
        const auto [top, bottom] = std::minmax(inner.top, inner.bottom);
        FillShaded(context.drawer, {left, top, right, bottom}, color);
    }
    if (borderColor.alpha > 0) {
        context.drawer.Rectangle(inner, borderColor, NyColorOp::Alphablend);
        context.drawer.FillRectangle(
            {mark - 1, inner.top + 1, mark + 1, inner.bottom - 1}, borderColor, NyColorOp::Alphablend);
    }
}

// ---- Image

void NySTMLImage::ReadAttributes(const NyAttributeReader& attributes)
{
    NySTMLObject::ReadAttributes(attributes);
    // The first attribute found wins. A number or id is kept as a key and looked up at each
    // measuring and drawing, so its image may be added after the markup has been read.
    if (const NyString* number = attributes.Find("number"))
        key = static_cast<std::uint32_t>(NyStringUtils::TextToInt64(*number));
    else if (const NyString* id = attributes.Find("id"))
        key = id->ToFourCharCode();
    else if (const auto icon = attributes.GetIdentifier<NyStdIcon>("icon"))
        image = *icon;
    else if (const auto bitmap = attributes.GetIdentifier<NyStdBitmap>("bitmap"))
        image = *bitmap;
}

const NyBitmap* NySTMLImage::Resolve(const NySTMLContext& context) const
{
    return key ? context.document.LookupImage(*key, context.drawer)
               : NySTML::GetBitmap(image, context.drawer);
}

NySTMLItem::Size NySTMLImage::GetSize(const NySTMLContext& context) const
{
    const NyBitmap* bitmap = Resolve(context);
    // A key without an image takes no room, and DrawContent skips it.
    return bitmap ? bitmap->Size() : Size();
}

void NySTMLImage::DrawContent(const NySTMLContext& context, const NyRect& rect, bool) const
{
    NyDrawer& drawer = context.drawer;
    // The rules may have enlarged the rectangle, so the bitmap is stretched to fill it.
    if (const NyBitmap* bitmap = Resolve(context))
        drawer.StretchBlt(rect, *bitmap, bitmap->Bounds(), static_cast<std::uint8_t>(drawer.GetStateAlpha()),
            NyColorOp::Alphablend);
}
