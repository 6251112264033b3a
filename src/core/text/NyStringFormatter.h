#pragma once

#include "core/text/FormatPattern.h"

#include <algorithm>
#include <array>
#include <concepts>
#include <cstdint>

// Composes a text from numbered placeholders: "{0:04}-{1:02}", "{0;+.02} dB", "{0x;02}".
//
// Arguments are pushed in the order of their numbers. Options of a placeholder: '0' or ' ' with a width pads
// an integer, '.' with a number sets the precision of a double (below 10: decimals, from 10: significant
// digits), '+' marks positive numbers, 'x' writes hexadecimal. "{{" and "}}" stand for the braces themselves.
class NyStringFormatter {
public:
    explicit NyStringFormatter(const NyString& format);

    NyStringFormatter& Arg(const NyString& text);
    NyStringFormatter& Arg(const char* text); // copied; null counts as empty
    NyStringFormatter& Arg(double value);
    template <std::signed_integral Integer>
    NyStringFormatter& Arg(Integer value)
    {
        return ArgSigned(value);
    }
    template <std::unsigned_integral Integer>
    NyStringFormatter& Arg(Integer value)
    {
        return ArgUnsigned(value);
    }

    NyString ToString() const { return output; }

private:
    struct Place {
        int position = -1; // in the output; -1: the number has no placeholder
        int order = 0;     // among the places at one position
        FormatOptions options;
    };

    void AddPlace(int number, const FormatOptions& options);
    const FormatOptions& NextOptions() const
    {
        return places[std::min(next, MaxFormatArguments - 1)].options;
    }
    NyStringFormatter& ArgSigned(std::int64_t value);
    NyStringFormatter& ArgUnsigned(std::uint64_t value);

    std::array<Place, MaxFormatArguments> places;
    NyString output;
    int count = 0; // highest argument number + 1
    int next = 0;
};

template <class... Arguments>
NyString FormatText(const NyString& format, const Arguments&... arguments)
{
    NyStringFormatter formatter(format);
    (formatter.Arg(arguments), ...);
    return formatter.ToString();
}
