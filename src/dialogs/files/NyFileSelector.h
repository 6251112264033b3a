#pragma once

#include "core/files/NyFile.h"
#include "dialogs/files/NyFileSelectorOptions.h"
#include "gui/NyPanel.h"

class NyDirectoryTreeControl;
class NyFileListBox;

// A tree of folders beside the files of the selected one. NotifyEvent tells of a new selection in either.
class NyFileSelector : public NyPanel {
public:
    // The tree starts at the root path, which is created when it is missing.
    explicit NyFileSelector(NyControl* parent, const NyString& id = {}, const NyString& rootPath = {},
        NyFileFilterList fileFilters = {}, const NyFileSelectorOptions& options = {});

    NyEvent<NyOnNotifyParams> OnDirectoryChanged; // its files are listed by then
    NyEvent<NyOnNotifyParams> OnFileClicked;
    NyEvent<NyOnNotifyParams> OnFileActivated; // by a double click

    void SetMinVisibleRows(int count);
    void SetFilters(NyFileFilterList fileFilters);
    void SetRootPath(const NyString& path);
    // These select the file when it is listed.
    void SetPath(const NyString& relativeDirectory, const NyString& fileName = {});
    void Refresh(const NyString& fileName = {});
    void SelectFile(const NyString& fileName);
    void FocusList();

    NyString GetRootPath() const; // the user may have moved it, if none was given
    NyString GetDirectory() const;
    NyString GetRelativeDirectory() const;
    NyString GetSelectedFileName() const;

    void GetHelpText(NyXmlItem& description) const override;
    void LoadState(const NyXmlItem& element) override;

private:
    void AddTree(NyControl& holder, const NyString& rootPath, const NyFileSelectorOptions& options);
    void AddList(NyControl& holder, const NyFileSelectorOptions& options);
    bool ListFiles();
    void OnFolderSelected();
    void FollowTree();
    void OnListDoubleClick();

    NyFileFilterList filters;
    NyDirectoryTreeControl* tree = nullptr;
    NyFileListBox* list = nullptr;
    NyString listedDirectory;
};
