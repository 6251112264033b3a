#include "styles/DefinitionReading.h"

#include "io/xml/NyAttributeReader.h"

#include <algorithm>
#include <cmath>

namespace {

int ParseMeasure(const NyString& text)
{
    return static_cast<int>(
        std::clamp<std::int64_t>(NyStringUtils::TextToInt64(text), -LargestMeasure, LargestMeasure));
}

} // namespace

int ReadInteger(const NyXmlItem& item, const NyString& key, int usual)
{
    return item.HasAttribute(key) ? ParseMeasure(item.GetAttribute()) : usual;
}

int ReadRequiredInteger(const NyXmlItem& item, const NyString& key)
{
    return ParseMeasure(item.GetRequiredAttribute(key));
}

std::uint8_t ReadByte(const NyXmlItem& item, const NyString& key, std::uint8_t usual)
{
    NyAttributeReader(item).Read(key, usual);
    return usual;
}

double ReadNumber(const NyXmlItem& item, const NyString& key, double usual)
{
    if (!item.HasAttribute(key))
        return usual;
    const double number = NyStringUtils::TextToDouble(item.GetAttribute());
    return std::isfinite(number) ? std::clamp<double>(number, -LargestMeasure, LargestMeasure) : 0;
}

NyColor ReadColor(const NyXmlItem& item, const NyString& key, NyColor usual)
{
    const NyString text = item.GetAttribute(key, {});
    return text.IsEmpty() ? usual : NyColor::Parse(text);
}

double ReadZoom(const NyXmlItem& item, const NyString& key)
{
    constexpr double Largest = 8;
    const double zoom = ReadNumber(item, key, 1);
    return zoom > 0 ? std::clamp(zoom, 1 / Largest, Largest) : 1;
}

NyBitmap PictureReader::Read(const NyString& name)
{
    NyBitmap picture;
    if (pack.Contains(name)) {
        constexpr std::int64_t HeaderAsPixels = 5;
        const auto pixelsToRefuse =
            static_cast<std::size_t>(std::max<std::int64_t>(pixelsLeft, 0) + HeaderAsPixels);
        NyMemoryStream bytes = pack.Find(name).Open(pixelsToRefuse * sizeof(NyColor));
        const NyVector2DT<int> size = NyBitmap::ReadTGASize(bytes);
        if (size.x > LargestMeasure || size.y > LargestMeasure)
            throw NyException::InvalidContents(FormatText("The picture \"{0}\" is too large.", name));
        const std::int64_t bytesAsPixels = bytes.GetSize() / std::int64_t{sizeof(NyColor)};
        Reserve(std::max(std::int64_t{size.x} * size.y, bytesAsPixels));
        bytes.Seek(0);
        picture.LoadTGA(bytes);
    }
    if (picture.IsEmpty())
        picture.Create({1, 1});
    return picture;
}

void PictureReader::Reserve(std::int64_t pixels)
{
    pixelsLeft -= pixels;
    if (pixelsLeft < 0)
        throw NyException::InvalidContents("The pictures of the style are too large.");
}
