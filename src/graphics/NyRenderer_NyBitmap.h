#pragma once

#include "graphics/NyDrawer.h"

// Paints controls into the pictures that they keep of themselves, and from there into their window. Only what
// is out of date is painted again; a hidden control may free its picture and starts anew. All rectangles are
// in the coordinates of the control.
namespace NyRenderer_NyBitmap {

// Notes that a part of the control must be painted again, in the picture that shows it. False when all of it
// was noted before: the window need not be told.
bool AddDirtyRect(NyDrawnControl& control, const NyRect& rect);

// Paints a part of a control that has a picture. Its ancestors come first: what they show lies beneath it.
void RenderControl(NyDrawnControl& control, const NyRect& rect);

// For measuring texts and contents between two paintings.
NyDrawer CreateDrawer(NyDrawnControl& control);

} // namespace NyRenderer_NyBitmap
