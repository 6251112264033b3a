#pragma once

#include <atomic>

// The process-wide side of the library. Its objects are made at their first use and destroyed in the reverse
// order when the library goes, after every thread of the library has been stopped. So each outlives those
// that were made after it, and whoever needs another at its end uses it in its constructor.
class NyGlobalBase {
public:
    NyGlobalBase(const NyGlobalBase&) = delete;
    NyGlobalBase& operator=(const NyGlobalBase&) = delete;

protected:
    constexpr NyGlobalBase(void* (*makeObject)(), void (*destroyObject)(void*))
        : make(makeObject)
        , destroy(destroyObject)
    {
    }
    void* MakeOnce();

    std::atomic<void*> object{nullptr};

private:
    friend class NyProcess;
    void* (*make)();
    void (*destroy)(void*);
    NyGlobalBase* older = nullptr;
};

// One process-wide object, declared where it belongs: `constinit NyGlobal<NyFontList> systemFonts;`.
template <class T>
class NyGlobal : public NyGlobalBase {
public:
    constexpr NyGlobal()
        : NyGlobalBase([]() -> void* { return new T(); }, [](void* made) { delete static_cast<T*>(made); })
    {
    }

    T& operator*()
    {
        void* made = object.load(std::memory_order_acquire);
        return *static_cast<T*>(made ? made : MakeOnce());
    }
    T* operator->() { return &**this; }
};

// While one of these lives, the process-wide objects stay to the end. Each plug-in instance has one: a host
// that ends without deleting its plug-ins may still be calling them.
class NyGlobalsInUse {
public:
    NyGlobalsInUse();
    NyGlobalsInUse(const NyGlobalsInUse&) = delete;
    NyGlobalsInUse& operator=(const NyGlobalsInUse&) = delete;
    ~NyGlobalsInUse();
};
