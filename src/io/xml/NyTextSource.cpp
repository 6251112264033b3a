/*
 * Holds the general reads that the inline short cuts of the header fall back on. They work on the
 * range from `next` to `end` and mostly leave `next` behind what they took. Text that has to be
 * changed is gathered in `built`, which these reads share, so each fills it anew and returns a
 * string made from it. Blanks are collapsed and line feeds dropped before entities are decoded, so
 * what an entity stands for escapes both steps.
 */
#include "io/xml/NyTextSource.h"

#include "core/NyException.h"
#include "io/encodings/NyEncoding.h"
#include "io/xml/ByteSearch.h"
#include "io/xml/XmlEntities.h"

#include <algorithm>

namespace {

const char* FindBlank(const char* text, const char* end)
{
    return FindByte(text, end, [](__m128i bytes) { return IsAtMost(bytes, ' '); });
}

// Each run of blanks becomes one space.
void CollapseBlanks(std::string_view text, std::string& collapsed)
{
    collapsed.clear();
    const char* const end = text.data() + text.size();
    // Blanks at both ends count as runs too: "  a\n b " becomes " a b ".
    for (const char* i = text.data(); i != end;) {
        const char* const word = std::find_if_not(i, end, NyTextSource::IsBlank);
        if (word != i)
            collapsed.push_back(' ');
        i = FindBlank(word, end);
        collapsed.append(word, i);
    }
}

} // namespace

std::string_view NyTextSource::ReadToken()
{
    SkipBlanks();
    const std::string_view token = TakeUpTo(FindByte(next, end, IsTokenEnd));
    // A delimiter is returned but not taken: before ">" the result is ">" and `next` stays. At the
    // end of the markup the result is empty.
    return token.empty() ? Rest().substr(0, 1) : token;
}

// A name in damaged UTF-8 would make a tree that cannot be written again.
NyString NyTextSource::ReadAnyName()
{
    const std::string_view token = ReadToken();
    NyString name = NyString::FromUTF8(token);
    const bool isASCII = static_cast<std::size_t>(name.Length()) == token.size(); // others take more bytes
    if (!isASCII && name.ToUTF8String() != token)
        throw NyException::InvalidContents("Invalid name.");
    return name;
}

NyString NyTextSource::ReadText(char terminator)
{
    // Between most tags there are only blanks, or nothing.
    const char* const first = next;
    SkipBlanks();
    if (next != end && *next == terminator)
        return next++ == first ? NyString() : " ";

    // Blanks before other text count as one space, so the read starts over from the first of them.
    next = first;
    // Without a terminator `find` gives npos, and `substr` then takes all that is left.
    const std::string_view raw = Rest().substr(0, Rest().find(terminator));
    next = raw.data() + raw.size();
    isAtEnd = next == end;
    if (!isAtEnd)
        ++next;
    CollapseBlanks(raw, built);
    DecodeXmlEntities(built);
    return NyString::FromUTF8(built);
}

NyString NyTextSource::ReadAnyValue()
{
    SkipBlanks();
    const char quote = next != end ? *next : '\0';
    if (quote != '"' && quote != '\'') {
        ReadDelimiter(); // a stray one
        built = ReadToken();
        DecodeXmlEntities(built);
        return NyString::FromUTF8(built);
    }

    ++next;
    // Most values stand in the text as they are.
    const char* const stop = FindByte(next, end, [=](__m128i bytes) {
        return _mm_or_si128(_mm_or_si128(IsEqual(bytes, quote), IsEqual(bytes, '&')), IsAtMost(bytes, '\n'));
    });
    // The search stops at the closing quote, an '&' or a byte up to code 10. Only a stop at the
    // quote shows that nothing before it has to be changed.
    if (stop != end && *stop == quote) {
        const std::string_view value = TakeUpTo(stop);
        ++next;
        return NyString::FromUTF8(value);
    }
    // `next` still stands right behind the opening quote, so this takes the whole value, with the
    // part already searched.
    built = ReadRaw({&quote, 1});
    std::erase(built, '\0');
    if (kind == Kind::Document)
        std::erase(built, '\n');
    DecodeXmlEntities(built);
    return NyString::FromUTF8(built);
}

std::string_view NyTextSource::ReadRaw(std::string_view terminator)
{
    if (next == end)
        return {};
    const std::size_t length = Rest().find(terminator);
    if (length == std::string_view::npos)
        throw NyException::InvalidContents("No ending delimiter found.");
    const std::string_view raw = TakeUpTo(next + length);
    next += terminator.size();
    return raw;
}

NyString NyTextSource::ReadWords(std::string_view terminator)
{
    CollapseBlanks(ReadRaw(terminator), built);
    NyString words = NyString::FromUTF8(built);
    // At most one space is left at either end by now.
    words.Trim();
    return words;
}

void NyTextSource::SetEncoding(const NyString& encoding)
{
    // Once `recoded` is filled, `next` points into it and the text is UTF-8, so it must not be
    // decoded again.
    if (kind == Kind::Text || !recoded.empty())
        return;
    const NyEncoding::Codec& codec = NyEncoding::GetCodec(encoding);
    // A text in UTF-16 could not have been read up to its declaration.
    if (&codec == &NyEncoding::GetCodec("utf-8") || &codec == &NyEncoding::GetCodec("utf-16"))
        return;
    std::string bytes(Rest());
    std::ranges::replace(bytes, '\0', ' '); // it would end the text
    recoded = codec.Decode(NySharedMemory::Borrowed(bytes.data(), bytes.size())).ToUTF8String();
    next = recoded.data();
    end = next + recoded.size();
}
