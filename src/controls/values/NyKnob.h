#pragma once

#include "controls/values/NyRotator.h"

// A dial, and beside it a label above the text of its value, which a style may put beneath the dial instead.
// A click on those lets the user type it.
class NyKnob : public NyRotator {
public:
    NyKnob(NyControl* parent, const NyString& id, Held shown = {});

    void SetLabelContent(const NyContentHandle& shown);
    // To the right of the square that the dial takes, or on the line of the value.
    bool IsInLabelArea(NyPoint local) const;

    NySize ComputeContentSize() override;
    NyFill GetFillFlags() const override { return NyControlValue::GetFillFlags(); }
    void Paint(NyDrawer& drawer) override;

protected:
    bool IsInEntryArea(NyPoint local) const override { return IsInLabelArea(local); }
    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnPointerMove(const NySystemEvent& event) override;

private:
    NyContentHandle GetShownLabel() const;
    int MeasureWidestValue();

    NyContentHandle label;
    NySystemEvent press; // the last one
};
