#pragma once

// Characters below 128 only: an accented letter is none here, and has no case.

constexpr bool IsDigit(char16_t c)
{
    return c >= u'0' && c <= u'9';
}

constexpr char16_t LowerASCII(char16_t c)
{
    return c >= u'A' && c <= u'Z' ? c + 32 : c;
}

constexpr char16_t UpperASCII(char16_t c)
{
    return c >= u'a' && c <= u'z' ? c - 32 : c;
}

constexpr bool IsLetter(char16_t c)
{
    return LowerASCII(c) >= u'a' && LowerASCII(c) <= u'z';
}
