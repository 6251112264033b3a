#pragma once

#include <cstdint>
#include <span>

// The code tables of layer III, as ISO/IEC 11172-3 lists them.
struct HuffmanCode {
    // By the value that a word stands for: x * size + y of a pair, or the four bits of a quadruple.
    std::span<const std::uint16_t> words = {};
    std::span<const std::uint8_t> lengths = {};
    int size = 0;      // 0 for a table whose pairs are all 0
    int extraBits = 0; // follow a 15, and are added to it
};

extern const HuffmanCode PairCodes[32];
extern const HuffmanCode QuadrupleCodes[2];
