#pragma once

#include "core/text/NyStringList.h"

#include <span>
#include <string_view>

// The words by which files and people name the values of an enumeration, in the order of the values. An
// enumeration that has words gives them beside its declaration:
//
//     template <>
//     inline constexpr std::string_view NyIdentifiersOf<Side>[]{"left", "right"};
//
// They compare without case.
using NyIdentifiers = std::span<const std::string_view>;
template <class Enum>
inline constexpr std::nullptr_t NyIdentifiersOf{}; // an enumeration without words

// -1 when there is none.
int FindIdentifier(NyIdentifiers identifiers, const NyString& text);
// Empty outside the list.
NyString GetIdentifier(NyIdentifiers identifiers, int index);
NyStringList ListIdentifiers(NyIdentifiers identifiers);

template <class Enum>
NyString GetIdentifier(Enum value)
{
    return GetIdentifier(NyIdentifiersOf<Enum>, static_cast<int>(value));
}

// A text that names no value gives the first one.
template <class Enum>
Enum ParseIdentifier(const NyString& text)
{
    const int index = FindIdentifier(NyIdentifiersOf<Enum>, text);
    return index < 0 ? Enum{} : static_cast<Enum>(index);
}

// Throws for a text that names no value; `type` is the enumeration's own name. No text gives the usual value.
int ParseRequiredIdentifier(NyIdentifiers identifiers, const NyString& text, int usual, const NyString& type);
template <class Enum>
Enum ParseRequiredIdentifier(const NyString& text, Enum usual, const NyString& type)
{
    return static_cast<Enum>(
        ParseRequiredIdentifier(NyIdentifiersOf<Enum>, text, static_cast<int>(usual), type));
}
