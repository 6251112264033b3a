/*
 * Writes an item and its descendants as an XML document. The writer gathers UTF-8 text, goes down
 * the tree recursively, and passes the text on through the codec of the chosen encoding whenever a
 * block is full. The final Flush sends what is left, so it has to follow the last Write. Escaping
 * happens while values and contents are appended, but names go out as they are.
 */
#include "io/encodings/NyEncoding.h"
#include "io/streams/NyStdFileStream.h"
#include "io/streams/NyZLibStream.h"
#include "io/xml/ByteSearch.h"
#include "io/xml/NyXmlItem.h"
#include "io/xml/XmlEntities.h"

#include <algorithm>

namespace {

void AppendEscaped(std::string& utf8, const NyString& text)
{
    const std::size_t start = utf8.size();
    text.AppendUTF8To(utf8);
    const char* const end = utf8.data() + utf8.size();
    // Comparing single bytes is enough: in UTF-8 the bytes of a character beyond ASCII are all
    // 0x80 or above, so none of them can look like a special one.
    const char* const special = FindByte(utf8.data() + start, end, [](__m128i bytes) {
        __m128i needsReference = IsEqual(bytes, '\0');
#pragma GCC unroll 6 // with the characters as constants
        for (const XmlEntity& entity : XmlEntities)
            needsReference = _mm_or_si128(needsReference, IsEqual(bytes, entity.character));
        return needsReference;
    });
    // Texts without special characters are done here, after one conversion and one search.
    if (special == end)
        return;

    // A copy, because the references are longer than their characters and would overwrite what is
    // still to be read.
    const std::string rest(special, end);
    utf8.resize(utf8.size() - rest.size());
    for (const char c : rest) {
        const auto* const entity = std::ranges::find(XmlEntities, c, &XmlEntity::character);
        if (entity != std::end(XmlEntities))
            utf8 += entity->reference;
        else if (c != '\0') // no document can hold one
            utf8 += c;
    }
}

// Past so many characters of a text in UTF-8. One beyond 16 bits counts twice, as in NyString.
std::size_t SkipCharacters(std::string_view utf8, std::size_t position, int count)
{
    // It may stop inside a character, just after its first byte. The search for a space that
    // follows is not harmed, as no such character contains one.
    for (; position < utf8.size() && count > 0; ++position) {
        const auto byte = static_cast<std::uint8_t>(utf8[position]);
        const bool isStart = (byte & 0xC0) != 0x80;
        if (isStart)
            count -= byte >= 0xF0 ? 2 : 1;
    }
    return position;
}

// Builds the text of a document in UTF-8 and hands it on in blocks.
class XmlWriter {
public:
    XmlWriter(NyStream& documentStream, NyXmlLayout layout, const NyString& encoding)
        : stream(documentStream)
        , codec(NyEncoding::GetCodec(encoding))
        , isIndented(layout == NyXmlLayout::Indented)
    {
        // The header goes straight to the stream, so it has to come before any text is flushed.
        codec.WriteHeader(stream);
        text = "<?xml version=\"1.0\" encoding=\"" + encoding.ToUTF8String() + "\"?>\n";
    }

    void Write(const NyXmlItem& item, int depth = 0)
    {
        if (item.name.IsEmpty())
            throw NyException("XML entity cannot have empty name.");

        Indent(depth);
        text += '<';
        item.name.AppendUTF8To(text);
        for (int i = 0; i < item.attributes.Count(); ++i) {
            text += ' ';
            item.attributes.Name(i).AppendUTF8To(text);
            text += "=\"";
            AppendEscaped(text, item.attributes.Value(i));
            text += '"';
        }
        if (item.children.IsEmpty() && item.text.IsEmpty()) {
            text += "/>";
            return EndElement(depth);
        }

        text += isIndented ? ">\n" : ">";
        WriteContent(item.text, depth + 1);
        // Below 32 levels the indentation stops growing, though the elements still nest.
        for (const auto& child : item.children)
            Write(*child, std::min(depth + 1, MaxIndentation));
        Indent(depth);
        text += "</";
        item.name.AppendUTF8To(text);
        text += '>';
        EndElement(depth);
    }

    void Flush()
    {
        // The text is in UTF-8 already and needs no conversion then.
        if (&codec == &NyEncoding::GetCodec("utf-8")) {
            stream.Write(text.data(), text.size());
        } else {
            const NySharedMemory bytes = codec.Encode(NyString::FromUTF8(text));
            stream.Write(bytes.Data(), bytes.Size());
        }
        text.clear();
    }

private:
    static constexpr int MaxIndentation = 32;
    static constexpr int ShortestFullLine = 60;
    static constexpr std::size_t BlockSize = 32768;

    // Lines are broken at a space, which a line end replaces.
    void WriteContent(const NyString& content, int depth)
    {
        if (!isIndented)
            return AppendEscaped(text, content);
        std::string escaped;
        AppendEscaped(escaped, content);
        // With spaces at 20, 58 and 65, the search begins at 60, the line ends at 65 and the next
        // one starts at 66. Without a further space the line takes all that is left. References
        // count with their full length, as the text is escaped before it is broken.
        for (std::size_t start = 0; start < escaped.size();) {
            const std::size_t full = SkipCharacters(escaped, start, ShortestFullLine);
            const std::size_t end = std::min(escaped.find(' ', full), escaped.size());
            Indent(depth);
            text.append(escaped, start, end - start);
            text += '\n';
            start = end + 1;
        }
    }

    void Indent(int depth)
    {
        if (isIndented)
            text.append(static_cast<std::size_t>(depth), '\t');
    }

    void EndElement(int depth)
    {
        // The compact layout still ends a line after the root and after each of its direct
        // children.
        if (isIndented || depth <= 1)
            text += '\n';
        // Flushing only between elements keeps a block from ending inside a character, which the
        // conversion could not handle.
        if (text.size() >= BlockSize)
            Flush();
    }

    NyStream& stream;
    const NyEncoding::Codec& codec;
    const bool isIndented;
    std::string text;
};

} // namespace

void NyXmlItem::WriteDocument(NyStream& stream, NyXmlLayout layout, const NyString& encoding) const
{
    XmlWriter writer(stream, layout, encoding);
    writer.Write(*this);
    writer.Flush();
}

void NyXmlItem::SaveToFile(const NyString& path, NyXmlLayout layout, const NyString& encoding) const
{
    NyStdFileStream file(path, NyStdFileStream::OpenCreate);
    WriteDocument(file, layout, encoding);
    file.Close();
}

void NyXmlItem::SaveCompressed(NyStream& stream, const NyString& encoding) const
{
    NyZLibStream deflated(stream, NyZLibStream::Deflate);
    WriteDocument(deflated, NyXmlLayout::Compact, encoding);
    // The deflater writes its last bytes here, after the writer has handed over all text.
    deflated.Finish();
}
