/*
 * Provides a style and a control for testing NyDrawer without a real window. A drawer asks the
 * control for its state, font and place, and the style for fonts and values, and gets plain
 * answers that are easy to recognise. Tests change the control's public fields between calls to
 * set up a case.
 */
#pragma once

#include "graphics/NyDrawer.h"

#include <array>
#include <functional>

// A style with two fonts and the least of everything else.
class FakeStyle : public NyDrawnStyle {
public:
    // These values are indices into fonts.
    enum { Small, Large };

    FakeStyle()
    {
        for (int i = Small; i <= Large; ++i) {
            fonts[i].Open("DejaVu Sans", false, false, false);
            // Negative sizes are whole pixels. Large is big enough to get a text shadow and Small
            // is not.
            fonts[i].SetSize(i == Small ? -8 : -12, 0);
        }
    }

    const NyBitmap& GetIcon(int, NyControl*, std::uint8_t) override { return picture; }
    const NyBitmap& GetMessageBitmap(int, NyControl*, std::uint8_t) override { return picture; }
    // The index isn't checked, so it must be Small or Large. The drawer has to replace -1 by the
    // control's own font before it asks.
    NyFont& GetFont(int index, NyControl*, std::uint8_t) override { return fonts[index]; }
    NyColor GetColor(int, NyControl*, std::uint8_t) override { return {}; }
    // Returns the index itself, so that a test can tell from the result which value was asked for.
    int GetValue(int index) override { return index; }
    std::uint8_t GetTextShadowAlpha(NyControl*) override { return 255; }
    int ScaleX(int size) override { return size; }
    int ScaleY(int size) override { return size; }

private:
    NyBitmap picture;
    NyFont fonts[2];
};

// A control that draws what the test tells it to.
class FakeControl : public NyDrawnControl {
public:
    // Style and parent are only referred to and must outlive the control.
    explicit FakeControl(NyDrawnStyle& usedStyle, FakeControl* parentControl = nullptr)
        : style(usedStyle)
        , parent(parentControl)
    {
    }

    NyControl* GetControl() override { return nullptr; }
    NyDrawnStyle& GetStyle() override { return style; }
    std::uint8_t GetStateFlags() override { return NyStateFlags::Enabled; }
    int GetFontIndex() override { return fontIndex; }
    bool HasTextShadow() override { return hasTextShadow; }

    NyDirtyArea& GetDirtyArea() override { return dirty; }
    NyBitmap* GetPicture() override { return hasPicture ? &picture : nullptr; }
    NyDrawnControl* GetParentControl() override { return parent; }
    NyVector2DT<int> GetPositionInParent() override { return {place.left, place.top}; }
    NyVector2DT<int> GetPositionInWindow() override
    {
        // Adds up the positions of all parents. The topmost control counts as {0, 0}, even if its
        // place says otherwise.
        return parent ? parent->GetPositionInWindow() + GetPositionInParent() : NyVector2DT<int>{};
    }
    NyVector2DT<int> GetDrawnSize() override { return {place.Width(), place.Height()}; }
    // In the control's own coordinates, with the last pixel included: a place 40 wide gives 0 to
    // 39.
    NyRect GetClipRect() override { return {0, 0, place.Width() - 1, place.Height() - 1}; }
    bool IsWindow() override { return !parent; }
    bool IsCollapsed() override { return isCollapsed; }
    // The whole tree shares the buffer of its topmost control; the buffers of the others stay
    // unused.
    NyBitmap& GetBackBuffer() override { return parent ? parent->GetBackBuffer() : backBuffer; }

    void DrawBackground(NyDrawer& drawer) override { drawBackground(drawer); }
    void Paint(NyDrawer& drawer) override { paint(drawer); }

    NyRect place{0, 0, 39, 19};
    int fontIndex = 0;
    bool hasTextShadow = true;
    bool hasPicture = true;
    bool isCollapsed = false;
    NyDirtyArea dirty;
    NyBitmap picture;
    NyBitmap backBuffer;
    // Does nothing by default, because calling an empty std::function would throw.
    std::function<void(NyDrawer&)> drawBackground = [](NyDrawer&) {};
    std::function<void(NyDrawer&)> paint = [](NyDrawer&) {};

private:
    NyDrawnStyle& style;
    FakeControl* parent;
};
