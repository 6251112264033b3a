#pragma once

#include "io/encodings/NyEncoding.h"

// Writes encoded text in large blocks.
class NyTextWriter {
public:
    // Writes the byte-order mark of an encoding that has one.
    NyTextWriter(NyStream& textTarget, const NyString& encoding);

    void Write(const NyString& text);
    void WriteLine(const NyString& text);
    // Hands the last bytes to the target, which stays open. Whoever has written calls it at the end.
    void Close();

private:
    NyStream& target;
    const NyEncoding::Codec& codec;
    std::string buffer;
};
