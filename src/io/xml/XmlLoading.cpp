/*
 * Fills an item from an XML document. Load turns the input into UTF-8 without carriage returns,
 * then the parser reports tags and texts to a builder, which keeps the innermost open element and
 * hangs new ones below it. The other loaders all go through Load: one tries to inflate the stream
 * first, another sets a file aside that could not be read whole.
 */
#include "core/files/NyFile.h"
#include "io/encodings/NyEncoding.h"
#include "io/streams/NyStdFileStream.h"
#include "io/streams/NyZLibStream.h"
#include "io/xml/NyMLParser.h"
#include "io/xml/NyXmlItem.h"

#include <algorithm>

namespace {

// Builds the tree of a document below its root element.
class XmlTreeBuilder : public NyMLParser {
public:
    explicit XmlTreeBuilder(NyXmlItem& rootItem)
        : root(rootItem)
    {
    }

    bool HasElement() const { return current != nullptr; }
    bool IsWhole() const { return isWhole; }

private:
    // A deeper tree could not be destroyed without running out of stack.
    static constexpr int MaxDepth = 1000;

    bool OnElement(const NyString& name, NyXmlAttributes& attributes, bool isClosing) override
    {
        if (isClosing)
            return CloseElement(name);
        // The root counts as 1, so an element at depth 1000 is accepted and one below it is not.
        if (++depth > MaxDepth)
            throw NyException::InvalidContents("Elements are nested too deep.");
        if (current) {
            current = &current->AddSubItem(std::unique_ptr<NyXmlItem>(new (blocks) NyXmlItem(name)));
        } else {
            // The caller's own item serves as the root, so only the elements below it are
            // allocated.
            current = &root;
            root.name = name;
        }
        if (!attributes.IsEmpty())
            current->attributes = std::move(attributes);
        return false;
    }

    // What follows the root element is not read.
    bool CloseElement(const NyString& name)
    {
        const auto isSame = [](const NyString& a, const NyString& b) {
            return a == b || NyStringUtils::CompareNoCase(a, b) == 0;
        };
        if (!current || !isSame(current->name, name))
            throw NyException::InvalidContents("Invalid closing element name.");
        // The true ends the parsing. The current element stays on the root, so HasElement still
        // holds afterwards.
        if (current == &root)
            return isWhole = true;
        current = current->parent;
        --depth;
        return false;
    }

    // All texts of an element become one.
    bool OnText(const NyString& text) override
    {
        // A shortcut only: trimming would leave nothing of it either, but would cost a copy.
        if (text == " ") // what stands between most tags
            return false;
        NyString trimmed = text;
        trimmed.Trim();
        if (trimmed.IsEmpty())
            return false;
        if (!current)
            throw NyException("Text outside of any element.");
        // The texts "one" and "two" on both sides of a child become "one two".
        if (!current->text.IsEmpty())
            current->text.Append(u' ');
        current->text.Append(trimmed);
        return false;
    }

    NyXmlItem& root;
    // It goes with the builder while the tree lives on. That works because a block stays until its
    // last place is free.
    XmlItemBlocks blocks;
    NyXmlItem* current = nullptr;
    int depth = 0;
    bool isWhole = false;
};

// Comments and declarations may follow the root element. Another tag tells that it was closed too early.
bool HasTag(std::string_view rest)
{
    for (std::size_t tag = 0; (tag = rest.find('<')) != rest.npos;) {
        rest.remove_prefix(tag);
        if (!rest.starts_with("<!") && !rest.starts_with("<?"))
            return true;
        const std::size_t end = rest.find(rest.starts_with("<!--") ? "-->" : ">");
        // Without an end the search gives npos, which is cut down to the size, so an unclosed
        // comment takes all that is left.
        rest.remove_prefix(std::min(end, rest.size()));
    }
    return false;
}

std::string FromUTF16(std::string_view document)
{
    const NySharedMemory bytes = NySharedMemory::Borrowed(document.data(), document.size());
    return NyString::FromWideBlock(bytes).ToUTF8String();
}

std::string WithoutCarriageReturns(std::string_view document)
{
    std::string kept(document);
    std::erase(kept, '\r');
    return kept;
}

} // namespace

NyXmlItem::Extent NyXmlItem::Load(NyStream& stream)
{
    Clear();
    std::string storage;
    std::string_view document = stream.ReadAll(storage);
    // These two bytes mark UTF-16 with the low byte first. The converted string is complete before
    // it replaces the storage, which the document may still refer to.
    if (document.starts_with("\xFF\xFE"))
        document = storage = FromUTF16(document);
    if (document.find('\r') != document.npos)
        document = storage = WithoutCarriageReturns(document);

    NyTextSource source(document, NyTextSource::Kind::Document);
    XmlTreeBuilder builder(*this);
    if (!builder.Parse(source))
        return NoMarkup;
    if (!builder.HasElement())
        throw NyException("The XML does not contain any elements.");
    // After <a></a><b/> the rest still holds a tag, so the document counts as read in part.
    return builder.IsWhole() && !HasTag(source.Rest()) ? WholeDocument : PartOfDocument;
}

NyXmlItem::Extent NyXmlItem::LoadFromFile(const NyString& path)
{
    NyStdFileStream file(path, NyStdFileStream::OpenRead);
    return Load(file);
}

NyXmlItem::Extent NyXmlItem::LoadCompressed(NyStream& stream)
{
    const std::int64_t start = stream.GetPosition();
    try {
        NyZLibStream inflated(stream, NyZLibStream::Inflate);
        // An extent of zero leads to the second reading just as an exception does. Load clears the
        // item first, so nothing of this attempt remains.
        if (const Extent extent = Load(inflated))
            return extent;
    } catch (const NyException&) {
        // Nothing marks a compressed document: another one fails here, and is read again below.
    }
    stream.Seek(start);
    return Load(stream);
}

NyString NyXmlItem::LoadToChange(const NyString& path)
{
    Clear();
    if (NyFile::IsMissing(path))
        return {};
    try {
        if (LoadFromFile(path) == WholeDocument)
            return {};
    } catch (const NyException& failure) {
        // A file that could not be opened must stay where it is, so this failure goes to the
        // caller.
        if (failure.code == NyError::Open) // it may be fine
            throw;
    }
    // A failed or partial reading may have left elements here. The caller gets an empty item and
    // the result of setting the file aside.
    Clear();
    return NyFile::SetAside(NyFile::FollowLinks(path)); // the links lead to the new file then
}
