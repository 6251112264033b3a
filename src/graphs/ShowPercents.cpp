/*
 * Turns a range of fractions into percent labels, so that 0 to 1 reads 0 to 100, unless an end
 * lies beyond 100 in size, which is 10000 %. The axis keeps a pointer to the renderer, which must
 * outlive that use.
 */
#include "graphs/ShowPercents.h"

#include "graphs/NyGraphEditor.h"

void ShowPercents(NyGraphAxis& axis, NyAxisRendererPercents& renderer, const NyInterval& range)
{
    constexpr int Step = 20;
    constexpr double Farthest = 100;
    const bool isLabeled = std::max(std::abs(range.low), std::abs(range.high)) <= Farthest;
    if (isLabeled)
        renderer.SetRange(RoundToPixel(100 * range.low), RoundToPixel(100 * range.high), Step);
    axis.range = range;
    axis.renderer = isLabeled ? &renderer : nullptr;
}
