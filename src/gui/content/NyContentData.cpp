/*
 * Holds what is to be shown and turns it into sizes and pixels. The setters and LoadFromXml choose
 * the source, and WithRenderer picks the renderer that the measuring methods and Draw then ask.
 * Renderers know nothing of borders: these are taken off a given width or height before the call
 * and added to the result after it. A drawCallback bypasses the renderers, so it is tested before
 * WithRenderer is called.
 */
#include "gui/content/NyContentData.h"

#include "gui/content/ContentRenderers.h"
#include "io/xml/NyAttributeReader.h"
#include "richtext/NySTML.h"

namespace {

// Places a span of the given size between two inclusive edges. From 0 to 99 with size 20, toHigh
// gives 80 to 99, and neither flag gives the centered 40 to 59. With toLow the span stays whole,
// even when toHigh is set too.
void Align(int& low, int& high, int size, bool toLow, bool toHigh)
{
    if (toLow)
        return;
    low = toHigh ? high - size + 1 : low + (high - low + 1 - size) / 2;
    high = low + size - 1;
}

} // namespace

NyRect AlignRectangle(NyAlignment alignment, const NyRect& rect, NyVector2DT<int> size)
{
    using enum NyAlignment;
    NyRect place = rect;
    Align(place.left, place.right, size.x, HasSide(alignment, Left), HasSide(alignment, Right));
    Align(place.top, place.bottom, size.y, HasSide(alignment, Top), HasSide(alignment, Bottom));
    return place;
}

// Everything but the alignment and the two borders returns to its default, including the font, the
// colors and the text flags. Whatever else must survive is set after this call.
void NyContentData::Reset()
{
    NyContentData fresh;
    fresh.alignment = alignment;
    fresh.borderX = borderX;
    fresh.borderY = borderY;
    *this = std::move(fresh);
}

void NyContentData::SetText(const NyString& newText)
{
    text = newText;
    // GetText prefers the provider, so an old one would hide the new text.
    textProvider = nullptr;
}

void NyContentData::SetTextProvider(TextProvider provider)
{
    // The empty text marks that there is one: WithRenderer looks at this field before it calls
    // GetText, and without it the provider's text would not be shown.
    text = NyString();
    textProvider = std::move(provider);
}

void NyContentData::SetSTML(std::shared_ptr<const NySTML> document)
{
    Reset();
    stml = std::move(document);
}

void NyContentData::SetSTMLText(const NyString& markup)
{
    // The text flags are read while the argument is built, before SetSTML resets them.
    SetSTML(std::make_shared<NySTML>(markup, (textFlags & NyTextFlags::SingleLine) != 0));
}

// Rich text comes first because it resets the content; a font set before it would be lost. When
// "stml" is present, "text", "icon" and "bitmap" are ignored, and an icon goes before a bitmap. A
// missing font, alignment or border keeps its present value, but a missing space becomes 0.
void NyContentData::LoadFromXml(const NyXmlItem& item)
{
    const NyAttributeReader attributes(item);
    if (const NyString* markup = attributes.Find("stml")) {
        SetSTMLText(*markup);
    } else {
        if (const NyString* given = attributes.Find("text"))
            SetText(*given);
        if (const auto icon = attributes.GetIdentifier<NyStdIcon>("icon"))
            SetIcon(*icon);
        else if (const auto bitmap = attributes.GetIdentifier<NyStdBitmap>("bitmap"))
            SetBitmap(*bitmap);
    }
    if (const auto given = attributes.GetIdentifier<NyStdFont>("font"))
        font = given;
    if (const NyString* given = attributes.Find("alignment"))
        alignment = ParseAlignment(*given);
    if (const auto given = attributes.GetPixels("borderx"))
        borderX = given;
    if (const auto given = attributes.GetPixels("bordery"))
        borderY = given;
    spaceBetweenTextAndBitmap = attributes.GetPixels("spacebetweentextandbitmap").value_or(0);
}

bool NyContentData::IsEmpty() const
{
    // The text is asked last, so a provider runs only when nothing else is set. An empty text
    // counts as empty here, although it still takes up a line when measured.
    return !HasImage() && !stml && !renderer && !drawCallback && GetText().IsEmpty();
}

// Calls use(renderer) with the one that stands for what is shown.
template <class Use>
auto NyContentData::WithRenderer(NyDrawer& drawer, Use use) const
{
    // The first match wins: an own renderer, then rich text, then text and image. The latter two
    // renderers are temporaries that end with the call, so use must not return anything that
    // refers to them.
    if (renderer)
        return use(*renderer);
    if (stml)
        return use(NySTMLRenderer(*this));
    return use(NyTextAndImageRenderer(*this, text ? std::optional(GetText()) : std::nullopt, drawer));
}

NyContentData::Size NyContentData::GetBorder(const NyDrawer& drawer) const
{
    return {borderX.value_or(drawer.GetStyleValue(NyStdValue::XBorderInNyContent)),
        borderY.value_or(drawer.GetStyleValue(NyStdValue::YBorderInNyContent))};
}

bool NyContentData::CanWrap(NyDrawer& drawer) const
{
    return !drawCallback && WithRenderer(drawer, [&](const auto& inner) { return inner.CanWrap(drawer); });
}

NyContentData::Size NyContentData::ComputeSize(NyDrawer& drawer) const
{
    const Size border = GetBorder(drawer);
    const Size size = drawCallback
        ? Size()
        : WithRenderer(drawer, [&](const auto& inner) { return inner.ComputeSize(drawer); });
    // Without any width the side borders are dropped too, while those above and below stay. An
    // inner size of 0 by 12 with borders of 4 and 3 gives 0 by 18.
    return {size.x > 0 ? size.x + 2 * border.x : size.x, size.y + 2 * border.y};
}

int NyContentData::ComputeWidthForHeight(NyDrawer& drawer, int height) const
{
    if (drawCallback)
        return 0;
    const Size border = GetBorder(drawer);
    return WithRenderer(drawer, [&](const auto& inner) {
        // The vertical border reduces the height and the horizontal one widens the result: for a
        // height of 30 and a borderY of 3, the renderer is asked about 24.
        return inner.ComputeWidthForHeight(drawer, height - 2 * border.y) + 2 * border.x;
    });
}

int NyContentData::ComputeHeightForWidth(NyDrawer& drawer, int width, int* widthUsed) const
{
    if (drawCallback)
        return 0;
    const Size border = GetBorder(drawer);
    const Size size = WithRenderer(
        drawer, [&](const auto& inner) { return inner.ComputeSizeForWidth(drawer, width - 2 * border.x); });
    if (widthUsed)
        *widthUsed = size.x + 2 * border.x;
    return size.y + 2 * border.y;
}

int NyContentData::ComputeMinimalWidth(NyDrawer& drawer) const
{
    if (drawCallback)
        return 0;
    return WithRenderer(drawer, [&](const auto& inner) { return inner.ComputeMinimalWidth(drawer); })
        + 2 * GetBorder(drawer).x;
}

int NyContentData::ComputeMinimalHeight(NyDrawer& drawer) const
{
    if (drawCallback)
        return 0;
    return WithRenderer(drawer, [&](const auto& inner) { return inner.ComputeMinimalHeight(drawer); })
        + 2 * GetBorder(drawer).y;
}

void NyContentData::Draw(NyDrawer& drawer, const NyRect& rect) const
{
    NyRect place = rect;
    // Left and top together keep the whole rectangle, so there is nothing to measure. Otherwise
    // the height follows from the full width, and the width is then narrowed to what that height
    // needs. Both are capped at the rectangle.
    if (alignment != (NyAlignment::Left | NyAlignment::Top)) {
        const int height = ComputeHeightForWidth(drawer, rect.Width());
        const int width = ComputeWidthForHeight(drawer, height);
        place =
            AlignRectangle(alignment, rect, {std::min(width, rect.Width()), std::min(height, rect.Height())});
    }
    const Size border = GetBorder(drawer);
    place = {place.left + border.x, place.top + border.y, place.right - border.x, place.bottom - border.y};

    // Clips to the whole rectangle rather than to the place inside the borders, and holds until
    // the drawing below is done.
    const NyDrawerClipGuard clip(drawer, rect, NyDrawerClipGuard::Intersect);
    if (drawCallback)
        drawCallback(drawer, place);
    else
        WithRenderer(drawer, [&](const auto& inner) { inner.Draw(drawer, place); });
}
