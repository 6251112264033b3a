#include "io/NyTextSource.h"

#include "core/NyException.h"
#include "io/NyEncoding.h"
#include "io/XmlEntities.h"

#include <algorithm>
#include <array>

namespace {

enum class CharacterClass : std::uint8_t { Ordinary, Blank, Delimiter };

constexpr auto Classes = [] {
    std::array<CharacterClass, 256> classes{};
    std::fill_n(classes.begin(), ' ' + 1, CharacterClass::Blank);
    for (const unsigned char delimiter : {'<', '>', '"', '/', '!', '='})
        classes[delimiter] = CharacterClass::Delimiter;
    return classes;
}();

constexpr CharacterClass ClassOf(char c)
{
    return Classes[static_cast<unsigned char>(c)];
}
constexpr bool IsBlank(char c)
{
    return static_cast<unsigned char>(c) <= ' ';
}

// Each run of blanks becomes one space.
void JoinWords(std::string_view text, std::string& joined)
{
    joined.clear();
    for (auto i = text.begin(); i != text.end();) {
        const auto word = std::find_if_not(i, text.end(), IsBlank);
        if (word != i)
            joined.push_back(' ');
        i = std::find_if(word, text.end(), IsBlank);
        joined.append(word, i);
    }
}

} // namespace

void NyTextSource::SkipBlanks()
{
    std::size_t blanks = 0;
    while (blanks < rest.size() && IsBlank(rest[blanks]))
        ++blanks;
    rest.remove_prefix(blanks);
}

char NyTextSource::ReadDelimiter()
{
    SkipBlanks();
    if (rest.empty() || ClassOf(rest.front()) != CharacterClass::Delimiter)
        return 0;
    return ReadNonBlank();
}

char NyTextSource::ReadNonBlank()
{
    SkipBlanks();
    if (rest.empty())
        return 0;
    const char character = rest.front();
    rest.remove_prefix(1);
    return character;
}

std::string_view NyTextSource::ReadToken()
{
    SkipBlanks();
    std::size_t length = 0;
    while (length < rest.size() && ClassOf(rest[length]) == CharacterClass::Ordinary)
        ++length;
    if (length == 0)
        return rest.substr(0, 1);
    const std::string_view token = rest.substr(0, length);
    rest.remove_prefix(length);
    return token;
}

NyString NyTextSource::ReadText(char terminator)
{
    const std::size_t found = rest.find(terminator);
    const std::string_view raw = rest.substr(0, found);
    isAtEnd = found == rest.npos;
    rest.remove_prefix(raw.size() + !isAtEnd);
    JoinWords(raw, built);
    DecodeXmlEntities(built);
    return NyString::FromUTF8(built);
}

NyString NyTextSource::ReadQuoted()
{
    const std::string_view raw = ReadRaw("\"");
    const auto isSpecial = [](char c) { return c == '&' || c == '\n' || c == 0; };
    if (std::ranges::none_of(raw, isSpecial))
        return NyString::FromUTF8(raw);
    built = raw;
    std::erase(built, '\0');
    if (kind == Kind::Document)
        std::erase(built, '\n');
    DecodeXmlEntities(built);
    return NyString::FromUTF8(built);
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

void NyTextSource::SetEncoding(const NyString& encoding)
{
    const NyEncoding::Codec& codec = NyEncoding::GetCodec(encoding);
    // A text in UTF-16 could not have been read up to its declaration.
    const bool isKnown =
        &codec == &NyEncoding::GetCodec("utf-8") || &codec == &NyEncoding::GetCodec("utf-16");
    if (kind == Kind::Text || isKnown || !recoded.empty())
        return;
    std::string bytes(rest);
    std::ranges::replace(bytes, '\0', ' '); // it would end the text
    recoded = codec.Decode(NySharedMemory::Borrowed(bytes.data(), bytes.size())).ToUTF8String();
    rest = recoded;
}

NyString NyTextSource::ReadWords(std::string_view terminator)
{
    JoinWords(ReadRaw(terminator), built);
    NyString words = NyString::FromUTF8(built);
    words.Trim();
    return words;
}
