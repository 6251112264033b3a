#include "io/network/NyNetworkLimits.h"

#include "core/NyException.h"
#include "core/threads/NyCancellation.h"

#include <poll.h>

NyNetworkWatch::NyNetworkWatch(const NyNetworkLimits& requestLimits)
    : limits(requestLimits)
    , deadline(Clock::now() + limits.request)
{
}

void NyNetworkWatch::Check() const
{
    if (limits.cancellation && limits.cancellation->IsCancelled())
        throw NyException(NyError::Network, "The connection has been cancelled.");
    if (Clock::now() >= deadline)
        ThrowTimeOut();
}

bool NyNetworkWatch::WaitFor(int descriptor, short events, NyNetworkLimits::Duration patience) const
{
    const Clock::time_point end = std::min(Clock::now() + patience, deadline);
    pollfd watched[] = {
        {descriptor, events, 0},
        {limits.cancellation ? limits.cancellation->GetDescriptor() : -1, POLLIN, 0},
    };
    while (true) {
        Check();
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()).count();
        if (left <= 0)
            return false;
        if (poll(watched, std::size(watched), static_cast<int>(left)) > 0 && !watched[1].revents)
            return true;
    }
}

void NyNetworkWatch::CountReceived(std::size_t bytes)
{
    received += static_cast<std::int64_t>(bytes);
    if (received > limits.receivedBytes)
        throw NyException(NyError::Network, "The reply of the server is too long.");
}

void NyNetworkWatch::ThrowTimeOut()
{
    throw NyException(NyError::Network, "The server did not answer in time.");
}
