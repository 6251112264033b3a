#pragma once

#include "io/streams/NyStream.h"

#include <zlib.h>

#include <array>

// Compresses what is written into another stream, or decompresses what another stream holds, in the zlib
// format.
//
// Decompressing reads the other stream ahead, past the end of the compressed data.
class NyZLibStream : public NyStream {
public:
    enum Mode { Inflate, Deflate };

    // Quality goes from 1 to 100 and counts for Deflate only.
    NyZLibStream(NyStream& compressedStream, Mode mode, int quality = 100);
    NyZLibStream(const NyZLibStream&) = delete;
    NyZLibStream& operator=(const NyZLibStream&) = delete;
    ~NyZLibStream() override;

    // Writes the end of the compressed data. Without it the other stream holds no valid data.
    void Finish();

    NyStream* GetSubstream() override { return &compressed; }
    // Damaged data throws, and so does data that swells beyond all measure.
    std::size_t Read(void* buffer, std::size_t size) override;
    void Write(const void* data, std::size_t size) override;
    // Counts the uncompressed bytes.
    std::int64_t GetPosition() override { return total; }
    bool IsEnd() override { return state == State::Ended; }
    void Flush() override { compressed.Flush(); }

private:
    enum class State { Inflating, Deflating, Ended };

    void DeflateInput(int flush);
    std::size_t InflateInto(std::uint8_t* target, std::size_t size);
    void Refill();
    void End();

    NyStream& compressed;
    State state;
    z_stream zlib{};
    std::int64_t total = 0;
    std::array<std::uint8_t, 16384> buffer; // compressed bytes
};
