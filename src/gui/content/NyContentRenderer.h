#pragma once

#include "core/NyObject.h"
#include "core/NyRect.h"

class NyDrawer;

// Measures and draws what lies inside the borders of a content. The copies of a content share it.
class NyContentRenderer : public NyObject {
public:
    virtual bool CanWrap(NyDrawer& drawer) const = 0;
    virtual NyVector2DT<int> ComputeSize(NyDrawer& drawer) const = 0;
    virtual int ComputeWidthForHeight(NyDrawer& drawer, int height) const = 0;
    // The width that it uses of the given one, and its height.
    virtual NyVector2DT<int> ComputeSizeForWidth(NyDrawer& drawer, int width) const = 0;
    virtual int ComputeMinimalWidth(NyDrawer& drawer) const = 0;
    virtual int ComputeMinimalHeight(NyDrawer& drawer) const = 0;

    virtual void Draw(NyDrawer& drawer, const NyRect& rect) const = 0;
};
