/*
 * Measures, lays out and draws a stack of items: the widest child gives the width, and the heights
 * add up. A layout leaves a height in each child, and Draw places the children by those heights,
 * so it needs a layout before it.
 */
#include "richtext/NySTMLContainer.h"

NySTMLItem::Size NySTMLContainer::SizeForWidth(const NySTMLContext& context, int width) const
{
    Size total;
    for (const auto& child : children) {
        const Size size = child->SizeForWidth(context, width);
        total = {std::max(total.x, size.x), Bounded(total.y + size.y)};
    }
    return total;
}

int NySTMLContainer::MinimalWidth(const NySTMLContext& context) const
{
    int widest = 0;
    for (const auto& child : children)
        widest = std::max(widest, child->MinimalWidth(context));
    return widest;
}

int NySTMLContainer::SingleLineHeight(const NySTMLContext& context) const
{
    int total = 0;
    for (const auto& child : children)
        total = Bounded(total + child->SingleLineHeight(context));
    return total;
}

bool NySTMLContainer::CanWrap() const
{
    return std::ranges::any_of(children, [](const auto& child) { return child->CanWrap(); });
}

int NySTMLContainer::ComputeHeight(const NySTMLContext& context, Size room) const
{
    int used = 0;
    // A child is offered what the ones above it have left: in a room of 100, after a child of 30,
    // the next gets 70. The result is cut to the room, but the children keep their own heights.
    for (const auto& child : children)
        used = Bounded(used + child->Layout(context, {room.x, Bounded(room.y - used)}));
    return std::min(used, room.y);
}

void NySTMLContainer::Draw(const NySTMLContext& context, const NyRect& rect, bool invert) const
{
    int top = rect.top;
    for (const auto& child : children) {
        child->Draw(context, {rect.left, top, rect.right, top + child->GetHeight() - 1}, invert);
        top = Bounded(top + child->GetHeight());
    }
}
