#pragma once

#include "bitmaps/NyColor.h"

#include <cstdint>

// One colour operation, ready to change many pixels in one call. The primitives decide which pixels change
// and how much of the colour reaches each of them; what then happens to a pixel is said here alone.
//
// Coverage and alpha go from 0 to 255. A pitch is the number of elements from one row to the next.
struct NyPixelOperator {
    struct Area {
        NyColor* pixels;
        int pitch;
        int width;
        int height;
    };
    struct Dot {
        int index; // of the pixel in its bitmap
        int coverage;
    };

    // Null for None and for a value that is no operation: nothing is to be drawn.
    static const NyPixelOperator* Find(NyColorOp op);

    // One colour with one coverage, or with a coverage for each pixel. `ink` leaves alone what has none.
    void (*fill)(const Area& area, NyColor color, int coverage);
    void (*cover)(const Area& area, const std::uint8_t* coverages, int pitch, NyColor color);
    void (*ink)(const Area& area, const std::uint8_t* coverages, int pitch, NyColor color);
    // Scattered pixels, in the order given.
    void (*plot)(NyColor* bitmap, const Dot* dots, int count, NyColor color);
    // A source pixel for each pixel. Within one bitmap no source may lie before its pixel, except in another
    // row or alone.
    void (*blend)(const Area& area, const NyColor* sources, int pitch, int alpha);
};
