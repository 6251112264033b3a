#pragma once

#include "graphics/NyTextLayout.h"
#include "io/xml/NyMLParser.h"
#include "richtext/NySTMLParagraph.h"
#include "richtext/NySTMLTableRow.h"

#include <map>

// Appends to a document what markup describes. Names compare without case, and unknown ones are ignored.
//
//     normal b i s l1 l2 l3 l4            fonts
//     cd clight cdark cred cgreen cblue   colours; `alpha value=128` fades, `ci` highlights
//     p left center right justify         paragraphs; an alignment holds until the next one
//     tr td li                            a row, a cell in it, a row with a bullet
//     img hline rectangle indicator       objects
//     tagset name=x                       records the tags up to its end; <x> and </x> then stand for them
//
// A closing tag of a font ends the latest font, whichever it was, and so does that of a colour.
class NySTMLParser : public NyMLParser {
public:
    explicit NySTMLParser(NySTML& built)
        : document(built)
        , container(&built)
    {
    }

private:
    struct Tag {
        NyString name;
        NyXmlAttributes attributes;
        bool isClosing;
    };
    struct TagSet {
        std::vector<Tag> tags;
        bool isReplaying = false;
    };
    struct NoCaseOrder {
        bool operator()(const NyString& a, const NyString& b) const
        {
            return NyStringUtils::CompareNoCase(a, b) < 0;
        }
    };

    bool OnElement(const NyString& name, NyXmlAttributes& attributes, bool isClosing) override;
    bool OnText(const NyString& text) override;

    void Handle(const NyString& name, const NyXmlAttributes& attributes, bool isClosing);
    // Each says whether the element was one of its kind.
    bool HandleLook(const NyString& name, const NyAttributeReader& attributes, bool isClosing);
    bool HandleParagraph(const NyString& name, const NyAttributeReader& attributes, bool isClosing);
    bool HandleTable(const NyString& name, const NyAttributeReader& attributes, bool isClosing);
    bool OpenObject(const NyString& name, const NyAttributeReader& attributes);
    void ReplayTagSets(const NyString& name, bool isClosing);
    void Replay(const TagSet& set, bool isClosing);

    NySTMLLook GetLook() const;
    NySTMLParagraph& NewParagraph();
    NySTMLParagraph& GetParagraph() { return paragraph ? *paragraph : NewParagraph(); }
    void Enter(NySTMLContainer* entered);
    NySTMLTableRow& OpenRow();
    void OpenListItem(const NyAttributeReader& attributes);
    void CloseRow();

    NySTML& document;
    NySTMLContainer* container;           // null between the cells of a row: what comes there is dropped
    NySTMLParagraph* paragraph = nullptr; // that text goes to
    NyList<NySTMLTableRow*> rows;         // that are open
    int alignment = NyTextFlags::Justify;

    std::vector<NyStdFont> fonts;
    std::vector<NyStdColor> colors;
    std::vector<std::uint8_t> alphas;
    int highlightDepth = 0;

    std::multimap<NyString, TagSet, NoCaseOrder> tagSets; // those of one name in the order of their making
    TagSet* recording = nullptr;
    int replayDepth = 0;
    int replayedTags = 0;
};
