#pragma once

#include "core/text/NyString.h"

inline constexpr int MaxFormatArguments = 32;

// What a placeholder says after its number.
struct FormatOptions {
    bool hexadecimal = false;
    bool plusSign = false;
    int width = 0;
    char16_t fill = u' ';
    int precision = 4;
};

// Walks a format text: each step gives a run of literal characters or a placeholder. Both the formatter and
// the scanner read their patterns with it.
class FormatPattern {
public:
    explicit FormatPattern(const NyString& format)
        : text(format)
    {
    }

    // False at the end. Throws when the text ends inside a placeholder.
    bool Next();
    bool IsPlaceholder() const { return isPlaceholder; }
    int Argument() const { return argument; }
    const FormatOptions& Options() const { return options; }
    NyString Literal() const { return literal; }
    // The character after the placeholder, 0 at the end.
    char16_t Following() const { return position < text.Length() ? text[position] : u'\0'; }

private:
    void ReadPlaceholder();
    int ReadNumber(int mostDigits);

    NyString text;
    int position = 0;
    bool isPlaceholder = false;
    int argument = 0;
    FormatOptions options;
    NyString literal;
};
