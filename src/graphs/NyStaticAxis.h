#pragma once

#include "graphs/NyAxisRenderer.h"
#include "gui/NyControl.h"

// The labels and ticks of an axis, to stand beside a meter. It runs along its longer side.
class NyStaticAxis : public NyControl {
public:
    // The renderer is borrowed, and may be null.
    NyStaticAxis(NyControl* parent, const NyString& id, const NyAxisRenderer* usedRenderer);

    void Paint(NyDrawer& drawer) override;

    const NyAxisRenderer* renderer;
    NyAxisSettings settings;
};
