/*
 * Picks the labels that fit along an axis and returns them with their ticks and rectangles, in
 * ascending order. Render walks the entries from the high end down, so they must be stored in
 * ascending order: the first and the last one are tested for being the ends of the axis. A Ruler
 * turns positions into distances from the low end, which lets one piece of code serve both
 * directions. The derived renderers only fill the list, through SetSteps or AddLabel, and Draw
 * paints what Render chose for the whole axis.
 */
#include "graphs/NyAxisRenderer.h"

#include "core/text/NyStringFormatter.h"

#include <limits>

namespace {

constexpr double Rounding = 1e-9; // positions that differ by less are the same

bool IsAt(double position, double end)
{
    return std::abs(position - end) < Rounding;
}

// The length of an axis, counted in pixels from its low end whichever way it runs.
class Ruler {
public:
    // An axis of 101 pixels maps its view to the distances 0 to 100, so the high end falls on the
    // last pixel. `scale` is computed from `rect` and `isHorizontal`, which must stay declared
    // before it.
    Ruler(const NyRect& ofRect, NyAxis axis, const NyInterval& view)
        : rect(ofRect)
        , isHorizontal(axis == NyAxis::Horizontal)
        , scale{view, {0, (isHorizontal ? rect.Width() : rect.Height()) - 1.0}}
    {
    }

    int DistanceOf(double position) const { return TruncateToPixel(scale.ToPixel(position)); }
    int LengthOf(NySize size) const { return isHorizontal ? size.x : size.y; }
    NyAxisTick TickAt(double position) const
    {
        const double distance = scale.ToPixel(position);
        return {position, isHorizontal ? rect.left + distance : rect.bottom - distance};
    }
    // Rows count downward while distances count upward, so start and end change places on a
    // vertical axis: with the bottom at 100, distances 10 to 19 become rows 81 to 90.
    NyRect RectOf(int start, int end) const
    {
        return isHorizontal ? NyRect{rect.left + start, rect.top, rect.left + end, rect.bottom}
                            : NyRect{rect.left, rect.bottom - end, rect.right, rect.bottom - start};
    }

private:
    NyRect rect;
    bool isHorizontal;
    NyPixelScale scale;
};

NyContentHandle InFontOf(const NyAxisSettings& settings, NyContentHandle label)
{
    if (settings.font)
        label.Edit().font = settings.font;
    return label;
}

// How far a label begins before its tick. It is centred there, but does not reach beyond an end of the axis.
int GetLeadOfLabel(int length, bool isLowEnd, bool isHighEnd)
{
    // The last pixel of the label then stands on the tick: at distance 100, a label of 11 pixels
    // covers 90 to 100. Centred, it would cover 95 to 105.
    if (isHighEnd)
        return length - 1;
    return isLowEnd ? 0 : length / 2;
}

NyRect GetTickRect(const NyRect& rect, NyAxis axis, const NyAxisSettings& settings, int pixel)
{
    // Both edges belong to a rectangle, so a tick of length 2 reaches only one pixel beyond its
    // first.
    const int reach = settings.tickLength - 1;
    if (axis == NyAxis::Horizontal) {
        const int top = settings.mirrored ? rect.top : rect.bottom - reach;
        return {pixel, top, pixel, top + reach};
    }
    const int left = settings.mirrored ? rect.left : rect.right - reach;
    return {left, pixel, left + reach, pixel};
}

} // namespace

void NyAxisRenderer::Draw(
    NyDrawer& drawer, const NyRect& rect, NyAxis axis, const NyAxisSettings& settings) const
{
    constexpr int TickOpacity = 128;
    const NyColor tickColor = drawer.GetStyleColor(NyStdColor::Shape).Faded(TickOpacity);
    for (NyAxisLabel& label : Render(drawer, rect, axis, settings, {}).labels) {
        if (settings.ticksShown)
            drawer.FillRectangle(GetTickRect(rect, axis, settings, TruncateToPixel(label.pixel)), tickColor,
                NyColorOp::Alphablend);
        // These ticks stand at the right edge, and the text is set against them.
        if (axis == NyAxis::Vertical && !settings.mirrored)
            label.content.Edit().alignment = NyAlignment::Right;
        label.content->Draw(drawer, label.rect);
    }
}

void NyAxisRendererList::AddLabel(
    double position, const NyContentHandle& content, std::vector<double> minorPositions)
{
    entries.push_back({position, content, std::move(minorPositions)});
}

// The positions stay as they are. This brings a list that was added in descending order into the
// order that Render needs.
void NyAxisRendererList::Reverse()
{
    std::reverse(entries.begin(), entries.end());
}

NyAxisTickList NyAxisRendererList::Render(NyDrawer& drawer, const NyRect& rect, NyAxis axis,
    const NyAxisSettings& settings, const NyInterval& view) const
{
    if (entries.empty())
        return {};
    const Ruler ruler(rect, axis, view);
    const auto lengthOf = [&](const NyContentHandle& content) {
        return ruler.LengthOf(content->ComputeSize(drawer));
    };

    // What is still free: the label at the low end keeps its room, though it is placed last.
    const bool hasLowEnd = entries.size() > 1 && IsAt(entries.front().position, 0);
    // Without a label at the low end nothing is reserved, and this limit excludes no label.
    int lowest = std::numeric_limits<int>::min();
    if (hasLowEnd)
        lowest =
            ruler.DistanceOf(0) + lengthOf(InFontOf(settings, entries.front().content)) + settings.minimumGap;
    int highest = std::numeric_limits<int>::max();

    NyAxisTickList list;
    std::vector<NyAxisTick> hidden;
    std::vector<NyAxisTick> minor;
    // A label that does not fit leaves `highest` as it was, so the next lower one is tried against
    // the same limit.
    for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry) {
        const bool isHighEnd = entry == entries.rbegin() && IsAt(entry->position, 1);
        const bool isLowEnd = hasLowEnd && &*entry == &entries.front();
        const NyContentHandle content = InFontOf(settings, entry->content);
        const int length = lengthOf(content);
        const int start = ruler.DistanceOf(entry->position) - GetLeadOfLabel(length, isLowEnd, isHighEnd);
        const int end = start + length - 1;
        if (isHighEnd || isLowEnd || (lowest <= start && end <= highest)) {
            // Exactly the gap stays free. With a gap of 10, a label that starts at 90 lets the
            // next one end at 79 at the latest. Likewise, a low label of 11 pixels from 0 on sets
            // `lowest` to 21.
            highest = start - 1 - settings.minimumGap;
            list.labels.push_back({ruler.TickAt(entry->position), content, ruler.RectOf(start, end)});
            // The minor ticks of a label that is left out are left out with it.
            for (const double position : entry->minorPositions)
                minor.push_back(ruler.TickAt(position));
        } else if (view.low <= entry->position && entry->position < view.high) {
            hidden.push_back(ruler.TickAt(entry->position));
        }
    }

    std::reverse(list.labels.begin(), list.labels.end());
    if (hasMinorTicks) {
        // One hidden label is enough to replace the minor ticks of all labels that are shown.
        list.minorTicks = hidden.empty() ? minor : hidden;
        // Both lists were gathered from the high end down, the minor ticks in ascending runs, so
        // neither is in order yet.
        std::ranges::sort(*list.minorTicks, {}, &NyAxisTick::position);
    }
    return list;
}

void NyAxisRendererList::SetSteps(
    int first, int last, int step, const NyInterval& range, const NyString& format)
{
    Clear();
    // The counter is wider than `last`, so adding the step cannot overflow when `last` is near the
    // largest int.
    for (std::int64_t number = first; step > 0 && number <= last; number += step) {
        // The last number counts as the very end even if it was rounded. In a range from -40 to
        // 5.6, the number 6 has a share of about 1.009, which Render would not take for the end.
        AddLabel(number == last ? 1 : range.ShareOf(static_cast<double>(number)),
            NyContentHandle::FromString(FormatText(format, number)));
    }
}

void NyAxisRendererVolumedBValues::SetRange(double low, double high, int step, bool withUnit)
{
    int first = RoundToPixel(low);
    const int last = RoundToPixel(high);
    // The remainder has the sign of `first`, so this moves the start up to a multiple of the step.
    // From -50 to 10 in steps of 20, the labels become -40, -20 and 0; starting at -50 would pass
    // over 0.
    if (first < 0 && 0 <= last && step > 0)
        first -= first % step;
    SetSteps(first, last, step, {low, high}, withUnit ? NyString("{0} dB") : NyString("{0}"));
}

NyAxisRendererFrequencyLog::NyAxisRendererFrequencyLog(double low, double high)
{
    struct Mark {
        int frequency;
        const char* text;
        int minorStep; // towards the next one
    };
    static constexpr Mark marks[] = {{20, "20", 10}, {50, "50", 10}, {100, "100", 100}, {200, "200", 100},
        {500, "500", 100}, {1000, "1k", 1000}, {2000, "2k", 1000}, {5000, "5k", 1000}, {10000, "10k", 10000},
        {20000, "20k", 0}};
    const auto positionOf = [=](int frequency) {
        return NyInterval{low, high}.ShareOf(std::log10(frequency));
    };

    hasMinorTicks = true;
    for (const Mark* mark = marks; mark != std::end(marks); ++mark) {
        const double position = positionOf(mark->frequency);
        // The tolerance keeps a mark that lies on an end of the range when its logarithm comes out
        // slightly beyond it.
        if (position < -Rounding || position > 1 + Rounding)
            continue;
        std::vector<double> minorPositions;
        const int step = mark->minorStep;
        // After 20 come 30 and 40, while 50 has its own label. The step of the last mark is 0 and
        // is tested first, so `mark[1]` is not read past the end of the table.
        for (int frequency = mark->frequency + step; step > 0 && frequency < mark[1].frequency;
             frequency += step)
            minorPositions.push_back(positionOf(frequency));
        AddLabel(position, NyContentHandle::FromString(NyString::FromConstant(mark->text)), minorPositions);
    }
}
