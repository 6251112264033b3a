/*
 * Keeps the items of a list with their current row, selection flags and checks, and stores and
 * restores them as XML. `current` is one row, while the flags of the items are a separate set that
 * the setters change only with multiSelect. Setters for a single row ignore an invalid index or an
 * unchanged value, then repaint the row and post an event if asked. Changes to the set of items
 * end in Actualise. Saved state knows items by their text, not by index, so it survives a new
 * order.
 */
#include "controls/lists/NyListBox.h"

#include "controls/lists/NyTextIndex.h"
#include "io/xml/NyAttributeReader.h"

// The items of a list, their selection and checks, and what is stored of them.

NyListBox::NyListBox(NyControl* parent, const NyString& id)
    : NyRowControl(parent, id, NyControlType::ListBox)
{
}

// The list owns the item; the returned reference is good until the item is removed or replaced.
NyListBoxItem& NyListBox::AddItem(std::unique_ptr<NyListBoxItem> item)
{
    items.Append(std::move(item));
    Actualise();
    return *items.Last();
}

void NyListBox::SetItems(NyList<std::unique_ptr<NyListBoxItem>> newItems)
{
    // Queued check events point to items that the next line destroys, so they have to go first.
    OnItemCheck.CancelQueued();
    items = std::move(newItems);
    Actualise();
}

void NyListBox::RemoveItemAt(int index)
{
    if (!IsValidIndex(index))
        return;
    // Only the events of this item are dropped, and before the removal, while its address can
    // still be read from the list.
    OnItemCheck.CancelQueuedIf([&](const auto& firing) { return firing.item == items[index].get(); });
    items.RemoveAt(index);
    Actualise();
}

int NyListBox::IndexOf(const NyListBoxItem* item) const
{
    // Compares addresses, so another item with the same text is not found.
    const auto found = std::ranges::find(items, item, &std::unique_ptr<NyListBoxItem>::get);
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

int NyListBox::FindItemByText(const NyString& text) const
{
    return FindByText(items, text);
}

int NyListBox::GetFirstSelected() const
{
    // Asks the flags and not `current`: a current row without its flag is passed over.
    const auto found = std::ranges::find_if(items, &NyListBoxItem::selected);
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

void NyListBox::SelectItem(int index, bool post)
{
    // An index such as -1 does not clear the current row; it changes nothing.
    if (!IsValidIndex(index) || index == current)
        return;
    // The row that was current is repainted before its index is overwritten, then the new one.
    InvalidateItem(current);
    current = anchor = index;
    InvalidateItem(current);
    EnsureVisible(current);
    if (post)
        OnSelectionChange.Post(this);
}

void NyListBox::SetSelected(int index, bool selected, bool post)
{
    if (!multiSelect || !IsValidIndex(index) || items[index]->selected == selected)
        return;
    items[index]->selected = selected;
    InvalidateItem(index);
    if (post)
        OnSelectionChange.Post(this);
}

void NyListBox::SetAllSelected(bool selected, bool post)
{
    if (!multiSelect)
        return;
    // One event covers the whole change, where SetSelected would post one for each item. It is
    // posted even if no flag differed.
    for (const auto& item : items)
        item->selected = selected;
    Invalidate();
    if (post)
        OnSelectionChange.Post(this);
}

void NyListBox::SetCheckOfSelected(NyCheckBoxState state, bool post)
{
    for (int i = 0; i < items.Count() && multiSelect; ++i) {
        // Disabled items keep their check although they are selected. The others go through
        // SetCheck, so each item that changes posts its own event.
        if (items[i]->selected && items[i]->enabled)
            SetCheck(i, state, post);
    }
}

void NyListBox::SetCheck(int index, NyCheckBoxState state, bool post)
{
    if (!IsValidIndex(index) || items[index]->GetCheck() == state)
        return;
    items[index]->SetCheck(state);
    InvalidateItem(index);
    if (post)
        OnItemCheck.Post(this, items[index].get());
}

void NyListBox::ToggleCheck(int index, bool post)
{
    if (!IsValidIndex(index) || !items[index]->enabled)
        return;
    // The state comes from the toggled item and is given to the whole selection. With On, Off and
    // Off selected, toggling the second gives all three its new state instead of turning each one
    // round.
    const NyCheckBoxState state = items[index]->GetToggledCheck();
    if (multiSelect && items[index]->selected)
        SetCheckOfSelected(state, post);
    else
        SetCheck(index, state, post);
}

// Neither repaints nor posts anything; LoadState invalidates afterwards.
void NyListBox::ResetChecksAndSelection()
{
    for (const auto& item : items) {
        item->SetCheck(NyCheckBoxState::Off);
        item->selected = false;
    }
}

void NyListBox::LoadFromXml(const NyXmlItem& element)
{
    constexpr int MostColumns = 1000;
    NyRowControl::LoadFromXml(element);
    const NyAttributeReader attributes(element);
    attributes.Read("multiselect", multiSelect);
    attributes.Read("selectonmove", selectOnMove);
    attributes.Read("itemmovable", itemMovable);
    attributes.Read("columncount", columnCount, 1, MostColumns);
    attributes.ReadPixels("columnwidth", columnWidth, 1);
    attributes.Read("computecolumncount", computeColumnCount);

    for (NyXmlItemIterator described(element, "item"); described.Next();)
        LoadItemFromXml(described.GetItem());
    // After the items, because the index is checked against them. Without the attribute, `current`
    // is passed and SelectItem returns at once.
    SelectItem(attributes.GetInteger("selected").value_or(current));
    Actualise();
}

void NyListBox::LoadItemFromXml(const NyXmlItem& element)
{
    auto item = std::make_unique<NyListBoxItem>();
    item->LoadFromXml(element);
    NyAttributeReader(element).Read("selected", item->selected);
    // Not by AddItem, which would select the first item before it has seen those that ask for it.
    items.Append(std::move(item));
}

// The result tells whether anything was written, by the base class or here.
bool NyListBox::SaveState(NyXmlItem& element) const
{
    bool hasWritten = NyControl::SaveState(element);
    if (!savesItems)
        return hasWritten;

    // An item without text could not be found again when loading, so it is not saved.
    if (IsValidIndex(current) && !items[current]->GetText().IsEmpty()) {
        element.SetAttribute("selected", items[current]->GetText());
        hasWritten = true;
    }
    for (const auto& item : items) {
        const bool isChecked = itemChecks && item->GetCheck() != NyCheckBoxState::Off;
        const bool isSelected = multiSelect && item->selected;
        // Items with neither check nor selection are left out, which LoadState takes as both being
        // off.
        if (!(isChecked || isSelected) || item->GetText().IsEmpty())
            continue;
        NyXmlItem& saved = element.AddSubItem("item");
        saved.SetAttribute("id", item->GetText());
        if (isChecked)
            saved.SetAttribute("check", static_cast<int>(item->GetCheck()));
        if (isSelected)
            saved.SetAttribute("selected", 1);
        hasWritten = true;
    }
    return hasWritten;
}

void NyListBox::LoadState(const NyXmlItem& element)
{
    NyControl::LoadState(element);
    if (!savesItems)
        return;

    // Must come before the entries are read, since an item without an entry has to end up
    // unchecked and unselected.
    ResetChecksAndSelection();
    Invalidate();
    // Built once and used for each entry, as the items do not change while loading.
    const NyTextIndex byText(items);
    SelectItem(byText.Find(element.GetAttribute("selected", {})), true);
    for (NyXmlItemIterator saved(element, "item"); saved.Next();) {
        const NyAttributeReader attributes(saved.GetItem());
        const int index = byText.Find(saved.GetItem().GetAttribute("id", {}));
        // A check is restored only where the item shows a box. An entry saved just for its
        // selection has no check and counts as 0.
        if (IsValidIndex(index) && ShowsCheckBox(*items[index]))
            SetCheck(index, NyRowItem::CheckFromNumber(attributes.GetInteger("check").value_or(0)), true);
        // Needs no test of its own, as SetSelected ignores an index that is not valid and a list
        // without multiSelect.
        SetSelected(index, attributes.GetFlag("selected").value_or(false), true);
    }
}
