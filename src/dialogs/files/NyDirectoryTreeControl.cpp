/*
 * Shows the folders of the disk as a tree and lets the user create, rename and delete them with
 * buttons. A path becomes an item by walking down from the root item one name at a time, and an
 * item becomes a path by joining the names up to the root. Commands that ask the user something
 * keep the path as text, not the item, and look the item up again once the answer is there. Their
 * work on the disk runs inside ShowingFailure, and the tree is brought into line after it.
 */
#include "dialogs/files/NyDirectoryTreeControl.h"

#include "controls/menus/NyMenu.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "core/files/Paths.h"
#include "dialogs/files/FileCommands.h"
#include "dialogs/files/FileNames.h"
#include "gui/layouts/NyLayoutSide.h"

NyDirectoryTreeControl::NyDirectoryTreeControl(
    NyControl* parent, const NyString& id, const NyString& rootPath, bool withIcons)
    : NyTreeControl(parent, id)
{
    // A row that is already higher keeps its height: 24 stays 24, while 16 grows to 18.
    if (withIcons)
        SetItemHeight(std::max(itemHeight, NyIconRowHeight));
    StartAt(rootPath, withIcons);
}

NyDirectoryTreeControl::~NyDirectoryTreeControl() = default;

void NyDirectoryTreeControl::StartAt(const NyString& path, bool withIcons)
{
    // The path is simplified before it becomes the name of the root, because the paths of all
    // folders below are built from that name and FindItemByPath compares them as text. Each call
    // builds a new tree, so no pointer to an item may be kept across it.
    auto top = std::make_unique<Folder>(SimplifyPath(NormalizePath(path)), withIcons);
    top->content = NyContentHandle::FromString(Translate("Root"));
    top->content.Edit().font = NyStdFont::Italic;
    top->SetOpen(true);
    SetRootItem(std::move(top));
}

void NyDirectoryTreeControl::SetRootPath(const NyString& path, bool post)
{
    // The choice of icons is read from the old root before StartAt replaces it, and so lasts from
    // the constructor on.
    StartAt(path, GetRootFolder().showsIcons);
    if (!post)
        return;
    PostNotify();
    OnSelectionChange.Post(this);
}

void NyDirectoryTreeControl::SetRootContent(const NyContentHandle& shown)
{
    GetRootFolder().content = shown;
    InvalidateItem(&GetRootFolder());
}

// ---- Paths

NyDirectoryTreeDynamic* NyDirectoryTreeControl::FindItemByRelativePath(
    const NyString& relativePath, bool deepest)
{
    NyStringList names;
    // In the list of roots "/" is a folder of its own, which splitting at the slashes would lose.
    // Put in front, it makes "/usr/lib" a walk through "/", "usr" and "lib".
    if (GetRootPath().IsEmpty() && IsFromTop(relativePath))
        names.Append("/");
    relativePath.Split(u'/', names);

    Folder* reached = &GetRootFolder();
    for (const NyString& name : names) {
        Folder* const below = reached->FindFolder(name);
        // If "b" is missing in "a/b/c", the result is the item of "a" with `deepest`, else null.
        // As the walk starts at the root, `deepest` never gives null, and SelectRelativePath
        // relies on that.
        if (!below)
            return deepest ? reached : nullptr;
        reached = below;
    }
    return reached;
}

NyDirectoryTreeDynamic* NyDirectoryTreeControl::FindItemByPath(const NyString& path)
{
    Folder* const found = FindItemByRelativePath(GetRelativePath(path, GetRootPath()));
    // FindFolder may settle for a name that differs in case. Asked for "/a/Music" where there is
    // just "/a/music", this gives null, so that no command changes the wrong item.
    return found && found->GetPath() == path ? found : nullptr;
}

void NyDirectoryTreeControl::SelectRelativePath(const NyString& relativePath, bool post)
{
    Folder& folder = *FindItemByRelativePath(relativePath, true);
    OpenParents(folder);
    SetSelected(&folder, post);
    MakeItemVisible(&folder);
    Actualise();
}

void NyDirectoryTreeControl::SelectPath(const NyString& path, bool post)
{
    SelectRelativePath(GetRelativePath(path, GetRootPath()), post);
}

// ---- The buttons

void NyDirectoryTreeControl::AddDirectoryButtons(NyLayout* layout, bool flat)
{
    NyLayout& row = layout ? *layout : AddLayout<NyLayoutBottom>();
    const auto add = [&](const NyString& id, const NyString& caption, auto handler) {
        AddCommandButton(*this, row, id, caption, flat).ClickEvent.Connect(this, handler);
    };
    add("create", "Create", &NyDirectoryTreeControl::OnCreateClicked);
    add("rename", "Rename", &NyDirectoryTreeControl::OnRenameClicked);
    add("delete", "Delete", &NyDirectoryTreeControl::OnDeleteClicked);
    if (GetRootPath().IsEmpty())
        AddQuickAccessButtons(flat);
}

void NyDirectoryTreeControl::AddQuickAccessButtons(bool flat)
{
    using Place = NyFile::SystemPathKind;
    NyLayout& row = AddLayout<NyLayoutBottom>();
    const auto add = [&](const NyString& id, const NyString& caption, std::optional<Place> place) {
        // The handler outlives this call, so it holds its own copy of the place.
        AddCommandButton(*this, row, id, caption, flat).ClickEvent.Connect(this, [this, place] {
            OnQuickAccessClicked(place);
        });
    };
    // No place means the empty path, which is the list of roots.
    add("0", "Root", std::nullopt);
    add("1", "Documents", Place::UserDocuments);
    add("2", "Home", Place::User);
    add("3", "Desktop", Place::UserDesktop);
    AddCommandButton(*this, row, "Drives", "Drives", flat)
        .ClickEvent.Connect(this, &NyDirectoryTreeControl::OnDrivesClicked);
}

void NyDirectoryTreeControl::OnQuickAccessClicked(std::optional<NyFile::SystemPathKind> place)
{
    ShowingFailure(*this, [&] { SetRootPath(place ? NyFile::GetSystemPath(*place) : NyString(), true); });
}

void NyDirectoryTreeControl::OnDrivesClicked()
{
    NyStringList drives;
    NyFile::GetDrives(drives);
    // The choice arrives later through HiddenEvent, so the menu has to live on in a member. The
    // event is connected before the menu is shown.
    drivesMenu = std::make_unique<NyMenu>(this);
    // The caption is the path of the drive itself, and OnDriveChosen reads it back as the new
    // root.
    for (const NyString& drive : drives)
        drivesMenu->AddItem(MakeFolderContent(drive, FindFolderIcon(drive)));
    drivesMenu->HiddenEvent.Connect(this, &NyDirectoryTreeControl::OnDriveChosen);
    drivesMenu->Show(this);
}

void NyDirectoryTreeControl::OnDriveChosen()
{
    if (const NyMenuItem* const drive = drivesMenu->GetChosenItem())
        SetRootPath(drive->GetText(), true);
}

void NyDirectoryTreeControl::OnCreateClicked()
{
    // Without a selection this is the root path. It is empty in the list of roots, where there is
    // no folder to create one in.
    const NyString parentPath = GetSelectedPath();
    if (parentPath.IsEmpty())
        return;
    const auto name = AskForName(*this, "Enter new directory name");
    if (!name)
        return;

    // The tree may be gone by the time a failure has been shown, so it is checked before it is
    // touched again.
    const NyWatched<> self(this);
    const NyString path = SimplifyPath(CombinePath(parentPath, *name));
    ShowingFailure(*this, [&] {
        // The typed name may climb with "..": from "/data/x" under the root "/data", "../../etc"
        // simplifies to "/etc" and is refused before anything is created.
        if (!IsWithin(path, GetRootPath()))
            throw NyException("Could not create path \"{0}\".", path);
        NyFile::CreatePath(path);
    });
    if (!self)
        return;
    // Dropping the listing makes SelectPath read the folder anew, so the new one appears in its
    // sorted place.
    if (Folder* const parent = FindItemByPath(parentPath))
        parent->ForgetChildren();
    SelectPath(path, true);
}

// Neither the folder that the tree starts at nor "/" is the user's to rename or to delete.
NyDirectoryTreeDynamic* NyDirectoryTreeControl::GetChangeableFolder() const
{
    Folder* const folder = GetSelected<Folder>();
    return folder && folder->GetParent() && IsEntryName(folder->name) ? folder : nullptr;
}

void NyDirectoryTreeControl::OnRenameClicked()
{
    const Folder* const selectedFolder = GetChangeableFolder();
    if (!selectedFolder)
        return;
    // The item may be gone when the question has been answered, so only its path is kept.
    const NyString path = selectedFolder->GetPath();
    const auto name = AskForName(*this, "Rename directory \"{0}\" to", GetFileName(path));
    if (!name)
        return;

    ShowingFailure(*this, [&] {
        // The item is looked up while the old name is still on the disk, since the search may have
        // to read a listing anew.
        Folder* const folder = FindItemByPath(path);
        RenameEntry(path, *name);
        if (folder)
            folder->name = *name;
        InvalidateItem(folder);
        OnFolderRenamed.Post(this);
    });
}

void NyDirectoryTreeControl::OnDeleteClicked()
{
    const Folder* const selectedFolder = GetChangeableFolder();
    if (!selectedFolder)
        return;
    const NyString path = selectedFolder->GetPath();
    if (!ConfirmDeletion(*this, "Are you sure you want to delete directory \"{0}\" and all subdirectories?",
            GetFileName(path)))
        return;

    ShowingFailure(*this, [&] {
        Folder* const folder = FindItemByPath(path);
        NyFile::DeleteTree(path);
        // If the tree has come to start at this very folder in the meantime, its root item stays,
        // since a tree needs one.
        if (folder && folder->GetParent())
            DeleteItem(*folder);
        OnSelectionChange.Post(this);
    });
}
