#include "controls/buttons/NyRepeaterButton.h"

void NyRepeaterButton::OnPress(NyPoint point)
{
    if (IsHeldTwice())
        return;
    period = initialPeriod;
    StartTimer(period);
    OnClicked(point);
}

void NyRepeaterButton::OnRelease(NyPoint)
{
    if (!IsHeld())
        StopTimer();
}

// No release comes when the capture is lost, or when the clicks have led to the button being disabled.
void NyRepeaterButton::OnTimer()
{
    if (!IsHeld() || !IsEnabled()) {
        LetGo();
        return StopTimer();
    }
    period = std::max(period * 9 / 10, minimalPeriod); // a tenth shorter each time
    StartTimer(period);
    OnClicked(GetCursorPosition());
}
