#pragma once

#include "bitmaps/NyCursor.h"
#include "graphics/NyFont.h"
#include "gui/NyGeometry.h"
#include "values/StandardEnumerations.h"

#include <array>

class NyResourcePack;
class NyXmlItem;
class PictureReader;

// One value for each name of a standard enumeration.
template <class Enum, class Value>
struct NyTableOf : std::array<Value, std::size(NyIdentifiersOf<Enum>)> {
    Value& operator[](Enum key) { return this->data()[static_cast<int>(key)]; }
    const Value& operator[](Enum key) const { return this->data()[static_cast<int>(key)]; }

    // Makes each value from its key, in their order.
    void Fill(auto make)
    {
        for (int i = 0; i < std::ssize(*this); ++i)
            this->data()[i] = make(static_cast<Enum>(i));
    }
};

// The colours that the user chooses. Textures take their hue from them.
inline constexpr int MainColorCount = 4;
using NyMainColors = std::array<NyColor, MainColorCount>;
NyString GetMainColorKey(int index);

// What every style knows once it has read its definition. It needs nothing of the pack afterwards.
struct NyStyleTables {
    struct TypeSizes {
        NySize minimal; // without the zoom
        NySize usual;

        void RaiseTo(NySize size);
    };

    // How the content of a type of controls is drawn.
    struct Rendering {
        enum Inversion { AsParent, Never, Always };
        Inversion inversion = AsParent;
        std::uint8_t textShadowAlpha = 0;
    };

    NyStyleTables() = default;
    NyStyleTables(const NyResourcePack& definition, PictureReader& pictures);

    // A colour as a control shows it. The state is made of NyStateFlags.
    NyColor GetShade(NyStdColor color, std::uint8_t state, bool isInverted) const
    {
        return shades[isInverted][state % StateCount][color];
    }
    // Makes an alpha fainter or stronger, as the definition wants it in this state.
    std::uint8_t ScaleAlpha(std::uint8_t alpha, std::uint8_t state) const;

    NyMainColors mainColors;
    NyColor iconColor;
    NyVector2DT<double> zoom{1, 1};
    NyTableOf<NyControlType, TypeSizes> sizes{};
    NyTableOf<NyStdValue, int> values{};
    NyTableOf<NyStdIcon, NyBitmap> icons;
    NyTableOf<NyStdBitmap, NyBitmap> messageBitmaps;
    NyTableOf<NyStdFont, NyFont> fonts;
    NyTableOf<NyStdCursor, NyCursor> cursors;
    NyTableOf<NyStdColor, NyColor> colors;
    NyTableOf<NyControlType, Rendering> rendering;

private:
    static constexpr int StateCount = 16;

    void ReadSizes(const NyXmlItem& root);
    void ReadValues(const NyXmlItem& root);
    void ReadPictures(const NyXmlItem& root, PictureReader& pictures);
    void ReadColors(const NyXmlItem& item);
    NyColor ComputeShade(NyStdColor name, std::uint8_t state, bool isInverted) const;

    float disabledAlpha = 1;
    float focusedAlpha = 1;
    float highlightedAlpha = 1;
    float clickedAlpha = 1;
    NyTableOf<NyStdColor, NyColor> shades[2][StateCount];
};
