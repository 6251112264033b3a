#pragma once

#include "io/ciphers/NyBufferingStream.h"

#include <optional>

// Blowfish in chained blocks, with a key of 56 bytes and the halves of a block in little-endian order.
//
// It guards nothing secret: the chain always starts from zeros, and the last bytes are not enciphered.
class NyBlowfishStream : public NyCryptoStream {
public:
    NyBlowfishStream(NyStream& codedSide, Direction use);

    void GenerateKeys(bool = false) override;
    void WriteKey(NyStream& target, bool = false) const override;
    // Bytes that the source lacks keep their value.
    void ReadKey(NyStream& source, bool = false) override;
    // The low byte of each character, then zeros.
    void SetKeyText(const NyString& text) override;

private:
    static constexpr std::size_t Rounds = 16;
    using Halves = std::array<std::uint32_t, 2>;

    struct Tables {
        std::uint32_t Scramble(std::uint32_t half) const;
        template <Direction way>
        Halves Code(Halves block) const;

        std::array<std::uint32_t, Rounds + 2> roundKeys;
        std::array<std::uint32_t, 4 * 256> boxes;
    };

    bool IsReadyFor(Direction) const override { return tables.has_value(); }
    void EncodeBlock(ConstBlock plain, Block coded) override;
    void DecodeBlock(ConstBlock coded, Block plain) override;
    template <Direction way>
    void CodeBlock(ConstBlock from, Block to) const;
    static Tables TablesFromPi();
    void ScheduleKey();

    std::array<std::uint8_t, 56> key{};
    std::optional<Tables> tables;
};
