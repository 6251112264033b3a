#include "dialogs/files/NyDirectoryTreeDynamic.h"

#include "core/files/Paths.h"
#include "dialogs/files/FileNames.h"

namespace {

NyStringList ListFolders(const NyString& path)
{
    NyStringList names;
    try {
        NyFileEnumerator folders(path, true, false);
        for (NyFileEnumerator::Entry entry; folders.Next(entry);)
            names.Append(entry.name);
    } catch (const NyException&) {
        // Those that could be read are shown.
    }
    std::ranges::sort(names, IsNameBefore);
    return names;
}

bool MayHoldFolders(const NyString& path)
{
    try {
        NyFileEnumerator::Entry first;
        return NyFileEnumerator(path, true, false).Next(first);
    } catch (const NyException&) {
        return true;
    }
}

} // namespace

NyDirectoryTreeDynamic::NyDirectoryTreeDynamic(const NyString& folderName, bool withIcons)
    : name(folderName)
    , showsIcons(withIcons)
{
    SetOpen(false);
}

const NyDirectoryTreeDynamic* NyDirectoryTreeDynamic::GetParentFolder() const
{
    return static_cast<const NyDirectoryTreeDynamic*>(GetParent());
}

NyString NyDirectoryTreeDynamic::GetPath() const
{
    return GetParent() ? CombinePath(GetParentFolder()->GetPath(), name) : name;
}

NyString NyDirectoryTreeDynamic::GetRelativePath() const
{
    return GetParent() ? CombinePath(GetParentFolder()->GetRelativePath(), name) : NyString();
}

NyDirectoryTreeDynamic* NyDirectoryTreeDynamic::FindFolder(const NyString& folderName)
{
    auto* const listed = static_cast<NyDirectoryTreeDynamic*>(FindChildByText(ToStoredPath(folderName)));
    if (listed && listed->name == folderName)
        return listed;
    // It may be younger than the listing, or lie in a folder that may be passed but not read.
    const NyString path = GetPath();
    if (!path.IsEmpty() && IsEntryName(folderName) && NyFile::DirectoryExists(CombinePath(path, folderName)))
        return &NewChild<NyDirectoryTreeDynamic>(folderName, showsIcons);
    return listed;
}

void NyDirectoryTreeDynamic::EnsureListed()
{
    if (std::exchange(isListed, true))
        return;
    for (const NyString& folderName : ListFolders(GetPath()))
        NewChild<NyDirectoryTreeDynamic>(folderName, showsIcons);
}

void NyDirectoryTreeDynamic::ForgetChildren()
{
    DeleteChildren();
    isListed = false;
    probedAsLeaf.reset();
}

bool NyDirectoryTreeDynamic::IsLeaf()
{
    if (isListed)
        return GetListedChildren().IsEmpty();
    if (!probedAsLeaf)
        probedAsLeaf = !MayHoldFolders(GetPath());
    return *probedAsLeaf;
}

NyString NyDirectoryTreeDynamic::GetText() const
{
    return ToStoredPath(name);
}

NyContentHandle NyDirectoryTreeDynamic::GetContent() const
{
    if (!GetParent())
        return content;
    if (!showsIcons)
        return NyContentHandle::FromString(name);
    NyContentHandle shown = MakeFolderContent(name, GetLook().icon);
    shown.Edit().font = GetLook().font;
    return shown;
}

// A root shows none, but hands its icon down.
const NyDirectoryTreeDynamic::Look& NyDirectoryTreeDynamic::GetLook() const
{
    if (look)
        return *look;
    const NyString path = GetPath();
    if (!GetParent())
        return look.emplace(Look{FindFolderIcon(path), std::nullopt});
    const NyFolderIcon own = LoadFolderIcon(path);
    return look.emplace(Look{own ? own : GetParentFolder()->GetLook().icon, LoadFolderFont(path)});
}
