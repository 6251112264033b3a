#pragma once

#include "gui/content/NyControlContent.h"

// A label: shows a content, and leaves the focus and the cursor to others.
class NyStatic : public NyControlContent {
public:
    // It is as wide as its content, unless it keeps its share of the width in a layout.
    NyStatic(NyControl* parent, const NyString& id, const NyContentHandle& shown = {},
        bool keepLayoutRatio = false);
};
