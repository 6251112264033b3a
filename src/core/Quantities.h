#pragma once

#include "core/NyString.h"

#include <cstdint>

// Quantities as people read them.

NyString FormatMilliseconds(double seconds);   // "0.50 ms", "250 ms"
NyString FormatDuration(std::int64_t seconds); // "1 hours, 1 min"
NyString FormatNoteName(double frequency);     // in Hz: "A4". Empty when no note is near.
