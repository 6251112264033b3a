/*
 * Converts numbers to text and back, and compares, maps and joins texts. Both integer writers hand
 * a magnitude and a sign to one routine that builds the digits backwards, and both comparisons
 * share one loop that differs only in how it folds characters. The number readers stop at the
 * first character that does not fit. Out of range, integers wrap around, while doubles become 0 or
 * the largest finite value.
 */
#include "core/text/NyStringUtils.h"

#include "core/NyException.h"
#include "core/text/ASCII.h"

#include <algorithm>
#include <cfloat>
#include <charconv>
#include <cstdlib>
#include <string>

namespace {

constexpr char Digits[] = "0123456789ABCDEF";
// A 64-bit number in radix 2 needs this many digits.
constexpr int MaxDigits = 64;

// Whether it may stand in a decimal number. No other letter does, so "inf" and "nan" are none.
constexpr bool IsNumberCharacter(char16_t c)
{
    return IsDigit(c) || c == u'.' || c == u'e' || c == u'E' || c == u'+' || c == u'-';
}

// -1 when the character is no digit.
constexpr int DigitValue(char16_t c)
{
    if (IsDigit(c))
        return c - u'0';
    const char16_t lower = LowerASCII(c);
    return lower >= u'a' && lower <= u'f' ? lower - u'a' + 10 : -1;
}

NyString MagnitudeToText(std::uint64_t magnitude, bool isNegative, int radix, int width, char16_t fill)
{
    // The clamp rules out a division by zero and an index beyond Digits.
    const auto base = static_cast<unsigned>(std::clamp(radix, 2, 16));
    char16_t text[MaxDigits + 2];
    char16_t* const end = text + MaxDigits + 1;
    char16_t* start = end;
    // Filled from the end towards the front. The body runs once even for 0, which gives "0".
    do {
        *--start = static_cast<char16_t>(Digits[magnitude % base]);
        magnitude /= base;
    } while (magnitude);
    // The cap leaves room in the buffer for a sign. With width 4 and '0', 255 in radix 16 gives
    // "00FF" and -5 in radix 10 gives "-0005".
    while (end - start < std::min(width, MaxDigits))
        *--start = fill;
    if (isNegative)
        *--start = u'-';
    return NyString(std::u16string_view(start, static_cast<std::size_t>(end - start)));
}

template <class Fold>
int CompareFolded(const NyString& a, int indexA, const NyString& b, int indexB, int count, Fold fold)
{
    return a.WithCharacters([&](const auto* textA) {
        return b.WithCharacters([&](const auto* textB) {
            // A start beyond the end counts as an empty rest.
            const int leftA = std::max(a.Length() - indexA, 0);
            const int leftB = std::max(b.Length() - indexB, 0);
            const int common = std::min({count, leftA, leftB});
            for (int i = 0; i < common; ++i) {
                const char16_t charA = NyString::Widen(textA[indexA + i]);
                const char16_t charB = NyString::Widen(textB[indexB + i]);
                if (charA == charB)
                    continue;
                if (const int difference = fold(charA) - fold(charB))
                    return difference;
            }
            // No difference so far. Rests that end together, or reach count, are equal; otherwise
            // the first surplus character decides: "ab" against "abc" gives minus the code of 'c'.
            if (common == count || leftA == leftB)
                return 0;
            return leftA > common ? fold(NyString::Widen(textA[indexA + common]))
                                  : -fold(NyString::Widen(textB[indexB + common]));
        });
    });
}

// Shares the text when no character changes.
template <class Map>
NyString MapCharacters(const NyString& text, Map map)
{
    int i = 0;
    // Finds the first character that the map changes; those before it can stay as they are.
    while (i < text.Length() && map(text[i]) == text[i])
        ++i;
    NyString result = text;
    if (i < text.Length()) {
        char16_t* characters = result.MakeWritable();
        std::transform(characters + i, characters + text.Length(), characters + i, map);
    }
    return result;
}

// Whether a number that no double can hold is too near to 0, not too far from it.
bool IsTooSmall(std::string_view number)
{
    const std::size_t end = std::min(number.find_first_of("eE"), number.size());
    const auto point = static_cast<long>(std::min(number.find('.'), end));
    // The difference of the two offsets tells where the leading digit lies relative to the point.
    // For "1e-400" it is 0 - 1 = -1, and -400 is less, so the number is too small; for "1e400" the
    // exponent is greater, so it is too large.
    const auto firstDigit = static_cast<long>(number.find_first_not_of("0."));
    // The view points into a std::string, whose final zero stops strtol at the latest.
    const long exponent = end < number.size() ? std::strtol(number.data() + end + 1, nullptr, 10) : 0;
    return exponent < firstDigit - point;
}

} // namespace

NyString NyStringUtils::Int64ToText(std::int64_t value, int radix, int width, char16_t fill)
{
    // Negated as unsigned, because the smallest value has no positive counterpart in a signed
    // 64-bit integer.
    const auto bits = static_cast<std::uint64_t>(value);
    return MagnitudeToText(value < 0 ? 0 - bits : bits, value < 0, radix, width, fill);
}

NyString NyStringUtils::UInt64ToText(std::uint64_t value, int radix, int width, char16_t fill)
{
    return MagnitudeToText(value, false, radix, width, fill);
}

NyString NyStringUtils::DoubleToText(double value, int precision)
{
    char text[512]; // the largest double has 309 digits before the point
    // Fixed keeps trailing zeros and general drops them: 0.5 gives "0.50" with precision 2, but
    // "0.5" with 10.
    const auto format = precision < 10 ? std::chars_format::fixed : std::chars_format::general;
    const auto written = std::to_chars(text, text + sizeof text, value, format, std::clamp(precision, 0, 99));
    return NyString::FromAnsi({text, static_cast<std::size_t>(written.ptr - text)});
}

std::int64_t NyStringUtils::TextToInt64(const NyString& text, int radix, int* consumed)
{
    const bool isNegative = text.Length() > 0 && text[0] == u'-';
    const int start = isNegative ? 1 : 0;
    int i = start;
    // Unsigned, so that too many digits wrap around modulo 2^64 instead of being undefined
    // behaviour.
    std::uint64_t value = 0;
    for (; i < text.Length(); ++i) {
        const int digit = DigitValue(text[i]);
        if (digit < 0 || digit >= radix)
            break;
        value = value * static_cast<unsigned>(radix) + static_cast<unsigned>(digit);
    }
    // The minus is counted, but not when it stands alone: "-12x" consumes 3 characters, "-"
    // consumes 0.
    if (consumed)
        *consumed = i > start ? i : 0;
    return static_cast<std::int64_t>(isNegative ? 0 - value : value);
}

double NyStringUtils::TextToDouble(const NyString& text, double withoutNumber)
{
    int i = 0;
    while (i < text.Length() && (text[i] == u' ' || (text[i] >= u'\t' && text[i] <= u'\r')))
        ++i;
    const bool isNegative = i < text.Length() && text[i] == u'-';
    // The sign is taken off here because std::from_chars accepts no plus.
    if (isNegative || (i < text.Length() && text[i] == u'+'))
        ++i;
    if (i < text.Length() && text[i] == u'-')
        return withoutNumber; // std::from_chars takes a sign of its own

    // std::from_chars reads char, not char16_t. It may use less than is collected here: "1.5e"
    // gives 1.5.
    std::string number;
    for (; i < text.Length() && IsNumberCharacter(text[i]); ++i)
        number.push_back(static_cast<char>(text[i]));
    const char* const end = number.data() + number.size();
    double value = 0;
    const auto read = std::from_chars(number.data(), end, value);
    if (read.ec == std::errc::invalid_argument)
        return withoutNumber;
    if (read.ec == std::errc::result_out_of_range)
        value = IsTooSmall({number.data(), read.ptr}) ? 0 : DBL_MAX;
    return isNegative ? -value : value;
}

int NyStringUtils::Compare(const NyString& a, int indexA, const NyString& b, int indexB, int count)
{
    return CompareFolded(a, indexA, b, indexB, count, [](char16_t c) -> int { return FoldChar(c); });
}

int NyStringUtils::CompareNoCase(const NyString& a, int indexA, const NyString& b, int indexB, int count)
{
    // Folding has to come first, since LowerASCII changes ASCII letters only: É becomes E and then
    // e.
    return CompareFolded(
        a, indexA, b, indexB, count, [](char16_t c) -> int { return LowerASCII(FoldChar(c)); });
}

NyString NyStringUtils::ToUpper(const NyString& text)
{
    return MapCharacters(text, UpperASCII);
}
NyString NyStringUtils::ToLower(const NyString& text)
{
    return MapCharacters(text, LowerASCII);
}

int HexDigitValue(char16_t character)
{
    const int value = DigitValue(character);
    if (value < 0)
        throw NyException("Invalid character to be converted to a number.");
    return value;
}

NyString PointerToHex(std::uint32_t value)
{
    return NyStringUtils::UInt64ToText(value, 16, 8, u'0');
}

NyString SubstituteChars(const NyCharSubstitutes& substitutes, const NyString& text)
{
    NyString result;
    int kept = 0; // everything before it has been copied
    for (int i = 0; i < text.Length(); ++i) {
        // The size is checked first, as characters from 256 up have no entry in the table.
        if (text[i] >= substitutes.size() || !substitutes[text[i]])
            continue;
        result.Append(text.Mid(kept, i - kept)).Append(NyString::FromConstant(substitutes[text[i]]));
        kept = i + 1;
    }
    // Each replacement sets kept to at least 1, so 0 means that nothing was replaced. With '&'
    // replaced by "and", "a&b" is put together from "a", "and" and the remaining "b".
    return kept == 0 ? text : result.Append(text.Mid(kept));
}

NyString JoinWithDash(const NyString& a, const NyString& b)
{
    // Two empty texts give an empty one, without a dash.
    if (a.IsEmpty() || b.IsEmpty())
        return a.IsEmpty() ? b : a;
    return a + " - " + b;
}
