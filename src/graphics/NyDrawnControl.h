#pragma once

#include "bitmaps/NyBitmap.h"
#include "core/NyRect.h"

#include <cstdint>

class NyControl; // known by name only: controls and styles stand on a higher floor
class NyDrawer;
class NyFont;

// What a control is doing while it is drawn.
namespace NyStateFlags {
enum : std::uint8_t { Enabled = 1, Focused = 2, Highlighted = 4, Clicked = 8 };
}

// The side of a style that drawing sees: the look of a control, by the style's own numbers. The control may
// be null.
class NyDrawnStyle {
public:
    virtual ~NyDrawnStyle() = default;

    virtual const NyBitmap& GetIcon(int index, NyControl* control, std::uint8_t state) = 0;
    virtual const NyBitmap& GetMessageBitmap(int index, NyControl* control, std::uint8_t state) = 0;
    virtual NyFont& GetFont(int index, NyControl* control, std::uint8_t state) = 0;
    virtual NyColor GetColor(int index, NyControl* control, std::uint8_t state) = 0;
    virtual int GetValue(int index) = 0;
    virtual std::uint8_t GetTextShadowAlpha(NyControl* control) = 0;
    virtual int ScaleX(int size) = 0;
    virtual int ScaleY(int size) = 0;
};

// The part of a control that must be painted again.
struct NyDirtyArea {
    NyRect rect;
    bool isDirty = false;

    // False when the rectangle was in it already.
    bool Add(const NyRect& added)
    {
        if (NyRect().Intersect(rect, added) == added)
            return false;
        rect.Unite(rect, added);
        return isDirty = true;
    }
};

// The side of a control that drawing sees.
class NyDrawnControl {
public:
    virtual ~NyDrawnControl() = default;

    virtual NyControl* GetControl() = 0; // itself, as its style knows it
    virtual NyDrawnStyle& GetStyle() = 0;
    virtual std::uint8_t GetStateFlags() = 0;
    virtual int GetFontIndex() = 0;
    virtual bool HasTextShadow() = 0;

    virtual NyDirtyArea& GetDirtyArea() = 0;
    // What the control keeps of itself between two paintings. Null when its next ancestor with a picture
    // shows it.
    virtual NyBitmap* GetPicture() = 0;
    virtual NyDrawnControl* GetParentControl() = 0;
    virtual NyVector2DT<int> GetPositionInParent() = 0;
    virtual NyVector2DT<int> GetPositionInWindow() = 0;
    virtual NyVector2DT<int> GetDrawnSize() = 0; // that of a collapsed control is smaller
    virtual NyRect GetClipRect() = 0;            // what can be seen of it, in its own coordinates
    virtual bool IsWindow() = 0;
    virtual bool IsCollapsed() = 0;
    virtual NyBitmap& GetBackBuffer() = 0; // of its window

    virtual void DrawBackground(NyDrawer& drawer) = 0;
    virtual void Paint(NyDrawer& drawer) = 0;
};
