/*
 * Collects the raw units of a line and decodes them together, so a UTF-8 character of several
 * bytes is never split.
 */
#include "io/encodings/NyTextReader.h"

#include "io/streams/NyStream.h"

NyTextReader::NyTextReader(NyStream& textSource, const NyString& encoding)
    : source(textSource)
    , codec(NyEncoding::GetCodec(encoding))
{
    codec.ReadHeader(source);
}

bool NyTextReader::ReadLine(NyString& line)
{
    const std::size_t unitSize = codec.GetUnitSize();
    std::string bytes;
    char16_t unit = 0;
    bool hasEnded = false;
    while (!(hasEnded = source.Read(&unit, unitSize) < unitSize) && unit != u'\n' && unit != 0) {
        if (unit != u'\r')
            bytes.append(reinterpret_cast<const char*>(&unit), unitSize);
    }
    line = codec.Decode(NySharedMemory::Borrowed(bytes.data(), bytes.size()));
    // A last line without a line feed still counts; only an empty rest means the end.
    return !hasEnded || !line.IsEmpty();
}
