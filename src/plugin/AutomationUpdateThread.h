#pragma once

#include "core/threads/NyThread.h"

// Parameters change on threads that must not touch the editor. This one has it brought up to date on the GUI
// thread: at most ten times a second, however much has changed.
class AutomationUpdateThread final : public NyThread {
public:
    ~AutomationUpdateThread() override { StopAndWait(); }

    // From any thread, without waiting.
    void RequestUpdate();

    NyEvent<NyOnNotifyParams> UpdateEvent; // on the GUI thread

protected:
    int Thread() override;
    void WakeForStop() override { wakeUp.Unlock(); }

private:
    std::atomic<bool> isRequested{false};
    NySemaphore wakeUp;
};
