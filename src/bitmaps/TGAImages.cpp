/*
 * Reads TGA pictures from a stream, plain or run-length packed. The header decides the path:
 * paletted pictures are read as indexes into a palette of 24- or 32-bit colours, others are
 * decoded pixel by pixel with a form chosen by their depth. ReadValues does the unpacking for
 * pixels, indexes and palettes alike. The parts must be read in file order, which is header,
 * identification, palette, pixels.
 */
#include "bitmaps/NyBitmap.h"
#include "core/NyException.h"
#include "io/streams/NyStream.h"

#include <algorithm>

namespace {

#pragma pack(push, 1)
// Filled straight from the bytes of the stream, so order, sizes and packing must match the file.
// Without the packing, firstColor would move from offset 3 to 4.
struct TGAHeader {
    std::uint8_t idLength;
    std::uint8_t hasColorMap;
    std::uint8_t imageType;
    std::uint16_t firstColor;
    std::uint16_t colorCount;
    std::uint8_t colorBits;
    std::uint16_t originX;
    std::uint16_t originY;
    std::int16_t width;
    std::int16_t height;
    std::uint8_t pixelBits;
    std::uint8_t descriptor;

    // Bit 3 marks packed data: type 10 is type 2, true colours, plus 8.
    bool IsPacked() const { return imageType & 8; }
    bool StartsAtTop() const { return descriptor & 0x20; }
    // A picture in true colours may bring a palette for whoever can show no more.
    bool IsPaletted() const { return hasColorMap && (imageType & 7) != 2 && (imageType & 7) != 3; }
};
#pragma pack(pop)
static_assert(sizeof(TGAHeader) == 18);

TGAHeader ReadHeader(NyStream& stream)
{
    TGAHeader header;
    if (stream.Read(&header, sizeof header) != sizeof header)
        throw NyException::InvalidContents("No TGA header present.");
    return header;
}

// How a stored pixel becomes a colour.
struct PixelForm {
    std::size_t bytes;
    NyColor (*decode)(const std::uint8_t* stored);
};

NyColor DecodeGray(const std::uint8_t* stored)
{
    return NyColor::FromRGB(stored[0], stored[0], stored[0]);
}
NyColor Decode16(const std::uint8_t* stored)
{
    // Two bytes, low one first, hold five bits a channel. A channel of 31 becomes 31 * 8 = 248,
    // and the top bit gives an alpha of 128 or 0.
    const int word = stored[0] | stored[1] << 8;
    const auto channel = [word](int shift) { return (word >> shift & 31) * 8; };
    return NyColor::FromRGB(channel(10), channel(5), channel(0), word >> 15 << 7);
}
NyColor Decode24(const std::uint8_t* stored)
{
    return NyColor::FromRGB(stored[2], stored[1], stored[0]);
}
NyColor Decode32(const std::uint8_t* stored)
{
    return NyColor::FromRGB(stored[2], stored[1], stored[0], stored[3]);
}

// Depths other than these four throw, so a form has at most 4 bytes, which the buffer in
// ReadValues relies on.
PixelForm FindForm(int bits)
{
    switch (bits) {
    case 8:
        return {1, DecodeGray};
    case 16:
        return {2, Decode16};
    case 24:
        return {3, Decode24};
    case 32:
        return {4, Decode32};
    default:
        throw NyException::InvalidContents("Invalid TGA header.");
    }
}

// Reads values of one size. Packed ones come in runs of one value and in rows of different ones, up to 128 in
// each; a run may go on in the next row of the picture.
template <class Value, class Decode>
void ReadValues(
    NyStream& stream, bool isPacked, std::size_t bytes, Value* values, std::size_t count, Decode decode)
{
    constexpr std::size_t MaxRun = 128;
    std::array<std::uint8_t, MaxRun * 4> stored;
    while (count > 0) {
        // A packet byte of 131 means a run: 131 % 128 + 1 = 4 copies of one value. A byte of 3
        // means 4 different values. Unpacked data acts like an endless row of 127s, which reads
        // blocks of 128.
        const int packet = isPacked ? stream.ReadLittleEndian<std::uint8_t>() : MaxRun - 1;
        // The limit by count keeps a last packet that is too long from writing past the end of
        // values.
        const std::size_t run = std::min<std::size_t>(packet % MaxRun + 1, count);
        const bool repeats = packet >= static_cast<int>(MaxRun);
        stream.ReadExactly(stored.data(), repeats ? bytes : bytes * run);
        for (std::size_t i = 0; i < run; ++i)
            *values++ = decode(&stored[repeats ? 0 : bytes * i]);
        count -= run;
    }
}

NyPalette ReadPalette(NyStream& stream, const TGAHeader& header)
{
    NyPalette palette;
    // More than 256 colours would overrun the palette, and indexes are read as single bytes.
    if (header.colorCount > palette.size() || header.colorBits < 24 || header.pixelBits != 8)
        throw NyException::InvalidContents("Invalid TGA header.");
    const PixelForm form = FindForm(header.colorBits);
    palette.fill(NyColor::FromRGB(0, 0, 0));
    // The palette is stored unpacked even when the pixels are packed.
    ReadValues(stream, false, form.bytes, palette.data(), header.colorCount, form.decode);
    return palette;
}

} // namespace

// Takes just the header from the stream and does not check the size, which may be zero or
// negative.
NyVector2DT<int> NyBitmap::ReadTGASize(NyStream& stream)
{
    const TGAHeader header = ReadHeader(stream);
    return {header.width, header.height};
}

void NyBitmap::LoadTGA(NyStream& stream)
{
    Free();
    const TGAHeader header = ReadHeader(stream);
    stream.Seek(header.idLength, NyStream::Origin::Current);

    const NyVector2DT<int> size{header.width, header.height};
    // The bitmap stays empty, without an exception. The fields are signed, so a stored width above
    // 32767 counts as negative.
    if (size.x <= 0 || size.y <= 0)
        return;
    CheckFileSize(size.x, size.y, MostPixelsOfFile);

    NyBitmap loaded;
    if (header.IsPaletted()) {
        loaded.CreatePaletted(size, ReadPalette(stream, header));
    } else {
        // A palette that is not used still lies before the pixels. Its entries take whole bytes:
        // 256 colours of 15 bits are 256 * 2 = 512 bytes.
        if (header.hasColorMap)
            stream.Seek(header.colorCount * ((header.colorBits + 7) / 8), NyStream::Origin::Current);
        loaded.Create(size);
    }

    const std::size_t count = loaded.PixelCount();
    if (header.IsPaletted()) {
        // The bytes are already indexes, so decoding hands them on as they are.
        ReadValues(
            stream, header.IsPacked(), 1, loaded.Indexes(), count, [](const auto* index) { return *index; });
        loaded.ApplyPalette();
    } else {
        const PixelForm form = FindForm(header.pixelBits);
        ReadValues(stream, header.IsPacked(), form.bytes, loaded.Pixels(), count, form.decode);
    }
    // Rows are stored from the bottom up unless the descriptor says otherwise.
    if (!header.StartsAtTop())
        loaded.FlipVertical();
    *this = std::move(loaded);
}
