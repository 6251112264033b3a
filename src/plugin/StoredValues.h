#pragma once

#include "core/text/NyStringUtils.h"
#include "effect/NyPluginParameter.h"
#include "io/xml/NyXmlItem.h"

// Whole numbers, choices and switches of a state.
template <class T>
T ReadValue(const NyXmlItem& item, const NyString& key, T missing)
{
    return item.HasAttribute(key) ? static_cast<T>(NyStringUtils::TextToInt64(item.GetAttribute())) : missing;
}

// What has its usual value is not written, and what is missing is read as that.
template <class T>
void StoreValue(const NyStoreContext& context, const NyString& key, NyRelaxed<T>& value, T usual)
{
    if (!context.isStoring)
        value = ReadValue(context.item, key, usual);
    else if (value == usual)
        context.item.DeleteAttribute(key);
    else
        context.item.SetAttribute(key, static_cast<int>(T{value}));
}

// Likewise for a number that is loaded within 0 and a maximum.
void StoreValue(
    const NyStoreContext& context, const NyString& key, NyRelaxed<int>& value, int usual, int maximum);

// Likewise for a parameter from 0 to 1.
void StoreValue(const NyStoreContext& context, const NyString& key, NyPluginParameter& value, double usual);
