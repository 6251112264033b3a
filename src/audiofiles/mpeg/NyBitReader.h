#pragma once

#include <cstdint>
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
