/*
 * Takes markup apart from the front: rest is what has not been read yet, and reading shortens it.
 * Texts, and values that may change on the way, are made in the shared string built, so a view
 * from ReadValue may last only until the next read. SetEncoding puts a converted copy in the place
 * of rest.
 */
#include "io/NyTextSource.h"

#include "core/NyException.h"
#include "io/NyEncoding.h"
#include "io/XmlEntities.h"

#include <emmintrin.h>

#include <algorithm>
#include <bit>

namespace {

// Whether a value may read otherwise than it is written.
constexpr bool IsChanged(char c)
{
    return c == '&' || static_cast<unsigned char>(c) <= '\n';
}

// The end of a word. Some are very long: bytes in hexadecimal digits.
const char* FindBlank(const char* text, const char* end)
{
    const __m128i lastBlank = _mm_set1_epi8(' ');
    for (; end - text >= 16; text += 16) {
        const __m128i bytes = _mm_loadu_si128(reinterpret_cast<const __m128i*>(text));
        // The smaller of a byte and 32 is the byte itself just when it is a blank. This compares
        // unsigned, so UTF-8 bytes above 127 are no blanks. The lowest bit set in the mask marks
        // the first blank.
        const __m128i isBlank = _mm_cmpeq_epi8(_mm_min_epu8(bytes, lastBlank), bytes);
        if (const int blanks = _mm_movemask_epi8(isBlank))
            return text + std::countr_zero(static_cast<unsigned>(blanks));
    }
    return std::find_if(text, end, NyTextSource::IsBlank);
}

// Each run of blanks becomes one space.
void JoinWords(std::string_view text, std::string& joined)
{
    // The text must not lie in joined, which is emptied first. Blanks at the ends stay as one
    // space each, and a text of blanks alone becomes one space, not nothing.
    joined.clear();
    const char* const end = text.data() + text.size();
    for (const char* i = text.data(); i != end;) {
        const char* const word = std::find_if_not(i, end, NyTextSource::IsBlank);
        if (word != i)
            joined.push_back(' ');
        i = FindBlank(word, end);
        joined.append(word, i);
    }
}

} // namespace

NyString NyTextSource::ReadText(char terminator)
{
    const std::size_t found = rest.find(terminator);
    const std::string_view raw = rest.substr(0, found);
    isAtEnd = found == rest.npos;
    rest.remove_prefix(raw.size() + !isAtEnd);
    JoinWords(raw, built);
    // Decoding comes after the cut and the joining, so an encoded '<' ends nothing and encoded
    // blanks are not joined.
    DecodeXmlEntities(built);
    return NyString::FromUTF8(built);
}

std::string_view NyTextSource::ReadValue()
{
    SkipBlanks();
    const char quote = rest.empty() ? '\0' : rest.front();
    if (quote != '"' && quote != '\'') {
        ReadDelimiter(); // a stray one
        built = ReadToken();
        DecodeXmlEntities(built);
        return built;
    }

    TakeCharacter();
    // Most values stand in the text as they are.
    std::size_t length = 0;
    while (length < rest.size() && rest[length] != quote && !IsChanged(rest[length]))
        ++length;
    if (length < rest.size() && rest[length] == quote) {
        const std::string_view value = rest.substr(0, length);
        rest.remove_prefix(length + 1);
        return value;
    }
    // The loop above took nothing from rest, so this starts again right behind the opening quote.
    built = ReadRaw({&quote, 1});
    std::erase(built, '\0');
    // This comes before the decoding, so that a line feed written as a reference stays.
    if (kind == Kind::Document)
        std::erase(built, '\n');
    DecodeXmlEntities(built);
    return built;
}

std::string_view NyTextSource::ReadRaw(std::string_view terminator)
{
    if (rest.empty())
        return rest;
    const std::size_t found = rest.find(terminator);
    if (found == rest.npos)
        throw NyException::InvalidContents("No ending delimiter found.");
    const std::string_view raw = rest.substr(0, found);
    rest.remove_prefix(found + terminator.size());
    return raw;
}

NyString NyTextSource::ReadWords(std::string_view terminator)
{
    JoinWords(ReadRaw(terminator), built);
    // Entities stay as they are written, unlike in ReadText.
    NyString words = NyString::FromUTF8(built);
    words.Trim();
    return words;
}

void NyTextSource::SetEncoding(const NyString& encoding)
{
    if (kind == Kind::Text || !recoded.empty())
        return;
    const NyEncoding::Codec& codec = NyEncoding::GetCodec(encoding);
    // A text in UTF-16 could not have been read up to its declaration.
    if (&codec == &NyEncoding::GetCodec("utf-8") || &codec == &NyEncoding::GetCodec("utf-16"))
        return;
    std::string bytes(rest);
    std::ranges::replace(bytes, '\0', ' '); // it would end the text
    recoded = codec.Decode(NySharedMemory::Borrowed(bytes.data(), bytes.size())).ToUTF8String();
    // The view has to be of the member, since bytes ends with this call. Once recoded is filled,
    // later calls return at once.
    rest = recoded;
}
