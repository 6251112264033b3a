#include "io/NyEncoding.h"

#include "core/NyException.h"
#include "core/NyStringUtils.h"
#include "core/UTF8.h"
#include "io/CodePages.h"
#include "io/DecodeLine.h"
#include "io/NyStream.h"

namespace {

struct UTF8Decoder : NyUTF8Decoder {
    bool KeepsPlainText() const { return !IsPending(); }
};

class UTF16Decoder {
public:
    static constexpr bool KeepsPlainText() { return false; }
    template <class Emit>
    void Push(char byte, Emit&& emit)
    {
        unit = static_cast<char16_t>(unit >> 8 | static_cast<std::uint8_t>(byte) << 8);
        isHalf = !isHalf;
        if (!isHalf)
            emit(unit);
    }

private:
    char16_t unit = 0;
    bool isHalf = false;
};

class ASCIICodec final : public NyEncoding::Codec {
public:
    NyString Name() const override { return "ascii"; }
    NyString Decode(const NySharedMemory& bytes) const override { return NyString::FromAnsiBlock(bytes); }
    NySharedMemory Encode(const NyString& text, bool terminate) const override
    {
        return text.ToAnsiCopy(terminate);
    }
    bool ReadLine(NyTextReader& reader, NyString& line) const override
    {
        return DecodeLine(reader, line, SingleByteDecoder([](char byte) { return NyString::Widen(byte); }));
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
    bool ReadLine(NyTextReader& reader, NyString& line) const override
    {
        return DecodeLine(reader, line, UTF8Decoder());
    }
    void Append(const NyString& text, std::string& bytes) const override
    {
        text.WithCharacters([&](const auto* characters) {
            AppendCharacters(characters, static_cast<std::size_t>(text.Length()), bytes);
        });
    }

private:
    template <class Character>
    static void AppendCharacters(const Character* text, std::size_t length, std::string& bytes)
    {
        NyUTF8Encoder encoder;
        for (std::size_t i = 0; i < length; ++i) {
            if (!encoder.IsPending())
                i += AppendPlainText(bytes, text + i, length - i);
            if (i < length)
                encoder.Push(NyString::Widen(text[i]),
                    [&](std::uint8_t byte) { bytes.push_back(static_cast<char>(byte)); });
        }
    }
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
    void ReadHeader(NyStream& stream) const override
    {
        if (stream.ReadLittleEndian<char16_t>() != ByteOrderMark)
            throw NyException("Invalid file contents. Invalid UTF-16 header.");
    }
    void WriteHeader(NyStream& stream) const override { stream.WriteLittleEndian(ByteOrderMark); }
    bool ReadLine(NyTextReader& reader, NyString& line) const override
    {
        return DecodeLine(reader, line, UTF16Decoder());
    }
    void Append(const NyString& text, std::string& bytes) const override { bytes += text.ToWide().Text(); }

private:
    static constexpr char16_t ByteOrderMark = 0xFEFF;
};

constinit const ASCIICodec asciiCodec;
constinit const UTF8Codec utf8Codec;
constinit const UTF16Codec utf16Codec;

bool IsOneOf(const NyString& name, const NyString& first, const NyString& second)
{
    return NyStringUtils::CompareNoCase(name, first) == 0 || NyStringUtils::CompareNoCase(name, second) == 0;
}

} // namespace

NySharedMemory NyEncoding::Codec::Encode(const NyString& text, bool terminate) const
{
    std::string bytes;
    Append(text, bytes);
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
