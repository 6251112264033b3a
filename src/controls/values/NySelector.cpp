/*
 * Lays items out in a row or column and keeps one of them selected. The selection lives in a bound
 * variable and, when there is a value, in its step index too. ApplySelection writes both, whereas
 * Actualise copies the value's step back into the variable. Painting and hit testing share
 * GetItemRect, so a click lands on the item that is seen there.
 */
#include "controls/values/NySelector.h"

#include "io/xml/NyAttributeReader.h"

namespace {

constexpr int BackgroundOpacity = 15;
constexpr int HoverOpacity = 30;
constexpr int SelectedOpacity = 90;
constexpr int HighlightShading = 40;
constexpr NySize RoomAroundItem{2, 2};

} // namespace

NySelector::NySelector(NyControl* parent, const NyString& id, NyPointerHolder<NyValue> shown)
    : NyControl(parent, id)
{
    look.hasStateLook = true;
    SetControlType(NyControlType::NoBackground);
    SetValue(std::move(shown));
}

void NySelector::SetValue(NyPointerHolder<NyValue> shown)
{
    items.Clear();
    value = std::move(shown);
    if (value) {
        for (int i = 0; i < value->GetStepCount(); ++i)
            AddItem(GetContentOfStep(*GetValue(), i));
        selected.Set(value->GetStepIndex());
    }
    Relayout();
}

void NySelector::AddItem(const NyContentHandle& caption)
{
    items.Append(caption);
    items.Last().Edit().alignment = NyAlignment::Center;
}

// The value may have moved on without the selector having heard of it.
void NySelector::SetSelected(int index, bool notify)
{
    // Both must agree before the call is skipped. If the selection is 2 but the value has moved to
    // step 4, choosing 2 again still sets the value back.
    if (index == GetSelected() && (!value || index == value->GetStepIndex()))
        return;
    ApplySelection(index);
    if (notify)
        PostNotify();
}

void NySelector::BindSelected(NyValueBinding<int> variable)
{
    selected = std::move(variable);
    ApplySelection(GetSelected());
}

void NySelector::ApplySelection(int index)
{
    // With four items, 7 becomes 3 and -2 becomes 0. The lower limit is applied last, so an empty
    // list gives 0 and not -1.
    index = std::max(std::min(index, items.Count() - 1), 0);
    selected.Set(index);
    if (value)
        value->SetStep(index);
    Invalidate();
}

// What does not divide evenly goes to the last items.
NyRect NySelector::GetItemRect(int index) const
{
    if (index < 0 || index >= items.Count())
        return {};
    NyRect rect = geometry.contentRect;
    const int length = std::max(vertical ? rect.Height() : rect.Width(), 0);
    // For 103 pixels and 4 items, one item is short: the starts are 0, 25, 51 and 77, and the
    // lengths 25, 26, 26 and 26. The index check above also keeps an empty list from dividing by
    // zero.
    const int shortItems = items.Count() - length % items.Count();
    const auto getStart = [&](int i) { return i * (length / items.Count()) + std::max(i - shortItems, 0); };
    int& low = vertical ? rect.top : rect.left;
    (vertical ? rect.bottom : rect.right) = low + getStart(index + 1) - 1;
    // Moved only after the far end is set, since that is measured from the old start.
    low += getStart(index);
    return rect;
}

int NySelector::ItemFromPoint(NyPoint local) const
{
    for (int i = 0; i < items.Count(); ++i) {
        if (GetItemRect(i).Contains(local))
            return i;
    }
    return -1;
}

NySize NySelector::ComputeContentSize()
{
    NyDrawer drawer = CreateDrawer();
    NySize size;
    for (const NyContentHandle& item : items)
        size = LargerOf(size, item->ComputeSize(drawer));
    // The room is added before multiplying, so each item gets it. If the largest item needs 40 by
    // 12, three in a row need 126 by 14.
    size = size + RoomAroundItem;
    (vertical ? size.y : size.x) *= items.Count();
    return size;
}

void NySelector::UpdateGeometry()
{
    Actualise();
    NyControl::UpdateGeometry();
}

void NySelector::Actualise()
{
    if (value)
        selected.Set(value->GetStepIndex());
    Invalidate();
}

void NySelector::Paint(NyDrawer& drawer)
{
    const NyColor shape = GetColor(NyStdColor::Shape);
    if (alwaysBackground || IsFocused())
        drawer.FillRectangle(geometry.contentRect, shape.Faded(BackgroundOpacity), NyColorOp::Alphablend);
    for (int i = 0; i < items.Count(); ++i)
        PaintItem(drawer, i, shape);
}

void NySelector::PaintItem(NyDrawer& drawer, int index, NyColor shape)
{
    const NyRect rect = GetItemRect(index);
    const bool isSelected = index == GetSelected();
    if (highlightStyle && isSelected) {
        drawer.FillRectangleGradientMirrored(rect, shape, shape.Shaded(HighlightShading),
            NyDrawer::Gradient::TopToBottom, NyColorOp::Alphablend);
        // Set just for the drawing of this item and cleared after it, or the following items would
        // be drawn as highlighted too.
        look.highlighted = true;
    } else if (!highlightStyle && (isSelected || index == hovered)) {
        drawer.FillRectangle(
            rect, shape.Faded(isSelected ? SelectedOpacity : HoverOpacity), NyColorOp::Alphablend);
    }
    items[index]->Draw(drawer, rect);
    look.highlighted = false;
}

bool NySelector::SaveState(NyXmlItem& element) const
{
    NyControl::SaveState(element);
    element.SetAttribute("selected", GetSelected());
    return true;
}

void NySelector::LoadState(const NyXmlItem& element)
{
    NyControl::LoadState(element);
    // Without the attribute the selection stays. A restored one is limited to the present items
    // and sends no notification.
    if (const std::optional<int> index = NyAttributeReader(element).GetInteger("selected"))
        SetSelected(*index);
}

bool NySelector::OnButtonDown(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left)
        return false;
    if (const int index = ItemFromPoint(ToLocal(event.position)); index >= 0)
        SetSelected(index, true);
    return OnPointerMove(event);
}

bool NySelector::OnPointerMove(const NySystemEvent& event)
{
    SetHovered(ItemFromPoint(ToLocal(event.position)));
    return true;
}

void NySelector::SetHovered(int index)
{
    if (std::exchange(hovered, index) != index)
        Invalidate();
}

bool NySelector::OnKeyDown(const NySystemEvent& event)
{
    const bool isBack = event.keyCode == NyKey::Left || (vertical && event.keyCode == NyKey::Up);
    const bool isForward = event.keyCode == NyKey::Right || (vertical && event.keyCode == NyKey::Down);
    if (!isBack && !isForward)
        return NyControl::OnKeyDown(event);
    // At either end the selection stops and does not wrap, but the key still counts as handled.
    const int neighbor = GetSelected() + (isBack ? -1 : 1);
    if (neighbor >= 0 && neighbor < items.Count())
        SetSelected(neighbor, true);
    return true;
}
