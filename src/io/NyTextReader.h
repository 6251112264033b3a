#pragma once

#include "io/NyEncoding.h"

#include <cstdint>
#include <span>
#include <vector>

// Reads encoded text line by line.
class NyTextReader {
public:
    static constexpr std::size_t UsualBufferSize = 16384;

    // Expects the byte-order mark of an encoding that has one. The source is read ahead by up to the size of
    // the buffer: one byte leaves what follows the text to others.
    NyTextReader(NyStream& textSource, const NyString& encoding, std::size_t bufferSize = UsualBufferSize);

    // The line comes without its end, and false only at the end of the text. Carriage returns are dropped,
    // and a zero ends a line like a line feed. Errors of the source pass through.
    bool ReadLine(NyString& line) { return codec->ReadLine(*this, line); }
    // For a text that names its own encoding: it counts from the next line on.
    void SetEncoding(const NyString& encoding) { codec = &NyEncoding::GetCodec(encoding); }

    // For codecs: the bytes at hand, or the next ones of the source. Empty at its end.
    std::string_view GetUnread();
    void Skip(std::size_t size) { position += size; }

private:
    NyStream& source;
    const NyEncoding::Codec* codec;
    std::vector<char> buffer;
    std::size_t fill = 0;
    std::size_t position = 0;
};
