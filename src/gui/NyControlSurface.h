#pragma once

#include "gui/NyControl.h"

// The picture that a control keeps of itself, and which part of it is out of date. This is the control as the
// renderer sees it. Rectangles are in the coordinates of the control.
class NyControlSurface final : public NyDrawnControl {
public:
    explicit NyControlSurface(NyControl& shown)
        : control(shown)
    {
    }

    // False when the window need not be told: all of it was marked before.
    bool MarkDirty(const NyRect& rect);
    void DropPicture() { picture.Free(); }

    // The two passes of a painting. What is painted anew in a control is painted anew in all that lies over
    // it: its children and its later siblings. The first pass answers where that is, children included.
    NyRect PropagateDirty(const NyRect& beneath);
    void RenderDirty();

    NyControl* GetControl() override { return &control; }
    NyDrawnStyle& GetStyle() override;
    std::uint8_t GetStateFlags() override { return control.GetStateFlags(); }
    int GetFontIndex() override { return static_cast<int>(control.GetStdFont()); }
    bool HasTextShadow() override { return control.look.textShadow; }
    NyDirtyArea& GetDirtyArea() override { return pending; }
    NyBitmap* GetPicture() override;
    NyDrawnControl* GetParentControl() override;
    NyPoint GetPositionInParent() override { return control.GetPosInParent(); }
    NyPoint GetPositionInWindow() override { return control.geometry.origin; }
    NySize GetDrawnSize() override;
    NyRect GetClipRect() override { return control.geometry.clipRect; }
    bool IsWindow() override { return control.GetControlType() == NyControlType::Window; }
    bool IsCollapsed() override { return control.IsCollapsed(); }
    NyBitmap& GetBackBuffer() override;
    void DrawBackground(NyDrawer& drawer) override { control.DrawBackground(drawer); }
    void Paint(NyDrawer& drawer) override { control.Paint(drawer); }

private:
    bool IsShown() const;

    NyControl& control;
    NyBitmap picture;
    NyDirtyArea pending;
    NyRect beingPainted;
};
