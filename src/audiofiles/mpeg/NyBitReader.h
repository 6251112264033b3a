#pragma once

#include "io/streams/NyStream.h"

#include <cstring>
#include <span>

// Takes numbers of up to 32 bits from bytes, the highest bit first. Beyond the end there are zeros.
class NyBitReader {
public:
    explicit NyBitReader(std::span<const std::uint8_t> source)
        : bytes(source)
    {
    }

    // The next 57 bits at least, the first in the highest place.
    std::uint64_t Look() const
    {
        std::uint64_t word = 0;
        if (const std::size_t at = position / 8; at + sizeof word <= bytes.size())
            std::memcpy(&word, &bytes[at], sizeof word);
        else if (at < bytes.size())
            std::memcpy(&word, &bytes[at], bytes.size() - at);
        return __builtin_bswap64(word) << position % 8;
    }
    int Read(int count)
    {
        const std::uint64_t number = Look() >> 1 >> (63 - count);
        Skip(count);
        return static_cast<int>(number);
    }
    void Skip(int count) { position += static_cast<std::size_t>(count); }

    std::size_t position = 0; // in bits

private:
    std::span<const std::uint8_t> bytes;
};

// The other way round, into a stream.
class NyBitWriter {
public:
    explicit NyBitWriter(NyStream& target)
        : stream(target)
    {
    }

    void Write(std::uint32_t number, int count)
    {
        waiting = waiting << count | (number & ((std::uint64_t{1} << count) - 1));
        for (written += count, waitingCount += count; waitingCount >= 8; waitingCount -= 8)
            stream.WriteLittleEndian(static_cast<std::uint8_t>(waiting >> (waitingCount - 8)));
    }
    // Fills the byte that was begun.
    void Flush(bool withOnes = false) { Write(withOnes ? 0xFF : 0, (8 - waitingCount) % 8); }
    std::int64_t Count() const { return written; }

private:
    NyStream& stream;
    std::uint64_t waiting = 0;
    int waitingCount = 0;
    std::int64_t written = 0;
};
