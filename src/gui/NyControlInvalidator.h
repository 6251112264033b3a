#pragma once

#include "gui/NyControl.h"

#include <atomic>

// Lets other threads ask for a control to be repainted. It is made and destroyed on the GUI thread, which
// looks at it twenty times a second.
class NyControlInvalidator {
public:
    explicit NyControlInvalidator(NyControl* repainted);
    NyControlInvalidator(const NyControlInvalidator&) = delete;
    NyControlInvalidator& operator=(const NyControlInvalidator&) = delete;
    ~NyControlInvalidator();

    // From any thread. Neither waits nor allocates.
    void InvalidateAll() { isMarked.store(true, std::memory_order_release); }
    bool IsActive() const { return static_cast<bool>(control); }

private:
    friend class NyWindows;
    void Process();

    const NyWatched<> control;
    std::atomic<bool> isMarked{false};
};
