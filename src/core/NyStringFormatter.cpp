#include "core/NyStringFormatter.h"

#include "core/FormatPattern.h"
#include "core/NyException.h"
#include "core/NyStringUtils.h"

#include <algorithm>
#include <array>

struct NyStringFormatter::State {
    struct Place {
        int position = -1; // in the output; -1: the number has no placeholder
        int order = 0;     // among the places at one position
        FormatOptions options;
    };

    std::array<Place, MaxFormatArguments> places;
    NyString output;
    int count = 0; // highest argument number + 1
    int next = 0;

    explicit State(const NyString& format);
    void AddPlace(int number, const FormatOptions& options);
    const FormatOptions& NextOptions() const
    {
        return places[std::min(next, MaxFormatArguments - 1)].options;
    }
    void Insert(const NyString& text);
};

NyStringFormatter::State::State(const NyString& format)
{
    output.Reserve(2 * format.Length() + 1);
    FormatPattern pattern(format);
    while (pattern.Next()) {
        if (pattern.IsPlaceholder())
            AddPlace(pattern.Argument(), pattern.Options());
        else
            output.Append(pattern.Literal());
    }
}

// A number that stands twice keeps its last place.
void NyStringFormatter::State::AddPlace(int number, const FormatOptions& options)
{
    if (number < 0 || number >= MaxFormatArguments)
        return;
    count = std::max(count, number + 1);
    Place& place = places[number];
    const bool hexadecimal = place.options.hexadecimal || options.hexadecimal;
    const bool plusSign = place.options.plusSign || options.plusSign;
    place.options = options;
    place.options.hexadecimal = hexadecimal;
    place.options.plusSign = plusSign;
    place.position = output.Length();
    for (int i = 0; i < count; ++i)
        place.order += i != number && places[i].position == place.position;
}

void NyStringFormatter::State::Insert(const NyString& text)
{
    if (next < count && places[next].position >= 0) {
        const Place& filled = places[next];
        output.Insert(filled.position, text);
        for (int i = next + 1; i < count; ++i) {
            Place& later = places[i];
            if (later.position > filled.position
                || (later.position == filled.position && later.order > filled.order))
                later.position += text.Length();
        }
    }
    ++next;
}

NyStringFormatter::NyStringFormatter(const NyString& format)
    : state(std::make_shared<State>(format))
{
}

NyStringFormatter::~NyStringFormatter() = default;

NyStringFormatter& NyStringFormatter::Arg(const NyString& text)
{
    state->Insert(text);
    return *this;
}

NyStringFormatter& NyStringFormatter::Arg(const char* text)
{
    return Arg(NyString::FromCString(text));
}

NyStringFormatter& NyStringFormatter::Arg(double value)
{
    const FormatOptions& options = state->NextOptions();
    const NyString text = NyStringUtils::DoubleToText(value, options.precision);
    return Arg(options.plusSign && value > 1e-20 ? "+" + text : text);
}

NyStringFormatter& NyStringFormatter::ArgSigned(std::int64_t value)
{
    const FormatOptions& options = state->NextOptions();
    const NyString text =
        NyStringUtils::Int64ToText(value, options.hexadecimal ? 16 : 10, options.width, options.fill);
    return Arg(options.plusSign && value > 0 ? "+" + text : text);
}

NyStringFormatter& NyStringFormatter::ArgUnsigned(std::uint64_t value)
{
    const FormatOptions& options = state->NextOptions();
    const NyString text =
        NyStringUtils::UInt64ToText(value, options.hexadecimal ? 16 : 10, options.width, options.fill);
    return Arg(options.plusSign && value > 0 ? "+" + text : text);
}

NyString NyStringFormatter::ToString() const
{
    return state->output;
}
