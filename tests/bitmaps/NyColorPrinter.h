#pragma once

#include "bitmaps/NyColor.h"

#include <ostream>

// Shows colours in the messages of failed tests.
inline void PrintTo(const NyColor& color, std::ostream* out)
{
    *out << color.ToHexString().ToUTF8String();
}
