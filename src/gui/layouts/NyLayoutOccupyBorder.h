#pragma once

#include "gui/layouts/NyLayout.h"

// Keeps a border free along the four edges. It takes no controls.
class NyLayoutOccupyBorder : public NyLayout {
public:
    NyLayoutOccupyBorder() = default;
    NyLayoutOccupyBorder(int left, int top, int right, int bottom)
        : leading{left, top}
        , trailing{right, bottom}
    {
    }

    void Add(NyControl& control) override; // throws
    void LoadFromXml(const NyXmlItem& item) override;
    NyRect Arrange(const NyRect& rect) override;

protected:
    void Measure(NyLayoutExtents& extents, Sizes sizes) override;

private:
    NySize leading;
    NySize trailing;
};
