#pragma once

#include "controls/lists/NyListBox.h"
#include "core/files/NyFile.h"
#include "dialogs/files/FolderLook.h"

// An entry of a folder. All that is no folder counts as a file: also a pipe, a device or a broken link.
class NyFileListBoxItem : public NyListBoxItem {
public:
    NyString GetText() const override;
    bool CaseMatters() const override { return true; }
    NyContentHandle GetContent() const override;

    NyString name;
    NyString displayText;
    bool isDirectory = false;
    bool showsFileIcon = false;
    NyFolderIcon folderIcon;
};

// The entries of one folder as they were when it was listed: the files, and behind them the folders. An
// extension that all files must have is not shown.
class NyFileListBox : public NyListBox {
public:
    using Item = NyFileListBoxItem;

    explicit NyFileListBox(
        NyControl* parent, const NyString& id = {}, bool withDirectories = false, bool withIcons = true);

    // Buttons that rename and delete the current file, in that layout or in a new one at the bottom.
    void AddFileButtons(NyLayout* layout = nullptr, bool flat = false);

    // Without filters all files are listed. The current item stays when the folder is the same. Throws for a
    // folder that cannot be read, and is empty then.
    void SetDirectory(const NyString& path, const NyFileFilterList& filters = {});
    const NyString& GetDirectory() const { return directory; }

    Item* GetCurrentItem() const { return NyListBox::GetCurrentItem<Item>(); }
    NyString GetCurrentDisplayText() const;
    // These are empty unless the current item is a file.
    NyString GetSelectedFileName() const;
    NyString GetSelectedFilePath() const;

    int FindItem(const NyString& name) const; // exactly, else without case; -1 when there is none
    void SelectOnly(int index, bool post = false);

    // Both ask the user first, and tell of a failure.
    void RenameSelected();
    void DeleteSelected();

protected:
    void LoadItemFromXml(const NyXmlItem&) override { }

private:
    NyList<std::unique_ptr<NyListBoxItem>> ReadItems(const NyFileFilterList& filters) const;
    NyString MakeDisplayName(const Item& item) const;
    void SortByName();
    int FindItemByPath(const NyString& path) const;

    const bool listsDirectories;
    const bool showsIcons;
    NyString directory;
    NyString soleExtension;
};
