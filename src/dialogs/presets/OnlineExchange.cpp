#include "dialogs/presets/OnlineExchange.h"

#include "controls/messages/NyMessageDialogWindow.h"
#include "controls/messages/NyProgressWindow.h"
#include "controls/workers/RunOnWorker.h"
#include "plugin/PluginConfiguration.h"
#include "presets/NyPresetManager.h"
#include "presets/PresetExchange.h"

namespace {

constexpr char NothingNew[] = "There are no new presets available. Note that presets are managed by our "
                              "administrators and this is done usually once a week.";

// Follows the steps that the worker counts.
class ExchangeProgress final : public NyProgressWindow {
public:
    explicit ExchangeProgress(NyControl* owner)
        : NyProgressWindow(NyContentHandle::FromString(
                               Translate("Searching for internet connection for online preset exchange")),
            owner, 0, PresetExchange::StepCount, 0)
    {
        StartTimer(100);
    }

    std::atomic<int> steps = 0;

private:
    void OnTimer() override
    {
        if (cancelled.Get())
            return Close();
        NyProgressWindow::OnTimer();
        const int before = std::exchange(shownSteps, steps);
        if (shownSteps != before)
            SetProgress(shownSteps);
        if (before == 0 && shownSteps > 0 && !cancelled.Get())
            SetInfoText(NyContentHandle::FromString(Translate("Performing online preset exchange")));
    }

    int shownSteps = 0;
};

} // namespace

NyString GetPresetExchangeAddress()
{
    return PluginConfiguration::GetMaker().GetPageAddress(PresetExchange::Page);
}

std::optional<int> ExchangeOnline(const NyPresetManager& manager, const NyString& address, NyControl* owner)
{
    ExchangeProgress progress(owner);
    int added = 0;
    // With copies, since the manager may go while the worker runs.
    const auto work = [&, prefix = manager.prefix, address](const NyCancellation& cancellation) {
        PresetExchange exchange(prefix, address, {.cancellation = &cancellation});
        exchange.onStep = [&] { ++progress.steps; };
        added = exchange.Run();
    };
    return RunOnWorker(progress, work) ? std::optional(added) : std::nullopt;
}

void ExchangeNow(const NyPresetManager& manager, NyControl& owner)
{
    ShowingFailure(owner, [&] {
        const std::optional<int> added = ExchangeOnline(manager, GetPresetExchangeAddress(), &owner);
        if (added == 0)
            ShowInformationMessage(Translate(NothingNew), &owner);
        else if (added)
            ShowInformationMessage(FormatText(Translate("{0} presets have been added."), *added), nullptr);
    });
}
