#include "core/NyStringScanner.h"

#include "core/FormatPattern.h"
#include "core/NyStringUtils.h"

#include <array>

namespace {
constexpr char16_t LastBlank = 32;
}

struct NyStringScanner::State {
    struct Field {
        NyString text;
        bool hexadecimal = false;
    };

    std::array<Field, MaxFormatArguments> fields;
    NyString text;
    int position = 0; // in the text
    int fieldCount = 0;
    int next = 0;

    State(const NyString& pattern, const NyString& scanned);
    bool Match(const NyString& literal);
    void SkipBlanks();
    void TakeField(const FormatPattern& placeholder);
    std::int64_t ReadInteger(bool mustHoldNumber);
};

NyStringScanner::State::State(const NyString& pattern, const NyString& scanned)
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
bool NyStringScanner::State::Match(const NyString& literal)
{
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

void NyStringScanner::State::SkipBlanks()
{
    while (position < text.Length() && text[position] <= LastBlank)
        ++position;
}

// The field runs up to the character that follows its placeholder, or to a blank.
void NyStringScanner::State::TakeField(const FormatPattern& placeholder)
{
    const char16_t end = placeholder.Following();
    const int start = position;
    while (position < text.Length() && (end > LastBlank ? text[position] != end : text[position] > LastBlank))
        ++position;
    ++fieldCount;
    if (const int number = placeholder.Argument(); number >= 0 && number < MaxFormatArguments)
        fields[number] = {text.Mid(start, position - start), placeholder.Options().hexadecimal};
}

std::int64_t NyStringScanner::State::ReadInteger(bool mustHoldNumber)
{
    const Field& field = fields[next];
    int consumed = 0;
    const std::int64_t value = NyStringUtils::TextToInt64(field.text, field.hexadecimal ? 16 : 10, &consumed);
    if (consumed == 0 && mustHoldNumber)
        fieldCount = next;
    else
        ++next;
    return value;
}

NyStringScanner::NyStringScanner(const NyString& pattern, const NyString& text)
    : state(std::make_shared<State>(pattern, text))
{
}

NyStringScanner::~NyStringScanner() = default;

int NyStringScanner::FieldCount() const
{
    return state->fieldCount;
}

bool NyStringScanner::HasField() const
{
    return state->next < state->fieldCount && state->next < MaxFormatArguments;
}

template <class Integer>
void NyStringScanner::ReadAs(Integer& value)
{
    if (HasField())
        value = static_cast<Integer>(state->ReadInteger(sizeof(Integer) < sizeof(std::int64_t)));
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
    if (HasField())
        value = NyStringUtils::TextToDouble(state->fields[state->next++].text);
}
