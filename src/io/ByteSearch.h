#pragma once

#include <emmintrin.h>

#include <algorithm>
#include <bit>
#include <cstddef>

// Searches bytes sixteen at a time. The tests give a mask that is set for each byte which passes.

inline __m128i IsEqual(__m128i bytes, char character)
{
    return _mm_cmpeq_epi8(bytes, _mm_set1_epi8(character));
}

inline __m128i IsAtMost(__m128i bytes, char character)
{
    return _mm_cmpeq_epi8(_mm_min_epu8(bytes, _mm_set1_epi8(character)), bytes);
}

// The first byte that passes, or the end. A zero has to pass.
template <class Test>
const char* FindByte(const char* text, const char* end, Test passes)
{
    constexpr std::ptrdiff_t Width = sizeof(__m128i);
    const auto findIn = [&](const char* bytes) {
        const __m128i passed = passes(_mm_loadu_si128(reinterpret_cast<const __m128i*>(bytes)));
        return std::countr_zero(static_cast<unsigned>(_mm_movemask_epi8(passed)));
    };
    for (; end - text >= Width; text += Width) {
        if (const int found = findIn(text); found < Width)
            return text + found;
    }
    char rest[Width] = {};
    std::copy(text, end, rest);
    return text + std::min<std::ptrdiff_t>(findIn(rest), end - text);
}
