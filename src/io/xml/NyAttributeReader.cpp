/*
 * Looks up attributes by name and converts their text to the type asked for. The typed readers go
 * through Find, directly or by way of GetInteger, and leave the variable alone when it returns
 * null.
 */
#include "io/xml/NyAttributeReader.h"

const NyString* NyAttributeReader::Find(const NyString& name) const
{
    int index = attributes.Find(name);
    // Steps back over neighbours of the same name, compared without regard to case, to the first
    // of them.
    while (index > 0 && NyStringUtils::CompareNoCase(attributes.Name(index - 1), name) == 0)
        --index;
    return index < 0 ? nullptr : &attributes.Value(index);
}

std::optional<int> NyAttributeReader::GetInteger(const NyString& name, int lowest, int highest) const
{
    const NyString* text = Find(name);
    if (!text)
        return std::nullopt;
    // Limited as 64 bits before it is narrowed, so with the default range 3000000000 becomes the
    // highest int and does not wrap.
    return static_cast<int>(std::clamp<std::int64_t>(NyStringUtils::TextToInt64(*text), lowest, highest));
}

std::optional<bool> NyAttributeReader::GetFlag(const NyString& name) const
{
    const std::optional<int> number = GetInteger(name);
    return number ? std::optional(*number != 0) : std::nullopt;
}

void NyAttributeReader::Read(const NyString& name, NyString& value) const
{
    if (const NyString* text = Find(name))
        value = *text;
}

void NyAttributeReader::Read(const NyString& name, double& value) const
{
    if (const NyString* text = Find(name))
        value = NyStringUtils::TextToDouble(*text);
}

void NyAttributeReader::Read(const NyString& name, std::uint8_t& value, int radix) const
{
    // For example, 300 becomes 44.
    if (const NyString* text = Find(name))
        value = static_cast<std::uint8_t>(NyStringUtils::TextToInt64(*text, radix));
}
