#pragma once

#include <emmintrin.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <iterator>
#include <string>
#include <string_view>

// The bytes of a text that is as long as one word or two, which may overlap.
template <class Word>
__m128i JoinWords(std::string_view text)
{
    Word first;
    Word last;
    std::memcpy(&first, text.data(), sizeof first);
    std::memcpy(&last, text.end() - sizeof last, sizeof last);
    const auto bytes = first | static_cast<unsigned __int128>(last) << 8 * (text.size() - sizeof last);
    return _mm_set_epi64x(static_cast<long long>(bytes >> 64), static_cast<long long>(bytes));
}

// Up to 15 bytes with zeros behind them, in one register: a text that is put together byte by byte keeps the
// processor waiting when it is moved on at once.
inline __m128i LoadShort(std::string_view text)
{
    if (text.size() >= 8)
        return JoinWords<std::uint64_t>(text);
    if (text.size() >= 4)
        return JoinWords<std::uint32_t>(text);
    if (text.size() >= 2)
        return JoinWords<std::uint16_t>(text);
    return _mm_cvtsi32_si128(text.empty() ? 0 : static_cast<std::uint8_t>(text[0]));
}

// Eight or sixteen characters of either form. A unit above 0xFF becomes the byte 0 or 0xFF.
template <int Count>
__m128i LoadCharacters(const char* from)
{
    const auto* const bytes = reinterpret_cast<const __m128i*>(from);
    return Count == 16 ? _mm_loadu_si128(bytes) : _mm_loadl_epi64(bytes);
}
template <int Count>
__m128i LoadCharacters(const char16_t* from)
{
    const auto* const units = reinterpret_cast<const __m128i*>(from);
    const __m128i first = _mm_loadu_si128(units);
    return _mm_packus_epi16(first, Count == 16 ? _mm_loadu_si128(units + 1) : first);
}
template <int Count>
void StoreCharacters(char* to, __m128i bytes)
{
    auto* const stored = reinterpret_cast<__m128i*>(to);
    Count == 16 ? _mm_storeu_si128(stored, bytes) : _mm_storel_epi64(stored, bytes);
}
template <int Count>
void StoreCharacters(char16_t* to, __m128i bytes)
{
    auto* const stored = reinterpret_cast<__m128i*>(to);
    _mm_storeu_si128(stored, _mm_unpacklo_epi8(bytes, _mm_setzero_si128()));
    if (Count == 16)
        _mm_storeu_si128(stored + 1, _mm_unpackhi_epi8(bytes, _mm_setzero_si128()));
}

// Printable ASCII is the same in UTF-8 and all code pages. This copies a few characters of it, and returns
// whether there was no other one among them.
template <int Count, class From, class To>
bool CopyPlainCharacters(const From* from, To* to)
{
    const __m128i bytes = LoadCharacters<Count>(from);
    const __m128i isOther = _mm_cmplt_epi8(bytes, _mm_set1_epi8(' ')); // from 0x80 they are negative
    if (_mm_movemask_epi8(isOther) & ((1 << Count) - 1))
        return false;
    StoreCharacters<Count>(to, bytes);
    return true;
}

// Copies a text up to the first character that is no printable ASCII, and returns the number of characters
// copied.
template <class From, class To>
std::size_t CopyPlainText(const From* from, std::size_t size, To* to)
{
    // What does not fill a block at the end is copied together with characters before it.
    if (size >= 8 && size <= 16 && CopyPlainCharacters<8>(from, to)
        && CopyPlainCharacters<8>(from + size - 8, to + size - 8))
        return size;
    std::size_t i = 0;
    while (size - i >= 16 && CopyPlainCharacters<16>(from + i, to + i))
        i += 16;
    if (size > 16 && size - i < 16 && CopyPlainCharacters<16>(from + size - 16, to + size - 16))
        return size;
    for (; i < size && from[i] >= ' ' && from[i] <= '\x7F'; ++i)
        to[i] = static_cast<To>(from[i]);
    return i;
}

// The same at the end of another text.
template <class To, class From>
std::size_t AppendPlainText(std::basic_string<To>& text, const From* from, std::size_t size)
{
    To block[256];
    std::size_t total = 0;
    std::size_t copied = std::size(block);
    while (copied == std::size(block)) {
        copied = CopyPlainText(from + total, std::min(size - total, std::size(block)), block);
        text.append(block, copied);
        total += copied;
    }
    return total;
}
