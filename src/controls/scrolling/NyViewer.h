#pragma once

#include "controls/scrolling/NyScroller.h"

class NyStaticMultiLine;

// Shows one content, wrapped to its width, and scrolls when that is too high.
class NyViewer : public NyScroller {
public:
    // Sized to its content, it has about the shape of the screen and at most half its size.
    NyViewer(
        NyControl* parent, const NyString& id, const NyContentHandle& content, bool sizeToContent = true);

    NyStaticMultiLine& GetStatic() const { return shown; }

    NySize ComputeContentSize() override;

protected:
    int GetContainerHeight(int width) override;

private:
    NySize ComputeSizeFor(const NyContentHandle& content);

    NyStaticMultiLine& shown;
};
