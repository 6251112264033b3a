#pragma once

#include <emmintrin.h>

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <string>

// Printable ASCII, which UTF-8 and all code pages keep as it is. These copy it in blocks, up to the first
// other character, and return the number of characters copied.

inline std::size_t CopyPlainText(const char* from, std::size_t size, char16_t* to)
{
    const __m128i zero = _mm_setzero_si128();
    std::size_t i = 0;
    for (; i + 16 <= size; i += 16) {
        const __m128i bytes = _mm_loadu_si128(reinterpret_cast<const __m128i*>(from + i));
        if (_mm_movemask_epi8(_mm_cmplt_epi8(bytes, _mm_set1_epi8(' ')))) // from 0x80 they are negative
            break;
        _mm_storeu_si128(reinterpret_cast<__m128i*>(to + i), _mm_unpacklo_epi8(bytes, zero));
        _mm_storeu_si128(reinterpret_cast<__m128i*>(to + i + 8), _mm_unpackhi_epi8(bytes, zero));
    }
    for (; i < size && static_cast<signed char>(from[i]) >= ' '; ++i)
        to[i] = static_cast<char16_t>(from[i]);
    return i;
}

inline std::size_t CopyPlainText(const char16_t* from, std::size_t size, char* to)
{
    std::size_t i = 0;
    for (; i + 16 <= size; i += 16) {
        const __m128i* units = reinterpret_cast<const __m128i*>(from + i);
        // Units above 0xFF become 0 or 0xFF, which are not plain either.
        const __m128i bytes = _mm_packus_epi16(_mm_loadu_si128(units), _mm_loadu_si128(units + 1));
        if (_mm_movemask_epi8(_mm_cmplt_epi8(bytes, _mm_set1_epi8(' '))))
            break;
        _mm_storeu_si128(reinterpret_cast<__m128i*>(to + i), bytes);
    }
    for (; i < size && from[i] >= u' ' && from[i] < 0x80; ++i)
        to[i] = static_cast<char>(from[i]);
    return i;
}

// 8-bit text stays as it is.
inline std::size_t CopyPlainText(const char* from, std::size_t size, char* to)
{
    std::size_t i = 0;
    for (; i + 16 <= size; i += 16) {
        const __m128i bytes = _mm_loadu_si128(reinterpret_cast<const __m128i*>(from + i));
        if (_mm_movemask_epi8(_mm_cmplt_epi8(bytes, _mm_set1_epi8(' '))))
            break;
        _mm_storeu_si128(reinterpret_cast<__m128i*>(to + i), bytes);
    }
    for (; i < size && static_cast<signed char>(from[i]) >= ' '; ++i)
        to[i] = from[i];
    return i;
}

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
