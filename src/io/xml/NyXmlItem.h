#pragma once

#include "io/xml/NyXmlAttributes.h"
#include "io/xml/XmlItemBlocks.h"

#include <concepts>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

class NyStream;

// Both read back alike.
enum class NyXmlLayout { Indented, Compact };

enum class NyPayload { Plain, Compressed };

// An element of an XML tree; a document is its root element. All names compare without case.
//
// Children are removed through `children`, and added only by the operations below, which set their parent.
// An element stays where it was made: copy its content with CopyFrom.
class NyXmlItem {
public:
    explicit NyXmlItem(NyString itemName = {}) noexcept
        : name(std::move(itemName))
    {
    }
    NyXmlItem(const NyXmlItem&) = delete;
    NyXmlItem& operator=(const NyXmlItem&) = delete;

    // Alone, or side by side with the others of a document.
    static void* operator new(std::size_t size) { return XmlItemBlocks(1).Allocate(size); }
    static void* operator new(std::size_t size, XmlItemBlocks& blocks) { return blocks.Allocate(size); }
    static void operator delete(void* place) { XmlItemBlocks::Free(place); }

    // Adds the attribute, or changes its value: then the name stays as it was first written.
    void SetAttribute(const NyString& attribute, const NyString& value) { attributes.Set(attribute, value); }
    void SetAttribute(const NyString& attribute, std::signed_integral auto value)
    {
        SetAttribute(attribute, NyStringUtils::Int64ToText(value));
    }
    void SetAttribute(const NyString& attribute, std::unsigned_integral auto value)
    {
        SetAttribute(attribute, NyStringUtils::UInt64ToText(value));
    }
    void SetAttribute(const NyString& attribute, float value);  // six decimals
    void SetAttribute(const NyString& attribute, double value); // twelve significant digits
    // Whether there was one.
    bool DeleteAttribute(const NyString& attribute);

    NyString GetAttribute(const NyString& attribute, const NyString& defaultText) const;
    NyString GetRequiredAttribute(const NyString& attribute) const;
    // In two steps: HasAttribute, and when it said yes, GetAttribute before the attributes change.
    bool HasAttribute(const NyString& attribute) const;
    const NyString& GetAttribute() const;

    // The first child of that name. Find gives null when there is none.
    NyXmlItem* FindSubItem(const NyString& itemName) const;
    NyXmlItem* FindSubItemByAttribute(
        const NyString& itemName, const NyString& attribute, const NyString& value) const;
    NyXmlItem& GetRequiredSubItem(const NyString& itemName) const;
    NyXmlItem& GetOrAddSubItem(const NyString& itemName);
    // In two steps, as with attributes.
    bool HasSubItem(const NyString& itemName) const;
    NyXmlItem& GetSubItem() const;

    NyXmlItem& AddSubItem(const NyString& itemName)
    {
        return AddSubItem(std::make_unique<NyXmlItem>(itemName));
    }
    NyXmlItem& AddSubItem(std::unique_ptr<NyXmlItem> item);
    void DeleteSubItemsNamed(const NyString& itemName);
    // Removes this element from its parent and destroys it. A root only loses its children.
    void Delete();
    // Only the name stays.
    void Clear();

    bool HasSameContent(const NyXmlItem& other) const;
    // Takes over name, text and attributes, and copies of all children.
    void CopyFrom(const NyXmlItem& other);
    // Appends copies of the other element's children.
    void CopySubItems(const NyXmlItem& other);
    // Takes over a random choice of the other element's content. The other one loses the children that were
    // matched with one here.
    void RandomMix(NyXmlItem& other, bool recursive);

    // Each replaces the content by that of a document, and tells how much there was of it. Of a damaged one
    // it may be a part: an element is still open at the end, or the root is closed before it. After an error
    // the content is incomplete.
    enum Extent { NoMarkup, PartOfDocument, WholeDocument };
    Extent Load(NyStream& stream);
    Extent LoadFromFile(const NyString& path);
    // Accepts a plain document too.
    Extent LoadCompressed(NyStream& stream);
    // For a file that is to be saved again. Without one the element is empty. One that is damaged or not
    // whole counts as none: it gets another name, which is returned.
    NyString LoadToChange(const NyString& path);

    void WriteDocument(NyStream& stream, NyXmlLayout layout, const NyString& encoding = "utf-8") const;
    // A file in the way is replaced by the whole document or stays as it is.
    void SaveToFile(const NyString& path, NyXmlLayout layout, const NyString& encoding = "utf-8") const;
    void SaveCompressed(NyStream& stream, const NyString& encoding = "utf-8") const;

    // The text can stand for bytes, written as hexadecimal digits. What reads them has to know the form. All
    // of the source is stored, and the target is left at the first byte that was read.
    void SetBinaryContent(NyStream& source, NyPayload form);
    void SetBinaryContent(const void* data, std::size_t size, NyPayload form);
    void GetBinaryContent(NyStream& target, NyPayload form) const;
    // Only a compressed payload has to fill the block.
    void GetBinaryContent(void* data, std::size_t size, NyPayload form) const;
    // A document in such a text.
    void StoreXmlContent(const NyXmlItem& source, NyPayload form);
    void LoadXmlContent(NyXmlItem& target, NyPayload form) const;

    NyString name;
    NyString text;
    NyXmlAttributes attributes;
    NyObjectList<NyXmlItem> children;
    NyXmlItem* parent = nullptr;

private:
    NyObjectList<NyXmlItem> CopyChildrenOf(const NyXmlItem& other);

    mutable int foundAttribute = -1;
    mutable int foundSubItem = -1;
};

// What an object that keeps state is given to store itself in, or to load itself from.
struct NyStoreContext {
    // What is loaded. Only a state may bring back all that it holds.
    enum class Origin {
        State,    // what the host has kept
        Defaults, // what new objects start with
        Slot,     // what the object itself has put aside
        Preset    // of any object
    };

    bool isStoring;
    NyXmlItem& item;
    Origin origin = Origin::State;

    // Empty when there is none.
    NyString GetAttribute(const NyString& attribute) const { return item.GetAttribute(attribute, {}); }
    const NyString& GetCachedAttribute() const { return item.GetAttribute(); }

    // A number that is always written. What is read is brought into the range; what is missing changes
    // nothing.
    void StoreNumber(const NyString& key, double& value, double minimum, double maximum) const;
    // Likewise, but the usual value is not written, and what is missing is read as that.
    void StoreNumber(const NyString& key, double& value, double minimum, double maximum, double usual) const;
    void StoreNumber(const NyString& key, int& value, int minimum, int maximum) const;
    void StoreNumber(const NyString& key, int& value, int minimum, int maximum, int usual) const;
    void StoreSwitch(const NyString& key, bool& value, bool usual) const;

    // Lists as numbered attributes: "Item0", "Item1". A missing float is 0; the usual byte is not written.
    void StoreFloatList(std::span<float> values, const NyString& baseName, int first = 0) const;
    void StoreByteList(std::span<std::uint8_t> values, const NyString& baseName, int first = 0,
        std::uint8_t usual = 0) const;
};

// Walks over the children of one name.
class NyXmlItemIterator {
public:
    NyXmlItemIterator(const NyXmlItem& parentItem, NyString itemName)
        : parent(parentItem)
        , name(std::move(itemName))
    {
    }

    // Null past the last one.
    NyXmlItem* Next();
    // As Next, for children whose name begins with the given one.
    NyXmlItem* NextByPrefix();
    NyXmlItem& GetItem() const;

private:
    NyXmlItem* NextMatching(int comparedLength);

    const NyXmlItem& parent;
    NyString name;
    int index = -1;
    NyXmlItem* current = nullptr;
};

// Walks over all elements below a root, each before its children.
class NyXmlItemRecursiveIterator {
public:
    explicit NyXmlItemRecursiveIterator(NyXmlItem& root)
        : path{{&root, -1}}
        , current(&root)
    {
    }

    // Null past the last one.
    NyXmlItem* Next();
    NyXmlItem& GetItem() const;
    // Deletes the current element. The walk goes on with the one that followed it.
    void RemoveCurrent();

private:
    struct Level {
        NyXmlItem* item;
        int childIndex;
    };
    std::vector<Level> path;
    NyXmlItem* current;
};
