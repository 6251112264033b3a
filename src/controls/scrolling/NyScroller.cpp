/*
 * Scrolls a container by giving it an offset that is the negated position of the bars.
 * UpdateGeometry derives the container's size and the range of each visible bar from the room and
 * the needed size, then takes the offset from the bars. A notice from a bar asks for a new layout,
 * so a user's move reaches the container that way.
 */
#include "controls/scrolling/NyScroller.h"

#include "controls/scrolling/NyScrollBar.h"
#include "gui/NyStyle.h"
#include "gui/layouts/NyLayoutCorner.h"
#include "io/xml/NyAttributeReader.h"

namespace {

constexpr int PixelsPerStep = 16;

// Sets the bar for a container that needs so much. Returns the extent that the container gets.
int FitAxis(NyScrollBar& bar, int needed, int room)
{
    if (!bar.IsSetVisible())
        return room;
    // With 500 needed in a room of 300, the bar gets a range of 0 to 500 and a page of 300. With
    // 200 needed it is disabled at 0 and the container fills all 300. Neither call notifies, as a
    // notice would ask for a layout again from within one.
    if (room < needed)
        bar.SetValues(0, needed, bar.GetPosition(), room);
    else
        bar.Disable();
    return std::max(needed, room);
}

int GetOffset(const NyScrollBar& bar)
{
    return bar.IsSetVisible() ? -bar.GetPosition() : 0;
}

} // namespace

NyScroller::NyScroller(NyControl* parent, const NyString& id, int bars, NyControlType type)
    : NyControl(parent, id)
    , horizontalBar(Add<NyScrollBar>("hscrollbar", NyAxis::Horizontal))
    , verticalBar(Add<NyScrollBar>("vscrollbar", NyAxis::Vertical))
    , container(Add<NyContainer>("container"))
{
    handling.tabStop = false;
    handling.mouseTransparent = true;
    sizing.growToChildren = false;
    SetControlType(type);

    auto& frame = AddLayout<NyLayoutCorner>();
    frame.extraSpace = GetStyle().GetValue(NyStdValue::ScrollerLayoutSpace);
    frame.bottom.Add(horizontalBar);
    frame.right.Add(verticalBar);
    for (NyScrollBar* bar : {&horizontalBar, &verticalBar}) {
        // The bars count in pixels, as their ranges come from sizes.
        bar->SetStep(PixelsPerStep);
        bar->NotifyEvent.Connect(this, &NyControl::Relayout);
    }
    horizontalBar.SetVisible(bars & HorizontalBar);
    verticalBar.SetVisible(bars & VerticalBar);
    ApplyStyleSize();
}

void NyScroller::LoadFromXml(const NyXmlItem& element)
{
    NyControl::LoadFromXml(element);
    for (NyScrollBar* bar : {&horizontalBar, &verticalBar}) {
        std::uint8_t isShown = bar->IsSetVisible();
        // The attributes are named by the IDs of the bars, so renaming a bar also changes the XML
        // that is understood.
        NyAttributeReader(element).Read(bar->GetID(), isShown);
        bar->SetVisible(isShown != 0);
    }
}

void NyScroller::Actualise()
{
    // Measured first, because the layout reads the minimal size.
    container.ComputeMinimalSize();
    Relayout();
}

NySize NyScroller::ComputeContentSize()
{
    // No layout places the container, so none counts the gap between it and a bar.
    const int gap = GetStyle().GetValue(NyStdValue::DefLayoutSpace)
        + GetStyle().GetValue(NyStdValue::ScrollerLayoutSpace);
    const NySize needed = container.geometry.minSize
        + NySize{verticalBar.IsSetVisible() ? gap : 0, horizontalBar.IsSetVisible() ? gap : 0};
    // An axis with a bar asks for nothing, since it can scroll; the other must hold the whole
    // container.
    return {horizontalBar.IsSetVisible() ? 0 : needed.x, verticalBar.IsSetVisible() ? 0 : needed.y};
}

void NyScroller::UpdateGeometry()
{
    NyControl::UpdateGeometry();
    const NyRect room = GetClientRect();
    NySize& size = container.geometry.size;
    size.x = FitAxis(horizontalBar, container.geometry.minSize.x, room.Width());
    // The width is settled before the height, which a derived class may compute from it.
    size.y = FitAxis(verticalBar, GetContainerHeight(size.x), room.Height());
    container.geometry.scrollOffset = {GetOffset(horizontalBar), GetOffset(verticalBar)};
}

// A control that is longer than the room shows its beginning.
void NyScroller::BringIntoView(const NyControl& within)
{
    if (!container.Contains(&within))
        return;
    const auto show = [](NyScrollBar& bar, int start, int length) {
        const int farthest = std::max(start + length - bar.GetPage(), 0);
        // Moves as little as needed. With a page of 100, a control at 150 of length 30 allows
        // positions 80 to 150, so a bar at 0 goes to 80 and one at 100 stays. If the length is
        // 200, both limits become 150.
        if (bar.IsSetVisible() && bar.IsSetEnabled())
            bar.SetPosition(std::clamp(bar.GetPosition(), std::min(farthest, start), start));
    };
    const NyPoint start = within.geometry.origin - container.geometry.origin;
    const NySize size = within.GetEffectiveSize();
    show(horizontalBar, start.x, size.x);
    show(verticalBar, start.y, size.y);
    // The bars were moved without notices, so the layout is requested once here for both.
    Relayout();
}

bool NyScroller::OnWheel(const NySystemEvent& event)
{
    if (verticalBar.IsSetEnabled())
        verticalBar.OnWheel(event);
    return true;
}
