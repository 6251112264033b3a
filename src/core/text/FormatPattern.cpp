#include "core/text/FormatPattern.h"

#include "core/NyException.h"
#include "core/text/NyStringUtils.h"

bool FormatPattern::Next()
{
    isPlaceholder = false;
    const int start = position;
    while (position < text.Length() && text[position] != u'{' && text[position] != u'}')
        ++position;
    if (position > start) {
        literal = text.Mid(start, position - start);
        return true;
    }
    if (position >= text.Length())
        return false;

    const char16_t brace = text[position++];
    if (position >= text.Length() && brace == u'}')
        return false;
    if (brace == u'}' || (position < text.Length() && text[position] == u'{')) {
        literal = text.Mid(position++, 1);
        return true;
    }
    ReadPlaceholder();
    return true;
}

void FormatPattern::ReadPlaceholder()
{
    isPlaceholder = true;
    options = {};
    argument = ReadNumber(3);
    while (position < text.Length()) {
        switch (const char16_t option = text[position++]) {
        case u'}':
            return;
        case u' ':
        case u'0':
            options.fill = option;
            options.width = ReadNumber(2);
            break;
        case u'.':
            options.precision = ReadNumber(2);
            break;
        case u'+':
            options.plusSign = true;
            break;
        case u'x':
            options.hexadecimal = true;
            break;
        default: // ':' and ';' separate
            break;
        }
    }
    throw NyException("Formatting string ends in an argument specification.");
}

int FormatPattern::ReadNumber(int mostDigits)
{
    int consumed = 0;
    const auto number = NyStringUtils::TextToInt64(text.Mid(position, mostDigits), 10, &consumed);
    position += consumed;
    return static_cast<int>(number);
}
