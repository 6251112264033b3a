#pragma once

#include "core/text/NyStringUtils.h"

#include <concepts>
#include <type_traits>

// A value that is found by its key.
template <class Key, class Value>
struct NyKeyedValue {
    Key key{};
    Value value{};

    bool operator==(const NyKeyedValue&) const = default;
};

// What a list finds and sorts an element by: a text or a number itself, or the `key` or `name` of a record,
// of an object, or of what a pointer points to.
template <class T>
const auto& NyKeyOf(const T& item)
{
    if constexpr (std::is_same_v<T, NyString> || std::integral<T>)
        return item;
    else if constexpr (requires { item.key; })
        return item.key;
    else if constexpr (requires { item.name; })
        return item.name;
    else
        return NyKeyOf(*item);
}

// Negative, 0 or positive. Texts compare without case.
inline int NyCompareKeys(const NyString& a, const NyString& b)
{
    return NyStringUtils::CompareNoCase(a, b);
}
template <std::integral Key>
int NyCompareKeys(Key a, Key b)
{
    return a < b ? -1 : a > b;
}
