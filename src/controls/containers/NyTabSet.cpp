#include "controls/containers/NyTabSet.h"

#include "controls/buttons/NyRepeaterButton.h"
#include "controls/menus/NyMenu.h"
#include "gui/NyStyle.h"
#include "gui/layouts/NyLayoutSide.h"
#include "io/xml/NyAttributeReader.h"

namespace {

constexpr char Purpose[] =
    "Tab-set is typically used whereever there is too much to edit, but not enough space to fit. It can be "
    "also used to switch between possible alternatives.";
constexpr char UseOfLeftButton[] = "<control>Left mouse button</control> selects a tab.";
constexpr char UseOfRightButton[] =
    "<control>Right mouse button</control> shows a menu containing all of the tabs. This can be useful when "
    "there are too many of them and cannot fit in the control.";
constexpr char UseOfArrows[] = "<control>Left and right arrows</control> select neighboring tab.";
constexpr char UseOfScrollButtons[] =
    "Click on one of the buttons on the border to scroll in the control and show currently invisible tabs.";

constexpr int PlainStripOpacity = 30; // of a tab set that the style does not draw
constexpr std::uint8_t UncheckedAlpha = 60;

} // namespace

NyTabSet::NyTabSet(NyControl* parent, const NyString& id, bool fitAll)
    : NyControl(parent, id)
    , fitAllButtons(fitAll)
    , leftButton(AddScrollButton("Down", NyStdIcon::Left, AddLayout<NyLayoutLeft>()))
    , rightButton(AddScrollButton("Up", NyStdIcon::Right, AddLayout<NyLayoutRight>()))
{
    look.hasStateLook = true;
    SetControlType(NyControlType::TabSet);
    ApplyStyleSize();
    leftButton.ClickEvent.Connect(this, &NyTabSet::OnScrollLeft);
    rightButton.ClickEvent.Connect(this, &NyTabSet::OnScrollRight);
    ShowScrollButtons();
}

NyTabSet::~NyTabSet() = default;

NyRepeaterButton& NyTabSet::AddScrollButton(const NyString& id, NyStdIcon icon, NyLayout& layout)
{
    NyRepeaterButton& button = Add<NyRepeaterButton>(id, NyContentHandle::FromStdIcon(icon));
    button.helping.useParentHelp = true;
    button.handling.tabStop = false;
    button.ComputeOwnMinimalSize();
    layout.Add(button);
    return button;
}

NyTabSet::Tab& NyTabSet::AddTab(const NyContentHandle& caption, NyControl* page, int width)
{
    NyDrawer drawer = CreateDrawer();
    tabs.Append(
        std::make_unique<Tab>(caption, page, width, width > 0 ? width : caption->ComputeSize(drawer).x));
    Actualise();
    return *tabs.Last();
}

void NyTabSet::SetFitAllButtons(bool fitAll)
{
    if (std::exchange(fitAllButtons, fitAll) != fitAll)
        Actualise();
}

int NyTabSet::ClampIndex(int index) const
{
    return std::max(std::min(index, tabs.Count() - 1), 0);
}

NyControl* NyTabSet::GetSelectedPage() const
{
    return tabs.IsEmpty() ? nullptr : tabs[GetSelected()]->page.Get();
}

void NyTabSet::SetSelected(int index, bool notify)
{
    if (index == selected.Get())
        return;
    ApplySelection(index);
    if (notify)
        PostNotify();
}

void NyTabSet::BindSelected(NyValueBinding<int> variable)
{
    selected = std::move(variable);
    ApplySelection(selected.Get());
}

void NyTabSet::ApplySelection(int index)
{
    selected.Set(ClampIndex(index));
    {
        const NyInvalidationSuspender oneLayoutForAllPages(*this);
        Actualise();
    }
    GetRoot().Relayout();
}

// Showing a page lays the window out, which leads here again.
void NyTabSet::Actualise()
{
    if (std::exchange(isActualising, true))
        return;
    GuardEntrance("NyTabSet::Actualise", [this] {
        ShowSelectedPage();
        ShowScrollButtons();
        EnsureTabVisible(GetSelected());
        Invalidate();
    });
    isActualising = false;
}

// Several tabs may stand for one page.
void NyTabSet::ShowSelectedPage()
{
    NyControl* const shown = GetSelectedPage();
    for (const auto& tab : tabs) {
        if (tab->page && tab->page.Get() != shown)
            tab->page->SetVisible(false);
    }
    if (shown)
        shown->SetVisible(true);
}

void NyTabSet::ShowScrollButtons()
{
    leftButton.SetVisible(!fitAllButtons && !tabs.IsEmpty());
    rightButton.SetVisible(leftButton.IsSetVisible());
}

void NyTabSet::UpdateGeometry()
{
    NyControl::UpdateGeometry();
    Actualise();
}

NyTabSet::Margins NyTabSet::GetMargins() const
{
    NyStyle& style = GetStyle();
    return {style.GetValue(NyStdValue::TabSetLeftSize), style.GetValue(NyStdValue::TabSetRightSize),
        style.GetValue(NyStdValue::TabSetOverlapSize)};
}

NyRect NyTabSet::GetTabRect(int index) const
{
    NyRect rect = GetClientRect();
    if (index < 0 || index >= tabs.Count())
        return rect;

    const auto [left, right, overlap] = GetMargins();
    const int between = left + right - overlap;
    if (fitAllButtons) {
        const int captions = rect.right - rect.left - left - right - (tabs.Count() - 1) * between;
        const int start = rect.left + index * between;
        rect.left = start + captions * index / tabs.Count();
        rect.right = start + left + right + captions * (index + 1) / tabs.Count();
        return rect;
    }
    rect.left -= scrollOffset;
    for (int i = 0; i < index; ++i)
        rect.left += tabs[i]->width + between;
    rect.right = rect.left + left + tabs[index]->width + right - 1;
    return rect;
}

NyRect NyTabSet::GetTabContentRect(const NyRect& tabRect) const
{
    const Margins margins = GetMargins();
    return {tabRect.left + margins.left, tabRect.top, tabRect.right - margins.right, tabRect.bottom};
}

int NyTabSet::TabFromPoint(NyPoint local) const
{
    for (int i = 0; i < tabs.Count(); ++i) {
        if (GetTabRect(i).Contains(local))
            return i;
    }
    return -1;
}

NySize NyTabSet::ComputeContentSize()
{
    if (tabs.IsEmpty())
        return {};
    NyDrawer drawer = CreateDrawer();
    NySize largest;
    for (const auto& tab : tabs) {
        NySize size = tab->caption->ComputeSize(drawer);
        tab->width = tab->askedWidth > 0 ? tab->askedWidth : size.x;
        if (size.y < largest.y && tab->caption->CanWrap(drawer))
            size.x = std::min(size.x, tab->caption->ComputeWidthForHeight(drawer, largest.y));
        largest = LargerOf(largest, size);
    }
    const auto [left, right, overlap] = GetMargins();
    const int shown = fitAllButtons ? tabs.Count() : 1;
    return {shown * (left + largest.x + right) - (shown - 1) * overlap, largest.y};
}

void NyTabSet::EnsureTabVisible(int index)
{
    const int before = scrollOffset;
    if (tabs.Count() <= 1) {
        scrollOffset = 0;
    } else if (!fitAllButtons) {
        const NyRect strip = GetClientRect();
        scrollOffset -= std::max(strip.right - GetTabRect(tabs.Count() - 1).right, 0); // no gap at the end
        const NyRect tab = GetTabRect(index);
        if (tab.left < strip.left || tab.Width() >= strip.Width())
            scrollOffset += tab.left - strip.left;
        else if (tab.right > strip.right)
            scrollOffset += tab.right - strip.right;
        scrollOffset = std::max(scrollOffset, 0);
    }
    if (scrollOffset != before)
        Invalidate();
    UpdateScrollButtons();
}

void NyTabSet::UpdateScrollButtons()
{
    const NyRect strip = GetClientRect();
    const Margins margins = GetMargins();
    const int last = TabFromPoint({strip.right - margins.left, strip.bottom});
    leftButton.SetEnabled(TabFromPoint({strip.left + margins.right, strip.top}) > 0);
    rightButton.SetEnabled(last >= 0 && last < tabs.Count() - 1);
}

void NyTabSet::OnScrollLeft()
{
    if (scrollOffset > 0)
        EnsureTabVisible(ClampIndex(TabFromPoint({GetClientRect().left, GetClientRect().top}) - 1));
}

void NyTabSet::OnScrollRight()
{
    const int last = TabFromPoint({GetClientRect().right, GetClientRect().bottom});
    if (last >= 0)
        EnsureTabVisible(ClampIndex(last + 1));
}

void NyTabSet::Paint(NyDrawer& drawer)
{
    if (tabs.IsEmpty())
        return;
    if (GetControlType() != NyControlType::TabSet) {
        const NyColor ground = drawer.GetStyleColor(NyStdColor::Shape).Faded(PlainStripOpacity);
        drawer.FillRectangle(drawer.GetClipRect(), ground, NyColorOp::Alphablend);
    }
    for (int i = 0; i < tabs.Count(); ++i) {
        if (i != GetSelected())
            PaintTab(drawer, i);
    }
    PaintTab(drawer, GetSelected()); // over its neighbours
}

void NyTabSet::PaintTab(NyDrawer& drawer, int index)
{
    const NyRect tab = GetTabRect(index);
    const NyRect column{tab.left, 0, tab.right, GetEffectiveSize().y - 1};
    const NyRect seen = Intersection(column, {GetClientRect().left, 0, GetClientRect().right, column.bottom});
    if (Intersection(seen, drawer.GetClipRect()).IsEmpty())
        return;

    const NyDrawerClipGuard clip(drawer, seen, NyDrawerClipGuard::Intersect);
    const bool isSelected = index == GetSelected();
    if (GetControlType() == NyControlType::TabSet) {
        GetStyle().DrawTab(*this, drawer, column, isSelected);
    } else if (isSelected) {
        drawer.FillRectangle(column, drawer.GetStyleColor(NyStdColor::Shape), NyColorOp::Alphablend);
        look.highlighted = true;
    }
    const int state =
        (GetStateFlags() & ~NyStateFlags::Highlighted) | (index == hovered ? NyStateFlags::Highlighted : 0);
    DrawTab(drawer, index, GetTabContentRect(tab), static_cast<std::uint8_t>(state));
    look.highlighted = false;
}

void NyTabSet::DrawTab(NyDrawer& drawer, int index, const NyRect& contentRect, std::uint8_t state)
{
    Tab& tab = *tabs[index];
    const std::uint8_t stateBefore = drawer.GetState();
    drawer.SetState(state);
    tab.caption->Draw(drawer, contentRect);
    drawer.SetState(stateBefore);
    if (!tab.check)
        return;

    const NyBitmap& mark = drawer.GetIcon(NyStdIcon::Enable);
    tab.checkRect = contentRect;
    tab.checkRect.left = std::max(contentRect.right - mark.Width(), CenterOf(contentRect).x);
    drawer.DrawBitmapFitted(tab.checkRect, mark, RectAt({}, {mark.Width(), mark.Height()}), NyFitFlags::Right,
        tab.check->Get() ? 255 : UncheckedAlpha, NyColorOp::Alphablend);
}

NyStdCursor NyTabSet::GetCursorAt(NyPoint local)
{
    return TabFromPoint(local) >= 0 ? NyStdCursor::Link : NyControl::GetCursorAt(local);
}

void NyTabSet::GetHelpText(NyXmlItem& description) const
{
    const auto ifTheyScroll = [this](const NyString& line) { return fitAllButtons ? NyString() : line; };
    NyControl::GetHelpText(description);
    DescribeUsage(description, "Tab-set", Purpose,
        {UseOfLeftButton, ifTheyScroll(UseOfRightButton), UseOfArrows, ifTheyScroll(UseOfScrollButtons)});
}

void NyTabSet::LoadFromXml(const NyXmlItem& element)
{
    NyControl::LoadFromXml(element);
    SetFitAllButtons(NyAttributeReader(element).GetFlag("fitallbuttons").value_or(fitAllButtons));
    const NyXmlItem* const list = element.FindSubItem("items");
    if (!list)
        return;
    for (NyXmlItemIterator items(*list, "item"); const NyXmlItem* item = items.Next();) {
        NyContentHandle caption;
        caption.LoadFromXml(*item);
        int width = 0;
        NyAttributeReader(*item).ReadPixels("size", width, 0);
        AddTab(caption, nullptr, width);
    }
}

bool NyTabSet::SaveState(NyXmlItem& element) const
{
    NyControl::SaveState(element);
    element.SetAttribute("selected", GetSelected());
    return true;
}

void NyTabSet::LoadState(const NyXmlItem& element)
{
    NyControl::LoadState(element);
    SetSelected(NyAttributeReader(element).GetInteger("selected").value_or(GetSelected()));
}

void NyTabSet::ShowContextMenu()
{
    contextMenu = std::make_unique<NyMenu>(nullptr, "NyTabSetContextMenu");
    for (int i = 0; i < tabs.Count(); ++i)
        contextMenu->AddItem(tabs[i]->caption, i);
    contextMenu->HiddenEvent.Connect(this, &NyTabSet::OnContextMenuItem);
    contextMenu->Show(this);
}

void NyTabSet::OnContextMenuItem()
{
    const int chosen = contextMenu->GetChosenValue();
    if (chosen < 0)
        return;
    SetSelected(chosen);
    PostNotify();
}

// The shortcuts of the selected page work while the strip has the focus.
bool NyTabSet::PreprocessSystemEvent(NyControl*, const NySystemEvent& event)
{
    NyControl* const page = GetSelectedPage();
    if (!page)
        return false;
    if (event.kind == NySystemEvent::Kind::KeyDown)
        return page->ShortcutEvent.PostKey(NyEventProcessor::Global(), page, event.GetKeyPress(), false);
    return event.kind == NySystemEvent::Kind::KeyUp && page->ShortcutEvent.HasShortcut(event.GetKeyPress());
}

bool NyTabSet::OnButtonDown(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left)
        return event.button == NyMouseButton::Right;
    const NyPoint local = ToLocal(event.position);
    if (const int index = TabFromPoint(local); index >= 0 && GetClientRect().Contains(local)) {
        Tab& tab = *tabs[index];
        if (tab.check && tab.checkRect.Contains(local)) {
            tab.check->Set(!tab.check->Get());
            Invalidate();
            OnTabCheck.Post(this, index);
        } else {
            SetSelected(index, true);
        }
    }
    return OnPointerMove(event);
}

bool NyTabSet::OnButtonUp(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Right)
        return false;
    if (!fitAllButtons && !tabs.IsEmpty())
        ShowContextMenu();
    return true;
}

bool NyTabSet::OnPointerMove(const NySystemEvent& event)
{
    SetHovered(TabFromPoint(ToLocal(event.position)));
    return true;
}

void NyTabSet::SetHovered(int index)
{
    if (std::exchange(hovered, index) != index)
        Invalidate();
}

bool NyTabSet::OnKeyDown(const NySystemEvent& event)
{
    if (event.keyCode != NyKey::Left && event.keyCode != NyKey::Right)
        return NyControl::OnKeyDown(event);
    const int neighbor = GetSelected() + (event.keyCode == NyKey::Left ? -1 : 1);
    if (neighbor >= 0 && neighbor < tabs.Count())
        SetSelected(neighbor, true);
    return true;
}
