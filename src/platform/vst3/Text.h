#pragma once

#include <algorithm>
#include <cstddef>
#include <string_view>

namespace Steinberg {

// Fills a text field of a record: cut to fit, always ended.
template <class Character, std::size_t Size>
void CopyText(Character (&field)[Size], std::basic_string_view<Character> text)
{
    const std::size_t length = std::min(text.size(), Size - 1);
    std::copy_n(text.data(), length, field);
    std::fill(field + length, field + Size, Character{});
}

template <class Character, std::size_t Size, class Text>
void CopyText(Character (&field)[Size], const Text& text)
{
    CopyText(field, std::basic_string_view<Character>(text));
}

} // namespace Steinberg
