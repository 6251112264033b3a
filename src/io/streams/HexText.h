#pragma once

#include "core/text/NyStringUtils.h"

#include <array>
#include <cstddef>
#include <cstdint>

// Bytes as hexadecimal text, two digits for each.
namespace HexText {

// Upper-case digits, the high one first.
template <class Character>
void Encode(const std::uint8_t* bytes, std::size_t size, Character* digits)
{
    constexpr char Digits[] = "0123456789ABCDEF";
    for (std::size_t i = 0; i < size; ++i) {
        *digits++ = static_cast<Character>(Digits[bytes[i] >> 4]);
        *digits++ = static_cast<Character>(Digits[bytes[i] & 15]);
    }
}

// The value of each character as a digit, -1 when it is none.
inline constexpr std::array<std::int8_t, 256> Values = [] {
    std::array<std::int8_t, 256> values;
    values.fill(-1);
    for (std::int8_t i = 0; i < 10; ++i)
        values[static_cast<std::size_t>('0' + i)] = i;
    for (std::int8_t i = 10; i < 16; ++i)
        values[static_cast<std::size_t>('A' + i - 10)] = values[static_cast<std::size_t>('a' + i - 10)] = i;
    return values;
}();

// Turns 2 * size digits of either case into bytes. A character that is no digit throws.
template <class Character>
void Decode(const Character* digits, std::size_t size, std::uint8_t* bytes)
{
    for (std::size_t i = 0; i < size; ++i) {
        const char16_t high = NyString::Widen(digits[2 * i]);
        const char16_t low = NyString::Widen(digits[2 * i + 1]);
        const int value = (high | low) > 0xFF ? -1 : Values[high] * 16 | Values[low];
        bytes[i] =
            static_cast<std::uint8_t>(value >= 0 ? value : 16 * HexDigitValue(high) + HexDigitValue(low));
    }
}

} // namespace HexText
