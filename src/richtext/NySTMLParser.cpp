/*
 * Builds a document while its markup is read: tags change a state, and text and objects are
 * appended according to it. The state consists of the container that receives content, the
 * paragraph open in it, the open rows, and the stacks of fonts, colours and alphas. OnElement
 * either records a tag into a tag set or gives it to Handle, which tries looks, paragraphs, tables
 * and objects before it turns to the tag sets. Replayed tags go through Handle too, and so act
 * like those in the markup.
 */
#include "richtext/NySTMLParser.h"

#include "io/xml/NyAttributeReader.h"

namespace {

// Markup comes from files too: these bound the stack and the time that it can take.
constexpr int MaxNesting = 64; // of rows, and of tag sets
// Counted over the whole life of a parser. The nesting alone is no sufficient bound: twenty sets
// that each name the next one twice would replay more than a million tags.
constexpr int MaxReplayedTags = 100000;

// In the order of NyStdFont, and of the horizontal NyTextFlags.
constexpr std::string_view FontElements[]{"normal", "b", "i", "s", "l1", "l2", "l3", "l4"};
constexpr std::string_view AlignmentElements[]{"left", "center", "right", "justify"};
constexpr std::string_view ColorElements[]{"cd", "clight", "cdark", "cred", "cgreen", "cblue"};
// Paired by position with the names above, so a new colour must go to the same place in both
// lists: cred and Red are both at index 3.
constexpr NyStdColor ColorsOfElements[]{NyStdColor::Text, NyStdColor::Light, NyStdColor::Dark,
    NyStdColor::Red, NyStdColor::Green, NyStdColor::Blue};

bool Is(const NyString& name, const NyString& element)
{
    return NyStringUtils::CompareNoCase(name, element) == 0;
}

NyStdIcon GetBullet(int size)
{
    if (size == 1)
        return NyStdIcon::Bullet1;
    return size == 2 ? NyStdIcon::Bullet2 : NyStdIcon::Bullet3;
}

template <class T>
void PushOrPop(std::vector<T>& stack, T value, bool isClosing)
{
    // The value matters only for an opening tag. A closing tag too many finds the stack empty and
    // changes nothing.
    if (!isClosing)
        stack.push_back(value);
    else if (!stack.empty())
        stack.pop_back();
}

template <class T>
std::optional<T> TopOf(const std::vector<T>& stack)
{
    return stack.empty() ? std::nullopt : std::optional(stack.back());
}

} // namespace

bool NySTMLParser::OnText(const NyString& text)
{
    // Text is not recorded: within a tag set it goes to the paragraph as it does elsewhere.
    if (container)
        GetParagraph().AppendText(text);
    return false;
}

bool NySTMLParser::OnElement(const NyString& name, NyXmlAttributes& attributes, bool isClosing)
{
    // This comes before the recording, so no set ever contains a tagset tag. One that opens within
    // another takes over the recording.
    if (Is(name, "tagset")) {
        NyString setName;
        NyAttributeReader(attributes).Read("name", setName);
        // A name that exists already gets a further set, and both are replayed. The pointer stays
        // valid when sets are added, because a multimap does not move its elements.
        recording = isClosing ? nullptr : &tagSets.emplace(setName, TagSet())->second;
    } else if (recording) {
        recording->tags.push_back({name, attributes, isClosing});
    } else {
        Handle(name, attributes, isClosing);
    }
    return false;
}

void NySTMLParser::Handle(const NyString& name, const NyXmlAttributes& attributes, bool isClosing)
{
    const NyAttributeReader reader(attributes);
    // The first to know the name ends the search, so the opening tag of a built-in element never
    // reaches a tag set of the same name.
    const bool isKnown = HandleLook(name, reader, isClosing) || HandleParagraph(name, reader, isClosing)
        || HandleTable(name, reader, isClosing) || (!isClosing && OpenObject(name, reader));
    if (!isKnown)
        ReplayTagSets(name, isClosing);
}

// ---- Text

bool NySTMLParser::HandleLook(const NyString& name, const NyAttributeReader& attributes, bool isClosing)
{
    if (const int font = FindIdentifier(FontElements, name); font >= 0) {
        PushOrPop(fonts, static_cast<NyStdFont>(font), isClosing);
    } else if (const int color = FindIdentifier(ColorElements, name); color >= 0) {
        PushOrPop(colors, ColorsOfElements[color], isClosing);
    } else if (Is(name, "alpha")) {
        // An alpha without a value is pushed as 255, so that its closing tag removes this one and
        // not an outer one.
        std::uint8_t alpha = 255;
        attributes.Read("value", alpha);
        PushOrPop(alphas, alpha, isClosing);
    } else if (Is(name, "ci")) {
        highlightDepth += isClosing ? -1 : 1;
    } else {
        return false;
    }
    // Between cells only the stacks change, and the next paragraph takes its look from them. In a
    // container without an open paragraph, this starts one.
    if (container)
        GetParagraph().SetLook(GetLook());
    return true;
}

NySTMLLook NySTMLParser::GetLook() const
{
    return {TopOf(fonts), TopOf(colors), TopOf(alphas).value_or(255), highlightDepth > 0};
}

bool NySTMLParser::HandleParagraph(const NyString& name, const NyAttributeReader& attributes, bool isClosing)
{
    const int named = FindIdentifier(AlignmentElements, name);
    if (named < 0 && !Is(name, "p"))
        return false;
    // Opening and closing tags both end the current paragraph. Text after a closing tag starts a
    // new one, with the alignment that still holds.
    paragraph = nullptr;
    if (isClosing)
        return true;
    if (named >= 0)
        alignment = named;
    if (container)
        NewParagraph().ReadAttributes(attributes);
    return true;
}

NySTMLParagraph& NySTMLParser::NewParagraph()
{
    // Needs a container, which the callers check. The index of an alignment element serves as the
    // flag itself.
    const int flags = document.isSingleLine ? alignment | NyTextFlags::SingleLine : alignment;
    paragraph = &container->Append<NySTMLParagraph>(flags, GetLook());
    return *paragraph;
}

// ---- Objects

// A rule ends the paragraph above it. After a rectangle or an indicator that paragraph goes on.
bool NySTMLParser::OpenObject(const NyString& name, const NyAttributeReader& attributes)
{
    constexpr std::string_view Elements[]{"img", "hline", "rectangle", "indicator"};
    enum { Image, Line, Rectangle, Indicator };
    const int element = FindIdentifier(Elements, name);
    // Without a container a known object is dropped, but it still counts as known, so no tag set
    // is searched for it.
    if (element < 0 || !container)
        return element >= 0;

    if (element == Image) {
        auto image = std::make_unique<NySTMLImage>();
        image->ReadAttributes(attributes);
        GetParagraph().AppendObject(std::move(image));
    } else if (element == Line) {
        container->Append<NySTMLLine>().ReadAttributes(attributes);
        paragraph = nullptr;
    } else if (element == Rectangle) {
        container->Append<NySTMLRectangle>().ReadAttributes(attributes);
    } else {
        container->Append<NySTMLIndicator>().ReadAttributes(attributes);
    }
    return true;
}

// ---- Rows and cells

bool NySTMLParser::HandleTable(const NyString& name, const NyAttributeReader& attributes, bool isClosing)
{
    if (Is(name, "tr")) {
        // Ends the innermost row, whether tr or li has opened it. Without an open row, a closing
        // tr does nothing.
        if (isClosing && !rows.IsEmpty())
            CloseRow();
        else if (!isClosing && container)
            OpenRow().ReadAttributes(attributes);
    } else if (Is(name, "li")) {
        if (isClosing)
            CloseRow();
        else if (container)
            OpenListItem(attributes);
    } else if (!Is(name, "td")) {
        return false;
    } else if (!rows.IsEmpty()) {
        // A new cell needs no closing tag before it, as entering it leaves the old one. After a
        // closing tag, content is dropped until the next cell.
        NySTMLTableCell* const cell = isClosing ? nullptr : &rows.Last()->AppendCell();
        if (cell)
            cell->ReadAttributes(attributes);
        Enter(cell);
    }
    return true;
}

void NySTMLParser::Enter(NySTMLContainer* entered)
{
    container = entered;
    paragraph = nullptr;
}

NySTMLTableRow& NySTMLParser::OpenRow()
{
    if (rows.Count() == MaxNesting)
        throw NyException::InvalidContents("Rows are nested too deeply.");
    // The row has to be appended first, since Enter then takes the container away until a cell
    // opens.
    rows.Append(&container->Append<NySTMLTableRow>());
    Enter(nullptr);
    return *rows.Last();
}

void NySTMLParser::OpenListItem(const NyAttributeReader& attributes)
{
    NySTMLTableRow& row = OpenRow();
    NySTMLTableCell& bullet = row.AppendCell();
    bullet.isAutoSize = true;
    bullet.verticalAlign = NyVerticalObjectLayout::Center;
    bullet.Append<NySTMLImage>(GetBullet(attributes.GetInteger("size").value_or(2)));
    // This cell keeps its default of 0 percent, and as the only one that shares it gets all the
    // width that the bullet leaves.
    Enter(&row.AppendCell());
}

// Throws when none is open.
void NySTMLParser::CloseRow()
{
    rows.RemoveAt(rows.Count() - 1);
    // A row opens only inside a cell, which is still the last one of the outer row when the inner
    // row closes. Content therefore goes on where the inner row began.
    if (rows.IsEmpty())
        Enter(&document);
    else
        Enter(rows.Last()->GetLastCell());
}

// ---- Tag sets

// A set that is already being replayed is skipped, so one that names itself comes to an end.
void NySTMLParser::ReplayTagSets(const NyString& name, bool isClosing)
{
    if (replayDepth == MaxNesting)
        return;
    ++replayDepth;
    const auto [first, end] = tagSets.equal_range(name);
    for (auto entry = first; entry != end && replayedTags < MaxReplayedTags; ++entry) {
        TagSet& set = entry->second;
        // Sets count like tags, so that empty ones use up the limit too.
        ++replayedTags;
        if (std::exchange(set.isReplaying, true))
            continue;
        Replay(set, isClosing);
        set.isReplaying = false;
    }
    --replayDepth;
}

// Its closing tag closes what it has opened, from the last to the first.
void NySTMLParser::Replay(const TagSet& set, bool isClosing)
{
    const std::size_t count = set.tags.size();
    for (std::size_t i = 0; i < count && replayedTags < MaxReplayedTags; ++i, ++replayedTags) {
        // A set of b and cred is closed as cred, then b. Closing tags that were recorded have
        // opened nothing and are passed over.
        const Tag& tag = set.tags[isClosing ? count - 1 - i : i];
        if (!isClosing || !tag.isClosing)
            Handle(tag.name, tag.attributes, isClosing || tag.isClosing);
    }
}
