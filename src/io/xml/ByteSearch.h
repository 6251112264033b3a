#pragma once

#include "core/text/PlainText.h"

#include <algorithm>
#include <bit>
#include <cstddef>

// Searches bytes sixteen at a time. The tests give a mask that is set for each byte which passes.

constexpr std::ptrdiff_t BytesAtOnce = sizeof(__m128i);

inline __m128i IsEqual(__m128i bytes, char character)
{
    return _mm_cmpeq_epi8(bytes, _mm_set1_epi8(character));
}

inline __m128i IsAtMost(__m128i bytes, char character)
{
    return _mm_cmpeq_epi8(_mm_min_epu8(bytes, _mm_set1_epi8(character)), bytes);
}

// The place of the first of sixteen bytes that passes, or one behind them.
template <class Test>
int FindAmong(__m128i bytes, Test passes)
{
    return std::countr_zero(static_cast<unsigned>(_mm_movemask_epi8(passes(bytes))));
}

// The first byte that passes, or the end.
template <class Test>
const char* FindByte(const char* text, const char* end, Test passes)
{
    for (; end - text >= BytesAtOnce; text += BytesAtOnce) {
        if (const int found = FindAmong(LoadCharacters<BytesAtOnce>(text), passes); found < BytesAtOnce)
            return text + found;
    }
    return text + std::min<std::ptrdiff_t>(FindAmong(LoadShort({text, end}), passes), end - text);
}
