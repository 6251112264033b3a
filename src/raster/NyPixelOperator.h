#pragma once

#include "graphics/NyColor.h"

#include <cstdint>

// One colour operation, ready to change many pixels in one call. The primitives decide which pixels change
// and how much of the colour reaches each of them; what then happens to a pixel is said here alone.
//
// Coverage and alpha go from 0 to 255. Pixels are changed in the order in which they are given.
struct NyPixelOperator {
    struct Dot {
        int index; // of the pixel in its bitmap
        int coverage;
    };

    // Null for None and for a value that is no operation: nothing is to be drawn.
    static const NyPixelOperator* Find(NyColorOp op);

    // One colour with one coverage, with a coverage for each pixel, and for scattered pixels.
    void (*fill)(NyColor* pixels, int count, NyColor color, int coverage);
    void (*cover)(NyColor* pixels, const std::uint8_t* coverages, int count, NyColor color);
    void (*plot)(NyColor* bitmap, const Dot* dots, int count, NyColor color);
    // A source pixel for each pixel. The sources must not lie among the pixels that change, unless count
    // is 1.
    void (*blend)(NyColor* pixels, const NyColor* sources, int count, int alpha);
};
