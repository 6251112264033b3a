#include "bitmaps/NyColor.h"

#include "core/text/NyStringFormatter.h"
#include "core/text/NyStringUtils.h"

#include <cmath>

NyColorOp ParseColorOp(const NyString& text)
{
    return ParseRequiredIdentifier(text, NyColorOp::Alphablend, "NyColorOp");
}

NyColor NyColor::Parse(const NyString& text)
{
    const auto value = static_cast<std::uint32_t>(NyStringUtils::TextToInt64(text, 16));
    if (text.Length() == 8)
        return FromARGB(value >> 8 | value << 24);
    return FromARGB(value | 0xFF000000);
}

NyString NyColor::ToHexString() const
{
    return FormatText("{0x;02}{1x;02}{2x;02}{3x;02}", red, green, blue, alpha);
}

void NyColor::SetHSVFloat(float hue, float saturation, float value)
{
    if (saturation == 0) {
        const int gray = static_cast<int>(value * 255);
        *this = FromRGB(gray, gray, gray, alpha);
        return;
    }
    const int sector = static_cast<int>(hue * 6);
    const float fraction = hue * 6 - static_cast<float>(sector);
    const auto channel = [value](float lowered) {
        return static_cast<int>(std::floor(value * (1 - lowered) * 255 + 0.5F));
    };
    const int v = channel(0);
    const int p = channel(saturation);
    const int q = channel(saturation * fraction);
    const int t = channel(saturation * (1 - fraction));
    SetSector(sector, v, p, q, t);
}
