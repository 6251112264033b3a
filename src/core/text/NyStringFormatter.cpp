/*
 * Splits the pattern once: literals go straight to the output, while placeholders only leave an
 * offset in it. Each argument is then inserted at the place with its number, and the unfilled
 * places behind it move along. Arguments take their numbers from the order of the calls, so one
 * without a placeholder still uses up a number. Inserted text is not parsed again.
 */
#include "core/text/NyStringFormatter.h"

#include "core/text/NyStringUtils.h"

NyStringFormatter::NyStringFormatter(const NyString& format)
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
void NyStringFormatter::AddPlace(int number, const FormatOptions& options)
{
    if (number < 0 || number >= MaxFormatArguments)
        return;
    count = std::max(count, number + 1);
    Place& place = places[number];
    // A repeated number takes width, fill and precision from its last place, but 'x' and '+' from
    // any of them.
    const bool hexadecimal = place.options.hexadecimal || options.hexadecimal;
    const bool plusSign = place.options.plusSign || options.plusSign;
    place.options = options;
    place.options.hexadecimal = hexadecimal;
    place.options.plusSign = plusSign;
    place.position = output.Length();
    // Places with nothing between them share an offset, and the order tells them apart: in
    // "{1}{0}" both lie at 0, and number 0 gets order 1.
    for (int i = 0; i < count; ++i)
        place.order += i != number && places[i].position == place.position;
}

NyStringFormatter& NyStringFormatter::Arg(const NyString& text)
{
    if (next < count && places[next].position >= 0) {
        const Place& filled = places[next];
        output.Insert(filled.position, text);
        for (int i = next + 1; i < count; ++i) {
            Place& later = places[i];
            // In "{0}{1}" place 1 moves behind the first argument; in "{1}{0}" it stays, so the
            // second argument lands in front.
            if (later.position > filled.position
                || (later.position == filled.position && later.order > filled.order))
                later.position += text.Length();
        }
    }
    ++next;
    return *this;
}

NyStringFormatter& NyStringFormatter::Arg(const char* text)
{
    return Arg(NyString::FromCString(text));
}

NyStringFormatter& NyStringFormatter::Arg(double value)
{
    const FormatOptions& options = NextOptions();
    const NyString text = NyStringUtils::DoubleToText(value, options.precision);
    return Arg(options.plusSign && value > 1e-20 ? "+" + text : text);
}

NyStringFormatter& NyStringFormatter::ArgSigned(std::int64_t value)
{
    const FormatOptions& options = NextOptions();
    const NyString text =
        NyStringUtils::Int64ToText(value, options.hexadecimal ? 16 : 10, options.width, options.fill);
    // The plus is not counted in the width: 5 padded with '0' to 2 gives "+05".
    return Arg(options.plusSign && value > 0 ? "+" + text : text);
}

NyStringFormatter& NyStringFormatter::ArgUnsigned(std::uint64_t value)
{
    const FormatOptions& options = NextOptions();
    const NyString text =
        NyStringUtils::UInt64ToText(value, options.hexadecimal ? 16 : 10, options.width, options.fill);
    return Arg(options.plusSign && value > 0 ? "+" + text : text);
}
