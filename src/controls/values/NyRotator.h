#pragma once

#include "controls/values/NyDraggedValue.h"

// A dial that is turned by dragging up and down.
class NyRotator : public NyDraggedValue {
public:
    NyRotator(NyControl* parent, const NyString& id, Held shown = {});

    NyFill GetFillFlags() const override { return NyControl::GetFillFlags(); }
    void GetHelpText(NyXmlItem& description) const override;

protected:
    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnButtonUp(const NySystemEvent& event) override;
};
