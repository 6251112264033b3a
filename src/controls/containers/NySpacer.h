#pragma once

#include "gui/NyControl.h"

// Keeps room free in a layout. The size is in the style's units.
class NySpacer : public NyControl {
public:
    NySpacer(NyControl* parent, const NyString& id, NySize size)
        : NyControl(parent, id)
    {
        SetControlType(NyControlType::Empty);
        geometry.minClientSize = size;
        placing.ratio = {0, 0};
        handling.tabStop = false;
    }
};
