#pragma once

#include "controls/values/NyControlValue.h"

// Shows a value with two buttons that step it. A click opens the menu of all steps.
class NySwitcher : public NyControlValue {
public:
    NySwitcher(NyControl* parent, const NyString& id, Held shown = {});

    NyStdCursor GetCursorAt(NyPoint local) override;
    void GetHelpText(NyXmlItem& description) const override;
    bool HasBuiltInHelp() const override { return true; }

protected:
    bool OnButtonUp(const NySystemEvent& event) override;
    bool OnWheel(const NySystemEvent& event) override;
    bool OnKeyDown(const NySystemEvent& event) override;
    bool OnKeyUp(const NySystemEvent& event) override;

private:
    void AddStepButton(const NyString& id, NyStdIcon icon, int direction);
    void Step(int direction);
};
