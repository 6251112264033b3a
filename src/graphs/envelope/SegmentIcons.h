#pragma once

#include "bitmaps/NyAlphaMask.h"
#include "modulation/NyEnvelope.h"

// A typical segment of that type.
NyAlphaMask DrawSegmentIcon(NyEnvelope::Type type);
