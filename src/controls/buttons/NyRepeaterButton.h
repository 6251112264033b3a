#pragma once

#include "controls/buttons/NyButton.h"

// A button that clicks when it is pressed, and then faster and faster while it is held.
class NyRepeaterButton : public NyButton {
public:
    using NyButton::NyButton;

    // In milliseconds.
    int initialPeriod = 200;
    int minimalPeriod = 40;

protected:
    void OnPress(NyPoint point) override;
    void OnRelease(NyPoint) override;
    void OnKeyPress(NyPoint point) override { OnPress(point); }
    void OnKeyRelease(NyPoint point) override { OnRelease(point); }
    void OnTimer() override;

private:
    int period = 0;
};
