#include "bitmaps/NyAlphaMask.h"

#include "bitmaps/NyBitmap.h"
#include "io/streams/NyMemoryStream.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace {

// A stored mask is cut into square tiles, which are either of one value or stored in full.
constexpr int TileSize = 16;
using Tile = std::array<std::uint8_t, TileSize * TileSize>;

enum TileState : std::uint32_t { Uniform = 0, Full = 1 };

Tile ReadTile(NyStream& stream)
{
    Tile tile;
    switch (stream.ReadLittleEndian<std::uint32_t>()) {
    case Uniform:
        tile.fill(static_cast<std::uint8_t>(stream.ReadLittleEndian<std::uint32_t>()));
        break;
    case Full:
        stream.ReadExactly(tile.data(), tile.size());
        break;
    default:
        throw NyException::InvalidContents("Invalid sector state.");
    }
    return tile;
}

// The file counts its tiles in 16 bits.
NyVector2DT<int> ReadSize(NyStream& stream)
{
    constexpr std::uint32_t MaxSize = 0xFFFF * TileSize;
    const auto width = stream.ReadLittleEndian<std::uint32_t>();
    const auto height = stream.ReadLittleEndian<std::uint32_t>();
    if (width > MaxSize || height > MaxSize)
        throw NyException::InvalidContents("Invalid alpha mask size.");
    return {static_cast<int>(width), static_cast<int>(height)};
}

} // namespace

void NyAlphaMask::Create(const NyVector2DT<int>& size)
{
    const bool hasPixels = size.x > 0 && size.y > 0;
    spans.reset();
    SetSize({});
    coverage = hasPixels ? Allocate<std::uint8_t>(size) : nullptr;
    if (hasPixels)
        SetSize(size);
}

void NyAlphaMask::LoadFromStream(NyStream& stream)
{
    const NyVector2DT<int> size = ReadSize(stream);
    CheckFileSize(size.x, size.y, MostPixelsOfFile);
    std::array<std::uint8_t, 12> tileCountsAndReserved;
    stream.ReadExactly(tileCountsAndReserved.data(), tileCountsAndReserved.size());

    Create(size);
    for (int top = 0; top < Height(); top += TileSize) {
        for (int left = 0; left < Width(); left += TileSize) {
            const Tile tile = ReadTile(stream);
            for (int y = top; y < std::min(top + TileSize, Height()); ++y)
                std::copy_n(&tile[static_cast<std::size_t>((y - top) * TileSize)],
                    std::min(TileSize, Width() - left), Row(y) + left);
        }
    }

    std::array<char, 4> terminator;
    stream.ReadExactly(terminator.data(), terminator.size());
    if (std::string_view(terminator.data(), terminator.size()) != "MASK")
        throw NyException::InvalidContents("No alpha mask terminator found.");
}

void NyAlphaMask::LoadFromMemory(const void* data, std::size_t size)
{
    NyMemoryStream stream;
    stream.AttachConstant(data, size);
    LoadFromStream(stream);
}

// Calls found(span) for each stretch of pixels whose coverage reaches the threshold.
template <class Found>
void NyAlphaMask::FindSpans(std::uint8_t threshold, Found found) const
{
    const auto isInside = [threshold](std::uint8_t value) { return value >= threshold; };
    for (int y = 0; y < Height(); ++y) {
        const std::uint8_t* row = Row(y);
        const std::uint8_t* end = row + Width();
        const std::uint8_t* start = std::find_if(row, end, isInside);
        while (start != end) {
            const std::uint8_t* next = std::find_if_not(start, end, isInside);
            found(Span{y, static_cast<int>(start - row), static_cast<int>(next - row) - 1});
            start = std::find_if(next, end, isInside);
        }
    }
}

void NyAlphaMask::BuildSpans()
{
    spans.emplace();
    FindSpans(1, [this](const Span& span) { spans->Append(span); });
}

NyBitmap NyAlphaMask::ToBitmap(NyColor color) const
{
    NyBitmap bitmap(Size());
    std::transform(Row(0), Row(Height()), bitmap.Pixels(), [color](int value) {
        return NyColor::FromRGB(color.red, color.green, color.blue, value * (color.alpha + 1) >> 8);
    });
    return bitmap;
}

NyList<NyRect> NyAlphaMask::ToRegion(std::uint8_t threshold) const
{
    NyList<NyRect> region;
    FindSpans(threshold, [&](const Span& span) { region.Append({span.x0, span.y, span.x1, span.y}); });
    return region;
}
