/*
 * Runs the turns in which one thread's jobs, server events, paints and timers are served, one at a
 * time. Run, Pump and RunModal are loops over the same turn, so a handler can start a nested loop
 * that goes on with the same queues. Events are drained from the display into one deque, then go
 * by kind to the focus rules, the input rules or the window. The depth counter tells a turn
 * outside handlers from a nested one. Other threads reach the loop through the job queue and an
 * eventfd that ends its sleep.
 */
#include "platform/window/NyDesktop.h"

#include "platform/window/NyFocusRules.h"
#include "platform/window/NyInputRules.h"

#include <sys/eventfd.h>
#include <unistd.h>

namespace {

constexpr int MostTurnsOfPump = 1024;
constexpr int MostTurnsOfPumpWithoutMessage = 11; // paints and timers may renew themselves for ever

// A newer move makes the last one redundant only for the same window, buttons and modifier keys,
// so that a change of these stays a step of its own.
bool Replaces(const NyDisplayEvent& newer, const NyDisplayEvent& older)
{
    return newer.kind == NyDisplayEvent::Kind::PointerMove && older.kind == newer.kind
        && older.window == newer.window && older.pointer.modifiers == newer.pointer.modifiers;
}

// The last column inside is x + width - 1: with x 0 and width 100, a point at 150 is 51 away. A
// point inside gives 0, and an empty area counts as one pixel.
std::int64_t SquaredDistance(NyWindowArea area, NyWindowPoint point)
{
    const auto x = std::int64_t{point.x} - std::clamp(point.x, area.x, area.x + std::max(area.width - 1, 0));
    const auto y = std::int64_t{point.y} - std::clamp(point.y, area.y, area.y + std::max(area.height - 1, 0));
    return x * x + y * y;
}

class Nesting {
public:
    explicit Nesting(int& counter)
        : depth(++counter)
    {
    }
    ~Nesting() { --depth; }

private:
    int& depth;
};

} // namespace

NyDesktop::NyDesktop(std::function<std::unique_ptr<NyDisplay>()> connector, std::function<void()> afterEach)
    : connect(std::move(connector))
    , afterTurn(std::move(afterEach))
    , wakeDescriptor(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK))
    , focus(std::make_unique<NyFocusRules>(*this))
    , input(std::make_unique<NyInputRules>(*this))
{
}

NyDesktop::~NyDesktop()
{
    close(wakeDescriptor);
}

NyDisplay& NyDesktop::Display()
{
    if (!display)
        display = connect();
    return *display;
}

bool NyDesktop::Connect()
{
    if (display && !display->IsConnected()) {
        // Each call closes one window that has no owner. Its receivers may change the list, so
        // every search starts afresh.
        while (HideAllIfDisconnected()) { }
        if (!display->IsConnected()) // a receiver may have connected
            Disconnect();
    }
    return Display().IsConnected();
}

void NyDesktop::Disconnect()
{
    // Window ids, times and request numbers of the old connection mean nothing to the next one.
    events.clear();
    input->Reset();
    display.reset();
}

void NyDesktop::Run()
{
    while (!isStopped && TurnOrSleep()) { }
}

bool NyDesktop::Pump()
{
    const Nesting nesting(depth);
    int withoutMessage = 0;
    for (int i = 0; i < MostTurnsOfPump && withoutMessage < MostTurnsOfPumpWithoutMessage; ++i) {
        const Work work = MustUnwind() ? Work::None : DoTurn();
        if (work == Work::None)
            break;
        // Only a message starts the count again: 11 turns in a row of jobs, paints or timers end
        // the pump, though more may wait.
        withoutMessage = work == Work::Message ? 0 : withoutMessage + 1;
    }
    return !MustUnwind();
}

bool NyDesktop::Turn()
{
    return DoTurn() != Work::None;
}

bool NyDesktop::RunModal(NySystemWindow& window)
{
    const Nesting nesting(depth);
    jobs.ReleaseCallers();
    ModalRun run{&window};
    runs.push_back(&run);
    const struct Listed {
        ~Listed() { list.pop_back(); } // also when the loop throws
        std::vector<ModalRun*>& list;
    } listed{runs};
    while (run.state == ModalRun::State::Running && !MustUnwind() && TurnOrSleep()) { }
    // A run that is still Running here was cut short by Stop, by a waiting job or by a sleep
    // without end, and counts as cancelled.
    return run.state == ModalRun::State::Ended;
}

// False when the window has no run that goes on.
bool NyDesktop::EndRun(const NySystemWindow& window, ModalRun::State state)
{
    bool hasEnded = false;
    // This only marks the runs. An outer one returns from RunModal after the loops nested in it,
    // which are above it on the stack.
    for (ModalRun* run : runs) {
        if (run->window == &window && run->state == ModalRun::State::Running) {
            run->state = state;
            hasEnded = true;
        }
    }
    return hasEnded;
}

// False when the sleep would never end.
bool NyDesktop::TurnOrSleep()
{
    if (Turn())
        return true;
    const NyTimer* const timer = NextTimer();
    // A timer due in 250 ms gives 250; one that is overdue gives 0, so the wait returns at once.
    const int timeout = timer ? static_cast<int>(std::max<std::int64_t>(timer->dueTime - Now(), 0)) : Forever;
    const bool goesOn = Display().Wait(wakeDescriptor, timeout);
    eventfd_t count = 0;
    // Empties the count, or every later sleep would end immediately. The descriptor does not
    // block, so this returns even when nobody called Wake.
    eventfd_read(wakeDescriptor, &count);
    return goesOn;
}

NyDesktop::Work NyDesktop::DoTurn()
{
    const bool isOutsideHandlers = depth == 0;
    const Nesting nesting(depth);
    // Cleared before the work, so that a Wake during it is kept for the next turn. A woken turn
    // that finds nothing to do still calls afterTurn.
    const bool wasWoken = isWoken.exchange(false);
    ++turnCount;
    input->ForgetPointer();
    const Work work = DoFirstThatWaits(isOutsideHandlers);
    if (work == Work::None && !wasWoken)
        return Work::None;
    afterTurn();
    return work == Work::None ? Work::Other : work;
}

NyDesktop::Work NyDesktop::DoFirstThatWaits(bool isOutsideHandlers)
{
    if (jobs.RunNext(isOutsideHandlers))
        return Work::Other;
    CollectEvents();
    // A held press goes before the queued events, since it was taken from the queue ahead of them.
    if (HideAllIfDisconnected() || input->DeliverHeldPress() || HandleNextEvent())
        return Work::Message;
    return PaintNext() || FireDueTimer() ? Work::Other : Work::None;
}

void NyDesktop::CollectEvents()
{
    while (std::optional<NyDisplayEvent> event = Display().NextEvent()) {
        // Moves to 10, 20 and 30 in a row leave only 30; a press between them keeps the last move
        // before it.
        if (!events.empty() && Replaces(*event, events.back()))
            events.pop_back();
        events.push_back(std::move(*event));
    }
}

// The next window that nobody owns, with all that it owns.
bool NyDesktop::HideAllIfDisconnected()
{
    if (display->IsConnected())
        return false;
    const auto shown = std::ranges::find_if(
        windows, [](const NySystemWindow* window) { return window->IsShown() && !window->owner; });
    if (shown == windows.end())
        return false;
    (*shown)->Close(true);
    return true;
}

bool NyDesktop::HandleNextEvent()
{
    if (events.empty())
        return false;
    // Taken off the queue before it is handled, as a handler may run a nested loop that goes on
    // with the events behind it.
    NyDisplayEvent event = std::move(events.front());
    events.pop_front();
    input->ShiftByWarps(event);
    if (NySystemWindow* const window = Find(event.window))
        Handle(*window, event);
    return true;
}

void NyDesktop::Handle(NySystemWindow& window, const NyDisplayEvent& event)
{
    using enum NyDisplayEvent::Kind;
    switch (event.kind) {
    case FocusIn:
        return focus->FocusCameTo(window);
    case FocusOut:
        return focus->FocusWent();
    case Exposed:
        return window.Exposed(event.area);
    case Configured:
        return window.Configured(event);
    case Destroyed:
        return window.Close(true);
    case CloseRequest:
        window.Tell({NyWindowMessage::Kind::CloseRequest});
        return;
    default:
        return input->Handle(window, event);
    }
}

bool NyDesktop::PaintNext()
{
    return std::ranges::any_of(windows, &NySystemWindow::PaintIfViewable);
}

NyTimer* NyDesktop::NextTimer() const
{
    return timers.empty() ? nullptr : *std::ranges::min_element(timers, {}, &NyTimer::dueTime);
}

bool NyDesktop::FireDueTimer()
{
    NyTimer* const timer = NextTimer();
    const std::int64_t now = Now();
    if (!timer || timer->dueTime > now)
        return false;
    timer->Fire(now);
    return true;
}

bool NyDesktop::Call(const void* owner, Job job, When when, int timeout)
{
    const auto entry = jobs.Add(owner, std::move(job), when);
    Wake();
    // A timeout of 0 never waits. The desktop's own thread needs that: it would wait for a job
    // that only it can run.
    return timeout != 0 && jobs.WaitFor(*entry, timeout);
}

void NyDesktop::Wake()
{
    // Only the first Wake since a turn began writes; the others find the flag set and rely on that
    // write.
    if (!isWoken.exchange(true))
        eventfd_write(wakeDescriptor, 1);
}

void NyDesktop::Stop()
{
    // Set before the wake, so that a loop coming out of its sleep sees it.
    isStopped = true;
    jobs.SetClosed(true);
    Wake();
}

void NyDesktop::Restart()
{
    jobs.SetClosed(false);
    isStopped = false;
}

NyWindowArea NyDesktop::WorkArea()
{
    return Display().GetMonitors().front().workArea;
}

NyWindowArea NyDesktop::WorkArea(NyWindowPoint point)
{
    const auto distance = [point](const NyDisplay::Monitor& monitor) {
        return SquaredDistance(monitor.bounds, point);
    };
    // Of monitors equally near, the first in the list wins.
    return std::ranges::min(Display().GetMonitors(), {}, distance).workArea;
}

NyPointerState NyDesktop::Pointer()
{
    return input->Pointer();
}

NySystemWindow* NyDesktop::ActiveWindow() const
{
    return focus->Active();
}

NySystemWindow* NyDesktop::LastActiveWindow() const
{
    return focus->ActiveLast();
}

NySystemWindow* NyDesktop::Find(NyWindowId id) const
{
    const auto found = std::ranges::find(windows, id, &NySystemWindow::Id);
    return id == 0 || found == windows.end() ? nullptr : *found;
}
