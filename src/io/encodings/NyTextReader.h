#pragma once

#include "io/encodings/NyEncoding.h"

// Reads encoded text line by line, and never further than that: what follows the lines is left in the source.
class NyTextReader {
public:
    // Expects the byte-order mark of an encoding that has one.
    NyTextReader(NyStream& textSource, const NyString& encoding);

    // The line comes without its end. Carriage returns are dropped, and a zero ends a line like a line feed.
    // False when the text has ended.
    bool ReadLine(NyString& line);

private:
    NyStream& source;
    const NyEncoding::Codec& codec;
};
