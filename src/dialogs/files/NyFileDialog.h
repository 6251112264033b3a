#pragma once

#include "core/files/NyFile.h"
#include "dialogs/files/NyFileSelectorOptions.h"
#include "gui/windows/NyOwnedWindow.h"

class NyButton;
class NyEdit;
class NyFileSelector;
class NyMenu;

// The window in which the user chooses a file to load or to save. Its folder, file name and filter come back
// in the next dialog of the same id.
//
//     NyFileDialog dialog("Samples", NyFileDialog::Mode::Open, title, {{name, {"flac", "wav"}}});
//     if (dialog.ShowModal(this) == NyModalValue::Ok)
//         Load(dialog.GetFilePath());
class NyFileDialog : public NyControl {
public:
    enum class Mode { Open, Save };

    // With a root path the user cannot leave that folder.
    NyFileDialog(const NyString& id, Mode dialogMode, const NyString& title, NyFileFilterList offered = {},
        const NyString& rootPath = {}, const NyFileSelectorOptions& options = {});
    ~NyFileDialog() override;

    // Proposals, which give way to what is remembered unless they are fixed. The folder is given from the
    // root path; false when it is not accessible, as the user has been told.
    bool SetDirectory(const NyString& relativePath, bool fixed = false);
    void SetFileName(const NyString& name, bool fixed = false);
    // For controls of the caller's own, whose state is remembered too.
    NyControl& GetCustomArea() const { return *customArea; }

    NyString GetFilePath() const;
    // When saving, it ends in the extension of a filter that has only one.
    NyString GetFileName() const;
    NyString GetDirectory() const; // from the root path
    NyString GetRootPath() const { return root; }
    NyString FormatFilter(int index) const;

    bool SaveState(NyXmlItem& element) const override;
    void LoadState(const NyXmlItem& element) override;

private:
    void AddPathRow(bool isShown);
    void AddSelector(const NyString& rootPath, const NyFileSelectorOptions& options);
    void AddFileNameEdit(NyLayout& row);
    void AddFilterButton(NyLayout& row);
    void AddButtons(NyLayout& row);

    void ApplyFilter();
    void OpenFilterMenu();
    void OnFilterChosen();
    NyString GetExtension() const;
    bool EnterDirectory(const NyString& relativePath);
    void UpdatePathEdit();
    bool TakeTypedPath();
    void ShowFileName(const NyString& name);
    void OnFileClicked();
    void OnFileActivated();
    bool NamesFile() const;
    void OnOk();

    const Mode mode;
    const NyFileFilterList filters;
    int filterIndex = 0;
    NyString root;
    std::optional<NyString> fixedDirectory;
    std::optional<NyString> fixedFileName;

    NyEdit* pathEdit = nullptr;
    NyFileSelector* selector = nullptr;
    NyEdit* fileNameEdit = nullptr;   // when saving
    NyButton* filterButton = nullptr; // when there are filters
    NyControl* customArea = nullptr;
    NyOwnedWindow<NyMenu> filterMenu;
};
