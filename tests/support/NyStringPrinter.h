#pragma once

#include "core/text/NyString.h"

#include <ostream>

// Lets a failed expectation show the text.
inline void PrintTo(const NyString& text, std::ostream* out)
{
    *out << '"' << text.ToUTF8String() << '"';
}
