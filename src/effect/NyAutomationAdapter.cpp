#include "effect/NyAutomationAdapter.h"

#include "core/Negligible.h"
#include "core/NyRandom.h"
#include "core/text/NyStringUtils.h"

#include <algorithm>
#include <cmath>

void NyAutomationAdapter::SetValueIfChanged(int local, double value, bool silent)
{
    if (std::abs(GetValue(local) - value) >= Negligible)
        SetValue(local, value, silent);
}

double NyAutomationAdapter::ParseValueName(int, const NyString& text) const
{
    return NyStringUtils::TextToDouble(text);
}

NyString NyAutomationAdapter::GetParameterID(int local) const
{
    return JoinWithDash(JoinWithDash(automationPrefix, idPrefix), GetName(local));
}

void NyAutomationAdapter::Randomize(double amount)
{
    if (!IsRandomizable())
        return;
    for (int i = 0; i < count; ++i) {
        const double drawn = DrawRandomFraction();
        SetValue(
            i, amount < 1 ? std::clamp(GetValue(i) + (drawn - 0.5) * 2 * amount, 0.0, 1.0) : drawn, true);
    }
}

void NyAutomationAdapter::SendAutomation(int local)
{
    SendAutomationValue(local, GetValue(local));
}

void NyAutomationAdapter::SendAutomationValue(int local, double value)
{
    if (owner)
        owner->SendAutomation(firstIndex + local, value);
}

void NyAutomationAdapter::SendAutomationValueWithChange(int local, double value)
{
    constexpr double Nudge = 1e-10;
    SendAutomationValue(local, value > Nudge ? value - Nudge : value + Nudge);
    SendAutomationValue(local, value);
}

void NyAutomationAdapter::SendAllAutomation()
{
    for (int i = 0; i < count; ++i)
        SendAutomation(i);
}
