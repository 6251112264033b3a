#pragma once

#include "bitmaps/NyBitmap.h"

#include <cstdint>
#include <memory>

// A mouse pointer as a style describes it.
struct NyCursor {
    int index = 0; // among the standard pointers
    NyBitmap image;
    NyVector2DT<int> hotSpot;
    std::uint8_t minAlpha = 50; // pixels with less are transparent
    // What the window system has made from it.
    std::unique_ptr<NyObject> systemCursor;
};
