#include "raster/NyRasteriser.h"

#include <algorithm>
#include <array>

namespace {

using Wide = std::int64_t;

struct Range {
    int first;
    int last;

    bool IsEmpty() const { return last < first; }
    Range Clipped(const Range& to) const { return {std::max(first, to.first), std::min(last, to.last)}; }
};

// A place between two neighbouring pixels of the source, along one axis.
struct Sample {
    int first;
    int second;
    int weight; // of the second
};

// Which target positions are drawn along one axis, and which place of the source each one shows.
struct Axis {
    Range positions;
    int size; // of the source
    float start = 0;
    float step = 0;
    int period = 0; // of a source that repeats
    Wide anchor = 0;

    Sample At(int position) const;
};

// The last pixel is reached from its neighbour, with the whole weight.
Sample Axis::At(int position) const
{
    const double way = double(position) - positions.first;
    const float place = period > 0 ? start + static_cast<float>((position - anchor) % period)
                                   : static_cast<float>(start + way * step);
    const float inside = std::clamp(place, 0.0F, static_cast<float>(size - 1));
    const int first = std::clamp(static_cast<int>(inside), 0, std::max(0, size - 2));
    const float fraction = inside - static_cast<float>(first);
    return {first, std::min(first + 1, size - 1), static_cast<int>(255 * double(fraction))};
}

// The ends of the range show the ends of the part, and the positions between lie evenly.
Axis Stretch(Range range, const Range& part, const Range& clip, int size)
{
    float start = static_cast<float>(part.first);
    float end = static_cast<float>(part.last);
    const double extent = double(range.last) - range.first;
    const float step = extent > 0 ? static_cast<float>((double(end) - start) / extent) : 0;
    const auto positionsFor = [step](double way) {
        return step > 0 ? static_cast<Wide>(way * static_cast<float>(1 / double(step))) : 0;
    };

    if (range.first < clip.first) {
        start = static_cast<float>(start + (double(clip.first) - range.first) * step);
        range.first = clip.first;
    }
    if (start < 0) {
        range.first =
            static_cast<int>(std::min<Wide>(range.first - positionsFor(start), Wide{clip.last} + 1));
        start = 0;
    }
    if (range.last > clip.last) {
        end = static_cast<float>(end - (double(range.last) - clip.last) * step);
        range.last = clip.last;
    }
    if (end >= static_cast<float>(size))
        range.last = static_cast<int>(std::min<Wide>(
            range.last, range.first + std::max<Wide>(-1, positionsFor(size - 1 - double(start)))));
    return {range, size, start, step};
}

// The part repeats from the start of the range, wherever the clip cuts it.
Axis Repeat(Range range, const Range& part, const Range& clip, int size)
{
    const Range repeated = part.Clipped({0, size - 1});
    if (repeated.IsEmpty())
        return {{0, -1}, size};
    return {range.Clipped(clip), size, static_cast<float>(repeated.first), 0,
        repeated.last - repeated.first + 1, range.first};
}

// The four channels of a pixel, far enough apart to be multiplied at once.
using Channels = std::uint64_t;

Channels Spread(NyColor color)
{
    const std::uint32_t argb = color.ToARGB();
    return (argb & 0xFF00FF) | Channels{argb & 0xFF00FF00} << 24;
}
NyColor Join(Channels channels)
{
    return NyColor::FromARGB(static_cast<std::uint32_t>(channels | channels >> 24));
}
Channels Mix(Channels from, Channels to, int weight)
{
    const auto share = static_cast<Channels>(weight);
    return (to * share + from * (255 - share)) >> 8 & 0x00FF00FF00FF00FF;
}

// A strip of the stretched picture. Each of the three mixes on the way to a pixel loses up to one level.
class Strip {
public:
    static constexpr int MaxWidth = 256;

    Strip(const NyBitmap& picture, const Axis& across, int left)
        : source(picture)
        , width(std::min(MaxWidth, across.positions.last - left + 1))
    {
        for (int i = 0; i < width; ++i)
            columns[Index(i)] = across.At(left + i);
    }
    int Width() const { return width; }

    const NyColor* DrawRow(const Sample& row)
    {
        if (row.first != mixedRow)
            MixRowsFrom(row);
        for (int i = 0; i < width; ++i)
            pixels[Index(i)] = Join(Mix(upper[Index(i)], lower[Index(i)], row.weight));
        return pixels.data();
    }

private:
    static std::size_t Index(int i) { return static_cast<std::size_t>(i); }

    // Enlarged pictures show the same two rows many times. A picture of one pixel in width or height has
    // nothing to mix with.
    void MixRowsFrom(const Sample& row)
    {
        const NyColor* first = source.Row(row.first);
        const NyColor* second = source.Row(row.second);
        for (int i = 0; i < width; ++i) {
            const Sample& column = columns[Index(i)];
            const auto mix = [&](const NyColor* pixelRow) {
                return Mix(Spread(pixelRow[column.first]), Spread(pixelRow[column.second]), column.weight);
            };
            upper[Index(i)] = source.Width() == 1 ? Spread(first[0]) : mix(first);
            lower[Index(i)] = source.Height() == 1 ? Spread(first[column.first]) : mix(second);
        }
        mixedRow = row.first;
    }

    const NyBitmap& source;
    const int width;
    int mixedRow = -1;
    std::array<Sample, MaxWidth> columns;
    std::array<Channels, MaxWidth> upper;
    std::array<Channels, MaxWidth> lower;
    std::array<NyColor, MaxWidth> pixels;
};

using MakeAxis = Axis (*)(Range range, const Range& part, const Range& clip, int size);

void DrawStretched(NyBitmap& target, const NyRect& rect, const NyBitmap& source, const NyRect& part,
    int alpha, NyColorOp op, MakeAxis makeAcross, MakeAxis makeDown)
{
    const NyPixelOperator* pixelOperator = NyPixelOperator::Find(op);
    if (!pixelOperator || source.IsEmpty() || rect.IsEmpty() || part.IsEmpty())
        return;
    const NyRect& clip = target.ClipRect();
    const Axis across =
        makeAcross({rect.left, rect.right}, {part.left, part.right}, {clip.left, clip.right}, source.Width());
    const Axis down =
        makeDown({rect.top, rect.bottom}, {part.top, part.bottom}, {clip.top, clip.bottom}, source.Height());

    for (int left = across.positions.first; left <= across.positions.last; left += Strip::MaxWidth) {
        Strip strip(source, across, left);
        for (int y = down.positions.first; y <= down.positions.last; ++y)
            pixelOperator->blend(
                {target.Row(y) + left, 0, strip.Width(), 1}, strip.DrawRow(down.At(y)), 0, alpha);
    }
}

} // namespace

void NyRasteriser::StretchBlt(
    const NyRect& rect, const NyBitmap& source, const NyRect& part, std::uint8_t alpha, NyColorOp op)
{
    DrawStretched(bitmap, rect, source, part, alpha, op, Stretch, Stretch);
}

void NyRasteriser::StretchBltH(
    const NyRect& rect, const NyBitmap& source, const NyRect& part, std::uint8_t alpha, NyColorOp op)
{
    DrawStretched(bitmap, rect, source, part, alpha, op, Stretch, Repeat);
}

void NyRasteriser::StretchBltV(
    const NyRect& rect, const NyBitmap& source, const NyRect& part, std::uint8_t alpha, NyColorOp op)
{
    DrawStretched(bitmap, rect, source, part, alpha, op, Repeat, Stretch);
}

void Resize(NyBitmap& bitmap, const NyVector2DT<int>& size)
{
    if (size == bitmap.Size() || size.x <= 0 || size.y <= 0)
        return;
    NyBitmap resized(size);
    NyRasteriser(resized).StretchBlt(resized.Bounds(), bitmap, bitmap.Bounds(), 255, NyColorOp::Copy);
    bitmap = std::move(resized);
}
