/*
 * Keeps a page of real numbers within a range and mirrors it in a whole-number scroll bar, the
 * buttons and two variables of the owner. Changes of the page, whether from the owner, a button,
 * the bar or a loaded state, end in UpdateScrollBar, which corrects the numbers, then writes the
 * mirrors and notifies last. It sets the bar silently, so that OnScrollBar is not called back by
 * its own update.
 */
#include "controls/scrolling/NyZoomer.h"

#include "controls/buttons/NyButton.h"
#include "controls/scrolling/NyScrollBar.h"
#include "controls/scrolling/ScrollState.h"
#include "core/Negligible.h"
#include "core/Rounding.h"
#include "gui/layouts/NyLayoutSide.h"

namespace {

constexpr char Purpose[] = "Zoomer provides a simple way to zoom and move in an enlargeable view. ";
constexpr char UseOfPlus[] = "<control>Plus (+) button</control> zooms-in.";
constexpr char UseOfMinus[] = "<control>Minus (-) button</control> zooms-out.";
constexpr char UseOfSlash[] =
    "<control>Slash (/) button</control> zooms to default ratio, which typically means full zoom-out.";

constexpr int BarRange = 0x3FFFFFFF; // stands for the whole range

int ToBarUnits(double share)
{
    return static_cast<int>(std::clamp(share, 0.0, 1.0) * BarRange);
}

} // namespace

NyZoomer::NyZoomer(NyControl* parent, const NyString& id)
    : NyControl(parent, id)
{
    handling.tabStop = false;
    SetControlType(NyControlType::Empty);
    ApplyStyleSize();
}

NyZoomer::NyZoomer(NyControl* parent, const NyString& id, NyAxis orientation, double rangeMinimum,
    double rangeMaximum, double smallestPage, int buttons)
    : NyZoomer(parent, id)
{
    // The smallest page and the parts must be in place before SetValues, which limits the page by
    // the one and shows it in the others.
    minimalPage = smallestPage;
    CreateParts(orientation, buttons);
    SetValues(rangeMinimum, rangeMaximum, rangeMinimum, rangeMaximum - rangeMinimum);
}

void NyZoomer::LoadFromXml(const NyXmlItem& element)
{
    NyControl::LoadFromXml(element);
    const NyAttributeReader attributes(element);
    attributes.Read("mmin", minimum);
    attributes.Read("mmax", maximum);
    attributes.Read("minpagesize", minimalPage);
    attributes.Read("pagesize", page);
    attributes.Read("position", position);
    const bool isVertical = attributes.GetFlag("vertical").value_or(true);
    // The parts are made once; loading again keeps the bar and its orientation.
    if (!bar)
        CreateParts(isVertical ? NyAxis::Vertical : NyAxis::Horizontal, AllButtons);
    UpdateScrollBar();
}

void NyZoomer::CreateParts(NyAxis orientation, int buttons)
{
    // The bar comes first, as AddButton reads the side for the buttons from its orientation.
    // Buttons that are not asked for stay null.
    bar = &Add<NyScrollBar>("ScrollBar", orientation);
    bar->NotifyEvent.Connect(this, &NyZoomer::OnScrollBar);
    bar->placing.alignment = NyAlignment::Center;
    SetClientControl(bar);
    if (buttons & ZoomDefaultButton)
        zoomDefaultButton = &AddButton("ZoomDefault", NyStdIcon::ZoomDefault, &NyZoomer::ZoomDefault);
    if (buttons & ZoomOutButton)
        zoomOutButton = &AddButton("ZoomOut", NyStdIcon::ZoomOut, &NyZoomer::ZoomOut);
    if (buttons & ZoomInButton)
        zoomInButton = &AddButton("ZoomIn", NyStdIcon::ZoomIn, &NyZoomer::ZoomIn);
}

NyButton& NyZoomer::AddButton(const NyString& id, NyStdIcon icon, void (NyZoomer::*zoom)(bool))
{
    auto& button = Add<NyButton>(id, NyContentHandle::FromStdIcon(icon));
    button.ClickEvent.Connect(this, [this, zoom] { (this->*zoom)(true); });
    button.SetControlType(NyControlType::NoBackground);
    button.helping.useParentHelp = true;
    button.handling.tabStop = false;
    button.placing.alignment = NyAlignment::Center;
    const auto side = bar->IsHorizontal() ? NyLayoutSide::Side::Right : NyLayoutSide::Side::Bottom;
    AddLayout<NyLayoutSide>(side).Add(button);
    return button;
}

void NyZoomer::SetValues(
    double newMinimum, double newMaximum, double newPosition, double newPage, bool notify)
{
    minimum = newMinimum;
    maximum = newMaximum;
    position = newPosition;
    page = newPage;
    UpdateScrollBar(notify);
}

void NyZoomer::SetPosition(double newPosition, bool notify)
{
    if (newPosition != position)
        SetValues(minimum, maximum, newPosition, page, notify);
}

void NyZoomer::SetPage(double newPage, bool notify)
{
    if (newPage != page)
        SetValues(minimum, maximum, position, newPage, notify);
}

void NyZoomer::SetMinimalPage(double smallestPage, bool notify)
{
    minimalPage = smallestPage;
    UpdateScrollBar(notify);
}

void NyZoomer::SetZoomRatio(double ratio, bool notify)
{
    const double newPage = (maximum - minimum) * ratio;
    // Half of the difference goes to each side: in 0 to 100, a page of 20 at 40 with a ratio of
    // 0.4 becomes 40 at 30, and the middle stays at 50.
    SetValues(minimum, maximum, position + (page - newPage) / 2, newPage, notify);
}

void NyZoomer::ScaleAt(double place, double factor, bool notify)
{
    const double newPage = std::max(page * factor, minimalPage); // or the view would drift at the limit
    // The place keeps its share of the page. With a page of 20 at 40, place 45 and factor 0.8, the
    // new page is 16 at 41, and 45 is still a quarter of the way in.
    SetValues(minimum, maximum, place - (place - position) * (newPage / page), newPage, notify);
}

// The limits are the first arguments of min and max, so they also replace a page or position that is NaN.
void NyZoomer::KeepPageInRange()
{
    // An end that is infinite or NaN, or a difference too large for a double, resets the range to
    // 0 to 1.
    if (!std::isfinite(maximum - minimum)) {
        minimum = 0;
        maximum = 1;
    }
    // The page is limited before the position, which depends on it. The smallest page outweighs
    // the range: in 0 to 1 with a smallest page of 2, the page is 2 and the position 0.
    page = std::max(minimalPage, std::min(maximum - minimum, page));
    position = std::max(minimum, std::min(maximum - page, position));
}

void NyZoomer::UpdateScrollBar(bool notify)
{
    KeepPageInRange();
    const double range = maximum - minimum;
    if (bar) {
        // An empty range would otherwise be a divisor of zero.
        const double unit = std::abs(range) < Negligible ? 1 : range;
        // At least one unit, so that a tiny page does not vanish, and at most the BarRange + 1
        // positions that the bar has, which also keeps the cast within an int.
        const double barPage = std::clamp(RoundHalfUp(page / unit * BarRange), 1.0, BarRange + 1.0);
        bar->SetValues(0, BarRange, ToBarUnits((position - minimum) / unit), static_cast<int>(barPage));
        // The step shrinks with the page, so an arrow moves the same share of the view at each
        // zoom: a page of 20 in 100 steps by 3.
        bar->SetStep(ToBarUnits(page / unit * stepFraction));
    }
    if (zoomInButton)
        zoomInButton->SetEnabled(page > minimalPage);
    for (NyButton* button : {zoomOutButton, zoomDefaultButton}) {
        if (button)
            button->SetEnabled(page < range);
    }
    // The outputs are written even without a notice, and before it, so that a listener finds the
    // new ends in them.
    if (viewStartOutput)
        *viewStartOutput = position;
    if (viewEndOutput)
        *viewEndOutput = position + page;
    if (!notify)
        return;
    PostNotify();
    if (view)
        view->Invalidate();
}

void NyZoomer::OnScrollBar()
{
    // The product is made in doubles, as whole numbers could overflow. Half of BarRange in 0 to
    // 100 gives a start of 50, which UpdateScrollBar pulls back if the page would pass the end.
    SetValues(minimum, maximum, minimum + bar->GetPosition() * (maximum - minimum) / BarRange, page, true);
}

void NyZoomer::GetHelpText(NyXmlItem& description) const
{
    NyControl::GetHelpText(description);
    DescribeUsage(description, "Zoomer", Purpose, {UseOfPlus, UseOfMinus, UseOfSlash});
}

bool NyZoomer::SaveState(NyXmlItem& element) const
{
    NyControl::SaveState(element);
    SaveScrollState(element, minimum, maximum, position, page);
    return true;
}

void NyZoomer::LoadState(const NyXmlItem& element)
{
    NyControl::LoadState(element);
    LoadScrollState(element, minimum, maximum, position, page);
    // Corrects the loaded numbers before they are shown. It also works without a bar and buttons,
    // which are tested for there.
    UpdateScrollBar();
}
