/*
 * Implements the element tree: attribute and child lookups, copying, mixing and the two walks. A
 * parent owns its children through `children`, while `parent` is only a pointer back, so whatever
 * adds a child here also sets that pointer. HasAttribute and HasSubItem leave an index behind that
 * the matching getter without parameters uses, even though all four are const. The walks keep
 * indexes into the child lists, so a removal during a walk has to correct them, as RemoveCurrent
 * does.
 */
#include "io/xml/NyXmlItem.h"

#include "core/NyRandom.h"

void NyXmlItem::SetAttribute(const NyString& attribute, float value)
{
    SetAttribute(attribute, NyStringUtils::DoubleToText(value, 6));
}

void NyXmlItem::SetAttribute(const NyString& attribute, double value)
{
    SetAttribute(attribute, NyStringUtils::DoubleToText(value, 12));
}

bool NyXmlItem::DeleteAttribute(const NyString& attribute)
{
    const int index = attributes.Find(attribute);
    if (index < 0)
        return false;
    attributes.RemoveAt(index);
    return true;
}

NyString NyXmlItem::GetAttribute(const NyString& attribute, const NyString& defaultText) const
{
    const int index = attributes.Find(attribute);
    return index >= 0 ? attributes.Value(index) : defaultText;
}

NyString NyXmlItem::GetRequiredAttribute(const NyString& attribute) const
{
    const int index = attributes.Find(attribute);
    if (index < 0)
        throw NyException("Could not find required attribute ({0}).", attribute);
    return attributes.Value(index);
}

bool NyXmlItem::HasAttribute(const NyString& attribute) const
{
    // A failed search stores -1, which also discards an earlier hit, so GetAttribute then throws.
    foundAttribute = attributes.Find(attribute);
    return foundAttribute >= 0;
}

const NyString& NyXmlItem::GetAttribute() const
{
    // The index is kept, not the name. Inserting an attribute that sorts before the found one
    // would make the index mean another, so the value has to be fetched first.
    if (foundAttribute < 0 || foundAttribute >= attributes.Count())
        throw NyException(
            "There is no attribute in the cache. Previous call to HasAttribute probably did not "
            "succeed.");
    return attributes.Value(foundAttribute);
}

NyXmlItem* NyXmlItem::FindSubItem(const NyString& itemName) const
{
    const int index = children.Find(itemName);
    return index >= 0 ? children[index].get() : nullptr;
}

NyXmlItem* NyXmlItem::FindSubItemByAttribute(
    const NyString& itemName, const NyString& attribute, const NyString& value) const
{
    NyXmlItemIterator items(*this, itemName);
    while (NyXmlItem* item = items.Next()) {
        // This search replaces the index that each visited child has kept from its own last
        // HasAttribute.
        if (item->HasAttribute(attribute) && NyStringUtils::CompareNoCase(item->GetAttribute(), value) == 0)
            return item;
    }
    return nullptr;
}

NyXmlItem& NyXmlItem::GetRequiredSubItem(const NyString& itemName) const
{
    NyXmlItem* item = FindSubItem(itemName);
    if (!item)
        throw NyException("Could not find required subitem ({0}).", itemName);
    return *item;
}

NyXmlItem& NyXmlItem::GetOrAddSubItem(const NyString& itemName)
{
    NyXmlItem* item = FindSubItem(itemName);
    return item ? *item : AddSubItem(itemName);
}

bool NyXmlItem::HasSubItem(const NyString& itemName) const
{
    foundSubItem = children.Find(itemName);
    return foundSubItem >= 0;
}

NyXmlItem& NyXmlItem::GetSubItem() const
{
    if (foundSubItem < 0 || foundSubItem >= children.Count())
        throw NyException(
            "There is no subitem in the cache. Previous call to HasSubItem probably did not succeed.");
    return *children[foundSubItem];
}

NyXmlItem& NyXmlItem::AddSubItem(std::unique_ptr<NyXmlItem> item)
{
    children.Append(std::move(item));
    // `item` is empty after the move, so the parent is set through the list.
    children.Last()->parent = this;
    return *children.Last();
}

void NyXmlItem::DeleteSubItemsNamed(const NyString& itemName)
{
    // Going backwards, a removal shifts only children that have been checked already.
    for (int i = children.Count() - 1; i >= 0; --i) {
        if (NyStringUtils::CompareNoCase(children[i]->name, itemName) == 0)
            children.RemoveAt(i);
    }
}

void NyXmlItem::Delete()
{
    if (!parent)
        return children.Clear();
    auto& siblings = parent->children;
    for (int i = 0; i < siblings.Count(); ++i) {
        // The removal destroys this element, so no member may be used after it.
        if (siblings[i].get() == this)
            return siblings.RemoveAt(i);
    }
}

void NyXmlItem::Clear()
{
    attributes.Clear();
    text.Clear();
    children.Clear();
}

bool NyXmlItem::HasSameContent(const NyXmlItem& other) const
{
    // Children are compared in order: the same ones in another sequence count as different.
    return name == other.name && text == other.text && attributes == other.attributes
        && std::ranges::equal(
            children, other.children, [](const auto& a, const auto& b) { return a->HasSameContent(*b); });
}

void NyXmlItem::CopyFrom(const NyXmlItem& other)
{
    // The copies stay outside the tree until all are made, so the other element may also be a
    // parent of this one.
    NyObjectList<NyXmlItem> copies = CopyChildrenOf(other);
    name = other.name;
    text = other.text;
    attributes = other.attributes;
    children = std::move(copies); // last, since the other element may lie among the old ones
}

void NyXmlItem::CopySubItems(const NyXmlItem& other)
{
    // Since the copies are complete before they are appended, an element can be given itself: two
    // children become four.
    CopyChildrenOf(other).MoveAllTo(children);
}

NyObjectList<NyXmlItem> NyXmlItem::CopyChildrenOf(const NyXmlItem& other)
{
    NyObjectList<NyXmlItem> copies;
    copies.Reserve(other.children.Count());
    for (const auto& child : other.children) {
        copies.Append(std::make_unique<NyXmlItem>());
        copies.Last()->parent = this;
        copies.Last()->CopyFrom(*child);
    }
    return copies;
}

void NyXmlItem::RandomMix(NyXmlItem& other, bool recursive)
{
    const auto drawBool = [] { return (DrawRandom() & 1) != 0; };

    if (drawBool())
        text = other.text;

    for (const auto& child : children) {
        const int match = other.children.Find(child->name);
        if (match < 0)
            continue;
        // Taking the partner out means that a second child of the same name is matched with the
        // next one, and that only unmatched children are left for the loop below.
        const std::unique_ptr<NyXmlItem> partner = other.children.Take(match);
        const unsigned choice = DrawRandom() & 7; // 0 leaves the child as it is
        if (choice == 1)
            child->CopyFrom(*partner);
        else if (choice > 1 && recursive)
            child->RandomMix(*partner, true);
    }

    for (const auto& unmatched : other.children) {
        if (!drawBool())
            continue;
        // Only the element itself is taken over; its own children are not.
        NyXmlItem& added = AddSubItem(unmatched->name);
        added.text = unmatched->text;
        added.attributes = unmatched->attributes;
    }

    for (int i = 0; i < other.attributes.Count(); ++i) {
        if (drawBool())
            SetAttribute(other.attributes.Name(i), other.attributes.Value(i));
    }
}

namespace {

NyXmlItem& RequireCurrent(NyXmlItem* current)
{
    if (!current)
        throw NyException("XML item iterator has not been initialized.");
    return *current;
}

} // namespace

NyXmlItem* NyXmlItemIterator::Next()
{
    return NextMatching(NyStringUtils::Whole);
}

NyXmlItem* NyXmlItemIterator::NextByPrefix()
{
    return NextMatching(name.Length());
}

NyXmlItem* NyXmlItemIterator::NextMatching(int comparedLength)
{
    current = nullptr;
    while (!current && index < parent.children.Count()) {
        // `index` is that of the child visited last, and starts at -1. With children A, B, A and
        // the name A, the calls stop at 0 and 2; the third reaches 3 and gives null.
        if (++index == parent.children.Count())
            break;
        NyXmlItem* item = parent.children[index].get();
        if (NyStringUtils::CompareNoCase(item->name, 0, name, 0, comparedLength) == 0)
            current = item;
    }
    return current;
}

NyXmlItem& NyXmlItemIterator::GetItem() const
{
    return RequireCurrent(current);
}

// `path` leads from the root to the current element, and each level keeps the index of the child
// visited last. For a root with the children a and c, where a contains b, the calls give a, b, c
// and null. The root itself is not returned.
NyXmlItem* NyXmlItemRecursiveIterator::Next()
{
    current = nullptr;
    while (!current && !path.empty()) {
        Level& level = path.back();
        if (++level.childIndex < level.item->children.Count())
            current = level.item->children[level.childIndex].get();
        else
            path.pop_back();
    }
    if (current)
        path.push_back({current, -1});
    return current;
}

NyXmlItem& NyXmlItemRecursiveIterator::GetItem() const
{
    return RequireCurrent(current);
}

void NyXmlItemRecursiveIterator::RemoveCurrent()
{
    // Throws when there is no current element, before the path is touched.
    NyXmlItem& removed = GetItem();
    path.pop_back(); // the current element is always the last of the path
    // The siblings behind the removed child move down by one. If it was at 2, the index goes back
    // to 1, and Next finds the follower at 2. The path is empty here when the root was current,
    // before the first Next; the walk is then over.
    if (!path.empty())
        --path.back().childIndex;
    current = nullptr;
    removed.Delete();
}
