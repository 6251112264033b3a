#include "dialogs/presets/PresetWindow.h"

#include "controls/buttons/NyButton.h"
#include "controls/containers/NySplitter.h"
#include "controls/lists/NyListBox.h"
#include "controls/messages/NyEditTextDialog.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "controls/trees/NyTreeControl.h"
#include "dialogs/files/NyFileDialog.h"
#include "dialogs/presets/OnlineExchange.h"
#include "dialogs/presets/PresetFolder.h"
#include "dialogs/presets/PresetLabels.h"
#include "gui/layouts/Layouts.h"
#include "presets/NyPresetManager.h"
#include "presets/PresetExchange.h"
#include "presets/PresetTree.h"
#include "presets/PresetsFile.h"

namespace {

constexpr char WindowHelp[] = "<name>Preset management window</name> provides management for your presets.";
constexpr char TreeHelp[] =
    "<name>Folders tree</name> lets you organize your presets into any number of folders. Use the buttons in "
    "the bottom to create, rename or delete subfolders.";
constexpr char ListHelp[] =
    "<name>Presets list</name> contains all presets available in selected folder. "
    "<control>Double-click</control> a preset or use <control>Load</control> button to load a preset. Use "
    "buttons in the bottom of the list to perform additional changes.";
constexpr char ImportWarning[] =
    "This function will remove all presets and subfolders in folder \"{0}\" and replace them with presets "
    "loaded from the file. Are you sure you want to continue?";

constexpr int ColumnGap = 10;

class PresetEntry final : public NyListBoxItem {
public:
    PresetEntry(const NyContentHandle& shown, const NyXmlItem& element)
        : NyListBoxItem(shown)
        , preset(element)
    {
    }

    const NyXmlItem& preset;
};

bool IsNamedBefore(const PresetFolder* folder, const PresetFolder* other)
{
    const auto getName = [](const PresetFolder* named) {
        return named->item.GetAttribute(PresetXml::FolderName, {});
    };
    return NyStringUtils::CompareNoCase(getName(folder), getName(other)) < 0;
}

// Namesakes keep their order.
NyList<PresetFolder*> SortSubfolders(const PresetFolder& folder)
{
    NyList<PresetFolder*> subfolders;
    for (const auto& child : folder.GetListedChildren())
        subfolders.Append(static_cast<PresetFolder*>(child.get()));
    std::ranges::stable_sort(subfolders, IsNamedBefore);
    return subfolders;
}

// A server may have sent thousands of folders, so both trees are walked side by side.
void CloseAsBefore(const PresetFolder& before, PresetFolder& now)
{
    now.SetOpen(before.IsOpen());
    const NyList<PresetFolder*> subfolders = SortSubfolders(now);
    auto* next = subfolders.begin();
    for (const PresetFolder* const folder : SortSubfolders(before)) {
        next = std::lower_bound(next, subfolders.end(), folder, IsNamedBefore);
        if (next != subfolders.end() && !IsNamedBefore(folder, *next))
            CloseAsBefore(*folder, **next++);
    }
}

// In the place of a folder that has gone stands the one above it.
PresetFolder& FindNearest(const NyXmlItem& before, PresetFolder& root)
{
    PresetFolder* const now = root.FindByObject(FindAgain(before, root.item));
    return now ? *now : FindNearest(*before.parent, root);
}

} // namespace

PresetWindow::PresetWindow(NyPresetManager& presetManager, NyControl* owner)
    : NyWindow(owner, presetManager.prefix + "presets", Translate("Presets"))
    , manager(presetManager)
    , file(PresetsFile::Get(manager.prefix))
{
    SetHelp(Translate(WindowHelp));
    auto& splitter = Add<NySplitter>("splitter");
    SetClientControl(&splitter);
    BuildTree(splitter);
    BuildList(splitter);
    splitter.SetCellCount(2, 1);
    splitter.SetCellControl(0, 0, tree);
    splitter.SetCellControl(1, 0, list);
    NyDialogButtonBar::CreateClose(*this);

    CompressFile();
    isReadable = ReadFile();
    pendingPreset = FindCurrentPreset();
    if (pendingPreset)
        SelectPreset(*pendingPreset);
}

PresetWindow::~PresetWindow() = default;

void PresetWindow::BuildTree(NyControl& parent)
{
    tree = &parent.Add<NyTreeControl>("tree");
    tree->SetCaption(Translate("Folders"), NyCaptionType::Small);
    tree->SetHelp(Translate(TreeHelp));
    tree->OnSelectionChange.Connect(this, &PresetWindow::Actualise);
    tree->OnItemOpen.Connect(this, &PresetWindow::Actualise); // a folder that closes may take the selection

    tree->AddLayout<NyLayoutBottom>();
    AddButton(*tree, "add", "Add", NyStdIcon::Add, &PresetWindow::OnAddFolder);
    subfolderButtons = {
        &AddButton(*tree, "rename", "Rename", NyStdIcon::Process, &PresetWindow::OnRenameFolder),
        &AddButton(*tree, "delete", "Delete", NyStdIcon::Delete, &PresetWindow::OnDeleteFolder),
    };
    AddButton(*tree, "export", "Export", NyStdIcon::Save, &PresetWindow::OnExportFolder);
    AddButton(*tree, "import", "Import", NyStdIcon::Load, &PresetWindow::OnImportFolder);
}

void PresetWindow::BuildList(NyControl& parent)
{
    list = &parent.Add<NyListBox>("listbox");
    list->SetCaption(Translate("Presets"), NyCaptionType::Small);
    list->SetHelp(Translate(ListHelp));
    list->SetItemHeight(0);
    list->SetComputeColumnCount(true);
    list->geometry.minClientSize = {150, 300};
    const auto load = [this] { Run(&PresetWindow::OnLoadPreset); };
    list->DoubleClickEvent.Connect(this, load);
    list->OnItemActivate.Connect(this, load);
    list->SetFocus();

    list->AddLayout<NyLayoutBottom>();
    presetButtons.Append(&AddButton(*list, "load", "Load", NyStdIcon::Load, &PresetWindow::OnLoadPreset));
    AddButton(*list, "add", "Add", NyStdIcon::Add, &PresetWindow::OnAddPreset);
    presetButtons.Append(
        &AddButton(*list, "replace", "Replace", NyStdIcon::Process, &PresetWindow::OnReplacePreset));
    presetButtons.Append(
        &AddButton(*list, "delete", "Delete", NyStdIcon::Delete, &PresetWindow::OnDeletePreset));
}

NyButton& PresetWindow::AddButton(
    NyControl& side, const NyString& id, const NyString& text, NyStdIcon icon, Command command)
{
    auto& button = side.Add<NyButton>(id, NyContentHandle::FromStringAndStdIcon(Translate(text), icon));
    button.handling.tabStop = false;
    button.ClickEvent.Connect(this, [this, command] { Run(command); });
    side.GetLayouts().Last()->Add(button);
    return button;
}

// ---- Showing the file

void PresetWindow::Show(std::optional<NyControl*> owner)
{
    const NyWatched self(this);
    NyWindow::Show(owner);
    if (!self || !IsWindowVisible())
        return;
    if (isReadable)
        Run(&PresetWindow::ExchangeIfDue);
    else
        ShowErrorMessage(FormatText(Translate("Presets file \"{0}\" could not be read."), file.path), this);
}

// The user has not asked for it, and hears of no failure.
void PresetWindow::ExchangeIfDue()
{
    if (manager.exchangeAddress.IsEmpty() || !PresetExchange::IsDue(*document, manager.exchangeInterval))
        return;
    const NyWatched self(this);
    GuardEntrance("Exchange presets", [this] { ExchangeOnline(manager, manager.exchangeAddress, this); });
    if (self)
        ReadFile();
}

// Saves only when there is something to compress. A file that cannot be written is shown all the same.
void PresetWindow::CompressFile()
{
    NyXmlItem copy;
    file.Read([&](const NyXmlItem& root) { copy.CopyFrom(root); });
    GuardEntrance("Compress presets", [&] {
        if (CompressPresets(copy) > 0)
            file.Change([](NyXmlItem&) {});
    });
}

// The same folders stay selected and open, and the same preset the current one, as far as they are still
// there. False when the file is unreadable.
bool PresetWindow::ReadFile()
{
    auto read = std::make_unique<NyXmlItem>(manager.prefix + "presets");
    const bool isRead = file.Read([&](const NyXmlItem& root) { read->CopyFrom(root); });
    auto root = std::make_unique<PresetFolder>(*read);
    PresetFolder* selected = root.get();
    PresetFolder* firstVisible = root.get();
    if (const PresetFolder* const before = tree->GetRootItem<PresetFolder>()) {
        CloseAsBefore(*before, *root);
        selected = &FindNearest(GetFolder().item, *root);
        firstVisible = &FindNearest(static_cast<PresetFolder*>(tree->GetFirstVisibleItem())->item, *root);
    }

    const NyXmlItem* const current = document ? FindCurrentPreset() : nullptr;
    read.swap(document); // the old one stays until no row refers to it
    if (const NyXmlItem* const found = current ? FindAgain(*current, *document) : nullptr)
        manager.currentPreset = GetPresetPlace(*found);
    pendingPreset = nullptr;
    tree->SetRootItem(std::move(root));
    tree->SetFirstVisibleItem(firstVisible);
    SelectFolder(*selected);
    return isRead;
}

void PresetWindow::Actualise()
{
    const PresetFolder& folder = GetFolder();
    const NyXmlItem* const selected = GetPreset(); // from before the file was read, perhaps
    if (selected && FindAgain(*selected->parent, *document) != &folder.item)
        list->RemoveAllItems(); // another folder begins at its top
    NyDrawer drawer = list->CreateDrawer();
    NyList<std::unique_ptr<NyListBoxItem>> entries;
    int width = 0;
    for (NyXmlItemIterator presets(folder.item, PresetXml::Preset);
         const NyXmlItem* preset = presets.Next();) {
        if (std::optional<PresetLabel> label = manager.owner.DisplayPreset(*preset, list)) {
            const NyContentHandle content = ToContent(std::move(*label));
            width = std::max(width, content->ComputeSize(drawer).x);
            entries.Append(std::make_unique<PresetEntry>(content, *preset));
        }
    }
    list->SetColumnWidth(width + ColumnGap);
    list->SetItems(std::move(entries));
    if (selected)
        SelectEntry(FindAgain(*selected, *document));

    for (NyButton* const button : subfolderButtons)
        button->SetEnabled(folder.GetParent() != nullptr);
    for (NyButton* const button : presetButtons)
        button->SetEnabled(list->GetItemCount() > 0);
    Invalidate();
}

// Pictures and columns follow the zoom of the style.
void PresetWindow::UpdateGeometry()
{
    NyWindow::UpdateGeometry();
    Actualise();
}

// The list can only find its selection once it shows the folder that the tree has restored.
void PresetWindow::LoadState(const NyXmlItem& element)
{
    LoadStateWithout(*list, element);
    Actualise();
    LoadStateWithout(*tree, element);
    if (pendingPreset)
        SelectPreset(*std::exchange(pendingPreset, nullptr));
}

void PresetWindow::SelectFolder(PresetFolder& folder)
{
    tree->SetSelected(&folder);
    tree->OpenParents(folder);
    tree->MakeItemVisible(&folder);
    tree->Actualise();
    Actualise();
}

void PresetWindow::SelectPreset(const NyXmlItem& preset)
{
    SelectFolder(*tree->GetRootItem<PresetFolder>()->FindByObject(preset.parent));
    SelectEntry(&preset);
}

void PresetWindow::SelectEntry(const NyXmlItem* preset)
{
    for (int i = 0; i < list->GetItemCount(); ++i) {
        if (&list->GetItem<PresetEntry>(i).preset == preset)
            list->SelectItem(i);
    }
}

PresetFolder& PresetWindow::GetFolder() const
{
    PresetFolder* const selected = tree->GetSelected<PresetFolder>();
    return selected ? *selected : *tree->GetRootItem<PresetFolder>();
}

const NyXmlItem* PresetWindow::GetPreset() const
{
    const PresetEntry* const entry = list->GetCurrentItem<PresetEntry>();
    return entry ? &entry->preset : nullptr;
}

const NyXmlItem* PresetWindow::FindCurrentPreset() const
{
    const NyList<NyXmlItem*> presets = CollectPresetItems(*document);
    const int index = FindPreset(manager.currentPreset, presets);
    return index >= 0 ? presets[index] : nullptr;
}

// A picture has no name.
NyString PresetWindow::DescribePreset() const
{
    const NyString name = list->GetCurrentItem()->GetText();
    return name.IsEmpty() ? Translate("selected preset") : FormatText(Translate("preset \"{0}\""), name);
}

NyString PresetWindow::GetFolderName() const
{
    return GetFolder().GetContent()->GetText();
}

// ---- Asking the user. The window may be gone afterwards, but then each of these says no.

// After a failure the window shows what is in the file.
void PresetWindow::Run(Command command)
{
    if (std::exchange(isBusy, true))
        return;
    const NyWatched self(this);
    const bool isDone = ShowingFailure(*this, [&] { (this->*command)(); });
    if (!self)
        return;
    isBusy = false;
    if (!isDone)
        ReadFile();
}

bool PresetWindow::Confirm(const NyString& question, const NyString& concerned)
{
    const NyWatched self(this);
    return ShowQuestionMessage(FormatText(Translate(question), concerned), this, false) && self;
}

bool PresetWindow::AskName(const NyString& question, NyString& name)
{
    const NyWatched self(this);
    const NyString proposal = name;
    do {
        name = proposal;
        if (!AskForText(NyContentHandle::FromString(Translate(question)), name, this) || !self)
            return false;
    } while (IsBlankName(name));
    return true;
}

std::optional<NyString> PresetWindow::AskPath(bool isSaving, const NyString& title)
{
    const NyWatched self(this);
    NyFileDialog dialog("ExportPresets", isSaving ? NyFileDialog::Mode::Save : NyFileDialog::Mode::Open,
        Translate(title), {{Translate("Preset directories"), {"nypresets"}}});
    if (dialog.ShowModal(this) != NyModalValue::Ok || !self)
        return std::nullopt;
    return dialog.GetFilePath();
}

bool PresetWindow::StorePreset(NyXmlItem& preset, bool isReplacing)
{
    const NyWatched self(this);
    return manager.owner.StorePreset(preset, {list->GetItemCount(), this, isReplacing}) && self;
}

// ---- Commands

void PresetWindow::OnLoadPreset()
{
    const NyXmlItem* const preset = GetPreset();
    if (!preset)
        return;
    manager.currentPreset = GetPresetPlace(*preset);
    manager.LoadPreset(*preset, this); // the owner may build its controls anew, and delete this window
}

void PresetWindow::OnAddPreset()
{
    const NyXmlItem& folder = GetFolder().item;
    NyXmlItem preset(PresetXml::Preset);
    if (!StorePreset(preset, false))
        return;
    const PresetPlace added = commands.AddPreset(folder, preset);
    ReadFile();
    manager.currentPreset = added;
    Close();
}

void PresetWindow::OnReplacePreset()
{
    const NyXmlItem* const old = GetPreset();
    if (!old || !Confirm("Are you sure you want to replace {0}?", DescribePreset()))
        return;
    NyXmlItem preset(PresetXml::Preset);
    if (old->HasAttribute(PresetXml::Name))
        preset.SetAttribute(PresetXml::Name, old->GetAttribute());
    if (!StorePreset(preset, true))
        return;
    const PresetPlace replaced = commands.ReplacePreset(*old, preset);
    ReadFile();
    manager.currentPreset = replaced;
    Close();
}

void PresetWindow::OnDeletePreset()
{
    const NyXmlItem* const preset = GetPreset();
    if (!preset || !Confirm("Are you sure you want to delete {0}?", DescribePreset()))
        return;
    commands.Delete(*preset);
    if (preset == FindCurrentPreset())
        manager.currentPreset = PresetPlace{GetPresetPlace(*preset).index, PresetPlace::Gone};
    ReadFile();
}

void PresetWindow::OnAddFolder()
{
    const NyXmlItem& parent = GetFolder().item;
    NyString name = Translate("New folder ");
    if (!AskName("Enter name of the new folder", name))
        return;
    commands.AddFolder(parent, name);
    ReadFile();
    if (const auto& subfolders = GetFolder().GetChildren(); !subfolders.IsEmpty())
        SelectFolder(static_cast<PresetFolder&>(*subfolders.Last()));
}

void PresetWindow::OnRenameFolder()
{
    NyXmlItem& folder = GetFolder().item;
    NyString name = GetFolder().GetText();
    if (!AskName("Enter new name of the folder", name))
        return;
    commands.RenameFolder(folder, name);

    // The folder and the current preset are found again by this name.
    const NyXmlItem* const current = FindCurrentPreset();
    folder.SetAttribute(PresetXml::FolderName, name);
    if (current)
        manager.currentPreset = GetPresetPlace(*current);
    ReadFile();
}

void PresetWindow::OnDeleteFolder()
{
    PresetFolder& folder = GetFolder();
    if (!Confirm("Are you sure you want to delete folder \"{0}\" including all presets and subfolders?",
            GetFolderName()))
        return;
    commands.Delete(folder.item);
    tree->SetSelected(folder.GetParent());
    ReadFile();
}

void PresetWindow::OnExportFolder()
{
    const NyXmlItem& folder = GetFolder().item;
    if (const std::optional<NyString> path = AskPath(true, "Export preset directory"))
        commands.ExportFolder(folder, *path);
}

void PresetWindow::OnImportFolder()
{
    const NyXmlItem& folder = GetFolder().item;
    const std::optional<NyString> path = AskPath(false, "Import preset directory");
    if (!path)
        return;
    NyXmlItem exported;
    // An owner whose presets have names lists none without.
    const bool haveNames = !manager.owner.DisplayPreset(NyXmlItem(PresetXml::Preset), list);
    commands.LoadExportedFolder(*path, haveNames, exported);
    if (!Confirm(ImportWarning, GetFolderName()))
        return;
    commands.ImportFolder(folder, exported);
    GetFolder().SetOpen(true);
    list->RemoveAllItems(); // what has come is shown from its top
    ReadFile();
}
