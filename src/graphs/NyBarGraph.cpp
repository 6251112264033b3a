#include "graphs/NyBarGraph.h"

#include "graphics/NyDrawer.h"
#include "graphs/NyGraphEditor.h"

namespace {

constexpr int BarOpacities[] = {100, 80}; // in turn

} // namespace

void NyBarGraph::UpdateView(NyGraphEditor& editor)
{
    area = editor.GetArea();
    wholeSize = {area.Width() / editor.GetViewX().Length(), area.Height() / editor.GetViewY().Length()};
    shift = {editor.GetViewX().low * wholeSize.x, editor.GetViewY().low * wholeSize.y};
}

void NyBarGraph::Draw(NyGraphEditor&, NyDrawer& drawer)
{
    if (!HasBars())
        return;
    const NyDrawerClipGuard clip(drawer, area, NyDrawerClipGuard::Intersect);
    const NyColor color = GetColor(drawer);
    const int base = RowOf(baseValue);
    for (int i = 0; i < GetCount(); ++i) {
        const int end = RowOf(values[i]);
        const NyRect bar{LeftOf(i), std::max(std::min(base, end), area.top), LeftOf(i + 1) - 1,
            std::min(std::max(base, end), area.bottom)};
        if (bar.IsEmpty())
            continue;
        drawer.FillRectangle(bar, color.Faded(BarOpacities[i % 2]), NyColorOp::Alphablend);
        if (interactive)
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
    if (!HasBars() || !(draws || isUsed(NyMouseButton::Right)))
        return false;

    const NyPoint point = editor.ToLocal(event.position);
    const int index = TruncateToPixel((point.x - area.left + shift.x) / GetBarWidth());
    if (index < 0 || index >= GetCount())
        return true;
    const double pointed = valueRange.At((area.bottom - point.y + shift.y) / wholeSize.y);
    values[index] = static_cast<float>(draws ? valueRange.Clamp(pointed) : baseValue);
    ItemEvent.Post(this, index);
    editor.Invalidate();
    return true;
}

int NyBarGraph::GetCount() const
{
    return count ? std::min(*count, static_cast<int>(values.size())) : 0;
}

int NyBarGraph::LeftOf(int index) const
{
    return area.left + TruncateToPixel(index * GetBarWidth() - shift.x);
}

int NyBarGraph::RowOf(double value) const
{
    return area.bottom - TruncateToPixel(valueRange.ShareOf(value) * wholeSize.y - shift.y);
}
