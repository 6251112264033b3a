/*
 * Names and values are two lists that belong together by index, so every insertion or removal is
 * made in both.
 */
#include "io/xml/NyXmlAttributes.h"

void NyXmlAttributes::Set(const NyString& name, const NyString& value)
{
    const int index = Find(name);
    if (index >= 0)
        values[index] = value;
    else
        values.Insert(ChangeNames().InsertSorted(name), value);
}

void NyXmlAttributes::RemoveAt(int index)
{
    ChangeNames().RemoveAt(index);
    values.RemoveAt(index);
}

NyStringList& NyXmlAttributes::ChangeNames()
{
    // Other elements may still use the shared list.
    if (shared) {
        own = *shared;
        shared = nullptr;
    }
    return own;
}
