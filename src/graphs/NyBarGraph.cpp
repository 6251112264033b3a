/*
 * Draws a row of values as bars and lets the mouse change them. UpdateView stores the size and
 * offset of the whole view in pixels, and both Draw and Mouse convert with these, so it has to run
 * before them. Each works on the copy that GetBars takes under the lock, and SetValue locks again
 * to write, so the lock is not held while painting or while ItemEvent is posted.
 */
#include "graphs/NyBarGraph.h"

#include "core/threads/NyLock.h"
#include "graphics/NyDrawer.h"
#include "graphs/NyGraphEditor.h"

namespace {

constexpr int BarOpacities[] = {100, 80}; // in turn
constexpr double NarrowestOutlined = 2;

} // namespace

void NyBarGraph::UpdateView(NyGraphEditor& editor)
{
    area = editor.GetArea();
    // If an area 200 pixels wide shows the view from 0.5 to 1, the whole is 400 pixels wide and
    // 200 of them lie to the left.
    wholeSize = {area.Width() / editor.GetViewX().Length(), area.Height() / editor.GetViewY().Length()};
    shift = {editor.GetViewX().low * wholeSize.x, editor.GetViewY().low * wholeSize.y};
}

void NyBarGraph::Draw(NyGraphEditor&, NyDrawer& drawer)
{
    const std::vector<float> bars = GetBars();
    const auto leftOf = [&](std::size_t index) {
        return area.left + TruncateToPixel(index * (wholeSize.x / bars.size()) - shift.x);
    };
    const NyDrawerClipGuard clip(drawer, area, NyDrawerClipGuard::Intersect);
    const NyColor color = GetColor(drawer);
    const bool isOutlined = interactive && wholeSize.x >= NarrowestOutlined * bars.size();
    const int base = RowOf(baseValue);
    for (std::size_t i = 0; i < bars.size(); ++i) {
        const int end = RowOf(bars[i]);
        // The right edge comes from the left edge of the next bar, so rounding leaves neither gaps
        // nor overlaps. A value may lie on either side of the base, hence the sorting of the two
        // rows.
        const NyRect bar{leftOf(i), std::max(std::min(base, end), area.top), leftOf(i + 1) - 1,
            std::min(std::max(base, end), area.bottom)};
        if (bar.IsEmpty())
            continue;
        drawer.FillRectangle(bar, color.Faded(BarOpacities[i % 2]), NyColorOp::Alphablend);
        if (isOutlined)
            drawer.Rectangle(bar, color, NyColorOp::Alphablend);
    }
}

bool NyBarGraph::Mouse(NyGraphEditor& editor, const NySystemEvent& event)
{
    const auto isUsed = [&](NyMouseButton button) {
        return event.kind == NySystemEvent::Kind::PointerMove
            ? editor.IsButtonDown(button)
            : event.kind == NySystemEvent::Kind::ButtonDown && event.button == button;
    };
    const bool draws = isUsed(NyMouseButton::Left);
    const auto barCount = static_cast<int>(GetBars().size());
    if (barCount == 0 || !(draws || isUsed(NyMouseButton::Right)))
        return false;

    const NyPoint point = editor.ToLocal(event.position);
    const int index = TruncateToPixel((point.x - area.left + shift.x) / (wholeSize.x / barCount));
    // Beside the bars nothing changes, but the event still counts as handled.
    if (index < 0 || index >= barCount)
        return true;
    // The reverse of RowOf: the row is turned back into a share of the whole height.
    const double pointed = valueRange.At((area.bottom - point.y + shift.y) / wholeSize.y);
    SetValue(index, static_cast<float>(draws ? valueRange.Clamp(pointed) : baseValue));
    ItemEvent.Post(this, index);
    editor.Invalidate();
    return true;
}

void NyBarGraph::SetValue(int index, float value)
{
    const NyLockGuard guard(lock);
    values[index] = value;
}

std::vector<float> NyBarGraph::GetBars() const
{
    const NyLockGuard guard(lock);
    const int used = count ? std::min(*count, static_cast<int>(values.size())) : 0;
    // 100 bars in a view 99 pixels wide count as none, which stops both drawing and editing.
    if (used < 1 || wholeSize.x < used)
        return {};
    return {values.begin(), values.begin() + used};
}

int NyBarGraph::RowOf(double value) const
{
    return area.bottom - TruncateToPixel(valueRange.ShareOf(value) * wholeSize.y - shift.y);
}
