#include "raster/NyPixelOperator.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <utility>

namespace {

using enum NyColorOp;

// Both weights divide by 256: what is opaque keeps its weight, and a channel that is mixed ends up to one
// level below the exact result.
constexpr int Weight(int alpha, int otherAlpha)
{
    return ((alpha + 1) * otherAlpha) >> 8;
}
constexpr int Mix(int target, int value, int weight)
{
    return (value * weight + target * (255 - weight)) >> 8;
}
constexpr int ToByte(int value)
{
    return std::clamp(value, 0, 255);
}
constexpr int Brightest(NyColor color)
{
    return std::max({color.blue, color.green, color.red});
}

// Operations that treat blue, green and red alike and apart.
template <NyColorOp Op>
constexpr int CombineChannel(int target, int source, int weight)
{
    if constexpr (Op == Alphablend || Op == Overlay || Op == Color)
        return Mix(target, source, weight);
    if constexpr (Op == Modulate)
        return Mix(target, (source * (target + 1)) >> 8, weight);
    if constexpr (Op == Invert)
        return Mix(target, 255 - target, weight);
    if constexpr (Op == Add)
        return ToByte(target + Weight(source, weight));
    if constexpr (Op == Subtract)
        return ToByte(target - Weight(source, weight));
    if constexpr (Op == Difference)
        return Mix(target, std::max(0, source - target), weight);
    if constexpr (Op == IncContrast) // from 17 times at black down to no change at white
        return Mix(target, ToByte(127 + (target - 127) * (17 * 255 - 16 * source) / 255), weight);
    if constexpr (Op == DecContrast)
        return Mix(target, 127 + (target - 127) * source / 255, weight);
    if constexpr (Op == LightenByContrast) {
        const int lift = Weight(source, weight);
        return lift == 255 ? 255 : ToByte(target * 255 / (255 - lift));
    }
    if constexpr (Op == DarkenByContrast) {
        const int drop = Weight(255 - source, weight);
        return drop == 255 ? 0 : ToByte((target - drop) * 255 / (255 - drop));
    }
    if constexpr (Op == AddAndOverflow)
        return (target + source) & 255;
}

template <NyColorOp Op>
constexpr NyColor CombineChannels(NyColor target, NyColor source, int weight)
{
    return NyColor::FromRGB(CombineChannel<Op>(target.red, source.red, weight),
        CombineChannel<Op>(target.green, source.green, weight),
        CombineChannel<Op>(target.blue, source.blue, weight), target.alpha);
}

// Gives the brightest channel a new value and keeps the proportions of the three.
constexpr NyColor WithBrightness(NyColor color, int brightness)
{
    const int old = Brightest(color);
    if (old == 0)
        return NyColor::FromRGB(brightness, brightness, brightness, color.alpha);
    return NyColor::FromRGB(color.red * brightness / old, color.green * brightness / old,
        color.blue * brightness / old, color.alpha);
}

constexpr NyColor WithHueOf(NyColor color, NyColor hueSource)
{
    NyHSV hsv = color.GetHSV();
    hsv.hue = hueSource.GetHSV().hue;
    color.SetHSV(hsv);
    return color;
}

constexpr NyColor WithAlpha(NyColor color, int alpha)
{
    color.alpha = static_cast<std::uint8_t>(alpha);
    return color;
}

template <NyColorOp Op>
constexpr NyColor Combine(NyColor target, NyColor source, int weight)
{
    if constexpr (Op == Copy)
        return WithAlpha(source, weight);
    else if constexpr (Op == Overlay) {
        if (target.alpha == 0)
            return WithAlpha(source, weight);
        return WithAlpha(CombineChannels<Op>(target, source, weight), ToByte(target.alpha + weight));
    } else if constexpr (Op == Color)
        return CombineChannels<Op>(target, WithHueOf(target, source), weight);
    else if constexpr (Op == Lighten)
        return WithBrightness(target, ToByte(Brightest(target) + Weight(Brightest(source), weight)));
    else if constexpr (Op == Darken)
        return WithBrightness(target, ToByte(Brightest(target) - Weight(255 - Brightest(source), weight)));
    else
        return CombineChannels<Op>(target, source, weight);
}

// Four pixels as eight numbers: blue below green, then red below alpha. Alphablend and Copy, through which
// nearly all pixels go, take four at a time.
using Quad = std::uint16_t __attribute__((vector_size(16)));
using QuadPixels = std::uint32_t __attribute__((vector_size(16)));

template <NyColorOp Op>
constexpr bool HasQuads = Op == Alphablend || Op == Copy;

Quad Load(const NyColor* pixels)
{
    Quad quad;
    std::memcpy(&quad, pixels, sizeof quad);
    return quad;
}
void Store(NyColor* pixels, Quad quad)
{
    std::memcpy(static_cast<void*>(pixels), &quad, sizeof quad);
}

// The same number for both halves of each pixel.
Quad Spread(QuadPixels numbers)
{
    return reinterpret_cast<Quad>(numbers | numbers << 16);
}
Quad AlphaOf(Quad pixels)
{
    return Spread(reinterpret_cast<QuadPixels>(pixels) >> 24);
}

template <NyColorOp Op>
Quad CombineQuad(Quad target, Quad source, Quad weight)
{
    constexpr QuadPixels Colors = {0xFFFFFF, 0xFFFFFF, 0xFFFFFF, 0xFFFFFF};
    const Quad colors = reinterpret_cast<Quad>(Colors);
    if constexpr (Op == Copy)
        return (source & colors) | (weight << 8 & ~colors);

    const Quad rest = 255 - weight;
    const Quad blueAndRed = ((source & 255) * weight + (target & 255) * rest) >> 8;
    const Quad greenAndAlpha = ((source >> 8) * weight + (target >> 8) * rest) & 0xFF00;
    return ((blueAndRed | greenAndAlpha) & colors) | (target & ~colors);
}

// Combines whole groups of four and returns how many pixels that were.
template <NyColorOp Op, class SourceAt, class WeightAt>
int CombineQuads(NyColor* pixels, int count, SourceAt sourceAt, WeightAt weightAt)
{
    int i = 0;
    if constexpr (HasQuads<Op>) {
        for (; i + 4 <= count; i += 4)
            Store(pixels + i, CombineQuad<Op>(Load(pixels + i), sourceAt(i), weightAt(i)));
    }
    return i;
}

Quad FourTimes(NyColor color)
{
    const std::uint32_t argb = color.ToARGB();
    return reinterpret_cast<Quad>(QuadPixels{argb, argb, argb, argb});
}

template <NyColorOp Op>
void Fill(NyColor* pixels, int count, NyColor color, int coverage)
{
    const int weight = Weight(color.alpha, coverage);
    const Quad colors = FourTimes(color);
    const Quad weights = Quad{} + static_cast<std::uint16_t>(weight);
    int i = CombineQuads<Op>(
        pixels, count, [&](int) { return colors; }, [&](int) { return weights; });
    for (; i < count; ++i)
        pixels[i] = Combine<Op>(pixels[i], color, weight);
}

template <NyColorOp Op>
void Cover(NyColor* pixels, const std::uint8_t* coverages, int count, NyColor color)
{
    const Quad colors = FourTimes(color);
    const auto opacity = static_cast<std::uint16_t>(color.alpha + 1);
    const auto weightsAt = [&](int i) {
        const std::uint8_t* c = coverages + i;
        return opacity * Spread(QuadPixels{c[0], c[1], c[2], c[3]}) >> 8;
    };
    int i = CombineQuads<Op>(
        pixels, count, [&](int) { return colors; }, weightsAt);
    for (; i < count; ++i)
        pixels[i] = Combine<Op>(pixels[i], color, Weight(color.alpha, coverages[i]));
}

template <NyColorOp Op>
void Plot(NyColor* bitmap, const NyPixelOperator::Dot* dots, int count, NyColor color)
{
    for (const NyPixelOperator::Dot* dot = dots; dot != dots + count; ++dot) {
        NyColor& pixel = bitmap[dot->index];
        pixel = Combine<Op>(pixel, color, Weight(color.alpha, dot->coverage));
    }
}

template <NyColorOp Op>
void Blend(NyColor* pixels, const NyColor* sources, int count, int alpha)
{
    const auto sourcesAt = [&](int i) { return Load(sources + i); };
    const auto weightsAt = [&](int i) {
        return (AlphaOf(Load(sources + i)) + 1) * static_cast<std::uint16_t>(alpha) >> 8;
    };
    int i = CombineQuads<Op>(pixels, count, sourcesAt, weightsAt);
    for (; i < count; ++i)
        pixels[i] = Combine<Op>(pixels[i], sources[i], Weight(sources[i].alpha, alpha));
}

constexpr int OperatorCount = static_cast<int>(AddAndOverflow);

template <int... Index>
constexpr std::array<NyPixelOperator, OperatorCount> MakeOperators(std::integer_sequence<int, Index...>)
{
    return {{{Fill<NyColorOp{Index + 1}>, Cover<NyColorOp{Index + 1}>, Plot<NyColorOp{Index + 1}>,
        Blend<NyColorOp{Index + 1}>}...}};
}

} // namespace

const NyPixelOperator* NyPixelOperator::Find(NyColorOp op)
{
    static constexpr auto Operators = MakeOperators(std::make_integer_sequence<int, OperatorCount>());
    const int index = static_cast<int>(op) - 1;
    return index >= 0 && index < OperatorCount ? &Operators[static_cast<std::size_t>(index)] : nullptr;
}
