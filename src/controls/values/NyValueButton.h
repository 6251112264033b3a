#pragma once

#include "controls/values/NyDraggedValue.h"

// A small field with the text of a value over a faint bar. It is dragged up and down, unless it has a mode.
class NyValueButton : public NyDraggedValue {
public:
    NyValueButton(NyControl* parent, const NyString& id, Held shown = {});

    NyStdCursor GetCursorAt(NyPoint local) override;
    void GetHelpText(NyXmlItem& description) const override;

    bool menuMode;          // a click shows the steps; so it starts for a value with few of them
    bool cycleMode = false; // a click goes to the next step, a right one to the step before; not with Ctrl

protected:
    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnButtonUp(const NySystemEvent& event) override;
    bool OnDoubleClick(const NySystemEvent& event) override;

private:
    bool Cycles(const NySystemEvent& event) const { return cycleMode && !event.Holds(NyModifier::Ctrl); }
};
