/*
 * Translates between the words of an enumeration and their positions, which serve as the
 * enumeration's numeric values. The search is linear and gives the first match, and the required
 * form builds on it and turns a miss into an exception.
 */
#include "core/text/NyIdentifiers.h"

#include "core/NyException.h"

int FindIdentifier(NyIdentifiers identifiers, const NyString& text)
{
    int index = 0;
    for (const std::string_view identifier : identifiers) {
        // Most differ in length already, which makes a table of hashes needless.
        if (std::ssize(identifier) == text.Length()
            && NyStringUtils::CompareNoCase(NyString::FromConstant(identifier.data()), text) == 0)
            return index;
        ++index;
    }
    return -1;
}

NyString GetIdentifier(NyIdentifiers identifiers, int index)
{
    if (index < 0 || index >= std::ssize(identifiers))
        return {};
    // The word is borrowed up to its terminating zero, so a list must hold string literals or
    // other zero-terminated constants that outlive the strings.
    return NyString::FromConstant(identifiers[index].data());
}

NyStringList ListIdentifiers(NyIdentifiers identifiers)
{
    NyStringList list;
    for (const std::string_view identifier : identifiers)
        list.Append(NyString::FromConstant(identifier.data()));
    return list;
}

int ParseRequiredIdentifier(NyIdentifiers identifiers, const NyString& text, int usual, const NyString& type)
{
    if (text.IsEmpty())
        return usual;
    const int index = FindIdentifier(identifiers, text);
    if (index < 0)
        throw NyException("Invalid {0} identifier to parse ({1}).", type, text);
    return index;
}
