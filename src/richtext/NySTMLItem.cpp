/*
 * Turns the sizes and backgrounds that markup gives into pixels and fills. A size is parsed once
 * and resolved later against a drawer and the room at hand. Drawing a background also decides
 * whether the content on it is inverted, so the caller needs that result before it draws the
 * content.
 */
#include "richtext/NySTMLItem.h"

#include "graphics/NyDrawer.h"
#include "io/xml/NyAttributeReader.h"

namespace {

constexpr int Hexadecimal = 16;

int PercentOf(int size, int percent)
{
    // Multiplied in 64 bits, as 50 percent of a size of 1 << 26 would overflow an int on the way.
    return NySTMLItem::Bounded(std::int64_t{size} * percent / 100);
}

} // namespace

NySTMLSize NySTMLSize::Parse(const NyString& text)
{
    // This is 0 pixels, which IsGiven takes as no size.
    if (text.IsEmpty())
        return {};
    // The first character decides: what does not start with a digit, even "-5", is taken for the
    // name of a measure.
    if (text[0] < u'0' || text[0] > u'9')
        return {Mode::StyleValue, static_cast<int>(ParseIdentifier<NyStdValue>(text))};
    const auto number =
        std::clamp<std::int64_t>(NyStringUtils::TextToInt64(text), 0, NyAttributeReader::MaxPixels);
    return {text.Find(u'%') >= 0 ? Mode::Percent : Mode::Pixels, static_cast<int>(number)};
}

int NySTMLSize::GetWidth(const NyDrawer& drawer) const
{
    return mode == Mode::StyleValue ? drawer.GetStyleValue(value) : drawer.ScaleX(value);
}

int NySTMLSize::GetHeight(const NyDrawer& drawer) const
{
    return mode == Mode::StyleValue ? drawer.GetStyleValue(value) : drawer.ScaleY(value);
}

int NySTMLSize::GetWidthIn(const NyDrawer& drawer, int room) const
{
    // Pixels are cut to the room, but a percentage above 100 exceeds it: 150% of 200 is 300.
    return IsPercent() ? PercentOf(room, value) : std::min(room, GetWidth(drawer));
}

int NySTMLSize::GetHeightIn(const NyDrawer& drawer, int room) const
{
    return IsPercent() ? PercentOf(room, value) : std::min(room, GetHeight(drawer));
}

void NySTMLBackground::ReadFill(const NyAttributeReader& attributes)
{
    attributes.Read("invert", isInverting);
    attributes.Read("fillalpha", fillAlpha, Hexadecimal);
    attributes.Read("fill", fill);
}

void NySTMLBackground::ReadBorder(const NyAttributeReader& attributes)
{
    attributes.ReadPixels("border", border);
    attributes.Read("borderalpha", borderAlpha, Hexadecimal);
}

bool NySTMLBackground::Draw(const NySTMLContext& context, NyRect rect, bool invert) const
{
    NyDrawer& drawer = context.drawer;
    const NyColor text = drawer.GetStyleColor(NyStdColor::Text);
    const NyColor ink = invert ? text.Inverted() : text;
    if (isInverting) {
        FillShaded(drawer, rect, ink);
        return !invert;
    }

    // Each round draws a ring one pixel wide and moves inwards, so the fill below covers just what
    // the border leaves.
    for (int i = 0; i < border && !rect.IsEmpty(); ++i) {
        drawer.Rectangle(rect, ink.Faded(borderAlpha), NyColorOp::Alphablend);
        rect = rect.ShrunkBy(1);
    }
    // A tint goes before a fill colour. It passes the caller's inversion on to the content, while
    // a fill colour is flipped itself and has its content drawn plain.
    if (fillAlpha > 0) {
        FillShaded(drawer, rect, ink.Faded(fillAlpha));
    } else if (fill.alpha > 0) {
        FillShaded(drawer, rect, invert ? fill.WithFlippedValue() : fill);
        return false;
    }
    return invert;
}

void FillShaded(NyDrawer& drawer, const NyRect& rect, NyColor color)
{
    constexpr int Shade = 16;
    drawer.FillRectangleGradientMirrored(
        rect, color, color.Shaded(Shade), NyDrawer::Gradient::TopToBottom, NyColorOp::Alphablend);
}
