/*
 * Holds the three built-in codecs and the look-up that picks a codec by name, falling back on the
 * table of code pages. The codecs have no state of their own, so GetCodec hands out references to
 * shared constants. Append is the basic conversion of a codec, and the general Encode builds on
 * it.
 */
#include "io/encodings/NyEncoding.h"

#include "core/NyException.h"
#include "core/text/NyStringUtils.h"
#include "io/encodings/CodePages.h"
#include "io/streams/NyStream.h"

namespace {

class ASCIICodec final : public NyEncoding::Codec {
public:
    NyString Name() const override { return "ascii"; }
    NyString Decode(const NySharedMemory& bytes) const override { return NyString::FromAnsiBlock(bytes); }
    NySharedMemory Encode(const NyString& text, bool terminate) const override
    {
        return text.ToAnsiCopy(terminate);
    }
    void Append(const NyString& text, std::string& bytes) const override
    {
        for (int i = 0; i < text.Length(); ++i)
            bytes.push_back(static_cast<char>(text[i]));
    }
};

class UTF8Codec final : public NyEncoding::Codec {
public:
    NyString Name() const override { return "utf8"; }
    NyString Decode(const NySharedMemory& bytes) const override { return NyString::FromUTF8(bytes.Text()); }
    void Append(const NyString& text, std::string& bytes) const override { text.AppendUTF8To(bytes); }
};

// Little-endian.
class UTF16Codec final : public NyEncoding::Codec {
public:
    NyString Name() const override { return "utf16"; }
    NyString Decode(const NySharedMemory& bytes) const override { return NyString::FromWideBlock(bytes); }
    NySharedMemory Encode(const NyString& text, bool terminate) const override
    {
        return text.ToWideCopy(terminate);
    }
    // Takes two bytes from the stream even when they turn out not to be the mark, so the text
    // starts right after it.
    void ReadHeader(NyStream& stream) const override
    {
        if (stream.ReadLittleEndian<char16_t>() != ByteOrderMark)
            throw NyException("Invalid file contents. Invalid UTF-16 header.");
    }
    void WriteHeader(NyStream& stream) const override { stream.WriteLittleEndian(ByteOrderMark); }
    // Readers step by whole units, so the byte 0x0A inside U+010A is not mistaken for a line feed.
    std::size_t GetUnitSize() const override { return sizeof(char16_t); }
    void Append(const NyString& text, std::string& bytes) const override { bytes += text.ToWide().Text(); }

private:
    static constexpr char16_t ByteOrderMark = 0xFEFF;
};

// Constant initialization makes these usable from the constructors of other static objects,
// whatever their order.
constinit const ASCIICodec asciiCodec;
constinit const UTF8Codec utf8Codec;
constinit const UTF16Codec utf16Codec;

bool IsOneOf(const NyString& name, const NyString& first, const NyString& second)
{
    return NyStringUtils::CompareNoCase(name, first) == 0 || NyStringUtils::CompareNoCase(name, second) == 0;
}

} // namespace

// Suits encodings with one-byte units, as the zero it adds is a single byte. UTF-16 therefore has
// its own version.
NySharedMemory NyEncoding::Codec::Encode(const NyString& text, bool terminate) const
{
    std::string bytes;
    Append(text, bytes);
    // The string keeps a zero behind its last byte, so "abc" gives a size of 3, or 4 with the
    // terminator.
    return NySharedMemory(bytes.c_str(), bytes.size() + terminate);
}

const NyEncoding::Codec& NyEncoding::GetCodec(const NyString& encoding)
{
    if (encoding.IsEmpty())
        return asciiCodec;
    if (IsOneOf(encoding, "utf8", "utf-8"))
        return utf8Codec;
    if (IsOneOf(encoding, "utf16", "utf-16"))
        return utf16Codec;
    for (const TableCodec& page : GetCodePages()) {
        if (page.HasName(encoding))
            return page;
    }
    throw NyException("No codec found for encoding {0}.", encoding);
}
