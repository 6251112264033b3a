#include "io/streams/NyHexaStream.h"

#include "io/streams/HexText.h"

namespace {

constexpr std::size_t BlockSize = 4096;

}

std::size_t NyHexaStream::Read(void* buffer, std::size_t size)
{
    auto* const bytes = static_cast<std::uint8_t*>(buffer);
    char digits[2 * BlockSize];
    std::size_t total = 0;
    while (total < size) {
        const std::size_t wanted = std::min(size - total, BlockSize);
        const std::size_t got = text.Read(digits, 2 * wanted) / 2;
        HexText::Decode(digits, got, bytes + total);
        total += got;
        if (got < wanted)
            break;
    }
    return total;
}

void NyHexaStream::Write(const void* data, std::size_t size)
{
    const auto* bytes = static_cast<const std::uint8_t*>(data);
    char digits[2 * BlockSize];
    while (size > 0) {
        const std::size_t piece = std::min(size, BlockSize);
        HexText::Encode(bytes, piece, digits);
        text.Write(digits, 2 * piece);
        bytes += piece;
        size -= piece;
    }
}
