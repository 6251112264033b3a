#pragma once

#include "core/NyObject.h"
#include "io/NyTextSource.h"
#include "io/NyXmlItem.h"

#include <array>

// Reads markup and reports each tag and each text to the class that derives from it.
//
// It forgives much: unknown references stay as they are, declarations and comments are skipped, and nothing
// asks whether the tags match.
class NyMLParser : public NyObject {
public:
    using Attributes = NyNamedList<NyAttribute>;

    // Whether there was any markup.
    bool Parse(NyTextSource& source);

protected:
    // A tag that is opened and closed at once is reported twice. What is left of the attributes is forgotten.
    // True ends the parse, here and below.
    virtual bool OnElement(const NyString& name, Attributes& attributes, bool isClosing) = 0;
    // Each run of blanks has become one space.
    virtual bool OnText(const NyString&) { return false; }

private:
    enum class TagEnd { Open, Closed, QuestionMark };

    // The names of a document come again and again: their texts are kept and shared.
    class Names {
    public:
        const NyString& Get(std::string_view name);

    private:
        struct Entry {
            std::string name;
            NyString text;
        };
        std::array<Entry, 256> recent;
    };

    bool ReadMarkup(NyTextSource& source);
    bool ReadStartTag(NyTextSource& source);
    bool ReadEndTag(NyTextSource& source);
    void ReadDeclaration(NyTextSource& source);
    TagEnd ReadAttributes(NyTextSource& source);
    NyString ReadValue(NyTextSource& source);
    void SortAttributes();

    Names names;
    Attributes attributes;
};
