#pragma once

#include "core/text/NyStringList.h"

#include <memory>

// The attributes of an element, sorted by name without case. Of those with one name the latest comes first.
//
// Elements of one kind mostly have the same names. These are kept apart from the values, and all elements
// that were read alike share them.
class NyXmlAttributes {
public:
    using SharedNames = std::shared_ptr<const NyStringList>;

    NyXmlAttributes() = default;
    // Both sorted by name.
    NyXmlAttributes(SharedNames sharedNames, NyStringList allValues)
        : shared(std::move(sharedNames))
        , values(std::move(allValues))
    {
    }

    int Count() const { return values.Count(); }
    bool IsEmpty() const { return values.IsEmpty(); }
    const NyString& Name(int index) const { return Names()[index]; }
    const NyString& Value(int index) const { return values[index]; }
    // -1 when there is none.
    int Find(const NyString& name) const { return IsEmpty() ? -1 : Names().BinarySearch(name); }

    // Adds the attribute, or changes its value: then the name stays as it was first written.
    void Set(const NyString& name, const NyString& value);
    void RemoveAt(int index);
    void Clear()
    {
        if (!IsEmpty())
            *this = {};
    }

    bool operator==(const NyXmlAttributes& other) const
    {
        return values == other.values && (IsEmpty() || Names() == other.Names());
    }

private:
    const NyStringList& Names() const { return shared ? *shared : own; }
    NyStringList& ChangeNames();

    SharedNames shared; // null when the names are its own
    NyStringList own;
    NyStringList values;
};
