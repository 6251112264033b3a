/*
 * Measures and draws the content of controls, either as text with an image or as rich text.
 * NyTextAndImageRenderer works out in its constructor what the image takes from the text; the
 * measuring methods subtract that from the room, measure the text and add it back with WithImage.
 * Draw splits the rectangle by the same amounts. NySTMLRenderer passes its questions on to the
 * document.
 */
#include "gui/content/ContentRenderers.h"

#include "richtext/NySTML.h"

namespace {

constexpr int EndsInEllipsis = 32; // a text flag of contents alone, beside those of NyTextFlags

const NyBitmap* FindBitmap(const NyContentData::Image& image, const NyDrawer& drawer)
{
    if (const auto* bitmap = std::get_if<const NyBitmap*>(&image))
        return *bitmap;
    if (const auto* icon = std::get_if<NyStdIcon>(&image))
        return &drawer.GetIcon(*icon);
    if (const auto* picture = std::get_if<NyStdBitmap>(&image))
        return &drawer.GetStyleBitmap(*picture);
    // A mask or a missing image ends here with null, as does an empty provider.
    const auto* provider = std::get_if<NyContentData::ImageProvider>(&image);
    return provider && *provider ? (*provider)() : nullptr;
}

bool IsBeside(NyImagePlacement placement)
{
    return placement == NyImagePlacement::Left || placement == NyImagePlacement::Right;
}

// An image that is higher than its room is drawn smaller, and leaves the text more.
int GetDrawnWidth(NyVector2DT<int> size, int room)
{
    room = std::max(room, 0);
    // An image of 40 by 20 in a room 10 high becomes 40 * 10 / 20 = 20 wide. The division is
    // reached only when size.y exceeds a room of at least 0, so it cannot be by zero.
    return room < size.y ? size.x * room / size.y : size.x;
}

NyString CutToWidth(const NyString& text, NyFont& font, int width)
{
    const NyFont::Fit line = font.FitText(text, NyTextLayout::Unlimited);
    if (line.width <= width)
        return text;
    const NyString ellipsis = NyString::FromChar(u'…');
    // The ellipsis gets its room first: at width 100 with an ellipsis of 10, the text keeps what
    // fits into 90.
    return text.Mid(0, font.FitText(text, width - font.GetTextWidth(ellipsis)).length) + ellipsis;
}

} // namespace

// ---- Text and image

NyTextAndImageRenderer::NyTextAndImageRenderer(
    const NyContentData& shown, std::optional<NyString> shownText, NyDrawer& drawer)
    : content(shown)
    , text(std::move(shownText))
    , bitmap(FindBitmap(shown.image, drawer))
{
    if (!content.HasImage())
        return;
    if (const auto* shownMask = std::get_if<const NyAlphaMask*>(&content.image))
        mask = *shownMask;
    imageSize = bitmap ? bitmap->Size() : mask ? mask->Size() : Size();

    const auto space = [&](NyStdValue usual) {
        // The style's space is a minimum; a content can only widen it.
        return std::max(drawer.GetStyleValue(usual), content.spaceBetweenTextAndBitmap);
    };
    // Only one side of taken is set, so the other methods can subtract both without asking for the
    // placement.
    if (IsBeside(content.placement))
        taken.x = imageSize.x + space(NyStdValue::XSpaceInNyContent);
    else
        taken.y = imageSize.y + space(NyStdValue::YSpaceInNyContent);
}

NyVector2DT<int> NyTextAndImageRenderer::WithImage(Size textSize) const
{
    // A text of 50 by 12 beside an image of 16 by 16 with space 4 has taken = {20, 0}, which gives
    // 70 by 16: the sum along one side, the larger along the other.
    return {std::max(textSize.x + taken.x, imageSize.x), std::max(textSize.y + taken.y, imageSize.y)};
}

bool NyTextAndImageRenderer::CanWrap(NyDrawer&) const
{
    return text && !(content.textFlags & NyTextFlags::SingleLine);
}

NyVector2DT<int> NyTextAndImageRenderer::ComputeSize(NyDrawer& drawer) const
{
    if (!text)
        return imageSize;
    NyFont& font = GetFont(drawer);
    // An empty text still holds the height of a line, unlike no text at all. The methods that ask
    // HasCharacters treat both alike and count the image alone.
    return WithImage(text->IsEmpty() ? Size{0, font.LineHeight()} : font.GetTextExtent(*text));
}

int NyTextAndImageRenderer::ComputeWidthForHeight(NyDrawer& drawer, int height) const
{
    if (!HasCharacters())
        return imageSize.x;
    // An image above or below leaves the text less height; one beside it leaves taken.y at 0 and
    // is added to the width afterwards.
    const int width =
        NyTextLayout::MeasureWidthForHeight(*text, GetFont(drawer), height - taken.y, content.textFlags);
    return WithImage({width, 0}).x;
}

NyVector2DT<int> NyTextAndImageRenderer::ComputeSizeForWidth(NyDrawer& drawer, int width) const
{
    if (!HasCharacters())
        return imageSize;
    const NyTextLayout layout(*text, GetFont(drawer), width - taken.x, content.textFlags);
    return WithImage({layout.MaxWidth(), layout.TotalHeight()});
}

int NyTextAndImageRenderer::ComputeMinimalWidth(NyDrawer& drawer) const
{
    if (!HasCharacters())
        return imageSize.x;
    return WithImage({NyTextLayout::MeasureMinimalWidth(*text, GetFont(drawer), content.textFlags), 0}).x;
}

int NyTextAndImageRenderer::ComputeMinimalHeight(NyDrawer& drawer) const
{
    return HasCharacters() ? ComputeSize(drawer).y : imageSize.y;
}

void NyTextAndImageRenderer::Draw(NyDrawer& drawer, const NyRect& rect) const
{
    if (!text)
        return DrawImage(drawer, rect);

    const int imageWidth = GetDrawnWidth(imageSize, rect.Height());
    // Swaps the full width of the image for the drawn one and keeps the space. With an image 40
    // wide, space 4 and a drawn width of 20: 44 - 40 + 20 = 24. Only the placements beside the
    // text use it.
    const int widthTaken = taken.x - imageSize.x + imageWidth;
    NyRect textRect = rect;
    NyRect imageRect = rect;
    switch (content.placement) {
    case NyImagePlacement::Right:
        textRect.right -= widthTaken;
        // The edges belong to the rectangle, hence the 1: with right at 99 and a width of 20, the
        // image covers 80 to 99.
        imageRect.left = rect.right - imageWidth + 1;
        break;
    case NyImagePlacement::Left:
        textRect.left += widthTaken;
        imageRect.right = rect.left + imageWidth - 1;
        break;
    case NyImagePlacement::Below:
        textRect.bottom -= taken.y;
        imageRect.top = rect.bottom - imageSize.y + 1;
        break;
    case NyImagePlacement::Above:
        textRect.top += taken.y;
        imageRect.bottom = rect.top + imageSize.y - 1;
        break;
    }
    const NyColor color = content.ownTextColor.value_or(drawer.GetStyleColor(content.textColor));
    NyFont& font = GetFont(drawer);
    // A text that can wrap is not cut, even with the flag.
    const bool isCut = (content.textFlags & EndsInEllipsis) && !CanWrap(drawer);
    drawer.AlignedTextOut(font, textRect, isCut ? CutToWidth(*text, font, textRect.Width()) : *text,
        content.textFlags, color.Faded(content.textAlpha), NyColorOp::Alphablend);
    DrawImage(drawer, imageRect);
}

void NyTextAndImageRenderer::DrawImage(NyDrawer& drawer, const NyRect& rect) const
{
    const auto draw = [&](const NyBitmap& picture, std::uint8_t alpha) {
        drawer.DrawBitmapFitted(
            rect, picture, picture.Bounds(), content.imageFlags, alpha, NyColorOp::Alphablend);
    };
    // Adding 1 lets a state alpha of 255 leave the image's own unchanged: 200 * 256 >> 8 is 200.
    // At 127 it is 200 * 128 >> 8 = 100.
    const auto alpha = static_cast<std::uint8_t>(content.imageAlpha * (drawer.GetStateAlpha() + 1) >> 8);
    if (bitmap)
        draw(*bitmap, alpha);
    else if (mask)
        draw(mask->ToBitmap(drawer.GetStyleColor(content.imageColor).Faded(alpha)), 255);
}

// ---- Rich text

bool NySTMLRenderer::CanWrap(NyDrawer&) const
{
    return document.CanWrap();
}

NyVector2DT<int> NySTMLRenderer::ComputeSize(NyDrawer& drawer) const
{
    const int height = ComputeMinimalHeight(drawer);
    // The natural size starts from the height of a single line, and the width follows from it.
    return {ComputeWidthForHeight(drawer, height), height};
}

int NySTMLRenderer::ComputeWidthForHeight(NyDrawer& drawer, int height) const
{
    return document.GetWidthForHeight(drawer, height, font);
}

NyVector2DT<int> NySTMLRenderer::ComputeSizeForWidth(NyDrawer& drawer, int width) const
{
    NyVector2DT<int> size;
    // One call gives both: it returns the height and writes the width to size.x.
    size.y = document.GetHeightForWidth(drawer, width, &size.x, font);
    return size;
}

int NySTMLRenderer::ComputeMinimalWidth(NyDrawer& drawer) const
{
    return document.GetMinimalWidth(drawer, font);
}

int NySTMLRenderer::ComputeMinimalHeight(NyDrawer& drawer) const
{
    return document.GetSingleLineHeight(drawer, font);
}

// Without a colour of its own the document takes that of the style's text.
void NySTMLRenderer::Draw(NyDrawer& drawer, const NyRect& rect) const
{
    // The text alpha counts only together with an own colour.
    const NyColor color = content.ownTextColor ? content.ownTextColor->Faded(content.textAlpha) : NyColor();
    document.DrawInRect(drawer, rect, false, font, color);
}

void DrawWithEllipsis(NyContentHandle content, NyDrawer& drawer, const NyRect& rect)
{
    // The flag travels in the content's data, where NyTextAndImageRenderer::Draw looks for it.
    // Rich text does not read it and is drawn as usual.
    content.Edit().textFlags |= EndsInEllipsis;
    content->Draw(drawer, rect);
}
