#include "core/NyGlobal.h"

#include "core/threads/NyThread.h"

// Its end is the end of the library in this process: the host has unloaded it, or the process ends.
class NyProcess {
public:
    constexpr NyProcess() = default;
    ~NyProcess()
    {
        if (!NyThread::StopAll() || users > 0)
            return; // somebody may still need them
        while (NyGlobalBase* global = newest) {
            newest = global->older;
            global->destroy(global->object);
            global->object = nullptr;
        }
    }

    void* MakeOnce(NyGlobalBase& global)
    {
        const NyLockGuard guard(lock);
        if (void* made = global.object)
            return made;
        void* made = global.make(); // may make others, which are older then
        global.object.store(made, std::memory_order_release);
        global.older = std::exchange(newest, &global);
        return made;
    }

    std::atomic<int> users{0};

private:
    NyLock lock;
    NyGlobalBase* newest = nullptr;
};

namespace {
constinit NyProcess process;
}

void* NyGlobalBase::MakeOnce()
{
    return process.MakeOnce(*this);
}

NyGlobalsInUse::NyGlobalsInUse()
{
    ++process.users;
}

NyGlobalsInUse::~NyGlobalsInUse()
{
    --process.users;
}
