/*
 * Shrinks the rectangle by a fixed border, given to the constructor or read from the attributes,
 * and reports the same border as needed room. Nothing is placed, so the size mode plays no part.
 */
#include "gui/layouts/NyLayoutOccupyBorder.h"

#include "gui/layouts/LayoutSizes.h"
#include "io/xml/NyAttributeReader.h"

void NyLayoutOccupyBorder::Add(NyControl&)
{
    throw NyException::NotImplemented("add control to occupy-space layout");
}

void NyLayoutOccupyBorder::LoadFromXml(const NyXmlItem& item)
{
    NyLayout::LoadFromXml(item);
    const NyAttributeReader attributes(item);
    attributes.ReadPixels("x1", leading.x, 0);
    attributes.ReadPixels("y1", leading.y, 0);
    attributes.ReadPixels("x2", trailing.x, 0);
    attributes.ReadPixels("y2", trailing.y, 0);
}

// The top and the bottom border count twice: as strips, and as the length of those at the sides.
void NyLayoutOccupyBorder::Measure(NyLayoutExtents& extents, Sizes)
{
    const NySize both = leading + trailing;
    AddStrip(extents, NyAxis::Vertical, both.y, both.x);
    AddStrip(extents, NyAxis::Horizontal, both.x, both.y);
    ClearMargins(extents);
}

NyRect NyLayoutOccupyBorder::Arrange(const NyRect& rect)
{
    const int left = BoundedSize(rect.left + leading.x);
    const int top = BoundedSize(rect.top + leading.y);
    // The far edges never fall below the near ones: in 0 to 9, with 8 at the left and 5 at the
    // right, both edges are 8.
    return {left, top, std::max(rect.right - trailing.x, left), std::max(rect.bottom - trailing.y, top)};
}
