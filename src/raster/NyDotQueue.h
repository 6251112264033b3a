#pragma once

#include "bitmaps/NyBitmap.h"
#include "raster/NyPixelOperator.h"

#include <array>
#include <cstdint>

// Gathers the single pixels of lines and curves, so that the operator is called once for many of them. They
// change in the order in which they came, and those outside the clip rectangle not at all.
class NyDotQueue {
public:
    NyDotQueue(NyBitmap& target, const NyRect& clipRect, const NyPixelOperator& dotOperator, NyColor dotColor)
        : pixels(target.Pixels())
        , width(target.Width())
        , clip(clipRect)
        , pixelOperator(dotOperator)
        , color(dotColor)
    {
    }
    NyDotQueue(const NyDotQueue&) = delete;
    NyDotQueue& operator=(const NyDotQueue&) = delete;
    ~NyDotQueue() { Flush(); }

    void Plot(std::int64_t x, std::int64_t y, int coverage)
    {
        if (x < clip.left || x > clip.right || y < clip.top || y > clip.bottom)
            return;
        if (count == Capacity)
            Flush();
        dots[static_cast<std::size_t>(count++)] = {static_cast<int>(x + y * width), coverage};
    }

private:
    static constexpr int Capacity = 128;

    void Flush()
    {
        pixelOperator.plot(pixels, dots.data(), count, color);
        count = 0;
    }

    NyColor* const pixels;
    const std::int64_t width;
    const NyRect clip;
    const NyPixelOperator& pixelOperator;
    const NyColor color;
    int count = 0;
    std::array<NyPixelOperator::Dot, Capacity> dots;
};
