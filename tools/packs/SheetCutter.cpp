// Cuts drawn sheets into the pictures of a resource pack:
//
//     SheetCutter directory.xml FOLDER/directory.xml [sheet.svg sheet.png]...
//
// Each inner "svg" of a sheet marks one picture in the rendered PNG. It is written to FOLDER as a TGA file
// named after its "id". The directory document is copied there, with an entry for each picture that has none
// yet; that of a cursor gets its "data-hotx", "data-hoty" and "data-minalpha".

#include "bitmaps/NyBitmap.h"
#include "core/files/Paths.h"
#include "io/streams/NyStdFileStream.h"
#include "io/xml/NyXmlItem.h"

#include <algorithm>
#include <cstdio>
#include <span>

namespace {

NyBitmap Cut(const NyBitmap& sheet, const NyXmlItem& mark)
{
    const auto read = [&](const NyString& key) {
        return static_cast<int>(NyStringUtils::TextToInt64(mark.GetRequiredAttribute(key)));
    };
    const NyVector2DT<int> corner{read("x"), read("y")};
    NyBitmap picture({read("width"), read("height")});
    const NyRect place = picture.Bounds().MovedBy(corner);
    if (picture.IsEmpty() || NyRect().Intersect(place, sheet.Bounds()) != place)
        throw NyException("The picture \"{0}\" is not on its sheet.", mark.GetRequiredAttribute("id"));
    for (int y = 0; y < picture.Height(); ++y)
        std::copy_n(sheet.Row(corner.y + y) + corner.x, picture.Width(), picture.Row(y));
    return picture;
}

// Stretching mixes the colours of transparent pixels in as well. Black ones would leave a dark fringe.
void ColorTransparentPixels(NyBitmap& picture)
{
    const std::span pixels(picture.Pixels(), picture.Row(picture.Height()));
    int red = 0, green = 0, blue = 0, weight = 0;
    for (const NyColor pixel : pixels) {
        red += pixel.red * pixel.alpha;
        green += pixel.green * pixel.alpha;
        blue += pixel.blue * pixel.alpha;
        weight += pixel.alpha;
    }
    if (weight == 0)
        return;
    const NyColor mean = NyColor::FromRGB(red / weight, green / weight, blue / weight, 0);
    std::ranges::replace(pixels, 0, mean, &NyColor::alpha);
}

void SaveTGA(const NyBitmap& picture, const NyString& path)
{
    constexpr std::uint8_t TrueColorHeader[12] = {0, 0, 2};
    constexpr std::uint8_t PixelForm[] = {32, 0x28}; // bits; eight of them alpha, and rows from the top
    NyStdFileStream file(path, NyStdFileStream::OpenCreate);
    file.Write(TrueColorHeader, sizeof TrueColorHeader);
    file.WriteLittleEndian(static_cast<std::uint16_t>(picture.Width()));
    file.WriteLittleEndian(static_cast<std::uint16_t>(picture.Height()));
    file.Write(PixelForm, sizeof PixelForm);
    file.Write(picture.Pixels(), sizeof(NyColor) * picture.Width() * picture.Height());
    file.Close();
}

bool HasEntry(const NyXmlItem& entries, const NyString& id)
{
    return std::ranges::any_of(
        entries.children, [&](const auto& entry) { return entry->GetAttribute("id", {}) == id; });
}

void AddEntry(NyXmlItem& entries, const NyXmlItem& mark, const NyString& fileName)
{
    NyXmlItem& entry = entries.AddSubItem("resource");
    entry.SetAttribute("id", mark.GetRequiredAttribute("id"));
    entry.SetAttribute("filename", fileName);
    for (const NyString& key : NyStringList{"hotx", "hoty", "minalpha"}) {
        if (mark.HasAttribute("data-" + key))
            entry.SetAttribute(key, mark.GetAttribute());
    }
}

void CutSheet(const NyString& drawing, const NyString& rendering, NyXmlItem& entries, const NyString& folder)
{
    NyXmlItem document;
    document.LoadFromFile(drawing);
    NyBitmap sheet;
    sheet.LoadPNGFile(rendering);
    NyXmlItemIterator marks(document, "svg");
    while (const NyXmlItem* mark = marks.Next()) {
        const NyString id = mark->GetRequiredAttribute("id");
        const NyString fileName = JoinExtension(id, "tga");
        NyBitmap picture = Cut(sheet, *mark);
        ColorTransparentPixels(picture);
        SaveTGA(picture, CombinePath(folder, fileName));
        if (!HasEntry(entries, id))
            AddEntry(entries, *mark, fileName);
    }
}

} // namespace

int main(int argc, char** argv)
{
    if (argc < 3 || argc % 2 == 0) {
        std::fputs("Usage: SheetCutter DIRECTORY-DOCUMENT COMPLETED-DOCUMENT [SVG PNG]...\n", stderr);
        return 2;
    }
    const auto path = [argv](int index) { return NormalizePath(FromSystemPath(argv[index])); };
    try {
        NyXmlItem directory;
        directory.LoadFromFile(path(1));
        for (int i = 3; i < argc; i += 2)
            CutSheet(path(i), path(i + 1), directory.GetOrAddSubItem("resources"), GetPathDirectory(path(2)));
        directory.SaveToFile(path(2), NyXmlLayout::Indented);
    } catch (const NyException& failure) {
        std::fprintf(stderr, "SheetCutter: %s\n", failure.message.ToUTF8String().c_str());
        return 1;
    }
    return 0;
}
