#pragma once

#include "core/NyObject.h"
#include "io/xml/NyTextSource.h"
#include "io/xml/XmlAttributeNames.h"

// Reads markup and reports each tag and each text to the class that derives from it.
//
// It forgives much: unknown references stay as they are, declarations and comments are skipped, and nothing
// asks whether the tags match.
class NyMLParser : public NyObject {
public:
    // Whether there was any markup.
    bool Parse(NyTextSource& source);

protected:
    // A tag that is opened and closed at once is reported twice. What is left of the attributes is forgotten.
    // True ends the parse, here and below.
    virtual bool OnElement(const NyString& name, NyXmlAttributes& attributes, bool isClosing) = 0;
    // Each run of blanks has become one space.
    virtual bool OnText(const NyString&) { return false; }

private:
    enum class TagPart { Attribute, End, ClosingEnd, QuestionMark };

    bool ReadMarkup(NyTextSource& source);
    bool ReadStartTag(NyTextSource& source);
    bool ReadEndTag(NyTextSource& source);
    void ReadDeclaration(NyTextSource& source);
    TagPart ReadAttributes(NyTextSource& source);
    TagPart ReadTagPart(NyTextSource& source);

    NyXmlAttributes tagAttributes; // of the tag that is read
    XmlAttributeNames names;
};
