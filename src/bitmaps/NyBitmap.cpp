#include "bitmaps/NyBitmap.h"

#include "bitmaps/NyAlphaMask.h"

#include <algorithm>
#include <utility>

namespace {

std::uint8_t ClampToByte(int value)
{
    return static_cast<std::uint8_t>(std::clamp(value, 0, 255));
}

std::uint8_t Mix(int from, int to, int weight)
{
    return static_cast<std::uint8_t>((to * weight + from * (255 - weight)) >> 8);
}

void MixIn(NyColor& pixel, NyColor tint)
{
    pixel.blue = Mix(pixel.blue, tint.blue, tint.alpha);
    pixel.green = Mix(pixel.green, tint.green, tint.alpha);
    pixel.red = Mix(pixel.red, tint.red, tint.alpha);
}

} // namespace

NyBitmap::NyBitmap(const NyBitmap& other)
    : NyBaseBitmap(other)
{
    if (IsEmpty())
        return;
    pixels = Allocate<NyColor>(Size());
    std::copy_n(other.pixels.get(), PixelCount(), pixels.get());
    if (other.indexed) {
        indexed.reset(new Indexed{other.Palette(), Allocate<std::uint8_t>(Size())});
        std::copy_n(other.Indexes(), PixelCount(), Indexes());
    }
}

void NyBitmap::Create(const NyVector2DT<int>& size)
{
    if (size == Size() && !IsPaletted())
        return;
    Free();
    if (size.x <= 0 || size.y <= 0)
        return;
    pixels = Allocate<NyColor>(size);
    SetSize(size);
}

void NyBitmap::CreatePaletted(const NyVector2DT<int>& size, const NyPalette& palette)
{
    Create(size);
    if (!IsEmpty())
        indexed.reset(new Indexed{palette, Allocate<std::uint8_t>(size)});
}

void NyBitmap::Free()
{
    SetSize({});
    pixels.reset();
    indexed.reset();
}

void NyBitmap::ApplyPalette()
{
    std::transform(Indexes(), Indexes() + PixelCount(), pixels.get(),
        [this](std::uint8_t index) { return Palette()[index]; });
}

template <class Change>
void NyBitmap::ChangeColors(Change change)
{
    if (!indexed) {
        std::for_each_n(pixels.get(), PixelCount(), change);
        return;
    }
    std::for_each(indexed->palette.begin(), indexed->palette.end(), change);
    ApplyPalette();
}

NyAlphaMask NyBitmap::ExtractAlpha() const
{
    NyAlphaMask mask(Size());
    std::transform(Pixels(), Pixels() + PixelCount(), mask.Row(0), [](NyColor pixel) { return pixel.alpha; });
    return mask;
}

void NyBitmap::Fill(NyColor color)
{
    ChangeColors([color](NyColor& pixel) { pixel = color; });
}

void NyBitmap::SetAlpha(std::uint8_t alpha)
{
    ChangeColors([alpha](NyColor& pixel) { pixel.alpha = alpha; });
}

void NyBitmap::InvertColors()
{
    ChangeColors([](NyColor& pixel) {
        pixel = NyColor::FromRGB(255 - pixel.red, 255 - pixel.green, 255 - pixel.blue, pixel.alpha);
    });
}

void NyBitmap::FlipVertical()
{
    const auto flip = [this](auto* rows) {
        for (int y = 0; y < Height() / 2; ++y)
            std::swap_ranges(rows + RowStart(y), rows + RowStart(y + 1), rows + RowStart(Height() - 1 - y));
    };
    flip(pixels.get());
    if (indexed)
        flip(Indexes());
}

void NyBitmap::Soften(float amount)
{
    if (indexed)
        return;
    const int weight = static_cast<int>(amount * 255) & 255;
    const int row = Width() * static_cast<int>(sizeof(NyColor));
    // The neighbours above and to the left are soft already.
    for (int y = 1; y < Height() - 1; ++y) {
        auto* bytes = reinterpret_cast<std::uint8_t*>(Row(y));
        for (int i = 4; i < row - 4; ++i) {
            const int mean =
                (bytes[i - row] >> 2) + (bytes[i + row] >> 2) + (bytes[i - 4] >> 2) + (bytes[i + 4] >> 2);
            bytes[i] = Mix(bytes[i], mean, weight);
        }
    }
}

void NyBitmap::ChangeContrastBrightness(int contrast, int brightness)
{
    if (indexed)
        return;
    const auto changed = [=](int channel) {
        return ClampToByte(contrast * (channel - 127) / 255 + brightness + 127);
    };
    const NyRect& area = ClipRect();
    for (int y = area.top; y <= area.bottom; ++y) {
        for (int x = area.left; x <= area.right; ++x) {
            NyColor& pixel = Row(y)[x];
            pixel =
                NyColor::FromRGB(changed(pixel.red), changed(pixel.green), changed(pixel.blue), pixel.alpha);
        }
    }
}

void NyBitmap::ReplaceHue(NyColor color)
{
    const std::uint8_t hue = color.GetHSV().hue;
    ChangeColors([=](NyColor& pixel) {
        const NyHSV old = pixel.GetHSV();
        NyColor tint = color;
        tint.SetHSV({hue, old.saturation, old.value});
        MixIn(pixel, tint);
    });
}

void NyBitmap::ReplaceHueAndSaturation(NyColor color)
{
    const NyHSV wanted = color.GetHSV();
    ChangeColors([=](NyColor& pixel) {
        NyColor tint = color;
        tint.SetHSV({wanted.hue, wanted.saturation, pixel.GetHSV().value});
        MixIn(pixel, tint);
    });
}

void NyBitmap::ChangeSaturation(int offset, float factor)
{
    ChangeColors([=](NyColor& pixel) {
        NyHSV hsv = pixel.GetHSV();
        hsv.saturation = ClampToByte(offset + static_cast<int>(hsv.saturation * factor));
        pixel.SetHSV(hsv);
    });
}
