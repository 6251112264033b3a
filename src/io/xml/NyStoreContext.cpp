/*
 * Saves values to the attributes of an XML item or loads them from there, with the same call for
 * both directions; isStoring decides which. Where a usual value is given, it is left out when
 * saving and comes back when the attribute is missing. Numbers without one stay unchanged in that
 * case. Ranges are applied only when loading.
 */
#include "io/xml/NyXmlItem.h"

#include "core/Negligible.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

// Older documents keep each entry in an element of its own.
NyString ReadListEntry(const NyXmlItem& item, const NyString& key)
{
    const NyXmlItem* const element = item.FindSubItem(key);
    return element ? element->GetAttribute("value", {}) : item.GetAttribute(key, {});
}

} // namespace

void NyStoreContext::StoreNumber(const NyString& key, double& value, double minimum, double maximum) const
{
    if (isStoring)
        return item.SetAttribute(key, value);
    if (!item.HasAttribute(key))
        return;
    // GetAttribute without a key returns what HasAttribute has just found, so no other lookup may
    // come between the two.
    const double number = NyStringUtils::TextToDouble(item.GetAttribute());
    // clamp would let NaN through, so it counts as 0 first; with a range of 1 to 10 it ends as 1.
    value = std::clamp(std::isnan(number) ? 0 : number, minimum, maximum);
}

void NyStoreContext::StoreNumber(
    const NyString& key, double& value, double minimum, double maximum, double usual) const
{
    if (!isStoring)
        value = usual;
    // Deleting matters when the item already has the attribute, whose old value would otherwise be
    // loaded again.
    if (isStoring && std::abs(value - usual) < Negligible)
        item.DeleteAttribute(key);
    else
        StoreNumber(key, value, minimum, maximum);
}

void NyStoreContext::StoreNumber(const NyString& key, int& value, int minimum, int maximum) const
{
    if (isStoring)
        item.SetAttribute(key, value);
    else if (item.HasAttribute(key))
        value = static_cast<int>(
            std::clamp<std::int64_t>(NyStringUtils::TextToInt64(item.GetAttribute()), minimum, maximum));
}

void NyStoreContext::StoreNumber(const NyString& key, int& value, int minimum, int maximum, int usual) const
{
    if (!isStoring)
        value = usual;
    if (isStoring && value == usual)
        item.DeleteAttribute(key);
    else
        StoreNumber(key, value, minimum, maximum);
}

void NyStoreContext::StoreSwitch(const NyString& key, bool& value, bool usual) const
{
    int number = value;
    // The range keeps every nonzero number nonzero: 5 becomes 1 and -5 becomes -1, both of them
    // true.
    StoreNumber(key, number, -1, 1, usual);
    value = number != 0;
}

void NyStoreContext::StoreFloatList(std::span<float> values, const NyString& baseName, int first) const
{
    constexpr double Largest = std::numeric_limits<float>::max();
    for (float& value : values) {
        // The numbers run on from first: if it is 1, three values use baseName followed by 1, 2
        // and 3.
        const NyString key = baseName + NyString::FromInt64(first++);
        if (isStoring) {
            item.SetAttribute(key, value);
        } else {
            const double number = NyStringUtils::TextToDouble(ReadListEntry(item, key));
            // NaN fails the comparison too, so it becomes 0 like a number that is too large for a
            // float.
            value = std::abs(number) <= Largest ? static_cast<float>(number) : 0;
        }
    }
}

void NyStoreContext::StoreByteList(
    std::span<std::uint8_t> values, const NyString& baseName, int first, std::uint8_t usual) const
{
    for (std::uint8_t& value : values) {
        const NyString key = baseName + NyString::FromInt64(first++);
        if (!isStoring) {
            const NyString text = ReadListEntry(item, key);
            // A missing entry and an empty one both give the usual value. Of a number the low 8
            // bits count, so 300 gives 44.
            value = text.IsEmpty() ? usual : static_cast<std::uint8_t>(NyStringUtils::TextToInt64(text));
        } else if (value == usual) {
            item.DeleteAttribute(key);
        } else {
            item.SetAttribute(key, unsigned{value});
        }
    }
}
