#include "plugin/StoredValues.h"

void StoreValue(const NyStoreContext& context, const NyString& key, NyPluginParameter& value, double usual)
{
    if (!context.isStoring)
        value.SetNormalized(context.item.HasAttribute(key)
                ? NyStringUtils::TextToDouble(context.item.GetAttribute())
                : usual);
    else if (value.GetNormalized() == usual)
        context.item.DeleteAttribute(key);
    else
        context.item.SetAttribute(key, value.GetNormalized());
}

void StoreValue(
    const NyStoreContext& context, const NyString& key, NyRelaxed<int>& value, int usual, int maximum)
{
    int number = value;
    context.StoreNumber(key, number, 0, maximum, usual);
    if (!context.isStoring)
        value = number;
}
