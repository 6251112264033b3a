#pragma once

#include "core/NyString.h"

#include <string>
#include <string_view>
#include <utility>

// UTF-8 markup, read token by token. Blanks are all characters up to code 32, delimiters are < > " / ! and =.
class NyTextSource {
public:
    // From a quoted value of a document, line feeds vanish. Only a document may name its encoding.
    enum class Kind { Text, Document };

    // The markup has to outlive its use here.
    explicit NyTextSource(std::string_view markup, Kind markupKind = Kind::Text)
        : next(markup.data())
        , end(next + markup.size())
        , kind(markupKind)
    {
    }

    static constexpr bool IsBlank(char c) { return static_cast<unsigned char>(c) <= ' '; }

    // Whether the last text had no terminator.
    bool IsAtEnd() const { return isAtEnd; }

    // Takes the next character, when it is a delimiter. Otherwise it stays, and the result is 0.
    char ReadDelimiter()
    {
        SkipBlanks();
        return next != end && IsDelimiter(*next) ? *next++ : '\0';
    }
    char ReadNonBlank()
    {
        SkipBlanks();
        return next != end ? *next++ : '\0';
    }
    // Up to the next blank or delimiter. A delimiter at the start is a token too, but stays.
    std::string_view ReadToken();
    // Skips the name and the '=' behind it, when these come next.
    bool SkipAssignedName(std::string_view name)
    {
        SkipBlanks();
        const bool isNext = Rest().starts_with(name) && next + name.size() != end && next[name.size()] == '=';
        if (isNext)
            next += name.size() + 1;
        return isNext;
    }
    // The text up to the terminator, with its entities decoded and each run of blanks as one space.
    NyString ReadText(char terminator);
    // A value in quotes, or a token, with its entities decoded.
    std::string_view ReadValue();
    // Everything up to a terminator that has to come, unless the source has already ended.
    std::string_view ReadRaw(std::string_view terminator);
    // The same as words with one space between them.
    NyString ReadWords(std::string_view terminator);

    // What follows turns out to be in this encoding. Counts once.
    void SetEncoding(const NyString& encoding);

private:
    static constexpr bool IsDelimiter(char c)
    {
        return c == '<' || c == '>' || c == '"' || c == '/' || c == '!' || c == '=';
    }

    void SkipBlanks()
    {
        while (next != end && IsBlank(*next))
            ++next;
    }
    std::string_view Rest() const { return {next, end}; }
    std::string_view TakeUpTo(const char* stop) { return {std::exchange(next, stop), stop}; }

    const char* next;
    const char* end;
    std::string recoded; // holds the rest when it was not in UTF-8
    std::string built;   // the text that is being read
    Kind kind;
    bool isAtEnd = false;
};
