#pragma once

#include "core/text/NyIdentifiers.h"

#include <algorithm>
#include <cstdint>

// How a drawing call combines its colour with the pixels that are there. None draws nothing.
enum class NyColorOp : int {
    None,
    Alphablend,
    Modulate,
    Copy,
    Overlay,
    Color,
    Invert,
    Add,
    Subtract,
    Lighten,
    Darken,
    Difference,
    IncContrast,
    DecContrast,
    LightenByContrast,
    DarkenByContrast,
    AddAndOverflow,
};
template <>
inline constexpr std::string_view NyIdentifiersOf<NyColorOp>[] {
    "None", "Alphablend", "Modulate", "Copy", "Overlay", "Color", "Invert", "Add", "Subtract", "Lighten",
        "Darken", "Difference", "IncContrast", "DecContrast", "LightenByContrast", "DarkenByContrast",
        "AddAndOverflow"
};
// Without a text it is Alphablend. Throws for an unknown one.
NyColorOp ParseColorOp(const NyString& text);

// Red lies at hue 0, green at 85 and blue at 170.
struct NyHSV {
    std::uint8_t hue = 0;
    std::uint8_t saturation = 0;
    std::uint8_t value = 0;

    bool operator==(const NyHSV&) const = default;
};

// A colour, and a pixel of a bitmap as it lies in memory. Alpha 255 is opaque.
struct alignas(4) NyColor {
    std::uint8_t blue = 0;
    std::uint8_t green = 0;
    std::uint8_t red = 0;
    std::uint8_t alpha = 0;

    static constexpr NyColor FromRGB(int red, int green, int blue, int alpha = 255);
    static constexpr NyColor FromARGB(std::uint32_t argb);
    constexpr std::uint32_t ToARGB() const;
    bool operator==(const NyColor&) const = default;

    // How bright the eye finds it, from 0 to 255.
    constexpr int GetLuminance() const { return (red * 19595 + green * 38469 + blue * 7471) >> 16; }
    // Black or white, whichever is seen better on it.
    constexpr NyColor GetContrastColor() const
    {
        return GetLuminance() >= 128 ? FromRGB(0, 0, 0) : FromRGB(255, 255, 255);
    }

    // "RRGGBBAA", or "RRGGBB" for an opaque colour, in hexadecimal digits. Writing always gives the first.
    static NyColor Parse(const NyString& text);
    NyString ToHexString() const;

    constexpr NyHSV GetHSV() const;
    // Each keeps the alpha. The second takes values from 0 to 1.
    constexpr void SetHSV(NyHSV hsv);
    void SetHSVFloat(float hue, float saturation, float value);

    // With so many 255ths of its alpha.
    constexpr NyColor Faded(int opacity) const
    {
        return FromRGB(red, green, blue, (alpha + 1) * opacity >> 8);
    }
    // The opposite colour, and the same hue as dark as this one is light. Both keep the alpha.
    constexpr NyColor Inverted() const { return FromRGB(255 - red, 255 - green, 255 - blue, alpha); }
    constexpr NyColor WithFlippedValue() const;
    // Darker by that much when it is light, and lighter when it is dark.
    constexpr NyColor Shaded(int difference) const;

private:
    // The colour circle has six sectors; a hue past the last one changes nothing.
    constexpr void SetSector(int sector, int v, int p, int q, int t);
};

constexpr NyColor NyColor::FromRGB(int red, int green, int blue, int alpha)
{
    const auto byte = [](int channel) { return static_cast<std::uint8_t>(channel); };
    return {byte(blue), byte(green), byte(red), byte(alpha)};
}

constexpr NyColor NyColor::FromARGB(std::uint32_t argb)
{
    const auto byte = [argb](int shift) { return static_cast<std::uint8_t>(argb >> shift); };
    return {byte(0), byte(8), byte(16), byte(24)};
}

constexpr std::uint32_t NyColor::ToARGB() const
{
    return static_cast<std::uint32_t>(alpha) << 24 | static_cast<std::uint32_t>(red) << 16
        | static_cast<std::uint32_t>(green) << 8 | blue;
}

constexpr NyHSV NyColor::GetHSV() const
{
    const int highest = std::max({blue, green, red});
    const int range = highest - std::min({blue, green, red});
    if (range == 0)
        return {0, 0, static_cast<std::uint8_t>(highest)};

    const auto offset = [range](int difference) { return difference * 255 / (6 * range); };
    const int hue = red == highest ? offset(green - blue)
        : green == highest         ? 85 + offset(blue - red)
                                   : 170 + offset(red - green);
    return {static_cast<std::uint8_t>(hue), static_cast<std::uint8_t>(range * 255 / highest),
        static_cast<std::uint8_t>(highest)};
}

constexpr void NyColor::SetHSV(NyHSV hsv)
{
    const int v = hsv.value;
    if (hsv.saturation == 0) {
        *this = FromRGB(v, v, v, alpha);
        return;
    }
    const int position = hsv.hue * 6;
    const int sector = position >> 8;
    const int fraction = position & 255;
    const auto lowered = [v](int by) { return ((255 - by) * (v + 1)) >> 8; };
    const int p = lowered(hsv.saturation);
    const int q = lowered(((hsv.saturation + 1) * fraction) >> 8);
    const int t = lowered(((hsv.saturation + 1) * (255 - fraction)) >> 8);
    SetSector(sector, v, p, q, t);
}

constexpr NyColor NyColor::WithFlippedValue() const
{
    NyHSV hsv = GetHSV();
    hsv.value = static_cast<std::uint8_t>(255 - hsv.value);
    NyColor flipped = *this;
    flipped.SetHSV(hsv);
    return flipped;
}

constexpr NyColor NyColor::Shaded(int difference) const
{
    const int value = std::max({blue, green, red});
    const int target = static_cast<std::uint8_t>(value >= 128 ? value - difference : value + difference);
    const auto shade = [=](int channel) { return value == 0 ? target : channel * target / value; };
    return FromRGB(shade(red), shade(green), shade(blue), alpha);
}

constexpr void NyColor::SetSector(int sector, int v, int p, int q, int t)
{
    switch (sector) {
    case 0:
        *this = FromRGB(v, t, p, alpha);
        break;
    case 1:
        *this = FromRGB(q, v, p, alpha);
        break;
    case 2:
        *this = FromRGB(p, v, t, alpha);
        break;
    case 3:
        *this = FromRGB(p, q, v, alpha);
        break;
    case 4:
        *this = FromRGB(t, p, v, alpha);
        break;
    case 5:
        *this = FromRGB(v, p, q, alpha);
        break;
    }
}
