#include "core/NyFileReplacement.h"
#include "io/NyStdFileStream.h"
#include "io/NyTextWriter.h"
#include "io/NyXmlItem.h"
#include "io/NyZLibStream.h"
#include "io/XmlEntities.h"

#include <algorithm>

namespace {

bool IsEscaped(char16_t c)
{
    // One bit for each character: all that have an entity lie below 64.
    static constexpr std::uint64_t escaped = [] {
        std::uint64_t bits = 0;
        for (const XmlEntity& entity : XmlEntities)
            bits |= std::uint64_t{1} << static_cast<int>(entity.character);
        return bits;
    }();
    return c < 64 && (escaped >> c & 1);
}

void AppendText(std::u16string& to, const NyString& text)
{
    text.WithCharacters([&](const auto* characters) { to.append(characters, characters + text.Length()); });
}

void AppendEscaped(std::u16string& to, const NyString& text)
{
    text.WithCharacters([&](const auto* start) {
        const auto* const end = start + text.Length();
        for (;;) {
            const auto* const special = std::find_if(start, end, IsEscaped);
            to.append(start, special);
            if (special == end)
                return;
            const auto reference = std::ranges::find(XmlEntities, *special, &XmlEntity::character)->reference;
            to.append(reference.begin(), reference.end());
            start = special + 1;
        }
    });
}

// Writes the elements of a document. Both layouts read back alike.
class XmlWriter {
public:
    XmlWriter(NyTextWriter& documentWriter, NyXmlLayout layout)
        : writer(documentWriter)
        , isIndented(layout == NyXmlLayout::Indented)
    {
    }

    void WriteDocument(const NyXmlItem& root)
    {
        Write(root, 0);
        Flush();
    }

private:
    static constexpr int MaxIndentation = 32;
    static constexpr std::size_t ShortestFullLine = 60;
    static constexpr std::size_t BlockSize = 8192;

    void Write(const NyXmlItem& item, int depth)
    {
        if (item.name.IsEmpty())
            throw NyException("XML entity cannot have empty name.");

        Indent(depth);
        text += u'<';
        AppendText(text, item.name);
        for (const NyAttribute& attribute : item.attributes) {
            text += u' ';
            AppendText(text, attribute.name);
            text += u"=\"";
            AppendEscaped(text, attribute.value);
            text += u'"';
        }
        if (item.children.IsEmpty() && item.text.IsEmpty()) {
            text += u"/>";
            return EndElement(depth);
        }

        text += isIndented ? u">\n" : u">";
        WriteContent(item.text, depth + 1);
        for (const auto& child : item.children)
            Write(*child, std::min(depth + 1, MaxIndentation));
        Indent(depth);
        text += u"</";
        AppendText(text, item.name);
        text += u'>';
        EndElement(depth);
    }

    // Lines are broken at a space, which a line end replaces.
    void WriteContent(const NyString& content, int depth)
    {
        if (!isIndented)
            return AppendEscaped(text, content);
        std::u16string escaped;
        AppendEscaped(escaped, content);
        for (std::size_t start = 0; start < escaped.size();) {
            const std::size_t end = std::min(escaped.find(u' ', start + ShortestFullLine), escaped.size());
            Indent(depth);
            text.append(escaped, start, end - start);
            text += u'\n';
            start = end + 1;
        }
    }

    void Indent(int depth)
    {
        if (isIndented)
            text.append(static_cast<std::size_t>(depth), u'\t');
    }

    void EndElement(int depth)
    {
        if (isIndented || depth <= 1)
            text += u'\n';
        if (text.size() >= BlockSize)
            Flush();
    }

    void Flush()
    {
        writer.Write(NyString(std::u16string_view(text)));
        text.clear();
    }

    NyTextWriter& writer;
    const bool isIndented;
    std::u16string text;
};

} // namespace

void NyXmlItem::WriteDocument(NyStream& stream, NyXmlLayout layout, const NyString& encoding) const
{
    NyTextWriter writer(stream, encoding);
    writer.WriteLine(FormatText("<?xml version=\"1.0\" encoding=\"{0}\"?>", encoding));
    XmlWriter(writer, layout).WriteDocument(*this);
    writer.Close();
}

void NyXmlItem::SaveToFile(const NyString& path, NyXmlLayout layout, const NyString& encoding) const
{
    NyFileReplacement replacement(path);
    NyStdFileStream file(replacement.GetPath(), NyStdFileStream::OpenReadWrite);
    WriteDocument(file, layout, encoding);
    file.Close();
    replacement.Commit();
}

void NyXmlItem::SaveCompressed(NyStream& stream, const NyString& encoding) const
{
    NyZLibStream deflated(stream, NyZLibStream::Deflate);
    WriteDocument(deflated, NyXmlLayout::Compact, encoding);
    deflated.Finish();
}
