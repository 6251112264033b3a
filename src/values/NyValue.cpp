/*
 * Leads typed texts to the hook or to Parse, and turns steps into places and back.
 */
#include "values/NyValue.h"

#include "core/Rounding.h"

bool NyValue::SetFromText(const NyString& text)
{
    if (!textHook)
        return Parse(text);
    textHook(text);
    // What the hook has assigned may lie outside the range.
    Clamp();
    return true;
}

int NyValue::GetStepIndex() const
{
    const int count = GetStepCount();
    // Five steps at place 0.5 give 0.5 * 4, index 2.
    return count <= 1 ? 0 : static_cast<int>(RoundHalfUp(GetNormalised() * (count - 1)));
}

NyString NyValue::GetTextOfStep(int index) const
{
    return index >= 0 && index < GetStepCount() ? GetTextAt(PlaceOfStep(index)) : NyString();
}

double NyValue::PlaceOfStep(int index) const
{
    const int count = GetStepCount();
    return count <= 1 ? 0 : static_cast<double>(index) / (count - 1);
}
