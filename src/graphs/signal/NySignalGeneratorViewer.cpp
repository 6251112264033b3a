/*
 * Plots a generator's output, one sample per pixel column, and turns drags, wheel steps and double
 * clicks into a new phase. The mouse handlers return false while no phase is bound, so the control
 * then only displays. A drag lives in the anchor, set on button down, read on each move and
 * cleared on button up or lost capture; new phases all go through SetPhase.
 */
#include "graphs/signal/NySignalGeneratorViewer.h"

#include "graphs/signal/DrawWave.h"

namespace {

constexpr int Margin = 5;
constexpr int LineOpacity = 200;
constexpr int FillOpacity = 100;
constexpr int MiddleOpacity = 80;
constexpr double PhasePerNotch = 0.01;

} // namespace

NySignalGeneratorViewer::NySignalGeneratorViewer(
    NyControl* parent, const NyString& id, NySignalGeneratorBinding shown)
    : NyControl(parent, id)
    , generator(std::move(shown))
{
    SetControlType(NyControlType::NoBackground);
    handling.tabStop = false;
}

NyStdCursor NySignalGeneratorViewer::GetCursorAt(NyPoint local)
{
    if (anchor)
        return NyStdCursor::Hollow;
    return phase ? NyStdCursor::ArrowLeftRight : NyControl::GetCursorAt(local);
}

void NySignalGeneratorViewer::Paint(NyDrawer& drawer)
{
    const NyRect& client = GetClientRect();
    if (client.IsEmpty())
        return;
    const NyRect area = client.ShrunkBy(Margin);
    const int middle = (client.top + client.bottom) / 2;
    const NyColor color = drawer.GetStyleColor(NyStdColor::Shape);
    drawer.FillRectangle(
        {area.left, middle, area.right, middle}, color.Faded(MiddleOpacity), NyColorOp::Alphablend);

    const int width = area.Width();
    const int halfHeight = area.Height() / 2;
    if (width <= 0 || halfHeight <= 0)
        return;
    // Sampled under the generator's lock, drawn after its release. A value of 1 lands two half
    // heights above the bottom, 0 one half height above it, and -1 on the bottom itself.
    std::vector<double> rows(width);
    {
        const NyLockGuard guard(generator->Lock());
        for (int x = 0; x < width; ++x)
            rows[x] = area.bottom - halfHeight * (1.0 + generator->ValueAt(static_cast<double>(x) / width));
    }
    DrawWave(drawer, {area.left, middle}, rows, {color.Faded(FillOpacity), color.Faded(LineOpacity)});
}

bool NySignalGeneratorViewer::OnButtonDown(const NySystemEvent& event)
{
    if (!phase || event.button != NyMouseButton::Left)
        return false;
    anchor = ToLocal(event.position);
    UpdateCursor();
    return true;
}

bool NySignalGeneratorViewer::OnButtonUp(const NySystemEvent& event)
{
    if (!phase || event.button != NyMouseButton::Left)
        return false;
    anchor.reset();
    UpdateCursor();
    return true;
}

bool NySignalGeneratorViewer::OnDoubleClick(const NySystemEvent& event)
{
    if (!phase || event.button != NyMouseButton::Left)
        return false;
    SetPhase(0);
    return true;
}

// The pointer is put back after each move, so that no edge of the screen ends the drag.
bool NySignalGeneratorViewer::OnPointerMove(const NySystemEvent& event)
{
    if (!phase || !anchor)
        return false;
    const NyPoint local = ToLocal(event.position);
    // A pointer that stands on the anchor, as after being put back there, adds no shift.
    if (local == *anchor)
        return true;
    // Dragging across the full width shifts by 1: in a control 200 pixels wide, 50 pixels to the
    // right add 0.25.
    SetPhase(phase->Get() + static_cast<double>(local.x - anchor->x) / std::max(GetClientRect().Width(), 1));
    // If the pointer can't be put back, the anchor follows it, or the next move would count this
    // distance again.
    if (!SetCursorPosition(*anchor))
        anchor = local;
    return true;
}

bool NySignalGeneratorViewer::OnWheel(const NySystemEvent& event)
{
    if (!phase)
        return false;
    SetPhase(phase->Get() + PhasePerNotch * event.GetWheelSteps());
    return true;
}

// Callers must have checked that a phase is bound. Both events go out even if clamping leaves the
// value as it was.
void NySignalGeneratorViewer::SetPhase(double value)
{
    phase->Set(std::clamp(value, -1.0, 1.0));
    PostNotify();
    PhaseChangedEvent.Post(this);
}
