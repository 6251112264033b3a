#pragma once

#include "bitmaps/NyBitmap.h"
#include "io/NyResourcePack.h"

// How the numbers, colours and pictures of a style's definition are read. A text that is no number counts as
// 0. Numbers are cut to a range in which no sum or product of measures overflows.

inline constexpr int LargestMeasure = 4096;

int ReadInteger(const NyXmlItem& item, const NyString& key, int usual = 0);
int ReadRequiredInteger(const NyXmlItem& item, const NyString& key);
std::uint8_t ReadByte(const NyXmlItem& item, const NyString& key, std::uint8_t usual); // the low eight bits
double ReadNumber(const NyXmlItem& item, const NyString& key, double usual);
// Without a text the usual colour stays.
NyColor ReadColor(const NyXmlItem& item, const NyString& key, NyColor usual);
// A factor of size. One that makes no sense counts as 1.
double ReadZoom(const NyXmlItem& item, const NyString& key);

inline int Zoomed(int measure, double zoom)
{
    return static_cast<int>(measure * zoom);
}

// The pictures of a definition, for one loading of a style. A few bytes can stand for millions of pixels, so
// there is a bound for all of them together.
class PictureReader {
public:
    explicit PictureReader(const NyResourcePack& definition)
        : pack(definition)
    {
    }

    // A TGA picture. One that is missing is a single transparent pixel.
    NyBitmap Read(const NyString& name);
    // Throws when there is no room left for so many pixels.
    void Reserve(std::int64_t pixels);

private:
    const NyResourcePack& pack;
    std::int64_t pixelsLeft = 2 * LargestMeasure * LargestMeasure;
};
