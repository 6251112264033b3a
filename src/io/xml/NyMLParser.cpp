/*
 * Splits a source into texts and tags in a single pass and hands them to OnText and OnElement as
 * they are read. Parse alternates between the text before a '<' and the markup behind it, whose
 * first delimiter selects its kind. Within a start tag, XmlAttributeNames collects the names and a
 * separate list the values; they are joined when the tag ends.
 */
#include "io/xml/NyMLParser.h"

#include "core/NyException.h"

bool NyMLParser::Parse(NyTextSource& source)
{
    for (bool hasMarkup = false;; hasMarkup = true) {
        const NyString text = source.ReadText('<');
        // The text is reported before the end is tested, so that text behind the last tag is not
        // lost. A source without a '<' gives false.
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
    const NyString name = source.NextToken();
    if (name.IsEmpty())
        throw NyException::InvalidContents("No element name found.");
    names.StartElement(name);
    const TagPart end = ReadAttributes(source);

    // A leading question mark belongs to a prolog, which may set the encoding of the source but is
    // not reported.
    if (name[0] == u'?') {
        const int encoding = tagAttributes.Find("encoding");
        if (encoding >= 0)
            source.SetEncoding(tagAttributes.Value(encoding));
        return false;
    }
    if (end != TagPart::QuestionMark && OnElement(name, tagAttributes, false))
        return true;
    // OnElement may have left some attributes; the closing report must come without them.
    tagAttributes.Clear();
    return end != TagPart::End && OnElement(name, tagAttributes, true);
}

bool NyMLParser::ReadEndTag(NyTextSource& source)
{
    const NyString name = source.NextToken();
    if (source.ReadDelimiter() != '>')
        throw NyException::InvalidContents("Invalid closing element syntax.");
    // Otherwise the attributes of an earlier start tag would be reported with this end tag.
    tagAttributes.Clear();
    return OnElement(name, tagAttributes, true);
}

// A comment, a section of plain characters, or a declaration.
void NyMLParser::ReadDeclaration(NyTextSource& source)
{
    switch (source.ReadNonBlank()) {
    case '-':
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

// Returns how the tag ends.
NyMLParser::TagPart NyMLParser::ReadAttributes(NyTextSource& source)
{
    NyStringList values;
    values.Reserve(names.GetExpectedCount());
    for (;;) {
        // SkipKnown spares the parsing of a name that is expected here. When it succeeds, the
        // source must stand behind the equals sign, as after ReadTagPart, because the value is
        // read next.
        if (!names.SkipKnown(source)) {
            const TagPart part = ReadTagPart(source);
            if (part != TagPart::Attribute) {
                // Names and values are matched by their order, so each name must have led to
                // exactly one value.
                tagAttributes = names.FinishElement(std::move(values));
                return part;
            }
        }
        values.AppendResult([&] { return source.ReadValue(); });
    }
}

// The end of the tag, or the name of an attribute.
NyMLParser::TagPart NyMLParser::ReadTagPart(NyTextSource& source)
{
    switch (source.ReadDelimiter()) {
    case 0:
        break;
    case '>':
        return TagPart::End;
    case '/':
        if (source.ReadDelimiter() != '>')
            throw NyException::InvalidContents("Invalid element finishing sequence.");
        return TagPart::ClosingEnd;
    default:
        throw NyException::InvalidContents("Special character found where attribute expected.");
    }

    const NyString name = source.NextToken();
    const char16_t sign = source.ReadDelimiter();
    // The question mark arrives as a token and not as a delimiter, so the end of a prolog is
    // recognised only here.
    if (name == "?") {
        if (sign != '>')
            throw NyException::InvalidContents("Invalid special element sequence.");
        return TagPart::QuestionMark;
    }
    if (sign != '=')
        throw NyException::InvalidContents("Invalid character found where attribute expected.");
    names.Add(name);
    return TagPart::Attribute;
}
