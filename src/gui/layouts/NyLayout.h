#pragma once

#include "core/NyObject.h"
#include "gui/NyControlList.h"
#include "gui/NyGeometry.h"

#include <optional>

class NyControl;
class NyXmlItem;

// The room that the layouts of a control need. Each of them adds to it in turn.
struct NyLayoutExtents {
    // Without the spacing towards the middle, for a control that has nothing there.
    NySize GetFixedWithoutMargins() const { return fixed - leadingMargin - trailingMargin; }

    NySize fixed;          // taken by strips along the edges, with their spacing
    NySize inner;          // still needed between them
    NySize leadingMargin;  // the spacing beside the left and the top strip
    NySize trailingMargin; // and beside the right and the bottom one
};

// Places some children of a control. Each layout of that control takes its part of the client area and leaves
// the rest to the next one; the last rest goes to the client control.
//
// A layout does not own its controls. One that is destroyed leaves its layout.
class NyLayout : public NyObject {
public:
    // Which sizes of the controls count.
    enum class Sizes { Minimal, Current };

    NyLayout(const NyLayout&) = delete;
    NyLayout& operator=(const NyLayout&) = delete;
    ~NyLayout() override;

    // A control that is in another layout leaves that one.
    virtual void Add(NyControl& control) { AddControl(control); }
    // Throws when the control is not here.
    virtual void Remove(NyControl& control);
    const NyControlList& GetControls() const { return controls; }

    virtual void LoadFromXml(const NyXmlItem& item);
    // What the element of a control that was just added says about its place.
    virtual void LoadControlAttributes(NyControl&, const NyXmlItem&) { }

    // The room for the controls at their minimal sizes, and at those that they have now.
    virtual void ComputeMinimal(NyControl& owner, NyLayoutExtents& extents);
    void ComputeCurrent(NyLayoutExtents& extents) { Measure(extents, Sizes::Current); }
    // Returns what is left of the rectangle.
    virtual NyRect Arrange(const NyRect& rect) = 0;
    virtual NyFill GetFillFlags() const { return {}; }

    int extraSpace = 0; // between the controls, on top of the style's spacing
    // The layout borders of the controls that are added from now on.
    std::optional<int> defaultBorderX;
    std::optional<int> defaultBorderY;

protected:
    NyLayout() = default;
    virtual void Measure(NyLayoutExtents& extents, Sizes sizes) = 0;
    void AddControl(NyControl& control);
    // Throws when the control is not here.
    int IndexOf(const NyControl& control) const;
    // 0 without controls.
    int GetSpacing() const;

private:
    NyControlList controls;
};
