/*
 * Keeps the links of a tree: each item owns its children and knows its parent and its position
 * among its siblings. Only the root knows the control, so an item climbs to the root to report a
 * change. A report marks the rows stale, or makes the control forget an item, but repaints
 * nothing.
 */
#include "controls/trees/NyTreeControlItem.h"

#include "controls/lists/NyTextIndex.h"
#include "controls/trees/NyTreeControl.h"
#include "io/xml/NyAttributeReader.h"

NyTreeControlItem* NyTreeControlItem::LoadFromXml(const NyXmlItem& element)
{
    NyRowItem::LoadFromXml(element);
    const NyAttributeReader attributes(element);
    SetOpen(attributes.GetFlag("open").value_or(open));

    NyTreeControlItem* toSelect = attributes.GetFlag("selected").value_or(false) ? this : nullptr;
    // A later item replaces an earlier one, and a child its parent, as the one to select.
    for (NyXmlItemIterator described(element, "item"); described.Next();) {
        if (NyTreeControlItem* const below = NewChild().LoadFromXml(described.GetItem()))
            toSelect = below;
    }
    return toSelect;
}

NyTreeControlItem& NyTreeControlItem::AddChild(std::unique_ptr<NyTreeControlItem> child)
{
    child->parent = this;
    // The count before appending is the new child's position.
    child->position = children.Count();
    children.Append(std::move(child));
    if (NyTreeControl* const shownBy = FindControl())
        shownBy->rowsAreStale = true;
    return *children.Last();
}

void NyTreeControlItem::DeleteChild(NyTreeControlItem& child)
{
    // The control has to let go first: ForgetItem finds what lies below the child by parent links,
    // which are gone after the removal.
    if (NyTreeControl* const shownBy = FindControl())
        shownBy->ForgetItem(child);
    const int gap = child.position;
    // The child is destroyed here, so its position was copied before. Later siblings move up:
    // after removing position 1 of 4, the old 2 and 3 become 1 and 2.
    children.RemoveAt(gap);
    for (int i = gap; i < children.Count(); ++i)
        children[i]->position = i;
}

void NyTreeControlItem::DeleteChildren()
{
    // Going from the end leaves no siblings to renumber.
    while (!children.IsEmpty())
        DeleteChild(*children.Last());
}

const NyTreeControlItem::Children& NyTreeControlItem::GetChildren()
{
    EnsureListed();
    return children;
}

NyTreeControlItem* NyTreeControlItem::FindChildByText(const NyString& text)
{
    const int index = FindByText(GetChildren(), text);
    return index < 0 ? nullptr : children[index].get();
}

int NyTreeControlItem::GetDepth() const
{
    return parent ? parent->GetDepth() + 1 : 0;
}

bool NyTreeControlItem::Contains(const NyTreeControlItem* other) const
{
    // Climbing from the other item costs only its depth. Null gives false.
    while (other && other != this)
        other = other->parent;
    return other != nullptr;
}

void NyTreeControlItem::SetOpen(bool newOpen)
{
    if (NyTreeControl* const shownBy = FindControl(); shownBy && newOpen != open)
        shownBy->rowsAreStale = true;
    open = newOpen;
    // OnClosed also runs when the item was closed already, so an override must bear repeated
    // calls.
    if (!open)
        OnClosed();
}

NyTreeControlItem* NyTreeControlItem::GetSibling(int index) const
{
    return parent && index >= 0 && index < parent->children.Count() ? parent->children[index].get() : nullptr;
}

NyTreeControl* NyTreeControlItem::FindControl() const
{
    return parent ? parent->FindControl() : control;
}
