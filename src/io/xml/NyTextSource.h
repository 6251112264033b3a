#pragma once

#include "core/text/NyString.h"
#include "io/xml/ByteSearch.h"

#include <concepts>
#include <string>
#include <string_view>
#include <utility>

// UTF-8 markup, read token by token. Blanks are all characters up to code 32, delimiters are < > " / ! and =.
//
// It knows no grammar: NyMLParser decides what has to come next and asks for it. The source is only a
// position in bytes that lie in memory as a whole, and every read moves it forward. Those bytes have no
// terminator, so nothing may be looked at from `end` on.
//
// The reads at the end of this file are inline short cuts for what most tokens are: plain ASCII without
// entities, found 16 bytes at a time. All else goes to the general reads in the .cpp file, and both ways must
// give the same text.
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
    // A string is copied.
    explicit NyTextSource(const std::same_as<NyString> auto& markup)
        : NyTextSource(std::string_view())
    {
        recoded = markup.ToUTF8String();
        next = recoded.data();
        end = next + recoded.size();
    }
    NyTextSource(const NyTextSource&) = delete;
    NyTextSource& operator=(const NyTextSource&) = delete;

    static constexpr bool IsBlank(char c) { return static_cast<unsigned char>(c) <= ' '; }

    // Whether the last text had no terminator.
    bool IsAtEnd() const { return isAtEnd; }
    std::string_view Rest() const { return {next, end}; }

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
    // Takes the expected text, when it comes next.
    bool Skip(std::string_view expected)
    {
        SkipBlanks();
        const bool isNext = Rest().starts_with(expected);
        if (isNext)
            next += expected.size();
        return isNext;
    }
    // Up to the next blank or delimiter. A delimiter at the start is a name too, but stays.
    NyString NextToken();
    // In quotes, or up to the next blank or delimiter. Its entities are decoded.
    NyString ReadValue();
    // The text up to the terminator, with its entities decoded and each run of blanks as one space.
    NyString ReadText(char terminator);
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
    std::string_view TakeUpTo(const char* stop) { return {std::exchange(next, stop), stop}; }
    static __m128i IsTokenEnd(__m128i bytes);
    template <class Test>
    int MeasureShort(const char* text, Test isEnd) const;
    std::string_view ReadToken();
    NyString ReadAnyName();
    NyString ReadAnyValue();

    const char* next;
    const char* end;
    std::string recoded; // holds the rest when it was not in UTF-8
    std::string built;   // the text that is being read
    Kind kind;
    bool isAtEnd = false;
};

// Nearly all names and values are short and stand in the markup as they are. These are read at once.

inline __m128i NyTextSource::IsTokenEnd(__m128i bytes)
{
    static_assert(' ' + 1 == '!' && '!' + 1 == '"' && '<' + 1 == '=' && '=' + 1 == '>');
    const __m128i isAngle = IsAtMost(_mm_sub_epi8(bytes, _mm_set1_epi8('<')), '>' - '<');
    return _mm_or_si128(_mm_or_si128(IsAtMost(bytes, '"'), IsEqual(bytes, '/')), isAngle);
}

// The length of up to 15 characters of ASCII before a byte that passes the test. -1 for any other text, and
// for one too near to the end of the markup.
template <class Test>
int NyTextSource::MeasureShort(const char* text, Test isEnd) const
{
    if (end - text < BytesAtOnce)
        return -1;
    const int length = FindAmong(LoadCharacters<BytesAtOnce>(text), [=](__m128i bytes) {
        return _mm_or_si128(isEnd(bytes), _mm_cmplt_epi8(bytes, _mm_setzero_si128()));
    });
    return length < BytesAtOnce && text[length] >= 0 ? length : -1;
}

inline NyString NyTextSource::NextToken()
{
    SkipBlanks();
    const int length = MeasureShort(next, IsTokenEnd);
    return length > 0 ? NyString::FromShortASCII(std::exchange(next, next + length), length) : ReadAnyName();
}

inline NyString NyTextSource::ReadValue()
{
    if (next != end && *next == '"') {
        const char* const value = next + 1;
        const int length = MeasureShort(value, [](__m128i bytes) {
            return _mm_or_si128(
                _mm_or_si128(IsEqual(bytes, '"'), IsEqual(bytes, '&')), IsAtMost(bytes, '\n'));
        });
        if (length >= 0 && value[length] == '"') {
            next = value + length + 1;
            return NyString::FromShortASCII(value, length);
        }
    }
    return ReadAnyValue();
}
