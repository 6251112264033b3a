#include "styles/NyStyleTables.h"

#include "graphics/NyDrawnControl.h"
#include "raster/NyRasteriser.h"
#include "styles/DefinitionReading.h"

#include <algorithm>
#include <optional>

namespace {

using Zoom = NyVector2DT<double>;

// Opens the fonts of one definition. Those that name the same file share one copy of it.
class FontReader {
public:
    FontReader(const NyResourcePack& definition, Zoom styleZoom)
        : pack(definition)
        , list(definition.directory.GetRequiredSubItem("fonts"))
        , zoom(styleZoom)
    {
    }

    NyFont Read(NyStdFont name);

private:
    struct FontSize {
        double height;
        double width; // 0 follows the height
    };

    static FontSize ReadSize(const NyXmlItem& item, FontSize usual);
    std::optional<NyFont> OpenSystemFace(const NyXmlItem& element, FontSize size, double scale) const;
    NyFont OpenMember(const NyXmlItem& element, FontSize size, double scale);
    void SetSize(NyFont& font, FontSize size, double scale) const;

    const NyResourcePack& pack;
    const NyXmlItem& list;
    Zoom zoom;
    NyNamedList<NyKeyedValue<NyString, NySharedMemory>> files;
};

NyFont FontReader::Read(NyStdFont name)
{
    const bool isEnlarged = name == NyStdFont::Large4 && !list.FindSubItem(GetIdentifier(name));
    const NyXmlItem& element = list.GetRequiredSubItem(GetIdentifier(isEnlarged ? NyStdFont::Large3 : name));
    const double scale = isEnlarged ? 3 : 1;
    const FontSize size = ReadSize(element, {.height = 12, .width = 0});

    std::optional<NyFont> face = OpenSystemFace(element, size, scale);
    NyFont font = face ? std::move(*face) : OpenMember(element, size, scale);
    font.charSpacing = ReadInteger(element, "spacebetweenchars");
    return font;
}

FontReader::FontSize FontReader::ReadSize(const NyXmlItem& item, FontSize usual)
{
    return {ReadNumber(item, "height", usual.height), ReadNumber(item, "width", usual.width)};
}

std::optional<NyFont> FontReader::OpenSystemFace(const NyXmlItem& element, FontSize size, double scale) const
{
    NyXmlItemIterator faces(element, "face");
    while (const NyXmlItem* face = faces.Next()) {
        const NyString family = face->GetAttribute("name", {});
        if (family.IsEmpty())
            continue;
        try {
            NyFont font;
            font.Open(family, ReadInteger(*face, "bold"), ReadInteger(*face, "italic"), true);
            SetSize(font, ReadSize(*face, size), scale);
            return font;
        } catch (const NyException&) {
            // This face is not installed; the next one may be.
        }
    }
    return {};
}

NyFont FontReader::OpenMember(const NyXmlItem& element, FontSize size, double scale)
{
    const NyResource& member = pack.Find(element.GetRequiredAttribute("id"));
    if (member.isCompressed)
        throw NyException("Attempt to attach compressed resource using memory-stream.");
    if (files.Find(member.name) < 0)
        files.Append({member.name, NySharedMemory(member.stored.data(), member.stored.size())});

    NyFont font;
    font.LoadMemory(files[files.Find(member.name)].value);
    font.SetStyle(ReadInteger(element, "bold"), ReadInteger(element, "italic"));
    SetSize(font, size, scale);
    return font;
}

// A face with ready pictures has only some sizes: the next smaller one will do.
void FontReader::SetSize(NyFont& font, FontSize size, double scale) const
{
    constexpr double Largest = 512;
    const auto toPixels = [&](double length) { return length >= 1 ? std::min(length, Largest) : 0; };
    double width = toPixels(size.width * scale * zoom.x);
    double height = toPixels(size.height * scale * zoom.y);
    if (height == 0 && width == 0)
        height = 1;
    for (;;) {
        try {
            return font.SetSize(height, width);
        } catch (const NyException&) {
            height *= 0.9;
            width *= 0.9;
            if (height < 1 && width < 1)
                throw;
        }
    }
}

NyBitmap ReadPicture(PictureReader& pictures, const NyString& name, Zoom zoom, bool isInverted)
{
    constexpr double LeastEnlargement = 1.5; // a little too small looks better than blurred
    NyBitmap picture = pictures.Read(name);
    if (std::min(zoom.x, zoom.y) < 1 || std::max(zoom.x, zoom.y) >= LeastEnlargement) {
        const NyVector2DT<int> size{Zoomed(picture.Width(), zoom.x), Zoomed(picture.Height(), zoom.y)};
        pictures.Reserve(std::int64_t{size.x} * size.y);
        Resize(picture, size);
    }
    if (isInverted)
        picture.InvertColors();
    return picture;
}

NyCursor ReadCursor(const NyResourcePack& pack, PictureReader& pictures, NyStdCursor name)
{
    const NyResource& member = pack.Find("cursor" + GetIdentifier(name));
    NyCursor cursor;
    cursor.index = static_cast<int>(name);
    cursor.image = pictures.Read(member.name);
    cursor.hotSpot = {ReadInteger(*member.element, "hotx"), ReadInteger(*member.element, "hoty")};
    cursor.minAlpha = ReadByte(*member.element, "minalpha", cursor.minAlpha);
    return cursor;
}

NyStyleTables::Rendering ReadRendering(const NyXmlItem& item)
{
    using Rendering = NyStyleTables::Rendering;
    Rendering rendering{.textShadowAlpha = ReadByte(item, "textshadowalpha", 100)};
    if (const int invert = ReadInteger(item, "invert", -1); invert == 0 || invert == 1)
        rendering.inversion = invert == 1 ? Rendering::Always : Rendering::Never;
    return rendering;
}

} // namespace

NyString GetMainColorKey(int index)
{
    return FormatText("maincolor{0}", index);
}

void NyStyleTables::TypeSizes::RaiseTo(NySize size)
{
    minimal = LargerOf(minimal, size);
    usual = LargerOf(usual, size);
}

NyStyleTables::NyStyleTables(const NyResourcePack& definition, PictureReader& pictures)
{
    const NyXmlItem& root = definition.directory;
    const NyXmlItem nothing;
    const auto child = [&](const NyXmlItem& parent, const NyString& name) -> const NyXmlItem& {
        return parent.HasSubItem(name) ? parent.GetSubItem() : nothing;
    };

    for (int i = 0; i < MainColorCount; ++i)
        mainColors[i] = NyColor::Parse(root.GetAttribute(GetMainColorKey(i), "FFFFFFFF"));
    iconColor = NyColor::Parse(root.GetRequiredAttribute("iconcolor"));
    zoom = {ReadZoom(root, "ResizeX"), ReadZoom(root, "ResizeY")};
    ReadSizes(root);
    ReadValues(root);
    ReadPictures(root, pictures);
    FontReader fontReader(definition, zoom);
    fonts.Fill([&](NyStdFont font) { return fontReader.Read(font); });
    cursors.Fill([&](NyStdCursor cursor) { return ReadCursor(definition, pictures, cursor); });
    ReadColors(child(root, "colors"));
    const NyXmlItem& types = child(root, "contentrendering");
    rendering.Fill([&](NyControlType type) { return ReadRendering(child(types, GetIdentifier(type))); });
}

void NyStyleTables::ReadSizes(const NyXmlItem& root)
{
    const NyXmlItem& usual = root.GetRequiredSubItem("defaultcontrolsizes");
    const NyXmlItem& minimal = root.GetRequiredSubItem("minimalcontrolsizes");
    const auto read = [](const NyXmlItem& item, const NyString& type, NySize otherwise) {
        return NySize{ReadInteger(item, type + "x", otherwise.x), ReadInteger(item, type + "y", otherwise.y)};
    };
    // Each list falls back on the common size of the other one.
    const NySize forMinimal = read(usual, {}, {12, 12});
    const NySize forUsual = read(minimal, {}, {12, 12});
    sizes.Fill([&](NyControlType type) {
        if (type < NyControlType::Panel)
            return TypeSizes{};
        const NySize least = read(minimal, GetIdentifier(type), forMinimal);
        const NySize size = read(usual, GetIdentifier(type), LargerOf(least, forUsual));
        return TypeSizes{least, {Zoomed(size.x, zoom.x), Zoomed(size.y, zoom.y)}};
    });
}

// The heights of rows stay as they are written: lists and trees zoom them themselves.
void NyStyleTables::ReadValues(const NyXmlItem& root)
{
    using enum NyStdValue;
    values.Fill([&](NyStdValue value) { return ReadInteger(root, GetIdentifier(value)); });
    sizes[NyControlType::CheckBox].RaiseTo({values[CheckBoxIconSize], 0});
    for (const NyStdValue width : {VSplitterSize, XSpaceInNyContent, XBorderInNyContent, WindowBorderSizeX,
             MaxStdIconSizeX, MaxStdBitmapSizeX})
        values[width] = Zoomed(values[width], zoom.x);
    for (const NyStdValue height : {HSplitterSize, MaxStdIconSizeY, MaxStdBitmapSizeY})
        values[height] = Zoomed(values[height], zoom.y);
}

void NyStyleTables::ReadPictures(const NyXmlItem& root, PictureReader& pictures)
{
    const bool invertsIcons = ReadInteger(root, "inverticons");
    icons.Fill([&](NyStdIcon icon) {
        return ReadPicture(pictures, "icon" + GetIdentifier(icon), zoom, invertsIcons);
    });
    const bool invertsBitmaps = ReadInteger(root, "invertbitmaps");
    messageBitmaps.Fill([&](NyStdBitmap bitmap) {
        return ReadPicture(pictures, "bitmap" + GetIdentifier(bitmap), zoom, invertsBitmaps);
    });
}

void NyStyleTables::ReadColors(const NyXmlItem& item)
{
    colors.Fill(
        [&](NyStdColor color) { return NyColor::Parse(item.GetRequiredAttribute(GetIdentifier(color))); });
    const auto readFactor = [&](const NyString& key) { return static_cast<float>(ReadNumber(item, key, 1)); };
    disabledAlpha = readFactor("disabledalpha");
    focusedAlpha = readFactor("focusedalpha");
    highlightedAlpha = readFactor("highlightedalpha");
    clickedAlpha = readFactor("clickedalpha");

    for (const bool isInverted : {false, true}) {
        for (std::uint8_t state = 0; state < StateCount; ++state)
            shades[isInverted][state].Fill(
                [&](NyStdColor color) { return ComputeShade(color, state, isInverted); });
    }
}

// Inverting turns the brightness round. Red, green and blue only follow that of the text by a third.
NyColor NyStyleTables::ComputeShade(NyStdColor name, std::uint8_t state, bool isInverted) const
{
    NyColor color = colors[name];
    color.alpha = ScaleAlpha(color.alpha, state);
    if (name < NyStdColor::Red)
        return isInverted ? color.WithFlippedValue() : color;

    NyHSV hsv = color.GetHSV();
    const int text = colors[NyStdColor::Text].GetHSV().value;
    hsv.value = static_cast<std::uint8_t>(2 * hsv.value / 3 + (isInverted ? 255 - text : text) / 3);
    color.SetHSV(hsv);
    return color;
}

std::uint8_t NyStyleTables::ScaleAlpha(std::uint8_t alpha, std::uint8_t state) const
{
    float factor = state & NyStateFlags::Enabled ? 1 : disabledAlpha;
    if (state & NyStateFlags::Focused)
        factor *= focusedAlpha;
    if (state & NyStateFlags::Highlighted)
        factor *= highlightedAlpha;
    if (state & NyStateFlags::Clicked)
        factor *= clickedAlpha;
    return static_cast<std::uint8_t>(std::clamp(alpha * factor, 0.f, 255.f));
}
