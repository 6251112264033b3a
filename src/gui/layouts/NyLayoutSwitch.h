#pragma once

#include "gui/layouts/NyLayout.h"

// Shows one of its controls at a time, and has room for the largest.
class NyLayoutSwitch : public NyLayout {
public:
    // Hides all the others. Null hides them all.
    void SetActive(NyControl* control, bool relayout = true);

    NyRect Arrange(const NyRect& rect) override;
    NyFill GetFillFlags() const override;

protected:
    void Measure(NyLayoutExtents& extents, Sizes sizes) override;
};
