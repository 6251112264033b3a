/*
 * Gathers encoded text in a buffer that goes to the target once it holds 16384 bytes, or when
 * Close is called.
 */
#include "io/encodings/NyTextWriter.h"

#include "io/streams/NyStream.h"

NyTextWriter::NyTextWriter(NyStream& textTarget, const NyString& encoding)
    : target(textTarget)
    , codec(NyEncoding::GetCodec(encoding))
{
    codec.WriteHeader(target);
}

void NyTextWriter::Write(const NyString& text)
{
    constexpr std::size_t BlockSize = 16384;
    codec.Append(text, buffer);
    if (buffer.size() >= BlockSize)
        Close();
}

void NyTextWriter::WriteLine(const NyString& text)
{
    Write(text);
    Write("\n");
}

void NyTextWriter::Close()
{
    if (!buffer.empty())
        target.Write(buffer.data(), buffer.size());
    // Emptied after the write, so that writing may go on after Close.
    buffer.clear();
}
