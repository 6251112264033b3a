/*
 * Turns a tree of items into XML text. XmlWriter walks the tree depth first and gathers UTF-8 in
 * one string, which it passes on in the wanted encoding when an element ends and the string has
 * reached the block size. Constructing it sends the codec's header straight to the stream, ahead
 * of all gathered text, and a last Flush is needed for what remains. Contents and attribute values
 * pass through AppendEscaped, which copies a plain start in bulk and treats the rest one character
 * at a time.
 */
#include "core/UTF8.h"
#include "io/NyEncoding.h"
#include "io/NyStdFileStream.h"
#include "io/NyXmlItem.h"
#include "io/NyZLibStream.h"
#include "io/XmlEntities.h"

#include <emmintrin.h>

#include <algorithm>

namespace {

// A set of characters below 64, one bit for each.
using CharacterSet = std::uint64_t;

// Those with a reference, and the zero, which no document can hold.
constexpr CharacterSet Special = [] {
    // Bit 0 stands for the zero. The character of an entity must be below 64, or the shift would
    // not compile in this constant.
    CharacterSet set = 1;
    for (const XmlEntity& entity : XmlEntities)
        set |= CharacterSet{1} << static_cast<int>(entity.character);
    return set;
}();

constexpr bool IsSpecial(char16_t c)
{
    // The range is tested first because a shift by 64 or more is undefined.
    return c < 64 && (Special >> c & 1);
}

std::string_view ReferenceTo(char16_t character)
{
    // The character must be in XmlEntities, since the result of the search is used unchecked. The
    // zero is special too, but has no entry, so callers drop it before.
    return std::ranges::find(XmlEntities, character, &XmlEntity::character)->reference;
}

// Copies characters that are one byte and nothing else, as most are, and returns their number.
template <class Character>
std::size_t CopyPlain(const Character* from, std::size_t size, char* to)
{
    std::size_t i = 0;
    if constexpr (sizeof(Character) == 2) {
        for (; i + 16 <= size; i += 16) {
            const __m128i* const units = reinterpret_cast<const __m128i*>(from + i);
            // Units above 0xFF become 0 or 0xFF, which are not plain either.
            const __m128i bytes = _mm_packus_epi16(_mm_loadu_si128(units), _mm_loadu_si128(units + 1));
            // The comparison is signed, so it finds control characters and 0x80 to 0xFF alike. A
            // tab or line end also stops this loop, but the one below still copies it.
            __m128i other = _mm_cmplt_epi8(bytes, _mm_set1_epi8(' ')); // from 0x80 they are negative
            for (const XmlEntity& entity : XmlEntities)
                other = _mm_or_si128(other, _mm_cmpeq_epi8(bytes, _mm_set1_epi8(entity.character)));
            if (_mm_movemask_epi8(other))
                break;
            _mm_storeu_si128(reinterpret_cast<__m128i*>(to + i), bytes);
        }
    }
    for (; i < size; ++i) {
        const char16_t c = NyString::Widen(from[i]);
        if (IsSpecial(c) || c >= 0x80)
            break;
        to[i] = static_cast<char>(c);
    }
    return i;
}

template <class Character>
void AppendEscaped(std::string& utf8, const Character* text, std::size_t length)
{
    const std::size_t start = utf8.size();
    // Makes room for the case that all characters are plain, then cuts back to those that were.
    // What follows is appended.
    utf8.resize(start + length);
    std::size_t i = CopyPlain(text, length, utf8.data() + start);
    utf8.resize(start + i);

    NyUTF8Encoder encoder;
    for (; i < length; ++i) {
        const char16_t c = NyString::Widen(text[i]);
        if (c == 0)
            continue;
        if (!encoder.IsPending() && IsSpecial(c))
            utf8 += ReferenceTo(c);
        else
            encoder.Push(c, [&](std::uint8_t byte) { utf8.push_back(static_cast<char>(byte)); });
    }
}

void AppendEscaped(std::string& utf8, const NyString& text)
{
    text.WithCharacters([&](const auto* characters) {
        AppendEscaped(utf8, characters, static_cast<std::size_t>(text.Length()));
    });
}

// Builds the text of a document in UTF-8 and hands it on in blocks.
class XmlWriter {
public:
    XmlWriter(NyStream& documentStream, NyXmlLayout layout, const NyString& encoding)
        : stream(documentStream)
        , codec(NyEncoding::GetCodec(encoding))
        , isIndented(layout == NyXmlLayout::Indented)
    {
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
        for (const NyAttribute& attribute : item.attributes) {
            text += ' ';
            attribute.name.AppendUTF8To(text);
            text += "=\"";
            AppendEscaped(text, attribute.value);
            text += '"';
        }
        if (item.children.IsEmpty() && item.text.IsEmpty()) {
            text += "/>";
            return EndElement(depth);
        }

        text += isIndented ? ">\n" : ">";
        WriteContent(item.text, depth + 1);
        // The limit holds for the tabs alone: deeper elements are still written, but indented like
        // those at 32.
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
        // UTF-8 goes out as it is. For other encodings each block is decoded by itself, which
        // works because Flush is called after the end of an element and so never splits the bytes
        // of a character.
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
    static constexpr std::size_t ShortestFullLine = 60;
    static constexpr std::size_t BlockSize = 32768;

    // Lines are broken at a space, which a line end replaces.
    void WriteContent(const NyString& content, int depth)
    {
        if (!isIndented)
            return AppendEscaped(text, content);
        std::string escaped;
        AppendEscaped(escaped, content);
        for (std::size_t start = 0; start < escaped.size();) {
            // Without a space from there on, find gives npos and min turns it into the end of the
            // text. With 130 bytes and spaces at 65 and 100, the lines hold bytes 0 to 64 and 66
            // to 129, as the second search starts at 126.
            const std::size_t end = std::min(escaped.find(' ', start + ShortestFullLine), escaped.size());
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
        // Compact text still gets a line end after the root and each of its direct children, at
        // depths 0 and 1.
        if (isIndented || depth <= 1)
            text += '\n';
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
    // Must come after the writer's last Flush, which still feeds the deflating stream.
    deflated.Finish();
}
