/*
 * Turns a tree of items into a flat list of displayed rows, from which the view, the scroll bar
 * and the positions of items are worked out. A change of structure or of an open state only marks
 * the list stale, and GetRows makes it anew at the next question about a row. The selection, the
 * first visible item and queued events hold plain pointers, so ForgetItem has to run before an
 * item is destroyed. State is stored as nested elements that find their items again by text, which
 * lets it return to a tree that was built anew.
 */
#include "controls/trees/NyTreeControl.h"

#include "controls/lists/NyTextIndex.h"
#include "controls/scrolling/NyScrollBar.h"
#include "io/xml/NyAttributeReader.h"

// The items of a tree in the order of their rows, the selection, the view, and what is stored of them.

namespace {

using Item = NyTreeControl::Item;

// An element for each step from the root down to the item. False when there is no step.
bool SaveItemPath(const Item& item, NyXmlItem& path)
{
    // The root gets no element, so its path is empty, and FindItemByPath answers an empty path
    // with the root.
    if (!item.GetParent())
        return false;
    // The parents write first, which puts the steps in the order in which FindItemByPath walks
    // down.
    SaveItemPath(*item.GetParent(), path);
    if (!item.GetText().IsEmpty())
        path.AddSubItem("item").SetAttribute("id", item.GetText());
    return !path.children.IsEmpty();
}

// As far down as the path still leads, or may be followed without being asked to.
Item& FindItemByPath(Item& root, const NyXmlItem* path, bool isAskedFor)
{
    if (!path)
        return root;
    Item* reached = &root;
    for (NyXmlItemIterator step(*path, "item"); step.Next();) {
        // Looking for a child may make the item list its children. That is avoided below a closed
        // item that may not open unasked, unless the caller asks for the path.
        if (!isAskedFor && !reached->IsOpen() && !reached->MayOpenUnasked())
            break;
        Item* const child = reached->FindChildByText(step.GetItem().GetAttribute("id", {}));
        if (!child)
            break;
        reached = child;
    }
    return *reached;
}

void ResetItemStates(Item& item)
{
    item.SetCheck(NyCheckBoxState::Off);
    // Closing comes before the loop because OnClosed may delete the children. GetListedChildren
    // then gives only those that are left and does not cause new ones to be listed.
    item.SetOpen(false);
    for (const auto& child : item.GetListedChildren())
        ResetItemStates(*child);
}

} // namespace

NyTreeControl::NyTreeControl(NyControl* parent, const NyString& id)
    : NyRowControl(parent, id, NyControlType::TreeControl)
{
}

NyTreeControl::~NyTreeControl()
{
    // A borrowed root outlives the control, so its pointer back to the control has to be cleared
    // here.
    ReleaseRoot();
}

void NyTreeControl::SetRootItem(std::unique_ptr<Item> item)
{
    // This has to come before the new item is taken, since ForgetItem still walks the old tree.
    ReleaseRoot();
    root.Own(std::move(item));
    AdoptRoot();
}

void NyTreeControl::BorrowRootItem(Item* item)
{
    // Borrowing the same root again keeps the selection and the view.
    if (item == root.Get())
        return;
    ReleaseRoot();
    root.Borrow(item);
    AdoptRoot();
}

Item& NyTreeControl::CreateDefaultRoot()
{
    SetRootItem(std::make_unique<Item>());
    return *root.Get();
}

void NyTreeControl::ReleaseRoot()
{
    if (!root)
        return;
    ForgetItem(*root.Get());
    root->control = nullptr;
}

void NyTreeControl::AdoptRoot()
{
    if (root)
        root->control = this;
    rowsAreStale = true;
    ActualiseIfPrepared();
}

void NyTreeControl::ForgetItem(const Item& item)
{
    // Contains also holds for the item itself, so events about it and about all below it are
    // cancelled.
    const auto isAboutIt = [&](const NyOnItemParams<Item*>& firing) { return item.Contains(firing.item); };
    OnItemCheck.CancelQueuedIf(isAboutIt);
    OnItemOpen.CancelQueuedIf(isAboutIt);
    if (item.Contains(selected))
        selected = nullptr;
    if (item.Contains(firstVisible))
        firstVisible = nullptr;
    rowsAreStale = true;
}

void NyTreeControl::SetShowRoot(bool show)
{
    showRoot = show;
    rowsAreStale = true;
    ActualiseIfPrepared();
}

void NyTreeControl::DeleteItem(Item& item, bool post)
{
    // The selection and the view move while the item is still in its place, because finding the
    // one before it needs its siblings and parent. ForgetItem, called by DeleteChild, would
    // otherwise just set them to null. For a root there is no item before it, and both become
    // null.
    if (item.Contains(selected))
        SetSelected(GetPreviousVisibleItem(item), post);
    if (item.Contains(firstVisible))
        firstVisible = GetPreviousVisibleItem(item);
    if (item.GetParent())
        item.GetParent()->DeleteChild(item);
    else
        SetRootItem(nullptr);
    Actualise();
}

void NyTreeControl::SetSelected(Item* item, bool post)
{
    // Selecting the same item again posts nothing, even with post set. OnKeyDown and LoadState
    // have to work around this where they want the event anyway.
    if (item == selected)
        return;
    InvalidateItem(selected);
    selected = item;
    InvalidateItem(selected);
    if (post)
        OnSelectionChange.Post(this);
}

void NyTreeControl::ToggleOpen(Item& item)
{
    if (!item.CanToggleOpen())
        return;
    if (item.IsOpen()) {
        // The selection is moved up first, since OnClosed may delete the children. It is set
        // directly, so no OnSelectionChange follows.
        if (item.Contains(selected))
            selected = &item;
        item.SetOpen(false);
    } else {
        item.SetOpen(true);
        // The last child is brought into view first and the item itself second, so the item wins
        // when not all fit. With 5 rows in view from row 0, an item in row 2 and children in rows
        // 3 to 12, the view first moves to row 8 and then back to row 2.
        if (!item.GetChildren().IsEmpty())
            MakeItemVisible(item.GetChildren().Last().get());
        MakeItemVisible(&item);
    }
    Actualise();
    OnItemOpen.Post(this, &item);
}

void NyTreeControl::OpenParents(Item& item)
{
    for (Item* above = item.GetParent(); above; above = above->GetParent())
        above->SetOpen(true);
    Invalidate();
}

void NyTreeControl::ToggleCheck(Item& item)
{
    if (!item.enabled)
        return;
    item.SetCheck(item.GetToggledCheck());
    InvalidateItem(&item);
    OnItemCheck.Post(this, &item);
}

Item* NyTreeControl::GetNextVisibleItem(Item& item) const
{
    if (ShowsChildren(item) && !item.GetChildren().IsEmpty())
        return item.GetChildren()[0].get();
    // Without displayed children, the next row is the next sibling of the item or of the nearest
    // parent that has one.
    for (const Item* passed = &item; passed; passed = passed->GetParent()) {
        if (Item* const next = passed->GetNext())
            return next;
    }
    return nullptr;
}

Item* NyTreeControl::GetPreviousVisibleItem(Item& item) const
{
    Item* previous = item.GetPrevious();
    if (!previous)
        return item.GetParent();
    // The row before an item is the deepest last one below its previous sibling. IsOpen is enough
    // here, as a sibling is never the root.
    while (previous->IsOpen() && !previous->GetChildren().IsEmpty())
        previous = previous->GetChildren().Last().get();
    return previous;
}

const std::vector<Item*>& NyTreeControl::GetRows() const
{
    if (!rowsAreStale)
        return rows;
    rows.clear();
    for (Item* item = root.Get(); item; item = GetNextVisibleItem(*item)) {
        // A hidden root gets number 0 like the first real row, but is not in the list.
        // GetItemIndex tells them apart by comparing the pointers.
        item->row = static_cast<int>(rows.size());
        if (!IsHiddenRoot(item))
            rows.push_back(item);
    }
    // The mark is cleared only after the walk, because GetChildren may list children on the way,
    // and AddChild sets the mark again.
    rowsAreStale = false;
    return rows;
}

Item* NyTreeControl::GetItemAtIndex(int index) const
{
    // CountRows brings the list up to date before it is indexed.
    return index >= 0 && index < CountRows() ? rows[static_cast<std::size_t>(index)] : nullptr;
}

int NyTreeControl::GetItemIndex(const Item* item) const
{
    // Row numbers are only good after a rebuild, so this must precede the reading of item->row. An
    // item below a closed one keeps an old number, and the comparison turns that into -1.
    GetRows();
    return item && GetItemAtIndex(item->row) == item ? item->row : -1;
}

void NyTreeControl::SetFirstVisibleItem(Item* item)
{
    if (GetClientRect().IsEmpty() || !item || item == GetFirstVisibleItem() || IsHiddenRoot(item))
        return;
    // This is a wish: UpdateScrollBar, reached through Actualise, may choose an earlier row to
    // keep the view filled.
    firstVisible = item;
    OpenParents(*item);
    Actualise();
    OnScroll.Post(this);
}

void NyTreeControl::MakeItemVisible(Item* item)
{
    // An item below a closed one has index -1, which lies before any first row, so it goes to
    // SetFirstVisibleItem and its parents are opened. An item below the view becomes the last
    // whole row: index 12 with 5 rows puts row 8 on top.
    const int index = GetItemIndex(item);
    const int rowCount = std::max(1, GetVisibleRowCount());
    if (index < GetFirstVisibleIndex())
        SetFirstVisibleItem(item);
    else if (index >= GetFirstVisibleIndex() + rowCount)
        SetFirstVisibleItem(GetItemAtIndex(index - rowCount + 1));
}

int NyTreeControl::GetVisibleRowCount() const
{
    return std::max(0, GetClientRect().Height() / GetItemHeightPixels());
}

void NyTreeControl::UpdateGeometry()
{
    NyRowControl::UpdateGeometry();
    // Until the first painting, each new size brings the selection into view. Later the position
    // the user has scrolled to is kept.
    if (!hasBeenPainted && GetVisibleRowCount() > 0)
        MakeItemVisible(selected);
}

void NyTreeControl::Actualise()
{
    if (!GetClientRect().IsEmpty())
        UpdateScrollBar();
    Invalidate();
}

void NyTreeControl::UpdateScrollBar()
{
    // A tree with rows gets a selection here without an event, and the view starts at the top.
    if (!selected)
        selected = firstVisible = GetFirstItem();
    // No rows stay empty behind the last item while there are items above the view.
    const int rowCount = std::max(1, GetVisibleRowCount());
    // With 10 rows of which 4 fit, the first one is at most row 6. An empty tree gives 0, for
    // which GetItemAtIndex returns null.
    const int first = std::min(GetFirstVisibleIndex(), std::max(0, CountRows() - rowCount));
    firstVisible = GetItemAtIndex(first);
    GetScrollBar().SetValues(0, std::max(0, CountRows() - 1), first, rowCount);
}

void NyTreeControl::LoadFromXml(const NyXmlItem& element)
{
    NyRowControl::LoadFromXml(element);
    SetShowRoot(NyAttributeReader(element).GetFlag("showroot").value_or(showRoot));
    LoadItemsFromXml(element);
}

void NyTreeControl::LoadItemsFromXml(const NyXmlItem& element)
{
    Item& top = CreateDefaultRoot();
    // The element describes the root itself, and its own subelements the children. When no item
    // asks to be selected, this sets null and UpdateScrollBar picks the first row.
    if (const NyXmlItem* const described = element.FindSubItem("item"))
        SetSelected(top.LoadFromXml(*described));
    Actualise();
}

bool NyTreeControl::SaveState(NyXmlItem& element) const
{
    element.Clear();
    bool hasWritten = NyControl::SaveState(element);
    if (selected)
        hasWritten |= SaveItemPath(*selected, element.AddSubItem("selected"));
    if (const Item* const top = GetFirstVisibleItem())
        hasWritten |= SaveItemPath(*top, element.AddSubItem("firstvisible"));
    // The root's own state goes straight onto the control's element, where LoadState reads it
    // back.
    if (root)
        hasWritten |= SaveItemState(*root.Get(), element);
    return hasWritten;
}

bool NyTreeControl::SaveItemState(Item& item, NyXmlItem& element) const
{
    const bool isChecked = itemChecks && item.GetCheck() != NyCheckBoxState::Off;
    const bool isOpen = ShowsChildren(item);
    if (isChecked)
        element.SetAttribute("check", 1);
    if (isOpen)
        element.SetAttribute("open", 1);
    // Below a closed item only checks are worth saving, so without check boxes the walk ends here.
    if (!isOpen && !itemChecks)
        return false;

    bool hasWritten = isChecked || isOpen;
    for (const auto& child : item.GetListedChildren()) {
        auto saved = std::make_unique<NyXmlItem>("item");
        // Children are found again by their text, so one without text is skipped. One with nothing
        // to tell leaves no element, which loads as closed and unchecked.
        if (child->GetText().IsEmpty() || !SaveItemState(*child, *saved))
            continue;
        element.AddSubItem(std::move(saved)).SetAttribute("id", child->GetText());
        hasWritten = true;
    }
    return hasWritten;
}

void NyTreeControl::LoadState(const NyXmlItem& element)
{
    NyControl::LoadState(element);
    if (!root)
        return;
    // With no selection left, SetSelected below always sees a change and posts its event, even
    // when the same item comes back.
    selected = nullptr;
    ResetItemStates(*root.Get());
    // Open states have to be back before the paths are followed, because FindItemByPath stops at
    // closed items that may not open unasked.
    LoadItemState(*root.Get(), element);
    SetSelected(&FindItemByPath(*root.Get(), element.FindSubItem("selected"), true), true);
    firstVisible = &FindItemByPath(*root.Get(), element.FindSubItem("firstvisible"), false);
    Actualise();
}

void NyTreeControl::LoadItemState(Item& item, const NyXmlItem& element)
{
    const NyAttributeReader attributes(element);
    if (itemChecks)
        item.SetCheck(Item::CheckFromNumber(attributes.GetInteger("check").value_or(0)));
    item.SetOpen(item.MayOpenUnasked() && attributes.GetFlag("open").value_or(false));
    // Returning before GetChildren keeps such an item from listing its children just for a saved
    // state.
    if (!item.MayOpenUnasked() || !element.FindSubItem("item"))
        return;

    const NyTextIndex byText(item.GetChildren());
    for (NyXmlItemIterator saved(element, "item"); saved.Next();) {
        // A saved text that no child has any more is passed over with all below it.
        if (const int index = byText.Find(saved.GetItem().GetAttribute("id", {})); index >= 0)
            LoadItemState(*item.GetChildren()[index], saved.GetItem());
    }
}
