#pragma once

#include "graphics/NyDrawer.h"
#include "tests/bitmaps/DrawnArea.h"
#include "tests/support/GeometryPrinter.h"

#include <gtest/gtest.h>

#include <string>

// A style whose characters all fill cells of one size, but for those of the large fonts. Lengths are doubled.
class TypewriterStyle : public NyDrawnStyle {
public:
    static constexpr NyColor White = NyColor::FromRGB(255, 255, 255);
    static constexpr NyColor Red = NyColor::FromRGB(255, 0, 0);
    static constexpr int IconSize = 20;
    static constexpr int BulletSize = 6;

    TypewriterStyle()
    {
        for (NyFont* font : {&normal, &bold, &large}) {
            font->Open("DejaVu Sans Mono", font == &bold, false, false);
            font->SetSize(font == &large ? -20 : -10, 0);
            font->charSpacing = 2; // no glyph reaches into the next cell
        }
        icon.Fill(Red);
        bullet.Fill(Red);
    }

    const NyBitmap& GetIcon(int index, NyControl*, std::uint8_t) override
    {
        return NyStdIcon{index} == NyStdIcon::Bullet1 ? bullet : icon;
    }
    const NyBitmap& GetMessageBitmap(int, NyControl*, std::uint8_t) override { return icon; }
    NyFont& GetFont(int index, NyControl*, std::uint8_t) override
    {
        return NyStdFont{index} == NyStdFont::Bold  ? bold
            : NyStdFont{index} >= NyStdFont::Large1 ? large
                                                    : normal;
    }
    NyColor GetColor(int index, NyControl*, std::uint8_t) override
    {
        return NyStdColor{index} == NyStdColor::Red ? Red : White;
    }
    // The spaces in a content are 2 and 3, its borders 4 and 5.
    int GetValue(int index) override { return NyStdValue{index} == NyStdValue::AlphaEnabled ? 255 : index; }
    std::uint8_t GetTextShadowAlpha(NyControl*) override { return 0; }
    int ScaleX(int size) override { return 2 * size; }
    int ScaleY(int size) override { return 2 * size; }

    NyFont normal;
    NyFont bold;
    NyFont large;

private:
    NyBitmap icon{{IconSize, IconSize}};
    NyBitmap bullet{{BulletSize, BulletSize}};
};

// A page to draw on in that style, from which the text can be read again.
class TypewriterTest : public testing::Test {
protected:
    using Size = NyVector2DT<int>;

    // White characters in the cells that start at that point. Bold letters read as capitals, anything else as
    // '?'.
    std::string ReadPage(Size origin = {})
    {
        std::string text;
        for (int y = origin.y; y + lineHeight <= page.Height(); y += lineHeight) {
            for (int x = origin.x; x + step <= page.Width(); x += step)
                text += ReadCell({x, y});
            text.erase(text.find_last_not_of(' ') + 1);
            text += '\n';
        }
        return text.erase(text.find_last_not_of('\n') + 1);
    }

    // Around all pixels that have red, but neither green nor blue.
    NyRect RedArea() const
    {
        NyBitmap red = page;
        std::replace_if(
            red.Pixels(), red.Row(red.Height()),
            [](NyColor pixel) { return pixel.red == 0 || pixel.green > 0 || pixel.blue > 0; }, NyColor());
        return DrawnArea(red);
    }

    TypewriterStyle style;
    NyBitmap page{{320, 120}};
    NyDrawer drawer{page, style};
    const int step = style.normal.GetAdvance(u'x');
    const int lineHeight = style.normal.LineHeight();

private:
    char ReadCell(Size corner)
    {
        for (const char c : std::string_view(" abcdefghijklmnopqrstuvwxyz<>&;ABCDEF")) {
            const bool isBold = c >= 'A' && c <= 'Z';
            NyBitmap cell({step, lineHeight});
            NyDrawer(cell).AlignedTextOut(isBold ? style.bold : style.normal, cell.Bounds(),
                NyString::FromChar(static_cast<char16_t>(c)).ToLower(), 0, TypewriterStyle::White,
                NyColorOp::Alphablend);
            int y = 0;
            while (
                y < lineHeight && std::equal(cell.Row(y), cell.Row(y + 1), page.Row(corner.y + y) + corner.x))
                ++y;
            if (y == lineHeight)
                return c;
        }
        return '?';
    }
};
