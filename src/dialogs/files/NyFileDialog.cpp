/*
 * Lets the user choose a file to load or to save, in a window that joins a path field, a file
 * selector, a filter button and, when saving, a name field. A typed or remembered folder passes
 * through EnterDirectory, which checks it before the selector moves, while a folder picked in the
 * selector comes back through UpdatePathEdit. OnOk alone ends the dialog with Ok, after the typed
 * path, the file and any overwriting have been settled. What the caller has fixed wins over the
 * remembered state in LoadState.
 */
#include "dialogs/files/NyFileDialog.h"

#include "controls/buttons/NyButton.h"
#include "controls/containers/AddLabeledControl.h"
#include "controls/edits/NyEdit.h"
#include "controls/menus/NyMenu.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "core/files/Paths.h"
#include "dialogs/files/FileNames.h"
#include "dialogs/files/NyFileSelector.h"
#include "gui/NyStyle.h"
#include "gui/layouts/NyLayoutSide.h"
#include "io/xml/NyAttributeReader.h"

namespace {

constexpr char WindowHelp[] =
    "<p><name>File selection window</name> serves to select a file to save data to or load from. You can see "
    "a file selector in the middle of the window. File selector contains a directory tree you use to move "
    "across the file system. In many cases the range is limited to a subtree to maintain better "
    "organisation. Next to the tree you can see list of files present in selected directory. There is a "
    "splitter between both of them you can use to change size of both of the lists.</p>";
constexpr char PathHelp[] =
    "<name>Path</name> contains current path. Write a different one and press enter to get into it.";
constexpr char FileNameHelp[] =
    "<name>Filename</name> contains current filename to save data to. It is modified automatically when you "
    "select an existing file or you can modify it manually.";
constexpr char FilterHelp[] =
    "<name>Filter button</name> changes current filter, which modifies files shown in the file list. It may "
    "also define resulting file extension.";

constexpr int EditBorder = 4;

// A double click that leads into a typed folder must not load the first file there, too.
class OkButton final : public NyButton {
public:
    using NyButton::NyButton;

protected:
    bool OnDoubleClick(const NySystemEvent&) override { return true; }
};

// At a great zoom there are fewer, so that the buttons beneath them stay on the screen.
int GetFewestRows(const NyControl& dialog)
{
    constexpr int Usual = 16;
    constexpr int Least = 4;
    constexpr int HeightOfRest = 9; // of the window, in rows
    const int row = dialog.ScaleY(dialog.GetStyle().GetValue(NyStdValue::DefaultListBoxItemHeight));
    // A work area of 1080 with rows of 20 gives 54 - 9 = 45, cut to 16. With rows of 90 it gives
    // 12 - 9 = 3, raised to 4. The inner max keeps a row height of zero from dividing.
    return std::clamp(dialog.GetWindowWorkArea().Height() / std::max(row, 1) - HeightOfRest, Least, Usual);
}

} // namespace

// ---- The window

NyFileDialog::NyFileDialog(const NyString& id, Mode dialogMode, const NyString& title,
    NyFileFilterList offered, const NyString& rootPath, const NyFileSelectorOptions& options)
    : NyControl(nullptr, id)
    , mode(dialogMode)
    , filters(std::move(offered))
{
    const NyRect screen = GetWindowWorkArea();
    CreateWindow(nullptr, title, NyCaptionType::Large, {}, {screen.Width() / 3, screen.Height() / 3});
    WindowOptions().saveStateOnlyOnOk = true;
    // SaveState and LoadState handle the selector and the custom area themselves, each in an
    // element of its own.
    saving.saveSubControlState = false;
    SetHelp(Translate(WindowHelp));

    // The path field has to be there before the selector, because AddSelector may enter the home
    // folder, which ends in writing the path into the field.
    AddPathRow(options.showTree);
    AddSelector(rootPath, options);
    // The rows are stacked from the bottom up, and filled in the order of the Tab key.
    NyLayout& buttonRow = AddLayout<NyLayoutBottom>();
    NyLayout& customRow = AddLayout<NyLayoutBottom>();
    NyLayout* const filterRow = filters.IsEmpty() ? nullptr : &AddLayout<NyLayoutBottom>();
    if (mode == Mode::Save)
        AddFileNameEdit(AddLayout<NyLayoutBottom>());
    // This has to follow AddSelector as well, since ApplyFilter hands the first filter to the
    // selector.
    if (filterRow)
        AddFilterButton(*filterRow);
    customArea = &Add<NyContainer>("custom");
    customRow.Add(*customArea);
    AddButtons(buttonRow);

    if (fileNameEdit)
        fileNameEdit->SetFocus();
    else
        selector->FocusList();
}

NyFileDialog::~NyFileDialog() = default;

void NyFileDialog::AddPathRow(bool isShown)
{
    pathEdit = &Add<NyEdit>("path");
    pathEdit->placing.border.y = EditBorder;
    pathEdit->SetHelp(Translate(PathHelp));
    pathEdit->EnterEvent.Connect(this, [this] { SetDirectory(pathEdit->GetText()); });
    AddLabeledControl(*this, NyContentHandle::FromString(Translate("Path")), *pathEdit);
    // Even when hidden, the field exists and follows the folder, as TakeTypedPath compares its
    // text on each Ok.
    pathEdit->SetVisible(isShown);
}

void NyFileDialog::AddSelector(const NyString& rootPath, const NyFileSelectorOptions& options)
{
    selector = &Add<NyFileSelector>("fileselector", rootPath, filters, options);
    selector->SetMinVisibleRows(GetFewestRows(*this));
    selector->OnDirectoryChanged.Connect(this, &NyFileDialog::UpdatePathEdit);
    selector->OnFileClicked.Connect(this, &NyFileDialog::OnFileClicked);
    selector->OnFileActivated.Connect(this, &NyFileDialog::OnFileActivated);
    SetClientControl(selector);
    // Taken back from the selector instead of from the argument, so that EnterDirectory compares
    // two paths of the same form.
    root = selector->GetRootPath();
    if (root.IsEmpty()) // the list of roots is no place for a file
        GuardEntrance("Find home folder",
            [this] { EnterDirectory(NyFile::GetSystemPath(NyFile::SystemPathKind::User)); });
}

void NyFileDialog::AddFileNameEdit(NyLayout& row)
{
    auto& label = Add<NyStatic>("filenamelabel", NyContentHandle::FromString(Translate("Filename")));
    label.placing.ratio.x = 0;
    row.Add(label);
    fileNameEdit = &Add<NyEdit>("filename");
    fileNameEdit->placing.border = {EditBorder, EditBorder};
    fileNameEdit->SetHelp(Translate(FileNameHelp));
    row.Add(*fileNameEdit);
}

void NyFileDialog::AddFilterButton(NyLayout& row)
{
    filterButton = &Add<NyButton>("filter", NyContentHandle(), this, &NyFileDialog::OpenFilterMenu);
    // With a single filter the button just shows what is listed.
    filterButton->SetEnabled(filters.Count() > 1);
    filterButton->SetHelp(Translate(FilterHelp));
    row.Add(*filterButton);
    // The selector was created with all filters at once. From here on it has just the chosen one.
    ApplyFilter();
}

void NyFileDialog::AddButtons(NyLayout& row)
{
    // Ok gets a handler and no modal value, because OnOk may refuse. Cancel has nothing to check.
    auto& ok = Add<OkButton>("ok", NyContentHandle::FromStdIcon(NyStdIcon::Ok), this, &NyFileDialog::OnOk);
    ok.SetDefault();
    row.Add(ok);
    auto& cancel = Add<NyButton>("cancel", NyContentHandle::FromStdIcon(NyStdIcon::Cancel));
    cancel.modalValue = NyModalValue::Cancel;
    row.Add(cancel);
}

// ---- Filters

NyString NyFileDialog::FormatFilter(int index) const
{
    // Without filters any index gives an empty text; otherwise it has to be within the list.
    if (filters.IsEmpty())
        return {};
    const NyString extensions = filters[index].extensions.Join(";");
    // A filter "Sound" with the extensions flac and wav reads "Sound (flac;wav)", and one without
    // extensions shows its name alone.
    return extensions.IsEmpty() ? filters[index].name
                                : FormatText("{0} ({1})", filters[index].name, extensions);
}

void NyFileDialog::ApplyFilter()
{
    selector->SetFilters({filters[filterIndex]});
    filterButton->SetContent(NyContentHandle::FromString(FormatFilter(filterIndex)));
}

void NyFileDialog::OpenFilterMenu()
{
    filterMenu = std::make_unique<NyMenu>(nullptr, "FilterMenu");
    // The value of each row is the index of its filter, which OnFilterChosen takes over as it is.
    for (int i = 0; i < filters.Count(); ++i)
        filterMenu->AddItem(NyContentHandle::FromString(FormatFilter(i)), i);
    filterMenu->HiddenEvent.Connect(this, &NyFileDialog::OnFilterChosen);
    filterMenu->Show(this);
}

void NyFileDialog::OnFilterChosen()
{
    if (filterMenu->GetChosenValue() == NyMenu::NothingChosen)
        return;
    filterIndex = filterMenu->GetChosenValue();
    ApplyFilter();
}

// The one that a typed name gets, if any.
NyString NyFileDialog::GetExtension() const
{
    // Under a filter for wav alone a typed name is completed, while under one for flac and wav it
    // stays as typed.
    return filters.IsEmpty() ? NyString() : GetSoleExtension({filters[filterIndex]});
}

// ---- The folder

bool NyFileDialog::SetDirectory(const NyString& relativePath, bool fixed)
{
    const bool isEntered = EnterDirectory(relativePath);
    // The folder is kept as GetDirectory gives it, not as it was written. A later call without
    // `fixed`, such as Enter in the path field, releases a folder that was fixed before.
    if (isEntered)
        fixedDirectory = fixed ? std::optional(GetDirectory()) : std::nullopt;
    else
        ShowErrorMessage(Translate("Sorry, this directory is not accessible."), this);
    return isEntered;
}

// Without a root path of the caller's, the tree may start at one of the user's places, and may leave it.
bool NyFileDialog::EnterDirectory(const NyString& relativePath)
{
    // `root` is the limit set by the caller and does not change after construction, while the tree
    // may start elsewhere for now.
    const NyString treeRoot = selector->GetRootPath();
    const bool isWholePath = root.IsEmpty() && IsFromTop(relativePath);
    const NyString path = SimplifyPath(isWholePath ? relativePath : CombinePath(treeRoot, relativePath));
    // Simplified first, ".." cannot lead out unseen: under the root "/data", "../etc" becomes
    // "/etc" and is refused. Both tests come before any change, so a refused path leaves the
    // selector where it was.
    if (!IsWithin(path, root) || !NyFile::DirectoryAccessible(path))
        return false;

    // If the tree starts at "/home/ann" and ".." is typed, "/home" lies outside it, so the tree
    // goes back to the list of roots first. A whole path does the same.
    if (treeRoot != root && (isWholePath || !IsWithin(path, treeRoot)))
        selector->SetRootPath(root);
    // The root path is asked for again, since the line above may have changed it.
    selector->SetPath(GetRelativePath(path, selector->GetRootPath()));
    UpdatePathEdit();
    return true;
}

NyString NyFileDialog::GetDirectory() const
{
    // Without a root of the caller's this is the whole path, because a path from the tree's
    // present start would mean another folder once the tree starts elsewhere.
    return root.IsEmpty() ? selector->GetDirectory() : selector->GetRelativeDirectory();
}

void NyFileDialog::UpdatePathEdit()
{
    pathEdit->SetText(GetDirectory());
}

// The path may have been typed without Enter. False when it is refused, or when the user has yet to see which
// files there are to load.
bool NyFileDialog::TakeTypedPath()
{
    if (pathEdit->GetText() == GetDirectory())
        return true;
    const NyString before = selector->GetDirectory();
    // When loading, the first Ok enters the new folder and stops there; the second finds the field
    // unchanged and goes on. A path that leads back to the same folder, such as "../music" typed
    // in "music", does not stop it.
    return SetDirectory(pathEdit->GetText()) && (mode == Mode::Save || selector->GetDirectory() == before);
}

// ---- The file

void NyFileDialog::SetFileName(const NyString& name, bool fixed)
{
    selector->SelectFile(name);
    ShowFileName(name);
    fixedFileName = fixed ? std::optional(name) : std::nullopt;
}

// Without its extension, where that comes back letter for letter.
void NyFileDialog::ShowFileName(const NyString& name)
{
    if (!fileNameEdit)
        return;
    const NyString stem = GetNameWithoutExtension(name);
    // Under a filter for wav alone "take.wav" is shown as "take". "take.WAV" stays whole, because
    // completing "take" would give "take.wav", another name.
    fileNameEdit->SetText(CompleteFileName(stem, GetExtension()) == name ? stem : name);
    fileNameEdit->SelectAll();
}

NyString NyFileDialog::GetFileName() const
{
    // There is no name field when loading, so the list alone decides.
    if (mode == Mode::Open)
        return selector->GetSelectedFileName();
    return CompleteFileName(FromTypedPath(fileNameEdit->GetText()), GetExtension());
}

NyString NyFileDialog::GetFilePath() const
{
    // Joined to the folder, a whole path would name a file that the user has not meant.
    const NyString name = GetFileName();
    return IsFromTop(name) ? name : CombinePath(selector->GetDirectory(), name);
}

void NyFileDialog::OnFileClicked()
{
    // A click on a row that is no file leaves the name typed so far.
    if (const NyString name = selector->GetSelectedFileName(); !name.IsEmpty())
        ShowFileName(name);
}

// It lies in the folder that is listed, whatever has been typed since.
void NyFileDialog::OnFileActivated()
{
    // This discards a path typed without Enter, so TakeTypedPath lets OnOk pass at once.
    UpdatePathEdit();
    OnFileClicked();
    OnOk();
}

// One that can be loaded, or the place for a new one.
bool NyFileDialog::NamesFile() const
{
    const NyString path = GetFilePath();
    // In the list of roots the folder is empty and the path does not start at the top, so it is
    // refused. The name may contain "..", hence the check of the simplified path.
    if (!IsFromTop(path) || !IsWithin(SimplifyPath(path), root))
        return false;
    // When saving, a folder that already has this name is refused, too.
    if (mode == Mode::Open || NyFile::Exists(path))
        return NyFile::FileExists(path);
    // A typed name may include folders: for "new/a.wav" the folder "new" has to be there already,
    // as nothing here creates it.
    return !GetFileName().IsEmpty() && NyFile::DirectoryExists(GetPathDirectory(path));
}

void NyFileDialog::OnOk()
{
    // This comes first, because GetFilePath joins the name to the folder of the selector. A
    // refusal needs no further message: the error has been shown, or the new folder's files are
    // now listed.
    if (!TakeTypedPath())
        return;
    if (!NamesFile())
        return ShowInformationMessage(Translate("You have to select a file."), this);

    // The dialog may be gone when the question returns, so it is checked before EndModal.
    const NyWatched<> self(this);
    const NyString path = GetFilePath();
    const bool isAgreed = mode == Mode::Open || !NyFile::Exists(path)
        || ShowQuestionMessage(
            FormatText(Translate("Are you sure you want to rewrite file \"{0}\"?"), path), this, false);
    if (isAgreed && self)
        EndModal(NyModalValue::Ok);
}

// ---- Saved state

bool NyFileDialog::SaveState(NyXmlItem& element) const
{
    NyControl::SaveState(element);
    selector->SaveState(element.GetOrAddSubItem("Selector"));
    customArea->SaveState(element.GetOrAddSubItem("Custom"));
    if (filters.Count() > 1)
        element.SetAttribute("filterindex", filterIndex);
    // Paths are written in their stored form, and LoadState turns them back with FromStoredPath.
    element.SetAttribute("Path", ToStoredPath(GetDirectory()));
    element.SetAttribute("FileName", ToStoredPath(GetFileName()));
    return true;
}

void NyFileDialog::LoadState(const NyXmlItem& element)
{
    NyControl::LoadState(element);
    if (const NyXmlItem* const saved = element.FindSubItem("Selector"); saved && !fixedFileName)
        selector->LoadState(*saved);
    if (const NyXmlItem* const saved = element.FindSubItem("Custom"))
        customArea->LoadState(*saved);

    const NyAttributeReader attributes(element);
    const int index = attributes.GetInteger("filterindex").value_or(filterIndex);
    // The index may come from a dialog with more filters: with two of them a saved 5 is ignored.
    // Without filters no index passes, so ApplyFilter is not reached while there is no button.
    if (index != filterIndex && index >= 0 && index < filters.Count()) {
        filterIndex = index;
        ApplyFilter();
    }

    const NyWatched<> self(this);
    // A fixed folder is entered without a message. A remembered one may no longer be accessible,
    // and the dialog may be gone after SetDirectory has said so, hence `self`.
    if (fixedDirectory)
        EnterDirectory(*fixedDirectory);
    else if (const NyString* const path = attributes.Find("Path"))
        SetDirectory(FromStoredPath(*path));
    if (!self)
        return;

    const NyString* const name = attributes.Find("FileName");
    // The name comes last, since the filter and the folder have changed the list that it is
    // selected in. Without a remembered name the present one is selected anew, and the text in the
    // field stays.
    if (fixedFileName || !name)
        selector->SelectFile(fixedFileName.value_or(GetFileName()));
    else
        SetFileName(FromStoredPath(*name));
}
