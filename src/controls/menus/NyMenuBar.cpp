/*
 * Draws a row of captions and keeps one popup menu in step with the highlighted caption. The input
 * handlers set the state in active and current, and UpdateOpenMenu then compares the menu that
 * this state asks for with the open one, hiding or opening as needed. The popup sends its unused
 * keys and the news of its closing back to the bar. MeasureItems stores the caption widths, and
 * hit testing, painting and sizing work from them through GetItemRect.
 */
#include "controls/menus/NyMenuBar.h"

#include "gui/NyStyle.h"
#include "io/xml/NyXmlItem.h"

namespace {

// What the style puts around a caption.
struct Margins {
    explicit Margins(NyStyle& style)
        : left(style.GetValue(NyStdValue::MenuBarLeftSize))
        , right(style.GetValue(NyStdValue::MenuBarRightSize))
        , overlap(style.GetValue(NyStdValue::MenuBarOverlapSize))
    {
    }
    int left, right, overlap;
};

} // namespace

NyMenuBar::NyMenuBar(NyControl* parent, const NyString& id)
    : NyControl(parent, id)
{
    SetControlType(NyControlType::MenuBar);
    look.hasStateLook = true;
    ApplyStyleSize();
}

NyMenuBar::Item& NyMenuBar::AddItem(const NyContentHandle& caption)
{
    items.Append(std::make_unique<Item>(caption));
    items.Last()->content.Edit().alignment = NyAlignment::Center;
    // MeasureItems writes widths by item index, so the new entry must exist before the layout is
    // renewed.
    widths.Append(0);
    Relayout();
    return *items.Last();
}

void NyMenuBar::LoadFromXml(const NyXmlItem& element)
{
    NyControl::LoadFromXml(element);
    for (NyXmlItemIterator described(element, "item"); described.Next();) {
        NyContentHandle caption;
        caption.LoadFromXml(described.GetItem());
        Item& item = AddItem(caption);
        if (described.GetItem().FindSubItem("item"))
            item.CreateSubmenu().LoadFromXml(described.GetItem());
    }
}

void NyMenuBar::SetCurrent(int index)
{
    if (std::exchange(current, index) != index) {
        Invalidate();
        PostNotify();
    }
    // Runs even when the index is unchanged, because active may have changed since the last call.
    UpdateOpenMenu();
}

void NyMenuBar::UpdateOpenMenu()
{
    const bool opens = active && current >= 0 && current < items.Count() && items[current]->enabled;
    NyMenu* const wanted = opens ? items[current]->GetSubmenu() : nullptr;
    handling.pointerWhileInactive = wanted != nullptr; // the menu is the active window
    // Nothing is to be done while the wanted menu is on screen. If it was hidden in the meantime,
    // it is opened again below.
    if (wanted == openMenu.Get() && (!wanted || wanted->IsWindowVisible()))
        return;
    if (NyMenu* const closed = std::exchange(openMenu, wanted).Get())
        closed->HideChain();
    if (wanted)
        wanted->PopupAt(
            GetScreenOrigin() + NyPoint{GetItemRect(current).left, GetEffectiveSize().y}, *this, this);
}

void NyMenuBar::Deactivate()
{
    active = false;
    SetCurrent(-1);
}

// ---- Size and look

int NyMenuBar::MeasureItems(int availableHeight)
{
    NyDrawer drawer = CreateDrawer();
    int tallest = 0;
    for (int i = 0; i < items.Count(); ++i) {
        const NyContentData& caption = *items[i]->content;
        NySize size = caption.ComputeSize(drawer);
        // A caption that can wrap is fitted to the height of the bar, but gets no less than its
        // natural width. With a height of 0, as from ComputeContentSize, the natural size is kept.
        if (size.y < availableHeight && caption.CanWrap(drawer))
            size = {
                std::max(size.x, caption.ComputeWidthForHeight(drawer, availableHeight)), availableHeight};
        widths[i] = size.x;
        tallest = std::max(tallest, size.y);
    }
    return tallest;
}

NySize NyMenuBar::ComputeContentSize()
{
    if (items.IsEmpty())
        return {};
    const int height = MeasureItems(0);
    // Right edges are inclusive, hence the added 1.
    return {GetItemRect(items.Count() - 1).right - GetClientRect().left + 1, height};
}

void NyMenuBar::UpdateGeometry()
{
    NyControl::UpdateGeometry();
    MeasureItems(GetClientRect().Height());
}

NyRect NyMenuBar::GetItemRect(int index) const
{
    NyRect rect = GetClientRect();
    if (index < 0 || index >= items.Count())
        return rect;
    const Margins margins(GetStyle());
    for (int i = 0; i < index; ++i)
        rect.left += margins.left + widths[i] + margins.right - margins.overlap;
    rect.right = rect.left + margins.left + widths[index] + margins.right - 1;
    return rect;
}

int NyMenuBar::HitTestItem(int localX) const
{
    for (int i = 0; i < items.Count(); ++i) {
        // Where two captions overlap, the left one gets the hit.
        if (const NyRect rect = GetItemRect(i); rect.left <= localX && localX <= rect.right)
            return i;
    }
    return -1;
}

void NyMenuBar::Paint(NyDrawer& drawer)
{
    for (int i = 0; i < items.Count(); ++i) {
        if (i != current)
            DrawItem(drawer, i);
    }
    if (current >= 0 && current < items.Count())
        DrawItem(drawer, current); // over its neighbours
}

void NyMenuBar::DrawItem(NyDrawer& drawer, int index)
{
    const NyRect rect = GetItemRect(index);
    const NyRect plate{rect.left, 0, rect.right, GetEffectiveSize().y - 1};
    // The plate may reach past the client area in a narrow bar; clipping cuts it there without
    // changing its shape.
    const NyRect shown{plate.left, plate.top, std::min(plate.right, GetClientRect().right), plate.bottom};
    const NyDrawerClipGuard guard(drawer, shown, NyDrawerClipGuard::Intersect);
    GetStyle().DrawMenuBarItem(*this, drawer, plate, index == current, items[index]->enabled);
    const Margins margins(GetStyle());
    const std::uint8_t state = drawer.GetState();
    if (!items[index]->enabled)
        drawer.SetState(state & ~NyStateFlags::Enabled);
    DrawItemContent(
        drawer, index, {rect.left + margins.left, rect.top, rect.right - margins.right, rect.bottom});
    // Restored so that a disabled caption does not make those drawn after it look disabled.
    drawer.SetState(state);
}

void NyMenuBar::DrawItemContent(NyDrawer& drawer, int index, const NyRect& rect)
{
    items[index]->content->Draw(drawer, rect);
}

// ---- Input

NyStdCursor NyMenuBar::GetCursorAt(NyPoint local)
{
    const int index = HitTestItem(local.x);
    return index >= 0 && items[index]->enabled ? NyStdCursor::Link : NyControl::GetCursorAt(local);
}

bool NyMenuBar::OnButtonDown(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left)
        return false;
    const int index = HitTestItem(ToLocal(event.position).x);
    // A caption without a submenu acts on the press itself. Any other press flips active, so a
    // second press on an open caption closes its menu.
    if (index >= 0 && items[index]->enabled && !items[index]->GetSubmenu()) {
        items[index]->OnChosen.Post(items[index].get());
        OnMenu.Post(this, nullptr, items[index].get());
        Deactivate();
    } else {
        active = !active;
        SetCurrent(index);
    }
    return true;
}

bool NyMenuBar::OnPointerMove(const NySystemEvent& event)
{
    // While the bar is active, this moves the open menu along with the pointer. Beside the
    // captions the index is -1, which closes the menu but leaves the bar active.
    SetCurrent(HitTestItem(ToLocal(event.position).x));
    return true;
}

void NyMenuBar::OnMouseLeave()
{
    // With the focus or an open menu the highlight has to stay, as the keys work from it.
    if (!IsFocused() && !active)
        SetCurrent(-1);
}

bool NyMenuBar::OnKeyDown(const NySystemEvent& event)
{
    // Escape on an inactive bar is not used here and goes on to the base class in the last branch.
    if (event.keyCode == NyKey::Enter || (event.keyCode == NyKey::Escape && active)) {
        active = event.keyCode == NyKey::Enter;
        UpdateOpenMenu();
    } else if (event.keyCode == NyKey::Left || event.keyCode == NyKey::Right) {
        const int neighbor = current + (event.keyCode == NyKey::Left ? -1 : 1);
        // The ends do not wrap. From -1 both keys lead to caption 0; an empty bar also gets 0,
        // which UpdateOpenMenu treats as no caption.
        SetCurrent(std::clamp(neighbor, 0, std::max(0, items.Count() - 1)));
    } else {
        SetCurrent(std::max(current, 0));
        return NyControl::OnKeyDown(event);
    }
    return true;
}

bool NyMenuBar::OnKeyUp(const NySystemEvent& event)
{
    return event.keyCode == NyKey::Enter || NyControl::OnKeyUp(event);
}

void NyMenuBar::OnMenuClosed(const NySystemEvent& event)
{
    const bool hasChosen = event.menuResult == NyModalValue::Ok;
    // The cast holds because CloseChain puts the closing menu itself into other.
    if (hasChosen)
        OnMenu.Post(this, event.other, static_cast<NyMenu*>(event.other)->GetChosenItem());
    active = false;
    // With active false, this call hides the menu, as the popup expects of its target. After a
    // cancel the caption stays highlighted.
    SetCurrent(hasChosen ? -1 : current);
}
