#pragma once

#include "controls/values/NyRotator.h"

// A dial with a label over the text of its value beside it. A click on those is for typing the value.
class NyKnob : public NyRotator {
public:
    NyKnob(NyControl* parent, const NyString& id, Held shown = {});

    void SetLabelContent(const NyContentHandle& shown);
    const NyContentHandle& GetLabelContent() const { return label; }
    // To the right of the square that the dial takes.
    bool IsInLabelArea(NyPoint local) const;

    NySize ComputeContentSize() override;
    NyFill GetFillFlags() const override { return NyControlValue::GetFillFlags(); }
    void Paint(NyDrawer& drawer) override;

protected:
    bool IsInEntryArea(NyPoint local) const override { return IsInLabelArea(local); }

private:
    NyContentHandle GetShownLabel() const;
    int MeasureWidestValue();

    NyContentHandle label;
};
