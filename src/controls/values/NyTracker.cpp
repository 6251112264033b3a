/*
 * Turns pointer positions on a track into one value or the two ends of an interval. A press leads
 * to a relative drag, whose moves the base class handles, to typing the value after the release,
 * or to an absolute drag in which the value follows the pointer. For the absolute drag the scale
 * of the track is measured once at the press, and later moves are computed from that. Whether
 * there is a second value decides if the right button moves the upper end or resets to the
 * default.
 */
#include "controls/values/NyTracker.h"

#include "controls/values/ValueHelp.h"
#include "gui/NyStyle.h"

namespace {

constexpr char Purpose[] =
    "Tracker (also known an slider) is an alternative to common knob control. However the tracker is "
    "typically quite small, easy to use and capable of quite high precision and in most cases provides "
    "immediate text or similar representation of value you are editing.";
// These lines tell the buttons of the two ends apart, so they serve only the interval. A single
// value gets its help through DescribeDragging.
constexpr char BottomDrag[] =
    "<control>Click/drag using left mouse button</control> to change the bottom limit.";
constexpr char BottomEntry[] =
    "<control>Shift + left mouse button</control> lets you edit the bottom value as text.";
constexpr char TopDrag[] = "<control>Click/drag using right mouse button</control> to change the top limit.";
constexpr char TopEntry[] =
    "<control>Shift + right mouse button</control> lets you edit the top value as text.";
constexpr char BottomAccurate[] =
    "<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using "
    "<control>middle mouse button</control> or using "
    "<control>left mouse button while holding Ctrl</control> modifies the bottom limit more accurately.";
constexpr char IntervalEnds[] =
    "<control>Home key</control> configures minimal possible value, conversely <control>End key</control> "
    "setups maximal one to the bottom limit. Hold <control>Alt key</control> to apply remarked tasks to the "
    "top limit.";

} // namespace

NyTracker::NyTracker(NyControl* parent, const NyString& id, Held lower, Held upper)
    : NyDraggedValue(parent, id, std::move(lower), std::move(upper))
{
    stepsPerNotch = 4;
    look.hasStateLook = true;
    placing.ratio.y = 0;
    SetControlType(NyControlType::Tracker);
    ApplyStyleSize();
}

NyStdCursor NyTracker::GetCursorAt(NyPoint local)
{
    if (GetDrag() == Drag::Absolute)
        return NyStdCursor::Arrow;
    const NyStdCursor cursor = NyDraggedValue::GetCursorAt(local);
    // The absolute drag goes sideways, so the up-down arrow of the base class would mislead here.
    // Other cursors of the base class are kept.
    return cursor == NyStdCursor::ArrowUpDown ? NyControl::GetCursorAt(local) : cursor;
}

void NyTracker::GetHelpText(NyXmlItem& description) const
{
    NyDraggedValue::GetHelpText(description);
    if (!GetMaxValue())
        return DescribeDragging(description, "Tracker", Purpose);
    // An empty string stands in for a line about typing when that is not allowed.
    const auto ofEntry = [this](const NyString& line) { return textEntryAllowed ? line : NyString(); };
    DescribeUsage(description, "Interval tracker", Purpose,
        {BottomDrag, ofEntry(BottomEntry), TopDrag, ofEntry(TopEntry), BottomAccurate, ValueHelp::Restore,
            IntervalEnds});
}

bool NyTracker::IsInEntryArea(NyPoint local) const
{
    return GetStyle().GetTrackerThumbRect(*this).Contains(local);
}

bool NyTracker::OnButtonDown(const NySystemEvent& event)
{
    const bool isRight = event.button == NyMouseButton::Right;
    // Tested first, so Ctrl or the middle button gives the relative drag even where the press
    // would otherwise ask for text entry or a reset.
    if (event.button == NyMouseButton::Middle || event.Holds(NyModifier::Ctrl)) {
        BeginDrag(Drag::Relative, event);
    } else if (WantsEntry(event)) {
        // The dialog for typing the value opens with the release.
    } else if (isRight && !GetMaxValue()) {
        ResetToDefault();
    } else {
        BeginDrag(Drag::Absolute, event);
        // Must come before FollowPointer, which reads what is measured here. At the press itself
        // the distance is 0, so the value jumps to the pointer at once.
        MeasureTrack(event);
        FollowPointer(event, isRight);
    }
    return true;
}

bool NyTracker::OnButtonUp(const NySystemEvent& event)
{
    const bool isRight = event.button == NyMouseButton::Right;
    // A release that ends a drag never opens the dialog, even with Shift held by then.
    if (!EndDrag() && event.button != NyMouseButton::Middle && WantsEntry(event))
        EnterValueAsText(isRight);
    return !isRight || GetMaxValue();
}

bool NyTracker::OnPointerMove(const NySystemEvent& event)
{
    if (GetDrag() != Drag::Absolute)
        return NyDraggedValue::OnPointerMove(event);
    // While both buttons are down, the left one decides and the lower end moves.
    FollowPointer(event, !IsButtonDown(NyMouseButton::Left));
    return true;
}

void NyTracker::MeasureTrack(const NySystemEvent& press)
{
    const int x = ToLocal(press.position).x;
    pressX = OnScreen(press).x;
    placeAtPress = GetStyle().GetTrackerValueAt(*this, x);
    // Two places one pixel apart give the slope, which takes the track as linear.
    placePerPixel = GetStyle().GetTrackerValueAt(*this, x + 1) - placeAtPress;
}

void NyTracker::FollowPointer(const NySystemEvent& event, bool onMax)
{
    // With 0.25 at the press and 0.005 per pixel, a pointer 40 pixels further right gives 0.45.
    const double place = placeAtPress + (OnScreen(event).x - pressX) * placePerPixel;
    // A turned interval has its ends swapped, so the button then moves the other value.
    SetNormalizedValue(place, onMax != isTurned);
}
