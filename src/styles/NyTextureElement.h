#pragma once

#include "gui/content/DrawBitmaps.h"
#include "styles/NyStyleTables.h"

#include <optional>
#include <vector>

// What textures are made from: the pictures of a definition, and the colours and the zoom that were read from
// it.
struct NyTextureSource {
    PictureReader& pictures;
    NyMainColors mainColors;
    NyVector2DT<double> zoom;
};

// The attributes of a picture. Those of an element hold for its states, and those of a state for its
// pictures, unless they have their own: Load changes only what the item names.
struct NyTextureImageSettings {
    void Load(const NyXmlItem& item);
    void Tint(NyBitmap& bitmap, const NyMainColors& mainColors) const;

    NySize minimalSize; // of a rectangle that it is drawn into
    NyNinePatch patch;
    std::array<std::uint8_t, MainColorCount> tints{}; // how far it goes towards each main colour
    bool tintsSaturation = true;                      // or else only the hue
};

// The attributes of a state, which it inherits in the same way.
struct NyTextureStateSettings {
    void Load(const NyXmlItem& item);

    NySize size; // that of the first picture, when there is one
    bool isSizedByCorners = false;
    NyColorOp op = NyColorOp::Alphablend;
    std::uint8_t alpha = 255; // of the pictures
    // The rectangle that lies over the picture.
    NyColor color;
    NyColor outlineColor;
    int radius = 0;
    NySize inset;
    std::uint8_t gradient = 16; // the change of brightness towards the middle of a square one
};

// What an element hands down to its states.
struct NyTextureDefaults {
    NyTextureImageSettings image;
    NyTextureStateSettings state;
};

// One picture of a state, tinted with the main colours.
struct NyTextureImage : NyTextureImageSettings {
    NyTextureImage(
        const NyXmlItem& item, const NyTextureSource& source, const NyTextureImageSettings& inherited);

    NyBitmap bitmap;
};

// The look of an element in one state: the first of its pictures that fits, and a rectangle over it.
struct NyTextureState : NyTextureStateSettings {
    NyTextureState() = default;
    NyTextureState(const NyXmlItem& item, const NyTextureSource& source, NyTextureDefaults defaults);

    NySize GetFirstImageSize() const; // 0 by 0 without one

    void Draw(NyDrawer& drawer, const NyRect& rect, std::uint8_t opacity) const;
    // The picture keeps its shape. The flags are NyFitFlags.
    void DrawFitted(NyDrawer& drawer, const NyRect& rect, int fitFlags, std::uint8_t opacity) const;
    // At its own height, of which only the rectangle is seen.
    void DrawClipped(NyDrawer& drawer, const NyRect& rect, std::uint8_t opacity) const;

    std::vector<NyTextureImage> images;

private:
    const NyTextureImage* FindImage(const NyRect& rect) const;
    void DrawRectangle(NyDrawer& drawer, const NyRect& rect, int shading, std::uint8_t opacity) const;
};

// One skinned part of a control, such as the face of a button, in all its states. States are NyStateFlags.
class NyTextureElement {
public:
    NyTextureElement() = default; // draws nothing
    NyTextureElement(const NyXmlItem& item, const NyTextureSource& source);

    NyTextureState& GetNormalState() { return *states[Normal]; }
    const NyTextureState& GetNormalState() const { return *states[Normal]; }
    // The nearest one that is defined.
    const NyTextureState& SelectState(std::uint8_t state) const;
    // Each state has its own, whether it is defined or not.
    std::uint8_t SelectAlpha(std::uint8_t state) const;
    NySize GetNaturalSize() const;

    void Draw(NyDrawer& drawer, const NyRect& rect, std::uint8_t state) const;
    void DrawFitted(NyDrawer& drawer, const NyRect& rect, int fitFlags, std::uint8_t state) const;
    void DrawClipped(NyDrawer& drawer, const NyRect& rect, std::uint8_t state) const;

    // Of a control that has this element as its background. A negative border lets the content reach out.
    NySize border;
    NyPoint contentOffset;

private:
    enum Slot {
        Normal,
        Focused,
        Highlighted,
        FocusedHighlighted,
        Clicked,
        ClickedHighlighted,
        Disabled,
        SlotCount
    };

    std::array<std::optional<NyTextureState>, SlotCount> states{NyTextureState()};
    std::array<std::uint8_t, SlotCount> alphas{};
};
