#pragma once

#include <atomic>

// Lets any thread tell a worker to give up, also one that waits for a descriptor. It cannot be taken back.
class NyCancellation {
public:
    NyCancellation();
    NyCancellation(const NyCancellation&) = delete;
    NyCancellation& operator=(const NyCancellation&) = delete;
    ~NyCancellation();

    void Cancel();
    bool IsCancelled() const { return isCancelled; }
    // Readable from the cancel on: the worker polls it beside its own.
    int GetDescriptor() const { return descriptor; }

private:
    int descriptor;
    std::atomic<bool> isCancelled = false;
};
