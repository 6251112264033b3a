#pragma once

#include "controls/containers/NyStatic.h"
#include "values/NyValueBinding.h"

// A label that switches a flag when it is pressed, and is faint while that is off. It changes its look with
// the next layout, which is left to whoever hears its NotifyEvent.
class NyStaticSwitchButton : public NyStatic {
public:
    NyStaticSwitchButton(
        NyControl* parent, const NyString& id, const NyString& text, NyValueBinding<bool> flag = {});

    bool IsSwitched() const { return switched.Get(); }

    void UpdateGeometry() override;
    NyStdCursor GetCursorAt(NyPoint) override { return NyStdCursor::Link; }

protected:
    virtual void OnClicked();
    bool OnButtonDown(const NySystemEvent& event) override;

private:
    NyValueBinding<bool> switched;
};
