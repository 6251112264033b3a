#pragma once

#include "bitmaps/NyBitmap.h"
#include "modulation/NyEnvelope.h"

// A typical segment of that type, on a transparent ground.
NyBitmap DrawSegmentIcon(NyEnvelope::Type type, NyColor color);
