#pragma once

#include "controls/trees/NyTreeControl.h"
#include "core/files/NyFile.h"
#include "dialogs/files/NyDirectoryTreeDynamic.h"
#include "gui/windows/NyOwnedWindow.h"

class NyMenu;

// The folders of the disk as a tree, from one of them down, or from the list of roots for the empty path.
class NyDirectoryTreeControl : public NyTreeControl {
public:
    using Folder = NyDirectoryTreeDynamic;

    explicit NyDirectoryTreeControl(
        NyControl* parent, const NyString& id = {}, const NyString& rootPath = {}, bool withIcons = true);
    ~NyDirectoryTreeControl() override;

    NyEvent<NyOnNotifyParams> OnFolderRenamed; // it stays selected, under another path

    // Buttons that create, rename and delete folders, in that layout or in a new one at the bottom. A tree
    // that starts at the list of roots gets a second row, which leads to the user's usual places.
    void AddDirectoryButtons(NyLayout* layout = nullptr, bool flat = false);

    void SetRootPath(const NyString& path, bool post = false);
    NyString GetRootPath() const { return GetRootFolder().GetPath(); }
    // What the row of the root shows, until the next SetRootPath.
    void SetRootContent(const NyContentHandle& shown);
    NyContentHandle GetRootContent() const { return GetRootFolder().content; }

    // Without an item these give the root path.
    NyString GetItemPath(const Folder* item) const { return item ? item->GetPath() : GetRootPath(); }
    NyString GetSelectedPath() const { return GetItemPath(GetSelected<Folder>()); }

    // For a path that leads nowhere: null, or with `deepest` the last folder on it that is there.
    Folder* FindItemByRelativePath(const NyString& relativePath, bool deepest = false);
    // These open the way to that last folder, and bring it into view.
    void SelectRelativePath(const NyString& relativePath, bool post = false);
    void SelectPath(const NyString& path, bool post = false);

protected:
    void LoadItemsFromXml(const NyXmlItem&) override { }

private:
    Folder& GetRootFolder() const { return *GetRootItem<Folder>(); }
    void StartAt(const NyString& path, bool withIcons);
    Folder* FindItemByPath(const NyString& path);
    Folder* GetChangeableFolder() const;

    void AddQuickAccessButtons(bool flat);
    void OnQuickAccessClicked(std::optional<NyFile::SystemPathKind> place);
    void OnDrivesClicked();
    void OnDriveChosen();
    void OnCreateClicked();
    void OnRenameClicked();
    void OnDeleteClicked();

    NyOwnedWindow<NyMenu> drivesMenu;
};
