#include "dialogs/files/NyFileSelector.h"

#include "controls/containers/NySplitter.h"
#include "core/files/Paths.h"
#include "dialogs/files/FileNames.h"
#include "dialogs/files/NyDirectoryTreeControl.h"
#include "dialogs/files/NyFileListBox.h"

namespace {

constexpr char Purpose[] =
    "File selector contains a directory tree you use to move across the file system. In many cases the range "
    "is limited to a subtree to maintain better organisation. Next to the tree you can see list of files "
    "present in selected directory. There is a splitter between both of them you can use to change size of "
    "both of the lists.";

constexpr int FewestRows = 4;
constexpr int NarrowestList = 220; // or the buttons of the tree would leave no room for names

} // namespace

NyFileSelector::NyFileSelector(NyControl* parent, const NyString& id, const NyString& rootPath,
    NyFileFilterList fileFilters, const NyFileSelectorOptions& options)
    : NyPanel(parent, id, false)
    , filters(std::move(fileFilters))
{
    if (options.showTree) {
        auto& splitter = Add<NySplitter>("splitter");
        splitter.helping.useParentHelp = true;
        AddTree(splitter, rootPath, options);
        AddList(splitter, options);
        splitter.SetCellCount(2, 1);
        splitter.SetCellControl(0, 0, tree);
        splitter.SetCellControl(1, 0, list);
        SetClientControl(&splitter);
    } else {
        AddTree(*this, rootPath, options);
        AddList(*this, options);
        tree->SetVisible(false);
        SetClientControl(list);
    }
    SetMinVisibleRows(FewestRows);
    GuardEntrance(
        "NyFileSelector::NyFileSelector create root path", [&] { NyFile::CreatePath(GetRootPath()); });
    Refresh();
}

void NyFileSelector::AddTree(
    NyControl& holder, const NyString& rootPath, const NyFileSelectorOptions& options)
{
    tree = &holder.Add<NyDirectoryTreeControl>("DirectoryTree", rootPath, options.directoryIcons);
    tree->helping.useParentHelp = true;
    if (options.captions)
        tree->SetCaption(Translate("Directory tree"), NyCaptionType::Small);
    if (options.directoryButtons)
        tree->AddDirectoryButtons();
    tree->OnSelectionChange.Connect(this, &NyFileSelector::OnFolderSelected);
    tree->OnItemOpen.Connect(this, &NyFileSelector::FollowTree);
    tree->OnFolderRenamed.Connect(this, [this] {
        const NyString fileName = GetSelectedFileName();
        FollowTree();
        SelectFile(fileName);
    });
}

void NyFileSelector::AddList(NyControl& holder, const NyFileSelectorOptions& options)
{
    using enum NyFileSelectorOptions::FileIcons;
    const bool withIcons = options.fileIcons == Always
        || (options.fileIcons == UnlessAlike && GetSoleExtension(filters).IsEmpty());
    list = &holder.Add<NyFileListBox>("FileList", false, withIcons);
    list->helping.useParentHelp = true;
    list->geometry.minClientSize.x = NarrowestList;
    if (options.captions)
        list->SetCaption(Translate("Available files"), NyCaptionType::Small);
    if (options.fileButtons)
        list->AddFileButtons();
    list->OnSelectionChange.RelayTo(NotifyEvent);
    list->ClickEvent.Connect(this, [this] { OnFileClicked.Post(list); });
    list->DoubleClickEvent.Connect(this, &NyFileSelector::OnListDoubleClick);
}

void NyFileSelector::SetMinVisibleRows(int count)
{
    tree->minVisibleRows = list->minVisibleRows = count;
}

void NyFileSelector::SetFilters(NyFileFilterList fileFilters)
{
    filters = std::move(fileFilters);
    Refresh();
}

void NyFileSelector::SetRootPath(const NyString& path)
{
    tree->SetRootPath(path);
    Refresh();
}

void NyFileSelector::SetPath(const NyString& relativeDirectory, const NyString& fileName)
{
    tree->SelectRelativePath(relativeDirectory);
    Refresh(fileName);
}

void NyFileSelector::Refresh(const NyString& fileName)
{
    listedDirectory = GetDirectory();
    const bool isListed = ListFiles();
    if (!isListed)
        list->RemoveAllItems();
    list->SetEnabled(isListed);
    SelectFile(fileName);
}

bool NyFileSelector::ListFiles()
{
    if (!NyFile::DirectoryAccessible(listedDirectory))
        return false;
    try {
        list->SetDirectory(listedDirectory, filters);
        return true;
    } catch (const NyException&) {
        return false; // its rights have promised too much, as they do in /proc
    }
}

void NyFileSelector::SelectFile(const NyString& fileName)
{
    list->SelectOnly(list->FindItem(fileName));
}

void NyFileSelector::FocusList()
{
    list->SetFocus();
}

NyString NyFileSelector::GetRootPath() const
{
    return tree->GetRootPath();
}

NyString NyFileSelector::GetDirectory() const
{
    return tree->GetSelectedPath();
}

NyString NyFileSelector::GetRelativeDirectory() const
{
    const auto* const folder = tree->GetSelected<NyDirectoryTreeDynamic>();
    return folder ? folder->GetRelativePath() : NyString();
}

NyString NyFileSelector::GetSelectedFileName() const
{
    return list->GetSelectedFileName();
}

void NyFileSelector::OnFolderSelected()
{
    Refresh();
    OnDirectoryChanged.Post(tree);
    NotifyEvent.Post(tree);
}

// The selected path also changes when a folder above it is closed, and when it is renamed.
void NyFileSelector::FollowTree()
{
    if (GetDirectory() != listedDirectory)
        OnFolderSelected();
}

void NyFileSelector::OnListDoubleClick()
{
    const NyFileListBoxItem* const item = list->GetCurrentItem();
    if (item && item->isDirectory)
        SetPath(CombinePath(GetRelativeDirectory(), item->name));
    else if (item)
        OnFileActivated.Post(this);
}

void NyFileSelector::GetHelpText(NyXmlItem& description) const
{
    NyPanel::GetHelpText(description);
    DescribeUsage(description, "File selector", Purpose, {});
}

// The list can find its file only when it shows the folder that the tree has found.
void NyFileSelector::LoadState(const NyXmlItem& element)
{
    LoadStateWithout(*list, element);
    tree->OnSelectionChange.CancelQueued(); // or a large folder would be listed twice
    OnFolderSelected();
    LoadStateWithout(*tree, element);
}
