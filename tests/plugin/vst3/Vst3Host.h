/*
 * Implements the host's side of the interfaces with plain vectors, so that a test can fill in what
 * a plug-in reads and look at what it wrote. The base HostObject counts references but never
 * deletes, since tests keep these objects on the stack or as members. Each object must therefore
 * outlive its use by the plug-in, and a count back at 1 shows that the plug-in has let go. Lists
 * keep growing over several blocks until the test replaces them.
 */
#pragma once

#include "platform/vst3/Reference.h"

#include <algorithm>
#include <atomic>
#include <functional>
#include <vector>

// The host's side of VST 3, for tests: what a plug-in is given and what it calls.

template <class Interface>
class HostObject : public Interface {
public:
    Steinberg::tresult queryInterface(const char*, void**) override { return Steinberg::kNoInterface; }
    std::uint32_t addRef() override { return ++references; }
    std::uint32_t release() override { return --references; }

    // Starts at 1 for the test itself. It is atomic because a plug-in may take and drop references
    // on several threads.
    std::atomic<std::uint32_t> references = 1;
};

template <class Interface>
Steinberg::Reference<Interface> Query(Steinberg::FUnknown& object)
{
    void* found = nullptr;
    // A successful query has already added a reference, which the returned Reference takes over
    // without adding another. If the interface is missing, found stays null and the result is
    // empty. The cast is right only if the plug-in stored a pointer to exactly this Interface.
    object.queryInterface(Interface::Id.bytes, &found);
    return Steinberg::Reference<Interface>(static_cast<Interface*>(found));
}

// Moves a few bytes at a time, as a file or a pipe may.
class HostStream final : public HostObject<Steinberg::IBStream> {
public:
    explicit HostStream(std::vector<char> content = {})
        : bytes(std::move(content))
    {
    }

    // Gives at most 100 bytes, so the reader has to loop. Of 250 bytes, a request for 250 gets 100
    // and kResultFalse, the next ones 100 and 50. At the end got is 0.
    Steinberg::tresult read(void* buffer, std::int32_t count, std::int32_t* got) override
    {
        *got = std::min({count, PieceSize, static_cast<std::int32_t>(bytes.size() - position)});
        std::copy_n(bytes.data() + position, *got, static_cast<char*>(buffer));
        position += static_cast<std::size_t>(*got);
        return *got == count ? Steinberg::kResultOk : Steinberg::kResultFalse;
    }
    // Appends at the end, whatever has been read. A short write still returns kResultOk, so only
    // done tells how much was taken. Once room is used up, done stays 0, and a writer that loops
    // has to stop there.
    Steinberg::tresult write(void* buffer, std::int32_t count, std::int32_t* done) override
    {
        *done = std::min({count, PieceSize, room});
        room -= *done;
        const char* const from = static_cast<char*>(buffer);
        bytes.insert(bytes.end(), from, from + *done);
        return Steinberg::kResultOk;
    }
    Steinberg::tresult seek(std::int64_t, std::int32_t, std::int64_t*) override
    {
        return Steinberg::kNotImplemented;
    }
    Steinberg::tresult tell(std::int64_t*) override { return Steinberg::kNotImplemented; }

    std::vector<char> bytes;
    // How many more bytes can be written. A test sets a small number to play a full disk.
    std::int32_t room = INT32_MAX;

private:
    static constexpr std::int32_t PieceSize = 100;

    std::size_t position = 0;
};

// The values of one parameter during a block.
class HostQueue final : public HostObject<Steinberg::Vst::IParamValueQueue> {
public:
    HostQueue(Steinberg::Vst::ParamID parameter, std::vector<double> blockValues)
        : id(parameter)
        , values(std::move(blockValues))
    {
    }
    // Needed because the atomic count in HostObject cannot be copied, while vectors and braced
    // lists copy their queues. A copy starts with a count of its own.
    HostQueue(const HostQueue& other)
        : HostQueue(other.id, other.values)
    {
    }

    Steinberg::Vst::ParamID getParameterId() override { return id; }
    std::int32_t getPointCount() override { return static_cast<std::int32_t>(values.size()); }
    Steinberg::tresult getPoint(std::int32_t index, std::int32_t& offset, double& value) override
    {
        // The points lie on successive samples: point 0 at offset 0, point 1 at offset 1.
        offset = index;
        // at throws for an index out of range, so reading the last point of an empty queue does
        // not go unnoticed.
        value = values.at(static_cast<std::size_t>(index));
        return Steinberg::kResultOk;
    }
    Steinberg::tresult addPoint(std::int32_t, double value, std::int32_t&) override
    {
        values.push_back(value);
        return Steinberg::kResultOk;
    }

    const Steinberg::Vst::ParamID id;
    std::vector<double> values;
};

class HostChanges final : public HostObject<Steinberg::Vst::IParameterChanges> {
public:
    explicit HostChanges(std::vector<HostQueue> changed = {})
        : queues(std::move(changed))
    {
    }

    std::int32_t getParameterCount() override { return static_cast<std::int32_t>(queues.size()); }
    Steinberg::Vst::IParamValueQueue* getParameterData(std::int32_t index) override
    {
        return &queues.at(static_cast<std::size_t>(index));
    }
    Steinberg::Vst::IParamValueQueue* addParameterData(
        const Steinberg::Vst::ParamID& id, std::int32_t&) override
    {
        // Adds a queue even if the id already has one, so a test can see repeated reports. Growing
        // may move the queues, so a pointer from here is good only until the next call.
        return &queues.emplace_back(id, std::vector<double>());
    }

    std::vector<HostQueue> queues;
};

class HostEvents final : public HostObject<Steinberg::Vst::IEventList> {
public:
    explicit HostEvents(std::vector<Steinberg::Vst::Event> initial = {})
        : events(std::move(initial))
    {
    }

    std::int32_t getEventCount() override { return static_cast<std::int32_t>(events.size()); }
    Steinberg::tresult getEvent(std::int32_t index, Steinberg::Vst::Event& event) override
    {
        event = events.at(static_cast<std::size_t>(index));
        return Steinberg::kResultOk;
    }
    Steinberg::tresult addEvent(Steinberg::Vst::Event& event) override
    {
        // Copies the event but not the bytes that a data event points to.
        events.push_back(event);
        return Steinberg::kResultOk;
    }

    std::vector<Steinberg::Vst::Event> events;
};

// Hears what the plug-in changes by itself.
class HostHandler : public HostObject<Steinberg::Vst::IComponentHandler> {
public:
    class Second final : public HostObject<Steinberg::Vst::IComponentHandler2> {
    public:
        // Any call counts as a change, whether the flag is set or not.
        Steinberg::tresult setDirty(Steinberg::TBool) override { return onChange(), Steinberg::kResultOk; }
        Steinberg::tresult requestOpenEditor(char*) override { return Steinberg::kNotImplemented; }
        Steinberg::tresult startGroupEdit() override { return Steinberg::kNotImplemented; }
        Steinberg::tresult finishGroupEdit() override { return Steinberg::kNotImplemented; }

        // Does nothing at first, because calling an empty std::function would throw.
        std::function<void()> onChange = [] {};
    };

    // The second interface is a separate object with its own count, so references to it do not
    // show in the handler's. Hold adds the reference that the caller receives, and release keeps
    // it from being dropped again here.
    Steinberg::tresult queryInterface(const char* id, void** object) override
    {
        *object =
            Steinberg::Vst::IComponentHandler2::Id.Equals(id) ? Steinberg::Hold(&second).release() : nullptr;
        return *object ? Steinberg::kResultOk : Steinberg::kNoInterface;
    }
    Steinberg::tresult beginEdit(Steinberg::Vst::ParamID) override { return Steinberg::kResultOk; }
    Steinberg::tresult performEdit(Steinberg::Vst::ParamID id, double value) override
    {
        edits.emplace_back(id, value);
        return Steinberg::kResultOk;
    }
    Steinberg::tresult endEdit(Steinberg::Vst::ParamID) override { return Steinberg::kResultOk; }
    Steinberg::tresult restartComponent(std::int32_t flags) override
    {
        restarts.push_back(flags);
        return Steinberg::kResultOk;
    }

    // Not locked: edits and restarts have to arrive on the thread that reads them, as the plug-in
    // is meant to call a handler only on the thread of its user.
    std::vector<std::pair<Steinberg::Vst::ParamID, double>> edits;
    std::vector<std::int32_t> restarts;
    Second second;
};

// The window around a view, with the loop of its thread. Timers fire when they are told to.
class HostFrame final : public HostObject<Steinberg::IPlugFrame> {
public:
    class RunLoop final : public HostObject<Steinberg::Linux::IRunLoop> {
    public:
        using Timer = Steinberg::Linux::ITimerHandler;
        using Reader = Steinberg::Linux::IEventHandler;

        Steinberg::tresult registerEventHandler(Reader*, int) override { return Steinberg::kNotImplemented; }
        Steinberg::tresult unregisterEventHandler(Reader*) override { return Steinberg::kNotImplemented; }
        // The interval is ignored, for time plays no part until FireTimers is called.
        Steinberg::tresult registerTimer(Timer* handler, std::uint64_t) override
        {
            timers.push_back(Steinberg::Hold(handler));
            return Steinberg::kResultOk;
        }
        Steinberg::tresult unregisterTimer(Timer* handler) override
        {
            std::erase_if(timers, [handler](const auto& timer) { return timer.get() == handler; });
            return Steinberg::kResultOk;
        }
        void FireTimers()
        {
            // Goes by index because onTimer may register a timer, and growing the vector would
            // make iterators invalid. The additional reference keeps a handler alive that
            // unregisters itself during its own call.
            for (std::size_t i = 0; i < timers.size(); ++i)
                Steinberg::Hold(timers[i].get())->onTimer();
        }

        std::vector<Steinberg::Reference<Timer>> timers;
    };

    Steinberg::tresult queryInterface(const char* id, void** object) override
    {
        *object = RunLoop::Id.Equals(id) ? Steinberg::Hold(&loop).release() : nullptr;
        return *object ? Steinberg::kResultOk : Steinberg::kNoInterface;
    }
    Steinberg::tresult resizeView(Steinberg::IPlugView* view, Steinberg::ViewRect* size) override
    {
        // The window changes first and the view is told afterwards. A rectangle from left 10 to
        // right 310 counts as 300 wide.
        onResize(size->right - size->left, size->bottom - size->top);
        return view->onSize(size);
    }

    RunLoop loop;
    std::function<void(int width, int height)> onResize = [](int, int) {};
};
