#pragma once

#include "bitmaps/NyBaseBitmap.h"
#include "bitmaps/NyColor.h"

#include <array>
#include <cstdint>
#include <memory>

class NyAlphaMask;
class NyStream;

using NyPalette = std::array<NyColor, 256>;

// The picture that everything is drawn into and that every texture is kept in: rows of pixels from the top,
// without gaps between them.
//
// An image with a palette has an index for each pixel as well. Its filters change the palette. It stays so
// until somebody asks for the pixels to write them: from then on it is an ordinary image.
class NyBitmap : public NyBaseBitmap {
public:
    NyBitmap() = default;
    explicit NyBitmap(const NyVector2DT<int>& size) { Create(size); }
    NyBitmap(const NyBitmap& other);
    NyBitmap(NyBitmap&&) = default;
    NyBitmap& operator=(const NyBitmap& other) { return *this = NyBitmap(other); }
    NyBitmap& operator=(NyBitmap&&) = default;

    // New pixels are transparent black. An image that has the size already keeps its pixels and its clip.
    void Create(const NyVector2DT<int>& size);
    // The image shows the indexes after ApplyPalette.
    void CreatePaletted(const NyVector2DT<int>& size, const NyPalette& palette);
    void Free();

    // Loading first empties the image, and leaves it so when it throws. An image with up to 256 colours of
    // its own, and a grey one, gets a palette. Only PNG images can be saved.
    void LoadPNG(NyStream& stream, std::int64_t mostPixels = MostPixelsOfFile);
    void LoadPNGFile(const NyString& path, std::int64_t mostPixels = MostPixelsOfFile);
    void LoadTGA(NyStream& stream);
    // That of the image which LoadTGA would read.
    static NyVector2DT<int> ReadTGASize(NyStream& stream);
    void SavePNG(NyStream& stream) const;
    void SavePNGFile(const NyString& path) const;

    const NyColor* Pixels() const { return pixels.get(); }
    const NyColor* Row(int y) const { return Pixels() + RowStart(y); }
    NyColor* Pixels()
    {
        indexed.reset();
        return pixels.get();
    }
    NyColor* Row(int y) { return Pixels() + RowStart(y); }

    bool IsPaletted() const { return indexed != nullptr; }
    const NyPalette& Palette() const { return indexed->palette; }
    std::uint8_t* Indexes() { return indexed->indexes.get(); }
    const std::uint8_t* Indexes() const { return indexed->indexes.get(); }
    void ApplyPalette();

    // The alpha of each pixel becomes the coverage of a mask.
    NyAlphaMask ExtractAlpha() const;

    void Fill(NyColor color);
    void SetAlpha(std::uint8_t alpha);
    void InvertColors();
    void FlipVertical();
    // Mixes each inner pixel with the mean of its four neighbours. The amount goes from 0 to 1.
    void Soften(float amount);
    // Contrast 255 and brightness 0 change nothing. Only the clip changes.
    void ChangeContrastBrightness(int contrast, int brightness);
    // The alpha of the colour tells how strongly it tints.
    void ReplaceHue(NyColor color);
    void ReplaceHueAndSaturation(NyColor color);
    void ChangeSaturation(int offset, float factor);

    // Where lines start that are drawn to a point.
    NyVector2DT<int> currentPoint;
    NyVector2DT<double> currentPointDouble;

private:
    struct Indexed {
        NyPalette palette;
        Block<std::uint8_t> indexes;
    };

    // Calls change(color) for each pixel, or for each colour of the palette.
    template <class Change>
    void ChangeColors(Change change);

    Block<NyColor> pixels;
    std::unique_ptr<Indexed> indexed;
};
