/*
 * Keeps a page of whole positions within an inclusive range and turns mouse, wheel and key input
 * into moves. Left-button events go to the style, because it knows the arrow length that
 * HandleMouse needs to tell arrows, track and thumb apart. Moves end in SetPosition, which clamps,
 * and repaints and notifies only if the position really changes. ComputeThumb has to run before a
 * press is judged, since FindPart compares with the thumb stored there.
 */
#include "controls/scrolling/NyScrollBar.h"

#include "controls/scrolling/ScrollState.h"
#include "core/Rounding.h"
#include "gui/NyStyle.h"

NyScrollBar::NyScrollBar(NyControl* parent, const NyString& id, NyAxis orientation, int rangeMinimum,
    int rangeMaximum, int startPosition, int pageSize, int stepSize)
    : NyControl(parent, id)
    , minimum(rangeMinimum)
    , maximum(rangeMaximum)
    , position(startPosition)
    , page(pageSize)
    , step(stepSize)
{
    handling.tabStop = false;
    look.hasStateLook = true;
    placing.noScrollOffset = true;
    helping.useParentHelp = true;
    SetOrientation(orientation);
    // Setting the bar to its own position clamps it: a start of 500 in 0 to 100 with a page of 10
    // becomes 91.
    SetPosition(position);
}

// The numbers hold as they are written, until the bar moves.
void NyScrollBar::LoadFromXml(const NyXmlItem& element)
{
    NyControl::LoadFromXml(element);
    const NyAttributeReader attributes(element);
    SetOrientation(attributes.GetFlag("vertical").value_or(true) ? NyAxis::Vertical : NyAxis::Horizontal);
    attributes.Read("mmin", minimum);
    attributes.Read("mmax", maximum);
    attributes.Read("pagesize", page);
    attributes.Read("increase", step);
    attributes.Read("position", position);
}

void NyScrollBar::SetOrientation(NyAxis orientation)
{
    const bool isHorizontal = orientation == NyAxis::Horizontal;
    // The control type is the only record of the orientation; IsHorizontal and Along read it back.
    SetControlType(isHorizontal ? NyControlType::HScrollBar : NyControlType::VScrollBar);
    placing.ratio = {isHorizontal ? 100 : 0, isHorizontal ? 0 : 100};
    ApplyStyleSize();
}

void NyScrollBar::SetValues(int newMinimum, int newMaximum, int newPosition, int newPage, bool notify)
{
    minimum = newMinimum;
    maximum = newMaximum;
    // The page is settled before the position, whose upper limit depends on it. In 0 to 100 there
    // are 101 positions, so a page of 150 becomes 101, the position 0, and the bar is disabled. A
    // range without positions gives a page of 0.
    page = static_cast<int>(std::max<std::int64_t>(std::min<std::int64_t>(newPage, CountPositions()), 0));
    position = ClampPosition(newPosition);
    SetEnabled(CountPositions() > page);
    Invalidate();
    // Unlike SetPosition, this notifies even if no number has changed.
    if (notify)
        PostNotify();
}

void NyScrollBar::SetPosition(std::int64_t newPosition, bool notify)
{
    const int clamped = ClampPosition(newPosition);
    if (clamped == position)
        return;
    position = clamped;
    Invalidate();
    if (notify)
        PostNotify();
}

int NyScrollBar::ClampPosition(std::int64_t wanted) const
{
    // The last start that keeps the page inside: 100 - 10 + 1 = 91, so the page covers 91 to 100.
    // The sum is made in 64 bits and capped, as an empty page at the largest int would exceed it.
    // The minimum is applied last and so wins when the page is larger than the range.
    const auto last =
        std::min<std::int64_t>(std::int64_t{maximum} - page + 1, std::numeric_limits<int>::max());
    return static_cast<int>(std::max<std::int64_t>(std::min(wanted, last), minimum));
}

void NyScrollBar::Disable(bool notify)
{
    SetValues(0, 100, 0, 100, notify);
    // Needed after SetValues, which finds 101 positions for a page of 100 and therefore enables
    // the bar.
    SetEnabled(false);
}

NyScrollBar::Thumb NyScrollBar::ComputeThumb(int arrowLength, int minimalLength)
{
    const double track = std::max(Along(GetEffectiveSize()) - 2 * arrowLength, 0);
    const auto count = static_cast<double>(CountPositions());
    const double offset = static_cast<double>(position) - minimum;
    // Both ends are shares of the track between the arrows. With a track of 100, arrows of 16, a
    // range of 0 to 99, position 20 and page 10, the thumb runs from 36 to 46. A range without
    // positions fills the track.
    double start = count > 0 ? track * std::clamp(offset / count, 0.0, 1.0) : 0;
    double end = count > 0 ? track * std::clamp((offset + page) / count, 0.0, 1.0) : track;

    // The end pixel belongs to the thumb, hence the + 1. The thumb grows around its middle and is
    // then pushed back into the track: 20 to 30 with a minimum of 20 lacks 9 and becomes 15.5 to
    // 34.5.
    if (const double missing = minimalLength - (end - start + 1); missing > 0) {
        const double length = end - start + missing;
        end = std::min(std::max(start - missing / 2, 0.0) + length, track);
        start = std::max(end - length, 0.0);
    }
    const auto place = [&](double onTrack) { return static_cast<int>(RoundHalfUp(arrowLength + onTrack)); };
    return thumb = {place(start), place(end)};
}

NyScrollBar::Part NyScrollBar::FindPart(int arrowLength, int place) const
{
    if (place < arrowLength)
        return Part::FirstArrow;
    if (place > Along(GetEffectiveSize()) - arrowLength)
        return Part::SecondArrow;
    if (place < thumb.start)
        return Part::TrackBefore;
    return place > thumb.end ? Part::TrackBehind : Part::Thumb;
}

void NyScrollBar::HandleMouse(int arrowLength, const NySystemEvent& event)
{
    const int place = Along(ToLocal(event.position));
    if (event.kind == NySystemEvent::Kind::ButtonDown)
        Press(arrowLength, place);
    else if (event.kind == NySystemEvent::Kind::ButtonUp)
        grab.reset();
    else if (grab)
        DragThumb(arrowLength, place);
}

void NyScrollBar::Press(int arrowLength, int place)
{
    switch (FindPart(arrowLength, place)) {
    case Part::FirstArrow:
        return StepBackward(true);
    case Part::SecondArrow:
        return StepForward(true);
    case Part::TrackBefore:
        return PageBackward(true);
    case Part::TrackBehind:
        return PageForward(true);
    case Part::Thumb:
        grab = {place, position};
    }
}

// Counted from the press, since a thumb that was enlarged to its minimal length starts before its page.
void NyScrollBar::DragThumb(int arrowLength, int place)
{
    const int track = std::max(Along(GetEffectiveSize()) - 2 * arrowLength, 1);
    // Multiplied in 64 bits before dividing, so small drags are not lost: 3 pixels on a track of
    // 200 with 1000 positions give 15. Dividing first would give 0.
    SetPosition(grab->position + CountPositions() * (place - grab->place) / track, true);
}

NyStdCursor NyScrollBar::GetPartCursor(int arrowLength, NyPoint local) const
{
    // While the thumb is held, the cursor stays that of the thumb, even when the pointer leaves
    // it.
    const Part part = grab ? Part::Thumb : FindPart(arrowLength, Along(local));
    if (part == Part::FirstArrow || part == Part::SecondArrow)
        return NyStdCursor::Link;
    return part == Part::Thumb ? NyStdCursor::Move : NyStdCursor::Arrow;
}

NyStdCursor NyScrollBar::GetCursorAt(NyPoint local)
{
    return GetStyle().GetScrollBarCursorAt(*this, local);
}

bool NyScrollBar::PassToStyle(const NySystemEvent& event)
{
    GetStyle().ProcessScrollBarEvent(*this, event);
    return true;
}

bool NyScrollBar::OnButtonDown(const NySystemEvent& event)
{
    return event.button == NyMouseButton::Left && PassToStyle(event);
}

bool NyScrollBar::OnButtonUp(const NySystemEvent& event)
{
    return event.button == NyMouseButton::Left && PassToStyle(event);
}

bool NyScrollBar::OnPointerMove(const NySystemEvent& event)
{
    return IsButtonDown(NyMouseButton::Left) && PassToStyle(event);
}

bool NyScrollBar::OnWheel(const NySystemEvent& event)
{
    const bool isWholeNotch = std::abs(event.wheelDelta) >= WheelNotch;
    const double notches =
        isWholeNotch ? static_cast<double>(event.wheelDelta) / WheelNotch : event.GetWheelSteps();
    const auto distance = static_cast<std::int64_t>(RoundHalfUp(notches * step));
    // A positive distance moves a horizontal bar forward but a vertical one backward: two notches
    // with a step of 16 take a vertical bar from 100 to 68.
    MoveBy(IsHorizontal() ? distance : -distance, true);
    return true;
}

bool NyScrollBar::OnKeyDown(const NySystemEvent& event)
{
    switch (event.keyCode) {
    case NyKey::PageUp:
        PageBackward(true);
        return true;
    case NyKey::PageDown:
        PageForward(true);
        return true;
    case NyKey::Home:
        MoveToStart(true);
        return true;
    case NyKey::End:
        MoveToEnd(true);
        return true;
    case NyKey::Up:
    case NyKey::Right:
        StepBackward(true);
        return true;
    case NyKey::Down:
    case NyKey::Left:
        StepForward(true);
        return true;
    default:
        return NyControl::OnKeyDown(event);
    }
}

bool NyScrollBar::OnKeyUp(const NySystemEvent& event)
{
    // The releases are matched by a range of codes, so this depends on how the NyKey values are
    // ordered.
    return (event.keyCode >= NyKey::PageUp && event.keyCode <= NyKey::Down) || NyControl::OnKeyUp(event);
}

bool NyScrollBar::SaveState(NyXmlItem& element) const
{
    NyControl::SaveState(element);
    SaveScrollState(element, minimum, maximum, position, page);
    return true;
}

void NyScrollBar::LoadState(const NyXmlItem& element)
{
    NyControl::LoadState(element);
    LoadScrollState(element, minimum, maximum, position, page);
    // Passing the loaded numbers through SetValues clamps them and sets the enabled state again,
    // without a notice.
    SetValues(minimum, maximum, position, page);
}
