/*
 * Moves single values between a plug-in's state and an XML item, in the direction that isStoring
 * gives.
 */
#include "plugin/StoredValues.h"

void StoreValue(const NyStoreContext& context, const NyString& key, NyPluginParameter& value, double usual)
{
    if (!context.isStoring)
        value.SetNormalised(context.item.HasAttribute(key)
                ? NyStringUtils::TextToDouble(context.item.GetAttribute())
                : usual);
    else if (value.GetNormalised() == usual)
        context.item.DeleteAttribute(key);
    else
        context.item.SetAttribute(key, value.GetNormalised());
}

void StoreValue(
    const NyStoreContext& context, const NyString& key, NyRelaxed<int>& value, int usual, int maximum)
{
    // StoreNumber works on a copy, written back on loading only, so storing can't undo what
    // another thread sets meanwhile.
    int number = value;
    context.StoreNumber(key, number, 0, maximum, usual);
    if (!context.isStoring)
        value = number;
}
