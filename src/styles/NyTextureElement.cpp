/*
 * Builds the skinned parts of controls from the items of a definition and paints them for a set of
 * state flags. Attributes run downwards: an element loads defaults, its states copy and override
 * them, and the pictures do the same with those of their state. Filters and tints are worked into
 * the bitmaps while reading, so painting leaves the pixels alone. To paint, an element chooses a
 * state and an opacity separately. The state then looks for the first picture that fits and lays
 * its coloured rectangle over it.
 */
#include "styles/NyTextureElement.h"

#include "styles/DefinitionReading.h"

#include <algorithm>

namespace {

// Adding 1 to b makes 255 neutral on either side: 255 with 128 gives 255 * 129 >> 8 = 128, and 128
// with 128 gives 64. A zero on either side gives 0.
std::uint8_t MultiplyAlphas(std::uint8_t a, std::uint8_t b)
{
    return static_cast<std::uint8_t>(a * (b + 1) >> 8);
}

// Each half falls back by itself, so an item that names just one key keeps the other half of the
// usual pair.
NySize ReadPair(const NyXmlItem& item, const NyString& keyOfX, const NyString& keyOfY, NySize usual = {})
{
    return {ReadInteger(item, keyOfX, usual.x), ReadInteger(item, keyOfY, usual.y)};
}

// An empty attribute counts as a missing one and does not reach the parser.
NyBitmapFill ReadFill(const NyXmlItem& item, const NyString& key, NyBitmapFill usual)
{
    const NyString text = item.GetAttribute(key, {});
    return text.IsEmpty() ? usual : ParseBitmapFill(text);
}

// Values that change nothing skip their pass over the bitmap. Contrast and brightness are written
// as fractions and passed on in steps of 255: a brightness of 0.5 becomes 127.
void ApplyFilters(NyBitmap& bitmap, const NyXmlItem& item)
{
    const auto read = [&](const NyString& key, double usual) {
        return static_cast<float>(ReadNumber(item, key, usual));
    };
    const float contrast = read("changecontrast", 1);
    const float brightness = read("changebrightness", 0);
    if (contrast != 1 || brightness != 0)
        bitmap.ChangeContrastBrightness(static_cast<int>(contrast * 255), static_cast<int>(brightness * 255));
    const float offset = read("changesaturation", 0);
    const float factor = read("multiplysaturation", 1);
    if (offset != 0 || factor != 1)
        bitmap.ChangeSaturation(static_cast<int>(offset), factor);
}

} // namespace

// The present value of each field is its own fallback, so the fields must already hold the
// inherited settings when this runs.
void NyTextureImageSettings::Load(const NyXmlItem& item)
{
    constexpr const char* TintKeys[MainColorCount] = {
        "changecolortomain0", "changecolortomain1", "changecolortomain2", "changecolortomain3"};
    minimalSize = ReadPair(item, "minw", "minh", minimalSize);
    patch.corner = ReadPair(item, "hcorner", "vcorner", patch.corner);
    patch.leftAndRight = ReadFill(item, "vfill", patch.leftAndRight);
    patch.topAndBottom = ReadFill(item, "hfill", patch.topAndBottom);
    patch.center = ReadFill(item, "fill", patch.center);
    for (int i = 0; i < MainColorCount; ++i)
        tints[i] = ReadByte(item, NyString::FromConstant(TintKeys[i]), tints[i]);
    tintsSaturation = ReadByte(item, "colorizewithsaturation", tintsSaturation);
}

void NyTextureImageSettings::Tint(NyBitmap& bitmap, const NyMainColors& mainColors) const
{
    // The colours go one after another into the same bitmap. A later one works on what the earlier
    // ones left, so their order matters.
    for (int i = 0; i < MainColorCount; ++i) {
        if (tints[i] == 0)
            continue;
        const NyColor tint = mainColors[i].Faded(tints[i]);
        if (tintsSaturation)
            bitmap.ReplaceHueAndSaturation(tint);
        else
            bitmap.ReplaceHue(tint);
    }
}

void NyTextureStateSettings::Load(const NyXmlItem& item)
{
    size = ReadPair(item, "width", "height", size);
    isSizedByCorners = ReadByte(item, "minimalsizebycorners", isSizedByCorners);
    radius = ReadInteger(item, "cornersize", radius);
    if (const NyString text = item.GetAttribute("op", {}); !text.IsEmpty())
        op = ParseColorOp(text);
    alpha = ReadByte(item, "alpha", alpha);
    color = ReadColor(item, "color", color);
    outlineColor = ReadColor(item, "rectanglecolor", outlineColor);
    inset = ReadPair(item, "rectangleborderx", "rectanglebordery", inset);
    gradient = ReadByte(item, "Gradient", gradient);
}

NyTextureImage::NyTextureImage(
    const NyXmlItem& item, const NyTextureSource& source, const NyTextureImageSettings& inherited)
    : NyTextureImageSettings(inherited)
{
    Load(item);
    // Two corners and a pixel between them have to fit: a corner 8 wide raises a minw of 10 to 17.
    // This must follow Load, which may change the corners.
    minimalSize = LargerOf(minimalSize, {2 * patch.corner.x + 1, 2 * patch.corner.y + 1});
    bitmap = source.pictures.Read(item.GetRequiredAttribute("id"));
    // The filters work on the picture's own colours. After the tint they would shift the main
    // colours as well.
    ApplyFilters(bitmap, item);
    Tint(bitmap, source.mainColors);
}

// The defaults come by value because the state writes its own attributes into them before its
// pictures inherit. The other states of the element must not see these.
NyTextureState::NyTextureState(
    const NyXmlItem& item, const NyTextureSource& source, NyTextureDefaults defaults)
    : NyTextureStateSettings(defaults.state)
{
    Load(item);
    defaults.image.Load(item);
    NyXmlItemIterator pictures(item, "image");
    // The pictures stay in the order in which they are read, which FindImage relies on.
    while (const NyXmlItem* picture = pictures.Next())
        images.emplace_back(*picture, source, defaults.image);
    // This overrides a width and height given as attributes.
    if (!images.empty())
        size = GetFirstImageSize();

    // The two colours are tinted as pixels are.
    NyBitmap colors({2, 1});
    colors.Pixels()[0] = color;
    colors.Pixels()[1] = outlineColor;
    // These are the tints of the state itself, not those that one of its pictures may set.
    defaults.image.Tint(colors, source.mainColors);
    color = colors.Pixels()[0];
    outlineColor = colors.Pixels()[1];
}

NySize NyTextureState::GetFirstImageSize() const
{
    return images.empty() ? NySize{} : images.front().bitmap.Size();
}

// The state's alpha weakens just the picture, while the rectangle takes the opacity as it comes.
// When no picture fits, the rectangle is drawn alone.
void NyTextureState::Draw(NyDrawer& drawer, const NyRect& rect, std::uint8_t opacity) const
{
    if (const NyTextureImage* image = FindImage(rect)) {
        DrawBitmapNinePatch(drawer, rect, image->bitmap, image->bitmap.Bounds(), image->patch,
            MultiplyAlphas(opacity, alpha), op);
    }
    // An inset of 2 turns 0 to 99 into 2 to 97.
    const NyRect inner{rect.left + inset.x, rect.top + inset.y, rect.right - inset.x, rect.bottom - inset.y};
    DrawRectangle(drawer, inner, gradient, opacity);
}

void NyTextureState::DrawFitted(
    NyDrawer& drawer, const NyRect& rect, int fitFlags, std::uint8_t opacity) const
{
    if (const NyTextureImage* image = FindImage(rect))
        drawer.DrawBitmapFitted(
            rect, image->bitmap, image->bitmap.Bounds(), fitFlags, MultiplyAlphas(opacity, alpha), op);
    // Inset and gradient are left out here: the rectangle covers the whole area in one colour.
    DrawRectangle(drawer, rect, 0, opacity);
}

void NyTextureState::DrawClipped(NyDrawer& drawer, const NyRect& rect, std::uint8_t opacity) const
{
    const NyDrawerClipGuard clip(drawer, rect, NyDrawerClipGuard::Intersect);
    // With a height of 30 and a rectangle of rows 0 to 19, the state is laid out over rows 0 to 29
    // and the clip cuts off the last ten.
    Draw(drawer, {rect.left, rect.top, rect.right, rect.top + size.y - 1}, opacity);
}

// Takes the first fit, not the best: a picture that stands behind one with smaller minimal sizes
// is never reached. The pointer leads into images and holds until that vector changes.
const NyTextureImage* NyTextureState::FindImage(const NyRect& rect) const
{
    const auto fitting = std::ranges::find_if(images, [&](const NyTextureImage& image) {
        return image.minimalSize.x <= rect.Width() && image.minimalSize.y <= rect.Height();
    });
    return fitting == images.end() ? nullptr : &*fitting;
}

void NyTextureState::DrawRectangle(
    NyDrawer& drawer, const NyRect& rect, int shading, std::uint8_t opacity) const
{
    if (color.alpha != 0) {
        const NyColor face = color.Faded(opacity);
        // A radius takes precedence over the shading, which shows on square rectangles only.
        if (radius > 0)
            drawer.FillRoundRectangle(rect, radius, face, op);
        else if (shading == 0)
            drawer.FillRectangle(rect, face, op);
        else
            drawer.FillRectangleGradientMirrored(
                rect, face, face.Shaded(shading), NyDrawer::Gradient::TopToBottom, op);
    }
    if (outlineColor.alpha != 0) {
        if (radius > 0)
            drawer.RoundRectangle(rect, radius, outlineColor.Faded(opacity), op);
        else
            drawer.Rectangle(rect, outlineColor.Faded(opacity), op);
    }
}

NyTextureElement::NyTextureElement(const NyXmlItem& item, const NyTextureSource& source)
    : border(ReadPair(item, "borderx", "bordery"))
    , contentOffset(ReadPair(item, "contentoffsetx", "contentoffsety"))
{
    // The names follow the order of Slot, which indexes them.
    constexpr const char* Names[SlotCount] = {
        "normal", "focused", "hl", "focusedhl", "clicked", "clickedhl", "disabled"};
    NyTextureDefaults defaults;
    defaults.image.Load(item);
    defaults.state.Load(item);
    for (int slot = Normal; slot < SlotCount; ++slot) {
        const NyString name = NyString::FromConstant(Names[slot]);
        // The normal state is demanded, because SelectState falls back on it.
        if (slot == Normal || item.FindSubItem(name))
            states[slot].emplace(item.GetRequiredSubItem(name), source, defaults);
        // This is read for undefined states too, so a disabledalpha of 128 dims the normal look
        // without any disabled item.
        alphas[slot] = ReadByte(item, name + "alpha", 255);
    }
}

const NyTextureState& NyTextureElement::SelectState(std::uint8_t state) const
{
    if (!(state & NyStateFlags::Enabled))
        return states[Disabled] ? *states[Disabled] : GetNormalState();

    const bool isClicked = state & NyStateFlags::Clicked;
    const bool isFocused = state & NyStateFlags::Focused;
    const bool isHighlighted = state & NyStateFlags::Highlighted;
    // These run from the most to the least specific. Clicked and highlighted, with only hl
    // defined, passes over both clicked slots and ends at Highlighted.
    const std::pair<Slot, bool> choices[] = {{ClickedHighlighted, isClicked && isHighlighted},
        {Clicked, isClicked}, {FocusedHighlighted, isFocused && isHighlighted}, {Focused, isFocused},
        {Highlighted, isHighlighted}};
    for (const auto& [slot, applies] : choices) {
        if (applies && states[slot])
            return *states[slot];
    }
    return GetNormalState();
}

// Does not fall back as SelectState does: in a clicked and highlighted control with only hl
// defined, the look is that of Highlighted but the alpha is clickedhlalpha.
std::uint8_t NyTextureElement::SelectAlpha(std::uint8_t state) const
{
    const bool isHighlighted = state & NyStateFlags::Highlighted;
    if (!(state & NyStateFlags::Enabled))
        return alphas[Disabled];
    if (state & NyStateFlags::Clicked)
        return alphas[isHighlighted ? ClickedHighlighted : Clicked];
    if (state & NyStateFlags::Focused)
        return alphas[isHighlighted ? FocusedHighlighted : Focused];
    return alphas[isHighlighted ? Highlighted : Normal];
}

// The last picture counts, not the first: when large ones are listed before small ones, it is the
// smallest. Sized by corners, the element takes the largest minimal size instead, so corners of 8
// and 12 without a larger minimum give 25.
NySize NyTextureElement::GetNaturalSize() const
{
    const NyTextureState& normal = GetNormalState();
    if (normal.images.empty())
        return normal.size;
    if (!normal.isSizedByCorners)
        return normal.images.back().bitmap.Size();
    NySize largest;
    for (const NyTextureImage& image : normal.images)
        largest = LargerOf(largest, image.minimalSize);
    return largest;
}

void NyTextureElement::Draw(NyDrawer& drawer, const NyRect& rect, std::uint8_t state) const
{
    SelectState(state).Draw(drawer, rect, SelectAlpha(state));
}

void NyTextureElement::DrawFitted(
    NyDrawer& drawer, const NyRect& rect, int fitFlags, std::uint8_t state) const
{
    SelectState(state).DrawFitted(drawer, rect, fitFlags, SelectAlpha(state));
}

void NyTextureElement::DrawClipped(NyDrawer& drawer, const NyRect& rect, std::uint8_t state) const
{
    SelectState(state).DrawClipped(drawer, rect, SelectAlpha(state));
}
