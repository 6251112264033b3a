/*
 * Holds one value, or the two ends of an interval, as a caption and turns the user's actions into
 * changes of them. The methods that act for the user pick the lower or upper value through
 * GetTarget, change it and end in Announce, which rebuilds the caption and then posts the
 * notification. MakeCaption does more than build text: it also puts a reversed interval in order,
 * so a refresh can write to both values. Saving and loading pass the lower value the element
 * itself and the upper one a sub-item.
 */
#include "controls/values/NyControlValue.h"

#include "controls/messages/NyEditTextDialog.h"
#include "core/Rounding.h"
#include "io/xml/NyXmlItem.h"
#include "values/CreateValue.h"

namespace {

// Saving and loading must agree on this name: a state without such a sub-item sets the upper value
// to its default.
constexpr char MaxValueState[] = "MaxValue";

// A value that is borrowed stays, unless the element has one in its place.
void LoadValue(NyControlValue::Held& held, const NyXmlItem& element, const NyString& name)
{
    held.Reset();
    if (const NyXmlItem* definition = element.FindSubItem(name))
        held.Own(CreateValue(*definition));
}

void RestoreValue(NyValue& value, const NyXmlItem* stored)
{
    if (stored)
        value.Load(*stored);
    else
        value.SetDefault();
    value.Clamp();
}

} // namespace

NyControlValue::NyControlValue(NyControl* parent, const NyString& id, Held lower, Held upper)
    : NyControlContent(parent, id)
    , value(std::move(lower))
    , maxValue(std::move(upper))
{
    SetContentQuiet(MakeCaption());
}

// Defined here because the header only declares NyEditTextDialog, and the unique_ptr needs the
// whole type to delete it.
NyControlValue::~NyControlValue() = default;

bool NyControlValue::IsStepped() const
{
    return value && !maxValue && value->GetStepCount() > 0;
}

void NyControlValue::StepValue(int steps, bool onMax)
{
    if (steps != 0 && GetTarget(onMax) && GetTarget(onMax)->StepBy(steps))
        Announce();
}

void NyControlValue::SetNormalizedValue(double place, bool onMax)
{
    if (GetTarget(onMax) && GetTarget(onMax)->SetNormalised(std::clamp(place, 0.0, 1.0)))
        Announce();
}

void NyControlValue::ResetToDefault()
{
    if (!value)
        return;
    // Both results are taken before they are combined. Inside the condition, || would skip the
    // upper value once the lower one had changed.
    const bool lowerHasChanged = value->SetDefault();
    const bool upperHasChanged = maxValue && maxValue->SetDefault();
    if (lowerHasChanged || upperHasChanged)
        Announce();
}

void NyControlValue::ChooseStep(int index)
{
    if (!IsStepped())
        return;
    value->SetStep(index);
    Announce();
}

void NyControlValue::CycleStep(int delta)
{
    if (!IsStepped())
        return;
    const std::int64_t count = value->GetStepCount();
    // The remainder can be negative, so count is added before the last division. With 5 steps,
    // index 0 and delta -7, the remainder is -2, and 0 + 5 - 2 gives step 3. IsStepped has ruled
    // out a count of zero.
    ChooseStep(static_cast<int>((value->GetStepIndex() + count + delta % count) % count));
}

void NyControlValue::ShowValueMenu()
{
    if (IsStepped() && menuAllowed)
        valueMenu.Show(*this, *GetValue(), [this](int step) { ChooseStep(step); });
}

void NyControlValue::EnterValueAsText(bool onMax)
{
    const NyValue* const target = GetTarget(onMax);
    if (!target)
        return;
    const NyString title = onMax ? Translate("Enter new maximum value") : Translate("Enter new value");
    entryDialog.reset();
    entryDialog = AskForTextModeless(
        NyContentHandle::FromString(title), target->GetText(), this, {.filter = &target->GetCharFilter()});
    // Keeps onMax and not the target, so the value is looked up again when the text arrives.
    entryDialog->TextEvent.Connect(
        this, [this, onMax](const NyOnStringParams& entered) { OnValueTextEntered(entered.text, onMax); });
}

// It is announced even when the value stays the same.
void NyControlValue::OnValueTextEntered(const NyString& text, bool onMax)
{
    if (NyValue* const target = GetTarget(onMax))
        target->SetFromText(text);
    Announce();
}

void NyControlValue::Announce()
{
    // The caption comes first, as it may swap the ends; listeners then find the interval in order.
    Actualise();
    PostNotify();
}

void NyControlValue::UpdateGeometry()
{
    NyControlContent::UpdateGeometry();
    Actualise();
}

void NyControlValue::Actualise()
{
    SetContent(MakeCaption());
}

// An interval that has been turned around is put in order first.
NyContentHandle NyControlValue::MakeCaption()
{
    if (!value)
        return NyContentHandle::FromString({});
    if (!maxValue)
        return NyContentHandle::FromString(value->GetText(), CenteredLine);

    const double lower = value->GetNormalised();
    const double upper = maxValue->GetNormalised();
    // Ends at 0.7 and 0.4 become 0.4 and 0.7, and isTurned flips so that a running drag can follow
    // the end it holds. Equal ends stay as they are.
    if (upper < lower) {
        value->SetNormalised(upper);
        maxValue->SetNormalised(lower);
        isTurned = !isTurned;
    }
    return NyContentHandle::FromString(value->GetText() + " .. " + maxValue->GetText(), CenteredLine);
}

void NyControlValue::Paint(NyDrawer& drawer)
{
    if (barAlpha > 0 && value) {
        NyRect bar = geometry.contentRect;
        const double length =
            RoundHalfUp(std::clamp(value->GetNormalised(), 0.0, 1.0) * (bar.right - bar.left));
        bar.right = bar.left + static_cast<int>(length);
        drawer.FillRectangle(
            bar, drawer.GetStyleColor(NyStdColor::Shape).Faded(barAlpha), NyColorOp::Alphablend);
    }
    NyControlContent::Paint(drawer);
}

void NyControlValue::LoadFromXml(const NyXmlItem& element)
{
    NyControlContent::LoadFromXml(element);
    LoadValue(value, element, "value");
    LoadValue(maxValue, element, "maxvalue");
    Actualise();
}

bool NyControlValue::SaveState(NyXmlItem& element) const
{
    const bool hasWritten = NyControlContent::SaveState(element);
    if (value)
        value->Store(element);
    if (maxValue)
        maxValue->Store(element.GetOrAddSubItem(MaxValueState));
    return hasWritten || value || maxValue;
}

void NyControlValue::LoadState(const NyXmlItem& element)
{
    NyControlContent::LoadState(element);
    if (value)
        RestoreValue(*GetValue(), &element);
    if (maxValue)
        RestoreValue(*GetMaxValue(), element.FindSubItem(MaxValueState));
    Actualise();
    Notify();
}
