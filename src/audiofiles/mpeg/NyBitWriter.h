#pragma once

#include "audiofiles/mpeg/BitOrder.h"
#include "io/streams/NyStream.h"

#include <utility>

// Writes numbers of up to 32 bits into a stream, without a gap between them.
class NyBitWriter {
public:
    explicit NyBitWriter(NyStream& target, BitOrder bitOrder = BitOrder::HighestFirst)
        : stream(target)
        , order(bitOrder)
    {
    }

    void Write(std::uint32_t number, int count)
    {
        for (int i = 0; i < count; ++i) {
            const std::uint32_t bit = number >> GetBitPlace(order, i, count) & 1;
            waiting |= bit << GetBitPlace(order, static_cast<int>(written % 8), 8);
            if (++written % 8 == 0)
                stream.WriteLittleEndian(static_cast<std::uint8_t>(std::exchange(waiting, 0)));
        }
    }
    // Fills the byte that was begun.
    void Flush(bool withOnes = false) { Write(withOnes ? 0xFF : 0, static_cast<int>((8 - written % 8) % 8)); }
    std::int64_t Count() const { return written; }

private:
    NyStream& stream;
    BitOrder order;
    std::uint32_t waiting = 0; // the byte that was begun
    std::int64_t written = 0;
};
