#pragma once

#include "core/text/NyString.h"

#include <array>
#include <cstdint>
#include <limits>

// Numbers as text, text as numbers, and the comparison of texts. Numbers use '.' whatever the host's locale.
class NyStringUtils {
public:
    static constexpr int Whole = std::numeric_limits<int>::max();

    // Radix 2 to 16, width up to 62. The sign of a negative value stands before the fill and is not counted.
    static NyString Int64ToText(std::int64_t value, int radix = 10, int width = 0, char16_t fill = u' ');
    static NyString UInt64ToText(std::uint64_t value, int radix = 10, int width = 0, char16_t fill = u' ');
    // Precision below 10: that many decimals. From 10 to 99: that many significant digits.
    static NyString DoubleToText(double value, int precision);

    // No blanks are skipped. `consumed` receives the number of characters that belong to the number.
    static std::int64_t TextToInt64(const NyString& text, int radix = 10, int* consumed = nullptr);
    // Reads the decimal number at the start, after blanks.
    static double TextToDouble(const NyString& text, double withoutNumber = 0);

    // Negative, 0 or positive. Accented letters count as their base letters. CompareNoCase is the comparison
    // of all names, keys, attributes and encodings.
    static int Compare(const NyString& a, int indexA, const NyString& b, int indexB, int count = Whole);
    static int Compare(const NyString& a, const NyString& b) { return Compare(a, 0, b, 0); }
    static int CompareNoCase(const NyString& a, int indexA, const NyString& b, int indexB, int count = Whole);
    static int CompareNoCase(const NyString& a, const NyString& b) { return CompareNoCase(a, 0, b, 0); }

    // Only ASCII letters change.
    static NyString ToUpper(const NyString& text);
    static NyString ToLower(const NyString& text);
};

// The base letter of an accented one, else the character itself.
char16_t FoldChar(char16_t character);
// 0 to 15. Throws for any other character.
int HexDigitValue(char16_t character);
// Eight upper-case hexadecimal digits.
NyString PointerToHex(std::uint32_t value);

// For each character below 256 the text that takes its place, or null to keep it.
using NyCharSubstitutes = std::array<const char*, 256>;
NyString SubstituteChars(const NyCharSubstitutes& substitutes, const NyString& text);

// "a - b", or the one that is not empty.
NyString JoinWithDash(const NyString& a, const NyString& b);
