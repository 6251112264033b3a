#pragma once

#include "gui/windows/NyWindow.h"
#include "presets/PresetCommands.h"

class NyButton;
class NyListBox;
class NyPresetManager;
class NyTreeControl;
class PresetFolder;

// Where the user loads and manages the presets of a manager: the folders of its file at the left, the presets
// of one of them at the right. It shows a copy of the file, which is read anew after each change.
class PresetWindow final : public NyWindow {
public:
    PresetWindow(NyPresetManager& presetManager, NyControl* owner);
    ~PresetWindow() override;

    // Goes on with the online exchange when one is due, and returns after that.
    void Show(std::optional<NyControl*> owner = KeepOwner) override;
    // Lists the presets of the selected folder.
    void Actualise() override;
    void UpdateGeometry() override;
    void LoadState(const NyXmlItem& element) override;

private:
    using Command = void (PresetWindow::*)();

    void BuildTree(NyControl& parent);
    void BuildList(NyControl& parent);
    NyButton& AddButton(
        NyControl& side, const NyString& id, const NyString& text, NyStdIcon icon, Command command);

    bool ReadFile();
    void CompressFile();
    void ExchangeIfDue();
    void SelectFolder(PresetFolder& folder);
    void SelectPreset(const NyXmlItem& preset);
    void SelectEntry(const NyXmlItem* preset); // changes nothing when the list does not show it
    PresetFolder& GetFolder() const;
    const NyXmlItem* GetPreset() const; // null in an empty folder
    const NyXmlItem* FindCurrentPreset() const;
    NyString DescribePreset() const;
    NyString GetFolderName() const;

    void Run(Command command);
    bool Confirm(const NyString& question, const NyString& concerned);
    bool AskName(const NyString& question, NyString& name);
    std::optional<NyString> AskPath(bool isSaving, const NyString& title);
    bool StorePreset(NyXmlItem& preset, bool isReplacing);

    void OnLoadPreset();
    void OnAddPreset();
    void OnReplacePreset();
    void OnDeletePreset();
    void OnAddFolder();
    void OnRenameFolder();
    void OnDeleteFolder();
    void OnExportFolder();
    void OnImportFolder();

    NyPresetManager& manager;
    PresetsFile& file;
    const PresetCommands commands{file};
    std::unique_ptr<NyXmlItem> document;      // the rows of the tree and of the list refer to its elements
    const NyXmlItem* pendingPreset = nullptr; // the current one, which wins over the saved selection
    bool isReadable = true;
    bool isBusy = false; // a command waits for the user, and holds on to elements of the document

    NyTreeControl* tree = nullptr;
    NyListBox* list = nullptr;
    NyList<NyButton*> subfolderButtons; // these need a folder that is not the root
    NyList<NyButton*> presetButtons;    // and these a preset
};
