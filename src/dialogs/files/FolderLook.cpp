/*
 * Reads a folder's own icon and font from hidden files inside it, and builds the content that
 * shows a folder in a list. Both readers run through ReadSettings, so a missing or broken file
 * gives an empty result instead of an error to the caller.
 */
#include "dialogs/files/FolderLook.h"

#include "core/files/NyFile.h"
#include "core/files/Paths.h"
#include "io/xml/NyAttributeReader.h"

namespace {

// Null or nothing when the folder has no such file, or whatever goes wrong with it.
template <class Result>
Result ReadSettings(const NyString& folder, const NyString& name, Result (*read)(const NyString& path))
{
    const NyString path = CombinePath(folder, name);
    // A missing file is the usual case and returns before the guard, which is left for real
    // failures.
    if (folder.IsEmpty() || !NyFile::FileExists(path))
        return {};
    return GuardEntrance("Load directory settings", Result(), [&] { return read(path); });
}

NyFolderIcon ReadIcon(const NyString& path)
{
    constexpr std::int64_t MostPixels = 1024 * 1024; // each folder in a list may have its own icon
    const auto icon = std::make_shared<NyBitmap>();
    icon->LoadPNGFile(path, MostPixels);
    return icon;
}

std::optional<NyStdFont> ReadFont(const NyString& path)
{
    NyXmlItem settings;
    settings.LoadFromFile(path);
    return NyAttributeReader(settings).GetIdentifier<NyStdFont>("font");
}

} // namespace

NyFolderIcon LoadFolderIcon(const NyString& folder)
{
    return ReadSettings(folder, ".directoryicon", ReadIcon);
}

NyFolderIcon FindFolderIcon(NyString folder)
{
    // Climbs from the folder to its parents, so the nearest icon wins. One that cannot be loaded
    // counts as absent, and the search goes on above it.
    for (; !folder.IsEmpty(); folder = GetPathDirectory(folder)) {
        if (NyFolderIcon icon = LoadFolderIcon(folder))
            return icon;
    }
    return nullptr;
}

std::optional<NyStdFont> LoadFolderFont(const NyString& folder)
{
    return ReadSettings(folder, ".dirsettings", ReadFont);
}

NyContentHandle MakeFolderContent(const NyString& name, const NyFolderIcon& icon)
{
    NyContentHandle content = NyContentHandle::FromString(name);
    if (icon)
        content.Edit().image = [icon] { return icon.get(); };
    else
        content.Edit().SetIcon(NyStdIcon::Directory);
    return content;
}
