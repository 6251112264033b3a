/*
 * Turns pointer moves, the wheel and keys into steps of the lower or upper value. A derived
 * control calls BeginDrag on a press, which notes the anchor and the places of both values;
 * OnPointerMove then steps by the distance from that anchor until EndDrag. Restore returns to the
 * noted places without ending the drag.
 */
#include "controls/values/NyDraggedValue.h"

#include "controls/values/ValueHelp.h"

namespace {

// Ten pixels upwards make 40 steps, or 10 while Ctrl or the middle button is held.
constexpr int CoarseStepsPerPixel = 4;

double GetPlace(const NyValue* value)
{
    return value ? value->GetNormalised() : 0;
}

// A value that has not moved is left alone: setting it from its place would round it.
void PutBack(NyValue* value, double place)
{
    // A missing value has place 0 both here and in BeginDrag, so the places match and the null
    // pointer is not used.
    if (GetPlace(value) != place)
        value->SetNormalised(place);
}

} // namespace

NyStdCursor NyDraggedValue::GetCursorAt(NyPoint local)
{
    if (drag == Drag::Relative)
        return NyStdCursor::Hollow;
    return WantsEntry(local, GetInputModifiers()) ? NyStdCursor::Link : NyStdCursor::ArrowUpDown;
}

void NyDraggedValue::BeginDrag(Drag kind, const NySystemEvent& press)
{
    drag = kind;
    isTurned = false;
    anchor = OnScreen(press);
    placeBefore = GetPlace(GetValue());
    maxPlaceBefore = GetPlace(GetMaxValue());
    UpdateCursor();
}

bool NyDraggedValue::EndDrag()
{
    // The drag is cleared before the cursor is updated, because GetCursorAt chooses by it.
    if (std::exchange(drag, Drag::None) == Drag::None)
        return false;
    UpdateCursor();
    return true;
}

bool NyDraggedValue::WantsEntry(NyPoint local, std::uint8_t modifiers) const
{
    return textEntryAllowed && ((modifiers & NyModifier::Shift) || IsInEntryArea(local));
}

int NyDraggedValue::GetStepsPerPixel(const NySystemEvent& move) const
{
    return move.Holds(NyModifier::Ctrl) || IsButtonDown(NyMouseButton::Middle) ? 1 : CoarseStepsPerPixel;
}

void NyDraggedValue::DescribeDragging(
    NyXmlItem& description, const NyString& name, const NyString& purpose) const
{
    DescribeUsage(description, name, purpose,
        {ValueHelp::Drag, ValueHelp::Default, ValueHelp::Accurate, ValueHelp::Ends, ValueHelp::Restore,
            textEntryAllowed ? NyString(ValueHelp::Entry) : NyString()});
}

// The pointer is put back after each move, so that no edge of the screen ends the drag.
bool NyDraggedValue::OnPointerMove(const NySystemEvent& event)
{
    if (drag != Drag::Relative)
        return false;
    const NyPoint pointer = OnScreen(event);
    // Screen y grows downwards, hence anchor minus pointer. Once the dragged end has passed the
    // other, MakeCaption has swapped the values, and the comparison with isTurned picks the
    // opposite one: an upper end pulled below the lower goes on as the lower value.
    StepValue(GetStepsPerPixel(event) * (anchor.y - pointer.y), MeansMax(event) != isTurned);
    // If the pointer cannot be put back, the anchor moves to it instead; otherwise the next move
    // would count this distance again.
    if (pointer != anchor && !SetCursorPosition(anchor - GetScreenOrigin()))
        anchor = pointer;
    return true;
}

bool NyDraggedValue::OnWheel(const NySystemEvent& event)
{
    StepValue(stepsPerNotch * event.GetWheelSteps(), MeansMax(event));
    return true;
}

bool NyDraggedValue::OnKeyDown(const NySystemEvent& event)
{
    switch (event.keyCode) {
    case NyKey::Home:
    case NyKey::End:
        SetNormalizedValue(event.keyCode == NyKey::End ? 1 : 0, MeansMax(event));
        return true;
    case NyKey::Left:
    case NyKey::Down:
        StepValue(-1, MeansMax(event));
        return true;
    case NyKey::Right:
    case NyKey::Up:
        StepValue(1, MeansMax(event));
        return true;
    default:
        if (!IsRestoreKey(event.keyCode))
            return NyControlValue::OnKeyDown(event);
        Restore();
        return true;
    }
}

bool NyDraggedValue::OnKeyUp(const NySystemEvent& event)
{
    return event.keyCode == NyKey::Home || event.keyCode == NyKey::End || IsRestoreKey(event.keyCode)
        || NyControlValue::OnKeyUp(event);
}

bool NyDraggedValue::IsRestoreKey(int keyCode) const
{
    return restoresOnEscape && drag != Drag::None
        && (keyCode == NyKey::Escape || keyCode == NyKey::Backspace);
}

// The drag goes on from there.
void NyDraggedValue::Restore()
{
    PutBack(GetValue(), placeBefore);
    PutBack(GetMaxValue(), maxPlaceBefore);
    isTurned = false;
    Announce();
}
