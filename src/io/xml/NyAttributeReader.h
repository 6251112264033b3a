#pragma once

#include "core/text/NyIdentifiers.h"
#include "io/xml/NyXmlItem.h"

#include <limits>
#include <optional>

// Takes the attributes of an element as typed values. A variable whose attribute is missing stays as it is.
class NyAttributeReader {
public:
    // They must outlive the reader.
    explicit NyAttributeReader(const NyXmlAttributes& all)
        : attributes(all)
    {
    }
    explicit NyAttributeReader(const NyXmlItem& item)
        : attributes(item.attributes)
    {
    }

    // Null when it is missing. Of several with one name the last counts.
    const NyString* Find(const NyString& name) const;
    // A text without digits is 0. A number outside the range becomes the nearest one within.
    std::optional<int> GetInteger(const NyString& name, int lowest = Lowest, int highest = Highest) const;
    std::optional<bool> GetFlag(const NyString& name) const;
    // A text that names no value gives the first one.
    template <class Enum>
    std::optional<Enum> GetIdentifier(const NyString& name) const
    {
        const NyString* text = Find(name);
        return text ? std::optional(ParseIdentifier<Enum>(*text)) : std::nullopt;
    }

    void Read(const NyString& name, NyString& value) const;
    void Read(const NyString& name, bool& value) const { value = GetFlag(name).value_or(value); }
    void Read(const NyString& name, double& value) const;
    void Read(const NyString& name, int& value, int lowest = Lowest, int highest = Highest) const
    {
        value = GetInteger(name, lowest, highest).value_or(value);
    }
    // Keeps the low 8 bits.
    void Read(const NyString& name, std::uint8_t& value, int radix = 10) const;
    template <class Enum>
    requires std::is_enum_v<Enum>
    void Read(const NyString& name, Enum& value) const { value = GetIdentifier<Enum>(name).value_or(value); }
    // For what has a static Parse, as colours do.
    template <class T>
    requires requires(NyString text) { T::Parse(text); }
    void Read(const NyString& name, T& value) const
    {
        if (const NyString* text = Find(name))
            value = T::Parse(*text);
    }

    // Pixels, in a range in which sums of them do not overflow.
    static constexpr int MaxPixels = std::numeric_limits<std::int16_t>::max();
    std::optional<int> GetPixels(const NyString& name) const
    {
        return GetInteger(name, -MaxPixels, MaxPixels);
    }
    void ReadPixels(const NyString& name, int& value, int lowest = -MaxPixels) const
    {
        Read(name, value, lowest, MaxPixels);
    }

private:
    static constexpr int Lowest = std::numeric_limits<int>::min();
    static constexpr int Highest = std::numeric_limits<int>::max();

    const NyXmlAttributes& attributes;
};
