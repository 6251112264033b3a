#pragma once

#include <atomic>
#include <vector>

// What a host has yet to hear. Hosts take calls on their own threads only, so whoever changes something
// leaves a mark here, and the adapter sends the newest value when the host next calls it. Any thread may mark
// and take; neither waits or allocates.
class HostOutbox {
public:
    explicit HostOutbox(int parameterCount)
        : parameters(static_cast<std::size_t>(parameterCount))
    {
    }

    void MarkParameter(int index)
    {
        if (!IsParameter(index))
            return;
        parameters[index] = true;
        hasParameters = true;
    }
    void MarkBypass() { bypass = true; }
    void MarkLatency() { latency = true; }
    void MarkState() { state = true; } // has changed beside the parameters
    bool IsMarked(int index) const { return IsParameter(index) && parameters[index]; }

    // Calls send with the index of each that is marked.
    template <class Send>
    void TakeParameters(Send send)
    {
        if (!Take(hasParameters))
            return;
        for (int index = 0; IsParameter(index); ++index) {
            if (Take(parameters[index]))
                send(index);
        }
    }
    bool TakeBypass() { return Take(bypass); }
    bool TakeLatency() { return Take(latency); }
    bool TakeState() { return Take(state); }

private:
    using Mark = std::atomic<bool>;

    static bool Take(Mark& mark) { return mark && mark.exchange(false); } // most blocks only read
    bool IsParameter(int index) const { return index >= 0 && index < std::ssize(parameters); }

    std::vector<Mark> parameters;
    Mark hasParameters{false};
    Mark bypass{false};
    Mark latency{false};
    Mark state{false};
};
