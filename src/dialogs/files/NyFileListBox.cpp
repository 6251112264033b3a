/*
 * Lists the files of one folder, with its sub-folders if asked for, and renames or deletes the
 * current file. SetDirectory reads everything in one go and sorts it. An item keeps its real name
 * beside the text it shows, which lacks the extension when the filters allow only one; searches
 * and paths use the name, questions to the user the text. After a command the disk is changed
 * first, and then just the row concerned, without reading the folder again.
 */
#include "dialogs/files/NyFileListBox.h"

#include "controls/messages/NyMessageDialogWindow.h"
#include "core/files/Paths.h"
#include "dialogs/files/FileCommands.h"
#include "dialogs/files/FileNames.h"
#include "gui/layouts/NyLayoutSide.h"

NyString NyFileListBoxItem::GetText() const
{
    // Searches go by the real name in its stored form, which FindItem uses, too, and not by the
    // text in the row.
    return ToStoredPath(name);
}

NyContentHandle NyFileListBoxItem::GetContent() const
{
    if (isDirectory)
        return MakeFolderContent(displayText, folderIcon);
    NyContentHandle shown = NyContentHandle::FromString(displayText);
    if (showsFileIcon)
        shown.Edit().SetIcon(NyStdIcon::Report);
    return shown;
}

NyFileListBox::NyFileListBox(NyControl* parent, const NyString& id, bool withDirectories, bool withIcons)
    : NyListBox(parent, id)
    , listsDirectories(withDirectories)
    , showsIcons(withIcons)
{
    if (showsIcons)
        SetItemHeight(std::max(itemHeight, NyIconRowHeight));
}

// ---- Listing

void NyFileListBox::SetDirectory(const NyString& path, const NyFileFilterList& filters)
{
    // The name has to be taken before the rows are removed. It counts only when the same folder is
    // read again; in another one the selection starts at the first row.
    const NyString currentName = path == directory && GetCurrentItem() ? GetCurrentItem()->name : NyString();
    directory = path;
    // ReadItems depends on this and on `directory`, so both are set before it runs.
    soleExtension = GetSoleExtension(filters);
    // If the reading fails, the list is left empty instead of showing files of the former folder
    // under the new path.
    RemoveAllItems();
    SetItems(ReadItems(filters));
    SortByName();
    // A file that is gone gives -1, which becomes the first row. In an empty list SelectOnly
    // ignores the 0.
    SelectOnly(std::max(0, FindItem(currentName)));
}

NyList<std::unique_ptr<NyListBoxItem>> NyFileListBox::ReadItems(const NyFileFilterList& filters) const
{
    // Looked up once for the whole listing, as all sub-folders without an icon of their own share
    // it.
    const NyFolderIcon inheritedIcon = listsDirectories ? FindFolderIcon(directory) : nullptr;
    NyList<std::unique_ptr<NyListBoxItem>> read;
    NyFileEnumerator entries(directory, listsDirectories, true, filters.IsEmpty() ? nullptr : &filters);
    for (NyFileEnumerator::Entry entry; entries.Next(entry);) {
        auto item = std::make_unique<Item>();
        item->name = entry.name;
        item->isDirectory = entry.isDirectory;
        item->displayText = MakeDisplayName(*item);
        item->showsFileIcon = showsIcons;
        if (entry.isDirectory) {
            const NyFolderIcon own = entries.LeadsAway(entry)
                ? nullptr // it may not answer
                : LoadFolderIcon(CombinePath(directory, entry.name));
            item->folderIcon = own ? own : inheritedIcon;
        }
        read.Append(std::move(item));
    }
    return read;
}

NyString NyFileListBox::MakeDisplayName(const Item& item) const
{
    if (item.isDirectory || soleExtension.IsEmpty())
        return item.name;
    const NyString stem = RemoveFileExtension(item.name);
    // A name with nothing in front of its extension stays whole, or its row would be blank.
    return stem.IsEmpty() ? item.name : stem;
}

void NyFileListBox::SortByName()
{
    SortItems<Item>([](const Item& a, const Item& b) {
        if (a.isDirectory != b.isDirectory)
            return b.isDirectory;
        // Two files may show the same text, such as "take" for "take.wav" and "take.WAV". Their
        // real names then settle the order.
        return a.displayText == b.displayText ? IsNameBefore(a.name, b.name)
                                              : IsNameBefore(a.displayText, b.displayText);
    });
}

// ---- The selection

NyString NyFileListBox::GetCurrentDisplayText() const
{
    return GetCurrentItem() ? GetCurrentItem()->displayText : NyString();
}

NyString NyFileListBox::GetSelectedFileName() const
{
    const Item* const item = GetCurrentItem();
    // A folder gives an empty name, so the commands to rename and to delete leave it alone.
    return item && !item->isDirectory ? item->name : NyString();
}

NyString NyFileListBox::GetSelectedFilePath() const
{
    const NyString name = GetSelectedFileName();
    return name.IsEmpty() ? name : CombinePath(directory, name);
}

int NyFileListBox::FindItem(const NyString& name) const
{
    return FindItemByText(ToStoredPath(name));
}

int NyFileListBox::FindItemByPath(const NyString& path) const
{
    const int index = FindItem(GetFileName(path));
    // The search by name may hit one that differs in case, and the list may show another folder by
    // now, so the whole path is compared.
    return index >= 0 && CombinePath(directory, GetItem<Item>(index).name) == path ? index : -1;
}

void NyFileListBox::SelectOnly(int index, bool post)
{
    if (!IsValidIndex(index))
        return;
    // In a list with multiSelect this step stays silent, and `post` is passed on only to
    // SetSelected below, when the other rows have been cleared.
    SelectItem(index, post && !multiSelect);
    EnsureVisible(index);
    SetAllSelected(false);
    SetSelected(index, true, post);
}

// ---- The buttons

void NyFileListBox::AddFileButtons(NyLayout* layout, bool flat)
{
    NyLayout& row = layout ? *layout : AddLayout<NyLayoutBottom>();
    AddCommandButton(*this, row, "rename", "Rename", flat)
        .ClickEvent.Connect(this, &NyFileListBox::RenameSelected);
    AddCommandButton(*this, row, "delete", "Delete", flat)
        .ClickEvent.Connect(this, &NyFileListBox::DeleteSelected);
}

void NyFileListBox::RenameSelected()
{
    const NyString path = GetSelectedFilePath();
    const NyString shownName = GetCurrentDisplayText();
    if (path.IsEmpty())
        return;
    const auto typed = AskForName(*this, "Rename file \"{0}\" to", shownName);
    // The user sees and edits the shown name, so an unchanged answer is recognised by that and not
    // by the real name.
    if (!typed || *typed == shownName)
        return;

    // Where wav is the sole extension, typing "b" for "a.wav" gives "b.wav".
    ShowingFailure(*this, [&] {
        // What is no name, such as "..", must not become one by getting the extension.
        const NyString name = IsEntryName(*typed) ? CompleteFileName(*typed, soleExtension) : *typed;
        RenameEntry(path, name);
        // The item still has its old name here, so the old path finds it. If the renaming has
        // thrown, this is not reached and the row stays as it was.
        if (const int index = FindItemByPath(path); index >= 0) {
            Item& item = GetItem<Item>(index);
            item.name = name;
            item.displayText = MakeDisplayName(item);
            // The new name may belong in another place. The items are held by pointer, so `item`
            // stays valid while the rows move, and its index is asked for afterwards.
            SortByName();
            SelectOnly(IndexOf(&item));
        }
    });
}

void NyFileListBox::DeleteSelected()
{
    const NyString path = GetSelectedFilePath();
    if (path.IsEmpty()
        || !ConfirmDeletion(*this, "Are you sure you want to delete file \"{0}\"?", GetCurrentDisplayText()))
        return;

    ShowingFailure(*this, [&] {
        // The file goes first: if that fails, the row stays.
        NyFile::Delete(path);
        RemoveItemAt(FindItemByPath(path));
    });
}
