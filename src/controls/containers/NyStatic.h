#pragma once

#include "gui/content/NyControlContent.h"

// A label: shows a content, and leaves the focus and the cursor to others.
class NyStatic : public NyControlContent {
public:
    // It is as wide as its content, unless it keeps its share of the width in a layout.
    NyStatic(NyControl* parent, const NyString& id, const NyContentHandle& shown = {},
        bool keepLayoutRatio = false);
};

// A label that always wraps, and takes all the room that it is offered.
class NyStaticMultiLine : public NyStatic {
public:
    NyStaticMultiLine(NyControl* parent, const NyString& id, NyContentHandle shown = {});
    NyStaticMultiLine(
        NyControl* parent, const NyString& id, const NyString& text, int textFlags = NyTextFlags::Middle)
        : NyStaticMultiLine(parent, id, NyContentHandle::FromString(text, textFlags))
    {
    }
};
