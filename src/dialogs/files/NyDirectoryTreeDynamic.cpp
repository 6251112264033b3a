/*
 * Stands for one folder of the tree and asks the disk about it as late as possible. Three answers
 * are kept: the listing of sub-folders, a quicker probe for whether there are any, and the icon
 * and font of the row. ForgetChildren drops the first two, so that opening the folder again reads
 * the disk anew. Paths are not stored but joined from the names up to the root. A folder that
 * leads away is neither probed nor searched for its look until it has been listed.
 */
#include "dialogs/files/NyDirectoryTreeDynamic.h"

#include "core/files/NyFile.h"
#include "core/files/Paths.h"
#include "dialogs/files/FileNames.h"

namespace {

struct ListedFolder {
    NyString name;
    bool leadsAway;
};

NyList<ListedFolder> ListFolders(const NyString& path)
{
    NyList<ListedFolder> listed;
    try {
        NyFileEnumerator folders(path, true, false);
        for (NyFileEnumerator::Entry entry; folders.Next(entry);)
            listed.Append({entry.name, folders.LeadsAway(entry)});
    } catch (const NyException&) {
        // Those that could be read are shown.
    }
    // The children are created in this order.
    std::ranges::sort(listed, IsNameBefore, &ListedFolder::name);
    return listed;
}

// Follows no link: it may lead to a folder, and to a server that does not answer.
bool MayHoldFolders(const NyString& path)
{
    // With an error code the iterator does not throw, and a folder that cannot be opened ends the
    // loop at once.
    std::error_code error;
    std::filesystem::directory_iterator entry(ToSystemPath(path), error);
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
        // The link is tested first, because is_directory would follow it.
        if (entry->is_symlink(error) || entry->is_directory(error))
            return true;
    }
    // After a failed read the folder counts as one that can be opened. The listing then decides:
    // if it finds nothing, IsLeaf turns true.
    return static_cast<bool>(error);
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
    // With the root "/home/ann", the folder "live" in "music" gets "/home/ann/music/live" here and
    // "music/live" from GetRelativePath.
    return GetParent() ? CombinePath(GetParentFolder()->GetPath(), name) : name;
}

NyString NyDirectoryTreeDynamic::GetRelativePath() const
{
    return GetParent() ? CombinePath(GetParentFolder()->GetRelativePath(), name) : NyString();
}

NyDirectoryTreeDynamic* NyDirectoryTreeDynamic::FindFolder(const NyString& folderName)
{
    // Children are matched by what GetText returns, so the name is put into the same stored form.
    auto* const listed = static_cast<NyDirectoryTreeDynamic*>(FindChildByText(ToStoredPath(folderName)));
    if (listed && listed->name == folderName)
        return listed;
    // It may be younger than the listing, or lie in a folder that may be passed but not read.
    const NyString path = GetPath();
    // A name such as ".." would exist on the disk, too, but is no sub-folder. The list of roots
    // has an empty path and nothing to test on the disk.
    if (!path.IsEmpty() && IsEntryName(folderName) && NyFile::DirectoryExists(CombinePath(path, folderName)))
        return &NewChild<NyDirectoryTreeDynamic>(folderName, showsIcons);
    return listed;
}

void NyDirectoryTreeDynamic::EnsureListed()
{
    // The flag is set before the reading, so a request for the children in the meantime does not
    // start a second listing.
    if (std::exchange(isListed, true))
        return;
    if (leadsAway)
        look.reset(); // now it may have its own
    for (const ListedFolder& folder : ListFolders(GetPath()))
        NewChild<NyDirectoryTreeDynamic>(folder.name, showsIcons).leadsAway = folder.leadsAway;
}

void NyDirectoryTreeDynamic::ForgetChildren()
{
    // These go together: if isListed stayed true, the folder without children would count as a
    // leaf and never be read again.
    DeleteChildren();
    isListed = false;
    probedAsLeaf.reset();
}

bool NyDirectoryTreeDynamic::IsLeaf()
{
    // A listing is the surest answer and comes first. The probe is the last resort, and its result
    // is kept until ForgetChildren.
    if (isListed)
        return GetListedChildren().IsEmpty();
    if (leadsAway)
        return false;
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
    // The call climbs to the root and fills the look of each parent on the way, so the next
    // sibling finds it ready.
    const NyFolderIcon inherited = GetParentFolder()->GetLook().icon;
    // This look is provisional. EnsureListed drops it when the folder is opened, and the next call
    // reads the folder's own files.
    if (leadsAway && !isListed)
        return look.emplace(Look{inherited, std::nullopt});
    const NyFolderIcon own = LoadFolderIcon(path);
    return look.emplace(Look{own ? own : inherited, LoadFolderFont(path)});
}
