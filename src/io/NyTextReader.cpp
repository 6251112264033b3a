/*
 * Feeds a codec from a buffered source; the codec first reads its header straight from the source,
 * before any byte is buffered.
 */
#include "io/NyTextReader.h"

#include "io/NyStream.h"

NyTextReader::NyTextReader(NyStream& textSource, const NyString& encoding, std::size_t bufferSize)
    : source(textSource)
    , codec(&NyEncoding::GetCodec(encoding))
    , buffer(bufferSize)
{
    codec->ReadHeader(source);
}

std::string_view NyTextReader::GetUnread()
{
    if (position == fill) {
        fill = source.Read(buffer.data(), buffer.size());
        position = 0;
    }
    return {buffer.data() + position, fill - position};
}
