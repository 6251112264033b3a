#pragma once

#include "gui/layouts/NyLayoutClient.h"

#include <array>

// A frame of four strips and four corners around what it leaves: the place of scroll bars and rulers.
class NyLayoutCorner : public NyLayout {
public:
    enum class Corner { TopLeft, TopRight, BottomLeft, BottomRight };

    // The control that was in the corner leaves the layout. Null empties it.
    void SetCorner(Corner corner, NyControl* control);
    // Does nothing: a control goes to a corner or to a strip.
    void Add(NyControl&) override { }
    void Remove(NyControl& control) override;

    // The attribute "target" says where it goes.
    void LoadControlAttributes(NyControl& control, const NyXmlItem& item) override;
    NyRect Arrange(const NyRect& rect) override;
    NyFill GetFillFlags() const override;

    NyLayoutVertical left;
    NyLayoutVertical right;
    NyLayoutHorizontal top;
    NyLayoutHorizontal bottom;

protected:
    void Measure(NyLayoutExtents& extents, Sizes sizes) override;

private:
    struct Strips {
        NySize leading;  // the thickness of the left and the top one
        NySize trailing; // and of the right and the bottom one
        NySize length;   // that they need
    };

    Strips ComputeStripSizes();
    NyControl* At(Corner corner) const { return corners[static_cast<std::size_t>(corner)]; }

    std::array<NyControl*, 4> corners{};
};
