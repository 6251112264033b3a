/*
 * Keeps the added strings as entries with a folder node and a value, and shows those of the
 * selected folder in whichever of two lists is visible. AddString only records an entry; Actualise
 * fills the list, on changes in the tree, from SelectValue and with each geometry update. It
 * rebuilds the rows and shownValues together in entry order, and thus a row number leads straight
 * back to a value.
 */
#include "controls/lists/NyStringListBoxWithTree.h"

#include "controls/buttons/NyButton.h"
#include "controls/containers/NySplitter.h"
#include "controls/lists/NyListBox.h"
#include "controls/trees/NyTreeControl.h"

NyStringListBoxWithTree::NyStringListBoxWithTree(
    NyControl* parent, const NyString& id, const NyString& rootText)
    : NyContainer(parent, id)
    , splitter(Add<NySplitter>("splitter"))
    , tree(splitter.Add<NyTreeControl>("tree"))
    , list(splitter.Add<NyListBox>("list"))
    , singleList(Add<NyListBox>("listsingle"))
{
    tree.SetRootItem(std::make_unique<NyTreeControlItem>(NyContentHandle::FromString(rootText)));
    // Strings without folders are stored under the root, so it must be selected for the plain list
    // to show them.
    tree.SetSelected(tree.GetRootItem());
    tree.OnSelectionChange.Connect(this, &NyStringListBoxWithTree::Actualise);
    tree.OnItemOpen.Connect(this, &NyStringListBoxWithTree::Actualise); // closing may take the selection
    tree.geometry.minClientSize = list.geometry.minClientSize = {200, 200};
    singleList.geometry.minClientSize = {300, 200};

    splitter.SetCellCount(2, 1);
    splitter.SetCellControl(0, 0, &tree);
    splitter.SetCellControl(1, 0, &list);
    ShowFolders(false);
}

void NyStringListBoxWithTree::ShowFolders(bool show)
{
    SetClientControl(show ? static_cast<NyControl*>(&splitter) : &singleList);
    splitter.SetVisible(show);
    singleList.SetVisible(!show);
}

void NyStringListBoxWithTree::AddString(const NyStringList& parts, int value)
{
    if (parts.IsEmpty())
        return;
    NyTreeControlItem* folder = tree.GetRootItem();
    // For the parts A, B, x this finds or makes A below the root and B below A, and x is stored in
    // B. An empty folder name makes no node, so x then lands one level higher.
    for (int i = 0; i + 1 < parts.Count(); ++i) {
        NyTreeControlItem* const known = folder->FindChildByText(parts[i]);
        if (known)
            folder = known;
        else if (!parts[i].IsEmpty())
            folder = &folder->NewChild(NyContentHandle::FromString(parts[i]));
    }
    entries.push_back({folder, parts.Last(), value});
    // Only a node below the root has a parent, so the first string in a real folder brings up the
    // tree.
    if (folder->GetParent() && !splitter.IsSetVisible())
        ShowFolders(true);
}

void NyStringListBoxWithTree::SelectValue(int value)
{
    const auto entry = std::ranges::find(entries, value, &Entry::value);
    if (entry == entries.end())
        throw NyException("Unknown item to set.");
    tree.SetSelected(entry->folder);
    Actualise();
    // The row is the number of earlier entries in the same folder: for entries in folders A, B, A
    // the third one is row 1. The rows must be filled before one can be selected.
    GetVisibleList().SelectItem(
        static_cast<int>(std::ranges::count(entries.begin(), entry, entry->folder, &Entry::folder)));
}

std::optional<int> NyStringListBoxWithTree::GetSelectedValue() const
{
    // A negative index becomes a huge unsigned number, so the one comparison below also covers
    // having no current row.
    const auto row = static_cast<std::size_t>(GetVisibleList().GetCurrentIndex());
    return row < shownValues.size() ? std::optional(shownValues[row]) : std::nullopt;
}

NyListBox& NyStringListBoxWithTree::GetVisibleList() const
{
    return splitter.IsSetVisible() ? list : singleList;
}

void NyStringListBoxWithTree::Actualise()
{
    NyList<std::unique_ptr<NyListBoxItem>> items;
    shownValues.clear();
    for (const Entry& entry : entries) {
        if (entry.folder != tree.GetSelected())
            continue;
        items.Append(std::make_unique<NyStringListBoxItem>(entry.text));
        shownValues.push_back(entry.value);
    }
    GetVisibleList().SetItems(std::move(items));
}

void NyStringListBoxWithTree::UpdateGeometry()
{
    Actualise();
    NyContainer::UpdateGeometry();
}

NyStringListBoxWithTreeWindow::NyStringListBoxWithTreeWindow(
    const NyString& id, const NyString& caption, const NyString& rootText)
    : NyStringListBoxWithTree(nullptr, id, rootText)
{
    CreateWindow(nullptr, caption);
    saving.saveSubControlState = false;
    SetCaptionButtons(GetCaptionButtons() & ~NyCaptionButtons::Help);
    // Both lists are connected, because a later AddString can change which one is visible.
    for (NyListBox* const strings : {&list, &singleList})
        strings->DoubleClickEvent.Connect(this, &NyStringListBoxWithTreeWindow::OnListDoubleClick);
    NyDialogButtonBar::CreateOkCancel(*this);
}

void NyStringListBoxWithTreeWindow::OnListDoubleClick()
{
    if (GetSelectedValue())
        EndModal(NyModalValue::Ok);
}
