#pragma once

#include <cstdint>

// UTF-8 unit by unit, for texts that arrive and leave in pieces.

// The two halves of a character beyond 16 bits.
constexpr bool IsHighSurrogate(char16_t unit)
{
    return unit >= 0xD800 && unit <= 0xDBFF;
}
constexpr bool IsLowSurrogate(char16_t unit)
{
    return unit >= 0xDC00 && unit <= 0xDFFF;
}

// Gives a character as one unit of UTF-16, or as its two halves.
template <class Emit>
void EmitUTF16(char32_t character, Emit&& emit)
{
    if (character <= 0xFFFF) {
        emit(static_cast<char16_t>(character));
        return;
    }
    emit(static_cast<char16_t>(0xD800 + ((character - 0x10000) >> 10)));
    emit(static_cast<char16_t>(0xDC00 + ((character - 0x10000) & 0x3FF)));
}

// Turns bytes into UTF-16. A broken sequence gives U+0001, a byte-order mark nothing.
class NyUTF8Decoder {
public:
    // Whether the next byte continues a character.
    bool IsPending() const { return pending > 0; }

    template <class Emit>
    void Push(std::uint8_t byte, Emit&& emit)
    {
        if (pending > 0) {
            if ((byte & 0xC0) != 0x80) {
                pending = 0;
                emit(char16_t{1});
                return;
            }
            value = value << 6 | (byte & 0x3F);
            if (--pending == 0 && value != ByteOrderMark)
                EmitUTF16(value, emit);
        } else if (byte < 0x80) {
            emit(static_cast<char16_t>(byte));
        } else if ((byte & 0xE0) == 0xC0) {
            Begin(byte & 0x1F, 1);
        } else if ((byte & 0xF0) == 0xE0) {
            Begin(byte & 0x0F, 2);
        } else if ((byte & 0xF8) == 0xF0) {
            Begin(byte & 0x07, 3);
        }
    }

private:
    static constexpr std::uint32_t ByteOrderMark = 0xFEFF;

    void Begin(std::uint32_t start, int continuationBytes)
    {
        value = start;
        pending = continuationBytes;
    }

    std::uint32_t value = 0;
    int pending = 0;
};

// Turns UTF-16 into bytes. Surrogates without a partner are dropped, a high one with the unit after it.
class NyUTF8Encoder {
public:
    // Whether the next unit belongs to the one before.
    bool IsPending() const { return high != 0; }

    template <class Emit>
    void Push(char16_t unit, Emit&& emit)
    {
        const bool isLow = IsLowSurrogate(unit);
        if (high) {
            if (isLow)
                EmitLong(0x10000 + ((high - 0xD800u) << 10) + (unit - 0xDC00u), emit);
            high = 0;
        } else if (unit < 0x80) {
            emit(static_cast<std::uint8_t>(unit));
        } else if (unit < 0x800) {
            emit(static_cast<std::uint8_t>(0xC0 | unit >> 6));
            emit(Continuation(unit));
        } else if (IsHighSurrogate(unit)) {
            high = unit;
        } else if (!isLow) {
            emit(static_cast<std::uint8_t>(0xE0 | unit >> 12));
            emit(Continuation(unit >> 6));
            emit(Continuation(unit));
        }
    }

private:
    static std::uint8_t Continuation(std::uint32_t bits)
    {
        return static_cast<std::uint8_t>(0x80 | (bits & 0x3F));
    }

    template <class Emit>
    static void EmitLong(std::uint32_t value, Emit&& emit)
    {
        emit(static_cast<std::uint8_t>(0xF0 | value >> 18));
        emit(Continuation(value >> 12));
        emit(Continuation(value >> 6));
        emit(Continuation(value));
    }

    char16_t high = 0;
};
