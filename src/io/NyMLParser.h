#pragma once

#include "core/NyObject.h"
#include "io/NyTextSource.h"
#include "io/NyXmlItem.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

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

    // Words come again and again in a document: equal ones share their characters.
    class RecentWords {
    public:
        // The word must not be empty.
        const NyString& Get(std::string_view utf8)
        {
            Entry& entry = entries[(utf8.size() + 7u * utf8.front() + 31u * utf8.back()) % entries.size()];
            if (entry.utf8 != utf8)
                entry = {std::string(utf8), NyString::FromUTF8(utf8)};
            return entry.text;
        }

    private:
        struct Entry {
            std::string utf8;
            NyString text;
        };
        std::array<Entry, 256> entries;
    };

    bool ReadMarkup(NyTextSource& source);
    bool ReadStartTag(NyTextSource& source);
    bool ReadEndTag(NyTextSource& source);
    void ReadDeclaration(NyTextSource& source);
    TagEnd ReadAttributes(NyTextSource& source);
    std::optional<TagEnd> ReadNewName(NyTextSource& source);
    NyString Decode(std::string_view utf8);
    NyString DecodeName(std::string_view utf8);
    bool SkipKnownName(NyTextSource& source);
    void LearnName(std::string_view utf8);
    void SortAttributes();

    RecentWords words;
    Attributes attributes;

    // Elements of one name are often alike. These are the attributes' names that the last one had, in the
    // order of the markup, and mostly those of the next one too.
    struct KnownName {
        std::string utf8;
        NyString name;
        bool isSorted; // it and all before it
    };
    using KnownNames = std::vector<KnownName>;
    std::array<KnownNames, 64> namesByTag; // by the first letter of the element's name
    KnownNames* knownNames = nullptr;      // those of the element that is read
};
