/*
 * Splits a markup source into texts and tags in turn and hands them to two callbacks, until the
 * source ends or a callback stops it. All tags fill the one attribute list, which is cleared
 * before each use. A start tag first picks the names remembered from earlier tags with a like
 * first byte; then its attributes are read against these, and sorted unless their names are known
 * to be in order.
 */
#include "io/NyMLParser.h"

#include "io/XmlEntities.h"

#include <algorithm>

bool NyMLParser::Parse(NyTextSource& source)
{
    for (bool hasMarkup = false;; hasMarkup = true) {
        // Text is reported before the end is tested, so what follows the last tag still arrives.
        // For "abc" without any '<' the result is false.
        const NyString text = source.ReadText('<');
        if ((!text.IsEmpty() && OnText(text)) || source.IsAtEnd())
            return hasMarkup;
        if (ReadMarkup(source))
            return true;
    }
}

// Reads on behind a '<'.
bool NyMLParser::ReadMarkup(NyTextSource& source)
{
    switch (source.ReadDelimiter()) {
    case 0:
        return ReadStartTag(source);
    case '/':
        return ReadEndTag(source);
    case '!':
        ReadDeclaration(source);
        return false;
    default:
        return false; // a stray character
    }
}

bool NyMLParser::ReadStartTag(NyTextSource& source)
{
    const std::string_view token = source.ReadToken();
    if (token.empty())
        throw NyException::InvalidContents("No element name found.");
    const NyString name = DecodeName(token);

    // The unsigned cast keeps the index from going negative for bytes above 127. Different
    // elements may share a list, such as "item" and "image": names are compared before use, so
    // that only costs learning them again.
    knownNames = &namesByTag[static_cast<unsigned char>(token.front()) % namesByTag.size()];
    const TagEnd end = ReadAttributes(source);
    SortAttributes();
    if (name[0] == u'?') {
        const int encoding = attributes.BinarySearch("encoding");
        if (encoding >= 0)
            source.SetEncoding(attributes[encoding].value);
        return false;
    }
    if (end != TagEnd::QuestionMark && OnElement(name, attributes, false))
        return true;
    attributes.Clear();
    return end != TagEnd::Open && OnElement(name, attributes, true);
}

bool NyMLParser::ReadEndTag(NyTextSource& source)
{
    const std::string_view name = source.ReadToken();
    if (source.ReadDelimiter() != '>')
        throw NyException::InvalidContents("Invalid closing element syntax.");
    attributes.Clear();
    return OnElement(DecodeName(name), attributes, true);
}

// A comment, a section of plain characters, or a declaration.
void NyMLParser::ReadDeclaration(NyTextSource& source)
{
    switch (source.ReadNonBlank()) {
    case '-':
        // The second dash is not taken yet, so <!---> is already a whole comment.
        source.ReadRaw("-->");
        break;
    case '[': {
        const NyString section = source.ReadText('[');
        const NyString text = source.ReadWords("]]>");
        if (!text.IsEmpty() && NyStringUtils::CompareNoCase(section, "CDATA") == 0)
            OnText(text);
        break;
    }
    default:
        source.ReadRaw(">");
    }
}

// The count of attributes so far is the place of the next one in both lists. When x and y are
// known, a tag with x and z matches x at place 0, fails on y at place 1, and ReadNewName puts z
// there. A shorter tag leaves the later names known.
NyMLParser::TagEnd NyMLParser::ReadAttributes(NyTextSource& source)
{
    attributes.Clear();
    constexpr std::size_t MostExpected = 8;
    attributes.Reserve(static_cast<int>(std::min(knownNames->size(), MostExpected)));
    for (;;) {
        if (!SkipKnownName(source)) {
            if (const auto end = ReadNewName(source))
                return *end;
        }
        attributes.Append({(*knownNames)[attributes.size()].name, Decode(source.ReadValue())});
    }
}

// The end of the tag, or nothing when another attribute comes. Then its name is known.
std::optional<NyMLParser::TagEnd> NyMLParser::ReadNewName(NyTextSource& source)
{
    switch (source.ReadDelimiter()) {
    case 0:
        break;
    case '>':
        return TagEnd::Open;
    case '/':
        if (source.ReadDelimiter() != '>')
            throw NyException::InvalidContents("Invalid element finishing sequence.");
        return TagEnd::Closed;
    default:
        throw NyException::InvalidContents("Special character found where attribute expected.");
    }

    // A '?' is no delimiter, so it comes as a token. A source that ends inside the tag gives the
    // sign 0 and throws below.
    const std::string_view name = source.ReadToken();
    const char16_t sign = source.ReadDelimiter();
    if (name == "?") {
        if (sign != '>')
            throw NyException::InvalidContents("Invalid special element sequence.");
        return TagEnd::QuestionMark;
    }
    if (sign != '=')
        throw NyException::InvalidContents("Invalid character found where attribute expected.");
    LearnName(name);
    return std::nullopt;
}

NyString NyMLParser::Decode(std::string_view utf8)
{
    constexpr std::size_t Shortest = 16; // a shorter text needs no memory
    constexpr std::size_t Longest = 64;
    // The size is tested first, so front() never meets an empty text. A long number is decoded
    // anew and pushes no word out of the table.
    const bool isWord = utf8.size() >= Shortest && utf8.size() <= Longest && utf8.front() > '9';
    return isWord ? words.Get(utf8) : NyString::FromUTF8(utf8);
}

// A name in damaged UTF-8 would make a tree that cannot be written again.
NyString NyMLParser::DecodeName(std::string_view utf8)
{
    NyString name = Decode(utf8);
    // "é" is two bytes but one character, so it is encoded again and compared.
    const bool isASCII = static_cast<std::size_t>(name.Length()) == utf8.size(); // others take more bytes
    if (!isASCII && name.ToUTF8String() != utf8)
        throw NyException::InvalidContents("Invalid name.");
    return name;
}

// Whether the next attribute has the name that is known for its place.
bool NyMLParser::SkipKnownName(NyTextSource& source)
{
    const std::size_t place = attributes.size();
    // On a mismatch the name stays in the source for ReadNewName. A blank before the '=' is a
    // mismatch too: the same name is then learned anew.
    return place < knownNames->size() && source.SkipAssignedName((*knownNames)[place].utf8);
}

// The name of the next attribute takes the place of the known one, and of those behind it.
void NyMLParser::LearnName(std::string_view utf8)
{
    NyString name = DecodeName(utf8);
    knownNames->resize(attributes.size());
    // After the resize, back() is the name just before this place. Equal names count as unsorted,
    // so that SortAttributes still puts the last one first. The names a, c, b give true, true,
    // false.
    const bool isSorted = knownNames->empty()
        || (knownNames->back().isSorted && NyStringUtils::CompareNoCase(knownNames->back().name, name) < 0);
    knownNames->push_back({std::string(utf8), std::move(name), isSorted});
}

// Of attributes with one name the last comes first.
void NyMLParser::SortAttributes()
{
    if (attributes.IsEmpty() || (*knownNames)[attributes.size() - 1].isSorted)
        return;
    // x=1, X=2, a=3 is reversed to a=3, X=2, x=1, and the stable sort keeps X=2 before x=1.
    std::reverse(attributes.begin(), attributes.end());
    std::stable_sort(attributes.begin(), attributes.end(), [](const NyAttribute& a, const NyAttribute& b) {
        return NyStringUtils::CompareNoCase(a.name, b.name) < 0;
    });
}
