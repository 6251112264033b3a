#include "gui/windows/NyWindows.h"

#include "core/containers/RemoveFromList.h"
#include "gui/NyControlInvalidator.h"
#include "gui/NyStyle.h"
#include "gui/windows/NyTopLevel.h"
#include "platform/window/NyDesktop.h"

namespace {

constexpr int InputBlockTime = 100;
constexpr int EnterBlockTime = 400;
constexpr int InvalidatorPeriod = 50;

constinit std::atomic<NyWindows*> instance{nullptr};

// What had only its least size shall have only the new one.
void ForgetLeastSize(NyControlGeometry& geometry)
{
    const NySize least = geometry.minSize;
    if (geometry.size.x == least.x)
        geometry.size.x = 1;
    if (geometry.size.y == least.y)
        geometry.size.y = 1;
}

} // namespace

NyWindows::NyWindows(NyDesktop& desktop, NyWindowServices usedServices)
    : services(std::move(usedServices))
    , system(desktop)
    , defaultStyle(services.makeStyle())
    , invalidatorTimer(std::make_unique<NyTimer>(desktop, [this] {
        for (NyControlInvalidator* invalidator : invalidators)
            GuardEntrance("NyControlInvalidator::Process", [&] { invalidator->Process(); });
    }))
{
    defaultStyle->Load(this);
    instance = this;
}

NyWindows::~NyWindows()
{
    defaultStyle.reset();
    NyWindows* self = this;
    instance.compare_exchange_strong(self, nullptr);
}

NyWindows& NyWindows::Get()
{
    NyWindows* const windows = Find();
    if (!windows)
        throw NyException("There is no window manager.");
    return *windows;
}

NyWindows* NyWindows::Find()
{
    return instance;
}

void NyWindows::Adopt(NyWindows* windows)
{
    instance = windows;
}

void NyWindows::RelayoutWindowsOfStyle(const NyStyle* style)
{
    for (const NyWatched<>& window : WatchAll(system.GetWindows())) {
        if (!window || &window->GetStyle() != (style ? style : defaultStyle.get()))
            continue;
        const NySize sizeBefore = window->GetEffectiveSize();
        if (!window->IsEmbedded())
            ForgetLeastSize(window->geometry);
        window->DropStyleData();
        if (window)
            window->InvalidateMinimalSize();
        // A window that has grown with the zoom must not have its buttons off the screen.
        if (window && !window->IsEmbedded() && window->GetEffectiveSize() != sizeBefore)
            window->MoveWindowInsideWorkArea(window->GetScreenOrigin());
    }
}

void NyWindows::SetCursorOverride(std::optional<NyStdCursor> cursor)
{
    cursorOverride = cursor;
    if (NyControl* foreground = system.GetForegroundControl())
        foreground->UpdateCursor();
}

void NyWindows::BlockInput()
{
    inputBlockedAt = system.GetDesktop().Now();
}

bool NyWindows::IsInputAllowed() const
{
    return HasPassedSinceBlock(InputBlockTime);
}

bool NyWindows::MayEnterPress() const
{
    return HasPassedSinceBlock(EnterBlockTime);
}

bool NyWindows::HasPassedSinceBlock(int milliseconds) const
{
    if (!inputBlockedAt)
        return true;
    const std::int64_t passed = system.GetDesktop().Now() - *inputBlockedAt;
    return passed < 0 || passed >= milliseconds; // a new connection may have another clock
}

void NyWindows::ShowHelpWindow(NyHelpMode mode, NyControl& control)
{
    if (services.showHelp)
        services.showHelp(mode, control);
}

bool NyWindows::Ask(const NyString& question, NyControl& owner)
{
    return !services.ask || services.ask(question, owner);
}

void NyWindows::Register(NyControlInvalidator& invalidator)
{
    if (invalidators.Append(&invalidator) == 1)
        invalidatorTimer->Start(InvalidatorPeriod);
}

void NyWindows::Unregister(NyControlInvalidator& invalidator)
{
    RemoveFromList(invalidators, &invalidator);
    if (invalidators.IsEmpty())
        invalidatorTimer->Stop();
}
