/*
 * Walks a pattern and a text side by side in the constructor: literals must match, and
 * placeholders cut out fields, which are stored as text under their numbers. The walk ends at the
 * first mismatch or when either side runs out, and the fields taken so far stay. The read methods
 * then convert the fields from number 0 upwards. One that fails lowers the count to the fields
 * read before it, so later reads leave their values alone.
 */
#include "core/text/NyStringScanner.h"

#include "core/text/NyStringUtils.h"

#include <charconv>
#include <cmath>
#include <limits>

namespace {
constexpr char16_t LastBlank = 32;
}

NyStringScanner::NyStringScanner(const NyString& pattern, const NyString& scanned)
    : text(scanned)
{
    FormatPattern parts(pattern);
    while (position < text.Length() && parts.Next()) {
        if (parts.IsPlaceholder())
            TakeField(parts);
        else if (!Match(parts.Literal()))
            return;
    }
}

// Any run of blanks matches any other.
bool NyStringScanner::Match(const NyString& literal)
{
    // A text that ends within the literal still counts as a match; the constructor then stops by
    // itself.
    for (int i = 0; i < literal.Length() && position < text.Length(); ++i) {
        if (literal[i] <= LastBlank) {
            if (text[position] > LastBlank)
                return false;
            while (i + 1 < literal.Length() && literal[i + 1] <= LastBlank)
                ++i;
            SkipBlanks();
        } else if (text[position++] != literal[i]) {
            return false;
        }
    }
    return true;
}

void NyStringScanner::SkipBlanks()
{
    while (position < text.Length() && text[position] <= LastBlank)
        ++position;
}

// The field runs up to the character that follows its placeholder, or to a blank.
void NyStringScanner::TakeField(const FormatPattern& placeholder)
{
    // Before a character that is no blank, a field may contain blanks: up to ':' the text "a b:"
    // gives "a b".
    const char16_t end = placeholder.Following();
    if (placeholder.Options().plusSign && text[position] == u'+') // whole numbers are read without it
        ++position;
    const int start = position;
    while (position < text.Length() && (end > LastBlank ? text[position] != end : text[position] > LastBlank))
        ++position;
    ++fieldCount;
    if (const int number = placeholder.Argument(); number >= 0 && number < MaxFormatArguments)
        fields[number] = {text.Mid(start, position - start), placeholder.Options().hexadecimal};
}

template <class Integer>
void NyStringScanner::ReadAs(Integer& value)
{
    if (!HasField())
        return;
    const Field& field = fields[next];
    int consumed = 0;
    // The cast keeps the low bits: 300 read into a std::uint8_t gives 44.
    value =
        static_cast<Integer>(NyStringUtils::TextToInt64(field.text, field.hexadecimal ? 16 : 10, &consumed));
    if (consumed == 0)
        fieldCount = next;
    else
        ++next;
}

void NyStringScanner::Read(std::int64_t& value)
{
    ReadAs(value);
}
void NyStringScanner::Read(std::int32_t& value)
{
    ReadAs(value);
}
void NyStringScanner::Read(std::int16_t& value)
{
    ReadAs(value);
}
void NyStringScanner::Read(std::uint8_t& value)
{
    ReadAs(value);
}

void NyStringScanner::Read(double& value)
{
    if (!HasField())
        return;
    // NaN can mark a missing number, since TextToDouble never reads one from a text.
    value = NyStringUtils::TextToDouble(fields[next].text, std::numeric_limits<double>::quiet_NaN());
    if (std::isnan(value)) {
        value = 0;
        fieldCount = next;
    } else {
        ++next;
    }
}

void NyStringScanner::ReadSaturated(std::int64_t& value)
{
    if (!HasField())
        return;
    const std::string digits = fields[next].text.ToUTF8String();
    const int radix = fields[next].hexadecimal ? 16 : 10;
    // Only the error is of use here. It has to be found before ReadAs, which moves on to the next
    // field and overwrites the value with the wrapped one.
    const std::errc error = std::from_chars(digits.data(), digits.data() + digits.size(), value, radix).ec;
    ReadAs(value);
    if (error == std::errc::result_out_of_range)
        value = digits.starts_with('-') ? INT64_MIN : INT64_MAX;
}
