#include "dialogs/help/NyManualImages.h"

#include "core/NyException.h"
#include "core/files/NyFile.h"
#include "core/files/Paths.h"
#include "gui/NyCaptionButton.h"
#include "gui/NyControl.h"
#include "gui/NyStyle.h"
#include "gui/windows/NyWindowSystem.h"
#include "io/xml/NyXmlItem.h"
#include "raster/NyRasteriser.h"

namespace {

constexpr char FolderName[] = "images";
constexpr char ListName[] = ".generated";
constexpr int MaxIDLength = 56;
constexpr int MaxPathLength = 250; // before the number and the extension

// A file cannot hold an empty picture.
NyBitmap MakeImage(NySize size)
{
    return NyBitmap(LargerOf(size, {1, 1}));
}

// The list comes from the disk: it must not lead out of the folder.
bool NamesImageWithin(const NyString& path)
{
    NyStringList names;
    path.Split(u'/', names);
    return !IsAbsolutePath(path) && GetFileExtension(path) == "png"
        && std::ranges::all_of(names, IsSafeFileName);
}

// Without the characters that would end an address, or the attribute that holds it.
NyString ToAddress(NyString path)
{
    for (const char16_t character : {u'%', u'#', u'?', u'&', u'"'})
        path.ReplaceChar(character, "%" + NyString::FromInt64(character, 16));
    return path;
}

} // namespace

NyManualImages::NyManualImages(const NyString& manualFolder, NyControl& control)
    : folder(CombinePath(manualFolder, FolderName))
{
    NyWindowSystem::CaptureWindowImage(control, windowImage);
    try {
        RemoveEarlierImages();
    } catch (const NyException&) {
        // Pictures that could not be removed keep their names, and the new ones take others.
    }
}

NyManualImages::~NyManualImages()
{
    try {
        NyXmlItem list("images");
        for (const NyString& path : written)
            list.AddSubItem("image").SetAttribute("path", path);
        list.SaveToFile(CombinePath(folder, ListName), NyXmlLayout::Indented);
    } catch (const NyException&) {
        // The manual is whole without it.
    }
}

void NyManualImages::RemoveEarlierImages()
{
    NyXmlItem list;
    list.LoadFromFile(CombinePath(folder, ListName));
    for (const auto& image : list.children) {
        const NyString path = image->GetAttribute("path", {});
        if (NamesImageWithin(path) && NyFile::Exists(CombinePath(folder, path)))
            NyFile::Delete(CombinePath(folder, path));
    }
}

NyString NyManualImages::SaveImageAsPng(const NyControl& control, const NyString& subfolder)
{
    NyBitmap image = MakeImage(control.GetEffectiveSize());
    NyRasteriser(image).BitBltCopy(image.Bounds(), windowImage, control.ToWindow({}));
    return Save(image, subfolder, control.GetPath(MaxIDLength));
}

NyString NyManualImages::SaveCaptionButtonImage(NyControl& owner, NyCaptionButton& button)
{
    NyStyle& style = owner.GetStyle();
    if (const NyControl* const shown = style.GetCaptionButtonControl(owner, button))
        return SaveImageAsPng(*shown);

    NyBitmap image;
    NyDrawer measurer(image, style);
    image = MakeImage(button.content->ComputeSize(measurer));
    NyDrawer drawer(image, style);
    button.content->Draw(drawer, image.Bounds());
    return Save(image, {}, owner.GetPath(MaxIDLength) + "_" + button.name);
}

NyString NyManualImages::Save(const NyBitmap& image, const NyString& subfolder, NyString name)
{
    const NyString prefix = subfolder.IsEmpty() ? subfolder : subfolder + "/";
    const NyString target = CombinePath(folder, subfolder);
    name.ReplaceChar(u'/', {});
    name.ReplaceChar(u'\\', {});
    name = name.Mid(0, std::max(MaxPathLength - target.Length(), 0));

    NyString fileName = name + ".png";
    for (int number = 0; NyFile::Exists(target + "/" + fileName); ++number)
        fileName = FormatText("{0}{1}.png", name, number);
    NyFile::CreatePath(target);
    image.SavePNGFile(target + "/" + fileName);
    written.Append(prefix + fileName);
    return ToAddress(FormatText("{0}/{1}", FolderName, written.Last()));
}
