/*
 * Keeps a value as text in the attribute that its key names, through ToText and FromText.
 */
#include "values/NyStorable.h"

#include "io/xml/NyXmlItem.h"

void NyStorable::Store(NyXmlItem& item) const
{
    item.SetAttribute(key, ToText());
}

void NyStorable::Load(const NyXmlItem& item)
{
    if (item.HasAttribute(key))
        FromText(item.GetAttribute());
    else
        SetDefault();
}
