/*
 * Shows ranges of values as lit segments on a dim bar. UpdateRanges reads the values and reduces
 * them to segment numbers, and Actualise asks for a repaint only if these differ from the ones
 * last painted, so a change within a segment costs nothing. Paint reads the values again, draws
 * the dim bar first and then the enabled ranges in list order. Ranges draw through DrawRange,
 * which does the conversion to pixels.
 */
#include "graphs/NyBarMeter.h"

#include "controls/buttons/NyButton.h"
#include "gui/layouts/Layouts.h"

namespace {

constexpr int UnlitOpacity = 32;
constexpr int LinePitch = 2;  // its segments are plain lines
constexpr int RidgePitch = 4; // those of a vertical bar have a bright middle

// A step darker for a bright colour, and a step brighter for a dark one.
NyColor GetShade(NyColor color)
{
    // All three parts are scaled alike, which keeps the hue: 200, 100, 0 becomes 136, 68, 0, and
    // the dark 64, 32, 0 becomes 128, 64, 0. Black has nothing to scale and would divide by zero,
    // so it gets a fixed grey.
    constexpr int Step = 64;
    const int brightest = std::max({color.red, color.green, color.blue});
    if (brightest == 0)
        return NyColor::FromRGB(Step, Step, Step, color.alpha);
    const int level = brightest >= 128 ? brightest - Step : brightest + Step;
    return NyColor::FromRGB(color.red * level / brightest, color.green * level / brightest,
        color.blue * level / brightest, color.alpha);
}

} // namespace

NyBarMeter::NyBarMeter(NyControl* parent, const NyString& id, const std::optional<TextCell>& cell)
    : NyControl(parent, id)
{
    SetControlType(NyControlType::NoBackground);
    if (!cell)
        return;

    NyContentHandle text = NyContentHandle::FromString({});
    text.Edit().SetBorder(0, 0);
    textButton = &Add<NyButton>("text", text);
    textButton->SetControlType(NyControlType::NoBackground);
    textButton->SetFont(cell->font);
    textButton->ClickEvent.Connect(this, [this] { PostNotify(); });
    if (cell->isAtSide) {
        textButton->geometry.minClientSize.x = cell->size.x;
        AddLayout<NyLayoutRight>().Add(*textButton);
    } else {
        textButton->geometry.minClientSize.y = cell->size.y;
        AddLayout<NyLayoutBottom>().Add(*textButton);
    }
}

void NyBarMeter::Actualise()
{
    if (UpdateRanges() != paintedSegments)
        InvalidateRect(GetClientRect());
}

void NyBarMeter::Paint(NyDrawer& drawer)
{
    const NyDrawerClipGuard clip(drawer, GetClientRect(), NyDrawerClipGuard::Intersect);
    if (drawer.GetClipRect().IsEmpty())
        return;
    DrawRange(
        drawer, valueRange.low, valueRange.high, drawer.GetStyleColor(NyStdColor::Shape).Faded(UnlitOpacity));
    std::vector<int> segments = UpdateRanges();
    // The numbers may be kept only if the whole bar now shows them. After a partial painting with
    // new numbers the list is emptied, which differs from the two entries per range that
    // UpdateRanges returns, so the next Actualise repaints everything.
    if (drawer.GetClipRect() == GetClientRect() || segments == paintedSegments)
        paintedSegments = std::move(segments);
    else
        paintedSegments.clear(); // the rest of the bar is out of date
    for (const Range* const range : ranges) {
        if (range->enabled)
            range->Draw(*this, drawer);
    }
}

std::vector<int> NyBarMeter::UpdateRanges()
{
    // A range that ends at the low end of the scale lights nothing, while one that ends just above
    // it lights segment 0. The separate number makes that change visible to Actualise.
    constexpr int Unlit = -1;
    std::vector<int> segments;
    for (Range* const range : ranges) {
        if (range->enabled)
            range->Update();
        for (const double value : {range->GetInterval().low, range->GetInterval().high})
            segments.push_back(range->enabled && value > valueRange.low ? SegmentOf(value) : Unlit);
    }
    return segments;
}

int NyBarMeter::SegmentOf(double value) const
{
    const int length = IsHorizontal() ? GetClientRect().Width() : GetClientRect().Height();
    // A bar of 101 pixels with a pitch of 2 has the segments 0 to 50, and the middle of its scale
    // is segment 25. Values beyond the scale fall on the end segments.
    return RoundToPixel(NyInterval().Clamp(valueRange.ShareOf(value)) * ((length - 1) / GetPitch()));
}

void NyBarMeter::DrawRange(NyDrawer& drawer, double from, double to, NyColor color) const
{
    // SegmentOf clamps, so a range wholly outside the scale would otherwise light an end segment.
    // A range whose two values are equal lights one segment.
    const bool isOnBar = from <= to && valueRange.ShareOf(from) <= 1 && valueRange.ShareOf(to) > 0;
    if (!isOnBar)
        return;
    for (int segment = SegmentOf(from), last = SegmentOf(to); segment <= last; ++segment)
        DrawSegment(drawer, segment, color);
}

void NyBarMeter::DrawSegment(NyDrawer& drawer, int segment, NyColor color) const
{
    constexpr NyColorOp Blend = NyColorOp::Alphablend;
    const int pitch = GetPitch();
    NyRect rect = GetClientRect();
    if (IsHorizontal()) {
        rect.left += segment * pitch;
        // The right edge is part of the segment: a pitch of 4 gives three lit pixels and a gap of
        // one. A last segment that reaches beyond the bar is cut off by the clip of Paint.
        rect.right = rect.left + pitch - LinePitch;
    } else {
        rect.bottom -= segment * pitch;
        rect.top = rect.bottom - pitch + LinePitch;
    }

    if (pitch == LinePitch) {
        drawer.FillRectangle(rect, color, Blend);
    } else if (IsHorizontal()) {
        drawer.FillRectangleGradient(rect, color, GetShade(color), NyDrawer::Gradient::LeftToRight, Blend);
    } else if (pitch == RidgePitch) {
        // At this pitch there are three rows. The middle one has the colour itself, the outer two
        // its shade.
        for (int y = rect.top; y <= rect.bottom; ++y)
            drawer.FillRectangle(
                {rect.left, y, rect.right, y}, y == rect.top + 1 ? color : GetShade(color), Blend);
    } else {
        drawer.FillRectangleGradient(rect, color, GetShade(color), NyDrawer::Gradient::TopToBottom, Blend);
    }
}

void NyBarMeter::Range3Colors::Draw(const NyBarMeter& meter, NyDrawer& drawer) const
{
    const auto [from, to] = GetInterval();
    const auto colorOf = [&](int zone) {
        return ownColors[zone].alpha != 0 ? ownColors[zone] : drawer.GetStyleColor(colorIndexes[zone]);
    };
    // With the default thresholds, a range from 0 to 0.8 is drawn as 0 to 1/3, 1/3 to 2/3 and 2/3
    // to 0.8. Where the range begins above a threshold, the lower zone gets a start beyond its
    // end, and DrawRange draws nothing. A range that ends exactly on a threshold does not light
    // the next zone.
    meter.DrawRange(drawer, from, std::min(to, thresholds[0]), colorOf(0));
    if (thresholds[0] < to)
        meter.DrawRange(drawer, std::max(from, thresholds[0]), std::min(to, thresholds[1]), colorOf(1));
    if (thresholds[1] < to)
        meter.DrawRange(drawer, std::max(from, thresholds[1]), to, colorOf(2));
}
