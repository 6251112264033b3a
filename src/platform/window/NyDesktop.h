#pragma once

#include "platform/window/NyDisplay.h"
#include "platform/window/NyJobQueue.h"

class NyFocusRules;
class NyInputRules;
class NySystemWindow;
class NyTimer;

// The loop that serves all windows and timers of one thread, and what they share: the connection, the
// monitors, the pointer. It outlives them. Nothing that it calls may throw.
//
// A turn of any loop does one thing, the first that waits of: a job, a message, a paint, a due timer. Then it
// calls afterTurn.
class NyDesktop {
public:
    using Job = std::function<void()>;
    // While a job waits to run outside handlers, every nested loop is cancelled and new ones return at once.
    using When = NyJobQueue::When;
    static constexpr int Forever = NyDisplay::Forever;

    // Connects when the display is first needed.
    NyDesktop(std::function<std::unique_ptr<NyDisplay>()> connect, std::function<void()> afterTurn);
    NyDesktop(const NyDesktop&) = delete;
    NyDesktop& operator=(const NyDesktop&) = delete;
    ~NyDesktop();

    // Also anew, after the connection was lost. False when there is no server.
    bool Connect();
    void Disconnect();

    // Until Stop.
    void Run();
    // For long work inside a handler: does some of what waits. False when the work must be given up.
    bool Pump();
    // False when nothing waited.
    bool Turn();

    // The next five, and no others, may be called from any thread.
    //
    // True when the job is done, or has begun a modal run; else it runs later, so it must own its data. The
    // desktop's own thread passes a timeout of 0.
    bool Call(const void* owner, Job job, When when, int timeout);
    void DropJobs(const void* owner) { jobs.Drop(owner); }
    // Has afterTurn called soon. Never waits or allocates.
    void Wake();
    // Ends all loops, the nested ones as cancelled, and all that begin before Restart.
    void Stop();
    void Restart();

    // In milliseconds, from any start.
    std::int64_t Now() { return Display().Now(); }
    // Of the primary monitor, and of the one nearest to the point.
    NyWindowArea WorkArea();
    NyWindowArea WorkArea(NyWindowPoint point);
    // As the message of this turn has it; else the server is asked, once in a turn.
    NyPointerState Pointer();
    // Null while the host or another program has the focus.
    NySystemWindow* ActiveWindow() const;
    // The shown one that was active last, whoever has the focus now.
    NySystemWindow* LastActiveWindow() const;

private:
    friend class NyClipboard;
    friend class NyFocusRules;
    friend class NyInputRules;
    friend class NySystemWindow;
    friend class NyTimer;

    enum class Work { None, Message, Other };
    struct ModalRun {
        enum class State { Running, Ended, Cancelled };
        NySystemWindow* window;
        State state = State::Running;
    };

    NyDisplay& Display();
    NySystemWindow* Find(NyWindowId id) const;
    bool MustUnwind() const { return isStopped || jobs.WaitsForHandlers(); }
    bool RunModal(NySystemWindow& window);
    bool EndRun(const NySystemWindow& window, ModalRun::State state);
    bool TurnOrSleep();
    Work DoTurn();
    Work DoFirstThatWaits(bool isOutsideHandlers);
    void CollectEvents();
    bool HandleNextEvent();
    void Handle(NySystemWindow& window, const NyDisplayEvent& event);
    bool HideAllIfDisconnected();
    bool PaintNext();
    NyTimer* NextTimer() const;
    bool FireDueTimer();

    const std::function<std::unique_ptr<NyDisplay>()> connect;
    const std::function<void()> afterTurn;
    const int wakeDescriptor;
    std::atomic<bool> isWoken{false};
    std::atomic<bool> isStopped{false};
    NyJobQueue jobs;

    std::unique_ptr<NyDisplay> display;
    std::deque<NyDisplayEvent> events;
    std::vector<NySystemWindow*> windows; // shown or not
    std::vector<NyTimer*> timers;         // those that run
    std::vector<ModalRun*> runs;          // the innermost last
    int depth = 0;                        // turns and nested loops on the stack
    std::uint64_t turnCount = 0;
    std::unique_ptr<NyFocusRules> focus;
    std::unique_ptr<NyInputRules> input;
};
