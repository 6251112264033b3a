/*
 * Works out what each color operation does to pixels and offers the results as a table of
 * functions, in which Find looks up an operation. The functions of Operation wrap their arguments
 * in a paint, which yields a source and a weight for each pixel, and PaintArea applies the
 * operation row by row. Alphablend and Copy work on groups of pixels in vectors, the others on one
 * pixel at a time through Combine. Nothing here knows the clip or the size of the bitmap: areas
 * and dot indices must already lie inside it.
 */
#include "raster/NyPixelOperator.h"

#include "platform/vector/ForThisProcessor.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <emmintrin.h>
#include <type_traits>
#include <utility>

// Groups of pixels are passed between functions of this file only.
#pragma GCC diagnostic ignored "-Wpsabi"

namespace {

using enum NyColorOp;

// Both weights divide by 256: what is opaque keeps its weight, and a channel that is mixed ends up to one
// level below the exact result.
constexpr int Weight(int alpha, int otherAlpha)
{
    // A 255 on either side leaves the other number as it is: 256 * 90 >> 8 is 90, and 91 * 255 >>
    // 8 is 90 too. A 0 on either side gives 0.
    return ((alpha + 1) * otherAlpha) >> 8;
}
constexpr int Mix(int target, int value, int weight)
{
    // The weights add up to 255, not 256, so even weight 0 is no way to keep a pixel: 100 * 255 >>
    // 8 is 99.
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
    // Alphablend and Copy are done in CombineGroup, Lighten and Darken in Combine, so they have no
    // branch here. Any other operation needs one, or the function ends without a value.
    if constexpr (Op == Overlay || Op == Color)
        return Mix(target, source, weight);
    // A source of 255 gives the target itself, a source of 0 gives black, before the mixing.
    if constexpr (Op == Modulate)
        return Mix(target, (source * (target + 1)) >> 8, weight);
    if constexpr (Op == Invert)
        return Mix(target, 255 - target, weight);
    if constexpr (Op == Add)
        return ToByte(target + Weight(source, weight));
    if constexpr (Op == Subtract)
        return ToByte(target - Weight(source, weight));
    // Where the target is brighter than the source, the difference counts as 0 and the pixel is
    // mixed towards black.
    if constexpr (Op == Difference)
        return Mix(target, std::max(0, source - target), weight);
    if constexpr (Op == IncContrast) // from 17 times at black down to no change at white
        return Mix(target, ToByte(127 + (target - 127) * (17 * 255 - 16 * source) / 255), weight);
    // Source 0 gives the middle value 127, source 255 the target. All results lie between the two,
    // so nothing needs to be cut to a byte.
    if constexpr (Op == DecContrast)
        return Mix(target, 127 + (target - 127) * source / 255, weight);
    if constexpr (Op == LightenByContrast) {
        // Target 100 and lift 127 give 25500 / 128, which is 199. A lift of 255 would divide by 0.
        const int lift = Weight(source, weight);
        return lift == 255 ? 255 : ToByte(target * 255 / (255 - lift));
    }
    if constexpr (Op == DarkenByContrast) {
        // Source 127 at full weight gives a drop of 128, and target 200 becomes 72 * 255 / 127,
        // which is 144. Targets below the drop become 0, and a drop of 255 would divide by 0.
        const int drop = Weight(255 - source, weight);
        return drop == 255 ? 0 : ToByte((target - drop) * 255 / (255 - drop));
    }
    // Ignores the weight, and wraps around: 200 + 100 gives 44.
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
    // Black has no proportions to keep and would divide by 0, so it becomes a grey. Otherwise 200,
    // 100, 50 with a brightness of 100 becomes 100, 50, 25.
    if (old == 0)
        return NyColor::FromRGB(brightness, brightness, brightness, color.alpha);
    return NyColor::FromRGB(color.red * brightness / old, color.green * brightness / old,
        color.blue * brightness / old, color.alpha);
}

// Saturation and value remain those of the color, so a grey pixel stays grey whatever the hue.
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
    if constexpr (Op == Overlay) {
        // An empty pixel has no color to mix with and takes the source's. Otherwise the alphas add
        // up to 255 at most. The other operations that come through here keep the target's alpha.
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

// Nearly all pixels go through Alphablend and Copy, which take up to eight at a time. Each pixel counts as
// two numbers: blue below green, and red below alpha.
template <NyColorOp Op>
constexpr bool TakesGroups = Op == Alphablend || Op == Copy;

// Size counts pixels: eight fill 32 bytes, which are sixteen numbers. A number has 16 bits, so
// that the product of two bytes fits.
template <int Size>
struct GroupOf {
    using Numbers [[gnu::vector_size(4 * Size)]] = std::uint16_t;
    using Pixels [[gnu::vector_size(4 * Size)]] = std::uint32_t;
};
template <int Size>
using Group = typename GroupOf<Size>::Numbers;
template <int Size>
using GroupPixels = typename GroupOf<Size>::Pixels;

// Copies the bytes because a group may start at any pixel, and its address need not be a multiple
// of the group's size.
template <int Size>
Group<Size> Load(const NyColor* pixels)
{
    Group<Size> group;
    std::memcpy(&group, pixels, sizeof group);
    return group;
}

template <int Size>
void Store(NyColor* pixels, Group<Size> group)
{
    std::memcpy(static_cast<void*>(pixels), &group, sizeof group);
}

template <int Size>
Group<Size> Repeat(std::uint32_t pixel)
{
    return reinterpret_cast<Group<Size>>(GroupPixels<Size>{} + pixel);
}
template <int Size>
Group<Size> RepeatNumber(int number)
{
    // Puts the number into both halves of a pixel: 0xC8 becomes 0x00C800C8.
    return Repeat<Size>(static_cast<std::uint32_t>(number) * 0x10001);
}

template <NyColorOp Op, int Size>
Group<Size> CombineGroup(Group<Size> target, Group<Size> source, Group<Size> weight)
{
    // Selects blue, green and red of each pixel; the complement selects alpha.
    const Group<Size> colors = Repeat<Size>(0xFFFFFF);
    // Copy does not mix: the source's color replaces the target's, and the weight becomes the new
    // alpha.
    if constexpr (Op == Copy)
        return (source & colors) | (weight << 8 & ~colors);

    const Group<Size> rest = 255 - weight;
    // The same formula as in Mix. The sum is at most 255 * 255 = 65025, which still fits into 16
    // bits.
    const Group<Size> blueAndRed = ((source & 255) * weight + (target & 255) * rest) >> 8;
    // Green belongs in the high byte, so the result is masked there instead of being shifted down
    // and up again.
    const Group<Size> greenAndAlpha = ((source >> 8) * weight + (target >> 8) * rest) & 0xFF00;
    // What was computed for alpha is dropped here: Alphablend leaves the target's alpha as it was.
    return ((blueAndRed | greenAndAlpha) & colors) | (target & ~colors);
}

// What an area is painted with, row by row: a source and its weight for each pixel, alone or in groups.
struct SolidPaint {
    NyColor color;
    int weight;

    void NextRow() { }
    NyColor SourceAt(int) const { return color; }
    int WeightAt(int) const { return weight; }
    template <int Size>
    Group<Size> SourcesAt(int) const
    {
        return Repeat<Size>(color.ToARGB());
    }
    template <int Size>
    Group<Size> WeightsAt(int) const
    {
        return RepeatNumber<Size>(weight);
    }
};

struct MaskedPaint {
    NyColor color;
    const std::uint8_t* coverages;
    int pitch;

    // With pitch 0 every row is painted with the same coverages.
    void NextRow() { coverages += pitch; }
    NyColor SourceAt(int) const { return color; }
    int WeightAt(int i) const { return Weight(color.alpha, coverages[i]); }
    template <int Size>
    Group<Size> SourcesAt(int) const
    {
        return Repeat<Size>(color.ToARGB());
    }
    template <int Size>
    Group<Size> WeightsAt(int first) const
    {
        // Weight for a whole group. The product is at most 256 * 255 = 65280, so 16 bits are
        // enough.
        return CoveragesAt<Size>(first) * RepeatNumber<Size>(color.alpha + 1) >> 8;
    }
    template <int Size>
    Group<Size> CoveragesAt(int first) const
    {
        std::uint64_t bytes = 0;
        // Reads exactly one byte for each pixel of the group, so that nothing beyond the row is
        // touched.
        std::memcpy(&bytes, coverages + first, Size);
        const __m128i numbers =
            _mm_unpacklo_epi8(_mm_cvtsi64_si128(static_cast<long long>(bytes)), _mm_setzero_si128());
        // Each coverage is widened to 16 bits and then doubled, as both numbers of a pixel need
        // it: 7, 9 becomes 7, 7, 9, 9. The first four pixels are in low, the other four in high.
        const auto low = reinterpret_cast<Group<4>>(_mm_unpacklo_epi16(numbers, numbers));
        const auto high = reinterpret_cast<Group<4>>(_mm_unpackhi_epi16(numbers, numbers));
        if constexpr (Size == 8)
            return __builtin_shufflevector(low, high, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15);
        // Smaller groups take just the beginning of low.
        Group<Size> group;
        std::memcpy(&group, &low, sizeof group);
        return group;
    }
};

// Where nothing is covered, the pixel stays.
struct InkPaint : MaskedPaint { };

struct PicturePaint {
    const NyColor* sources;
    int pitch;
    int alpha;

    void NextRow() { sources += pitch; }
    NyColor SourceAt(int i) const { return sources[i]; }
    int WeightAt(int i) const { return Weight(sources[i].alpha, alpha); }
    template <int Size>
    Group<Size> SourcesAt(int first) const
    {
        return Load<Size>(sources + first);
    }
    template <int Size>
    Group<Size> WeightsAt(int first) const
    {
        const auto pixels = reinterpret_cast<GroupPixels<Size>>(Load<Size>(sources + first));
        // Brings each source's alpha into both numbers of its pixel: 0x80 becomes 0x00800080.
        const auto alphas = reinterpret_cast<Group<Size>>(pixels >> 24 | pixels >> 24 << 16);
        return (alphas + 1) * RepeatNumber<Size>(alpha) >> 8;
    }
};

// The pixels as they are.
struct ExactPicturePaint : PicturePaint { };

template <NyColorOp Op, class Paint>
void PaintPixel(NyColor& pixel, const Paint& paint, int i)
{
    if constexpr (std::is_same_v<Paint, InkPaint>) {
        // Weight 0 would not do instead, since Mix takes up to one level off even then.
        if (paint.coverages[i] == 0)
            return;
    }
    pixel = Combine<Op>(pixel, paint.SourceAt(i), paint.WeightAt(i));
}

// Only computes the new pixels; the caller stores them, and so decides the order of reading and
// writing.
template <NyColorOp Op, int Size, class Paint>
Group<Size> PaintGroup(const NyColor* pixels, const Paint& paint, int i)
{
    const auto sources = paint.template SourcesAt<Size>(i);
    if constexpr (std::is_same_v<Paint, ExactPicturePaint>)
        return sources;
    const auto target = Load<Size>(pixels + i);
    const auto result = CombineGroup<Op, Size>(target, sources, paint.template WeightsAt<Size>(i));
    // Chooses number by number. Both numbers of a pixel hold the same coverage, so a pixel is
    // taken or kept as a whole.
    if constexpr (std::is_same_v<Paint, InkPaint>)
        return paint.template CoveragesAt<Size>(i) != 0 ? result : target;
    return result;
}

// For an area that is at least as wide as a group.
template <NyColorOp Op, int Size, class Paint>
[[gnu::flatten]] void PaintInGroups(NyPixelOperator::Area area, Paint paint)
{
    for (; area.height > 0; --area.height) {
        // The last group may share pixels with the one before it, and needs them as they were.
        const auto last = PaintGroup<Op, Size>(area.pixels, paint, area.width - Size);
#pragma GCC unroll 4
        // With 13 pixels in groups of 8, the loop writes 0 to 7 and the last group 5 to 12.
        // Computed after the loop, it would blend 5 to 7 twice. A row of exactly 8 is the last
        // group alone.
        for (int i = 0; i + Size < area.width; i += Size)
            Store<Size>(area.pixels + i, PaintGroup<Op, Size>(area.pixels, paint, i));
        Store<Size>(area.pixels + area.width - Size, last);
        area.pixels += area.pitch;
        paint.NextRow();
    }
}

template <NyColorOp Op, class Paint>
void PaintArea(NyPixelOperator::Area area, Paint paint)
{
    if constexpr (TakesGroups<Op>) {
        ForThisProcessor([=] {
            // Takes the largest group that fits, as PaintInGroups needs at least one whole group
            // in a row. Five pixels become two groups of 4 that share three pixels. A width of 0
            // paints nothing.
            if (area.width >= 8)
                PaintInGroups<Op, 8>(area, paint);
            else if (area.width >= 4)
                PaintInGroups<Op, 4>(area, paint);
            else if (area.width >= 2)
                PaintInGroups<Op, 2>(area, paint);
            else if (area.width == 1)
                PaintInGroups<Op, 1>(area, paint);
        });
    } else {
        for (; area.height > 0; --area.height) {
            for (int i = 0; i < area.width; ++i)
                PaintPixel<Op>(area.pixels[i], paint, i);
            area.pixels += area.pitch;
            paint.NextRow();
        }
    }
}

template <NyColorOp Op>
struct Operation {
    using Area = NyPixelOperator::Area;

    static void Fill(const Area& area, NyColor color, int coverage)
    {
        // Color and coverage are the same everywhere, so the weight is worked out once for the
        // whole area.
        PaintArea<Op>(area, SolidPaint{color, Weight(color.alpha, coverage)});
    }
    static void Cover(const Area& area, const std::uint8_t* coverages, int pitch, NyColor color)
    {
        PaintArea<Op>(area, MaskedPaint{color, coverages, pitch});
    }
    static void Ink(const Area& area, const std::uint8_t* coverages, int pitch, NyColor color)
    {
        // Differs from Cover only in the type of the paint, by which PaintPixel and PaintGroup
        // know to leave uncovered pixels alone.
        PaintArea<Op>(area, InkPaint{{color, coverages, pitch}});
    }
    static void Plot(NyColor* bitmap, const NyPixelOperator::Dot* dots, int count, NyColor color)
    {
        // One dot after the other: when two have the same index, the second works on the result of
        // the first.
        for (const NyPixelOperator::Dot* dot = dots; dot != dots + count; ++dot) {
            NyColor& pixel = bitmap[dot->index];
            const SolidPaint paint{color, Weight(color.alpha, dot->coverage)};
            if constexpr (TakesGroups<Op>)
                Store<1>(&pixel, PaintGroup<Op, 1>(&pixel, paint, 0));
            else
                PaintPixel<Op>(pixel, paint, 0);
        }
    }
    static void Blend(const Area& area, const NyColor* sources, int pitch, int alpha)
    {
        if constexpr (Op == Copy) {
            // At 255 the weight of each pixel is its own alpha, so plain copying gives the same
            // result without reading the target.
            if (alpha == 255)
                return PaintArea<Op>(area, ExactPicturePaint{{sources, pitch, alpha}});
        }
        PaintArea<Op>(area, PicturePaint{sources, pitch, alpha});
    }
};

// Counts on AddAndOverflow having the highest value. Find would not know an operation placed after
// it.
constexpr int OperatorCount = static_cast<int>(AddAndOverflow);

template <int... Index>
constexpr std::array<NyPixelOperator, OperatorCount> MakeOperators(std::integer_sequence<int, Index...>)
{
    // The entry at an index belongs to the operation whose value is one higher, which Find undoes
    // by subtracting 1.
    return {NyPixelOperator{Operation<NyColorOp{Index + 1}>::Fill, Operation<NyColorOp{Index + 1}>::Cover,
        Operation<NyColorOp{Index + 1}>::Ink, Operation<NyColorOp{Index + 1}>::Plot,
        Operation<NyColorOp{Index + 1}>::Blend}...};
}

} // namespace

// Null for a value of 0 or one beyond the table. The table is made at compile time and lasts as
// long as the program, so the pointer may be kept.
const NyPixelOperator* NyPixelOperator::Find(NyColorOp op)
{
    static constexpr auto Operators = MakeOperators(std::make_integer_sequence<int, OperatorCount>());
    const int index = static_cast<int>(op) - 1;
    return index >= 0 && index < OperatorCount ? &Operators[static_cast<std::size_t>(index)] : nullptr;
}
