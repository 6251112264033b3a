/*
 * Keeps long work on the GUI thread visible and lets the user cancel it. The work reports through
 * SetProgress, AddProgress or SetInfoText, and Refresh handles waiting messages inside these
 * calls. A confirmed cancel only sets a flag, and the next report throws because of it. Each level
 * has its own value, and UpdateBars adds the share of a deeper level to the one above.
 */
#include "controls/messages/NyProgressWindow.h"

#include "controls/buttons/NyButton.h"
#include "controls/containers/NyPanelGradient.h"
#include "controls/containers/NyStatic.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "controls/values/NyProgressBar.h"
#include "core/NyException.h"
#include "core/text/Quantities.h"
#include "gui/NyPanel.h"
#include "gui/layouts/Layouts.h"
#include "gui/windows/NyWindows.h"
#include "platform/window/NyDesktop.h"

namespace {

constexpr int RefreshMilliseconds = 100;
constexpr int Second = 1000;
constexpr double LeastShareForEstimate = 1e-8;

std::int64_t Now()
{
    return NyWindows::Get().GetSystem().GetDesktop().Now();
}

NyContentHandle Wrapped(const NyString& text)
{
    return NyContentHandle::FromString(text, NyTextFlags::Middle);
}

} // namespace

NyProgressWindow::NyProgressWindow(const NyContentHandle& information, NyControl* owner, double rangeMinimum,
    double rangeMaximum, double initialValue, bool showCancel, int levelCount, const NyString& title)
    : NyControl(nullptr)
    , minimum(rangeMinimum)
    , maximum(rangeMaximum)
    , startTime(Now())
{
    CreateWindow(owner, title.IsEmpty() ? Translate("Wait please...") : title);
    SetCaptionType(NyCaptionType::None);
    WindowOptions().closeOnEscape = false;
    WindowOptions().closeOnDeactivate = false;
    WindowOptions().autoSaveState = false;

    auto& gradient = Add<NyPanelGradientBlack>("gradient", NyContentHandle::FromString(GetCaption()), true);
    gradient.SetFont(NyStdFont::Large3);
    AddLayout<NyLayoutTop>().Add(gradient);
    AddLayout<NyLayoutOccupyBorder>(8, 8, 8, 8);

    auto& cancel = Add<NyButton>(
        "cancel", NyContentHandle::FromStringAndStdIcon(Translate("Cancel"), NyStdIcon::Cancel));
    cancel.ClickEvent.Connect(this, &NyProgressWindow::OnCancelClicked);
    cancel.SetVisible(showCancel);
    AddLayout<NyLayoutBottom>().Add(cancel);
    AddStatistics();
    AddLevels();

    // The controls of the levels exist only after AddLevels, so contents and values are set from
    // here on.
    levels[0].information->SetContent(information);
    levels[0].value = initialValue;
    SetLevelCount(levelCount);
    // The bars come first, because the statistics read the share done from the bar of level 0.
    UpdateBars();
    UpdateStatistics();
    StartTimer(Second);
}

void NyProgressWindow::AddStatistics()
{
    auto& box = Add<NyContainer>("StatisticsContainer");
    AddLayout<NyLayoutBottom>().Add(box);
    box.AddLayout<NyLayoutLeft>().Add(
        box.Add<NyStatic>("image", NyContentHandle::FromStdBitmap(NyStdBitmap::Notice)));
    statisticsLine = &box.Add<NyStatic>("Statistics", NyContentHandle::FromString({}));
    statisticsLine->geometry.minClientSize.x = 250;
    customStatisticsLine = &box.Add<NyStatic>("CustomStatistics", NyContentHandle::FromString({}));
    auto& row = box.AddLayout<NyLayoutHorizontal>();
    row.Add(*statisticsLine);
    row.Add(*customStatisticsLine);
}

void NyProgressWindow::AddLevels()
{
    auto& column = AddLayout<NyLayoutVertical>();
    // All levels are made at once. SetLevelCount only shows or hides them, and so can be called in
    // the middle of the work.
    for (Level& level : levels) {
        level.information = &Add<NyStatic>("info", NyContentHandle::FromString({}));
        level.information->placing.ratio = {100, 100};
        level.information->placing.border = {10, 10};
        level.information->geometry.minClientSize.y = 40;
        column.Add(*level.information);
        level.bar = &Add<NyProgressBar>("progress", minimum, maximum);
        level.bar->placing.border = {3, 3};
        column.Add(*level.bar);
        level.value = minimum;
    }
}

void NyProgressWindow::SetLevelCount(int count)
{
    // A count of 0 still shows one level, and 9 shows four.
    shownLevels = std::clamp(count, 1, MaxLevels);
    for (int i = 0; i < MaxLevels; ++i) {
        GetLevel(i).information->SetVisible(i < shownLevels);
        GetLevel(i).bar->SetVisible(i < shownLevels);
    }
    InvalidateMinimalSize();
}

NyProgressWindow::Level& NyProgressWindow::GetLevel(int level)
{
    // A level that is too deep stands for the deepest one, so 7 gives level 3.
    return levels[static_cast<std::size_t>(std::clamp(level, 0, MaxLevels - 1))];
}

void NyProgressWindow::SetProgress(double value, int level)
{
    CheckCancelled();
    value = std::max(minimum, std::min(maximum, value));
    // Work that goes back to its start also starts the clock again. This is done before the test
    // for an unchanged value, so that it holds for a repeated minimum too.
    if (level == 0 && value == minimum)
        startTime = Now();
    // The new value is stored and compared with the old one in one step. An unchanged value ends
    // here, without a redraw and without handling messages.
    if (std::exchange(GetLevel(level).value, value) == value)
        return;
    // A step of this level replaces the finished run below it. In a range from 0 to 10 with two
    // levels shown, level 0 at 3 and level 1 at 10 show 4 on the upper bar. When level 0 then goes
    // to 4, level 1 falls back to 0, and the bar does not jump.
    for (int deeper = level + 1; deeper < MaxLevels; ++deeper)
        GetLevel(deeper).value = minimum;
    UpdateBars();
    // Work may report many tiny steps, so the window is refreshed at most ten times a second from
    // here.
    if (Now() - lastRefresh >= RefreshMilliseconds)
        Refresh();
}

void NyProgressWindow::AddProgress(double amount, int level)
{
    SetProgress(GetLevel(level).value + amount, level);
}

void NyProgressWindow::SetInfoText(const NyContentHandle& information, int level)
{
    CheckCancelled();
    GetLevel(level).information->SetContent(information);
    // A new text is shown at once, whatever the time since the last refresh.
    Refresh();
}

void NyProgressWindow::CheckCancelled() const
{
    if (cancelled.Get())
        throw NyException("Processing has been cancelled.");
}

void NyProgressWindow::UpdateBars()
{
    double shareOfDeeper = 0;
    // Runs from the deepest shown level upwards, as each needs the share of the one below. In a
    // range from 0 to 10, level 1 at 5 gives 0.5, so level 0 at 3 is shown at 3.5. The sum is cut
    // at the maximum.
    for (int i = shownLevels - 1; i >= 0; --i) {
        const Level& level = GetLevel(i);
        level.bar->SetPosition(std::min(level.value + shareOfDeeper, maximum));
        shareOfDeeper = level.bar->GetRelativePosition();
    }
}

void NyProgressWindow::UpdateStatistics()
{
    const std::int64_t elapsed = (Now() - startTime) / Second;
    NyString estimatedText;
    NyString remainingText;
    // With no share yet the division would have no usable result, so both texts stay empty. After
    // 30 seconds with a share of 0.25, the estimate is 120 seconds and 90 remain.
    if (const double share = levels[0].bar->GetRelativePosition(); share > LeastShareForEstimate) {
        const auto estimated = static_cast<std::int64_t>(static_cast<double>(elapsed) / share);
        estimatedText = FormatDuration(estimated);
        remainingText = FormatDuration(estimated - elapsed);
    }
    statisticsLine->SetContent(Wrapped(FormatText(Translate("Elapsed: {0}\nEstimated: {1}\nRemaining: {2}"),
        FormatDuration(elapsed), estimatedText, remainingText)));
    if (!customStatistics.IsEmpty())
        customStatisticsLine->SetContent(Wrapped(customStatistics));
}

void NyProgressWindow::Refresh()
{
    lastRefresh = Now();
    UpdateStatistics();
    UpdateWindowNow();
    // Nothing is thrown here. The running call still returns as usual, and the next CheckCancelled
    // throws.
    if (!ProcessMessages())
        cancelled.Set(true);
}

void NyProgressWindow::OnCancelClicked()
{
    // The click arrives while messages are handled in the middle of the work, which stands still
    // until the question is answered.
    if (ShowQuestionMessage(Translate("Are you sure you want to cancel the operation?"), this, false))
        cancelled.Set(true);
}
