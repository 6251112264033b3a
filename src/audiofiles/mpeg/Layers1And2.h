#pragma once

#include "audiofiles/mpeg/NyBitReader.h"
#include "audiofiles/mpeg/NyMpegHeader.h"

// Each decodes what follows a frame's header into 12 or 36 slots of its channels, which are silent before.
void DecodeLayer1(const NyMpegHeader& header, NyBitReader bits, NySubbandSlot* const slots[2]);
void DecodeLayer2(const NyMpegHeader& header, NyBitReader bits, NySubbandSlot* const slots[2]);
