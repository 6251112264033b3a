#pragma once

#include "gui/NyPanel.h"

class NyScrollBar;

// Shows a part of a container that is larger than its own room. What shall scroll goes into the container.
class NyScroller : public NyControl {
public:
    enum Bars : int { NoBars = 0, HorizontalBar = 1, VerticalBar = 2, BothBars = 3 };

    // Along an axis without a bar, the container is as large as the room.
    explicit NyScroller(NyControl* parent, const NyString& id = {}, int bars = BothBars,
        NyControlType type = NyControlType::Empty);
    void LoadFromXml(const NyXmlItem& element) override;

    NyContainer& GetContainer() const { return container; }
    NyScrollBar& GetHorizontalBar() const { return horizontalBar; }
    NyScrollBar& GetVerticalBar() const { return verticalBar; }

    // Measures the container again.
    void Actualise() override;
    NySize ComputeContentSize() override;
    NyFill GetFillFlags() const override { return {true, true}; }
    void UpdateGeometry() override;
    void BringIntoView(const NyControl& within) override;

protected:
    bool OnWheel(const NySystemEvent& event) override;
    // What the container needs when it is that wide.
    virtual int GetContainerHeight(int /*width*/) { return container.geometry.minSize.y; }

private:
    NyScrollBar& horizontalBar;
    NyScrollBar& verticalBar;
    NyContainer& container;
};
