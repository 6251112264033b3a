#pragma once

#include "core/containers/NySharedMemory.h"
#include "core/text/NyString.h"

#include <string>

class NyStream;

// Text as bytes: UTF-8, UTF-16, 8-bit text and the code pages of io/encodings/CodePages.h.
namespace NyEncoding {

// One encoding. Codecs are constant and live as long as the library; any number of threads may use one.
class Codec {
public:
    virtual NyString Name() const = 0;

    // A whole text, which ends at the first zero. What an encoding cannot express is left out. `terminate`
    // adds a zero that counts in the size.
    virtual NyString Decode(const NySharedMemory& bytes) const = 0;
    virtual NySharedMemory Encode(const NyString& text, bool terminate = false) const;

    // The byte-order mark, where the encoding has one.
    virtual void ReadHeader(NyStream&) const { }
    virtual void WriteHeader(NyStream&) const { }

    // For NyTextReader and NyTextWriter, which take a longer text in pieces.
    virtual std::size_t GetUnitSize() const { return 1; }
    virtual void Append(const NyString& text, std::string& bytes) const = 0;

protected:
    ~Codec() = default;
};

// Names compare without case. The empty name is 8-bit text, an unknown one throws.
const Codec& GetCodec(const NyString& encoding);

} // namespace NyEncoding
