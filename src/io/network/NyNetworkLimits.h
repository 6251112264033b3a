#pragma once

#include <chrono>
#include <cstdint>

class NyCancellation;

// What a server may cost. Whatever goes beyond throws, and so does every call after a cancel.
struct NyNetworkLimits {
    using Duration = std::chrono::milliseconds;

    const NyCancellation* cancellation = nullptr; // outlives the connection
    Duration connecting{10'000};                  // for the name look-up, and again for the connection
    Duration silence{30'000};                     // for each send and receive
    Duration request{120'000};                    // for everything, with redirects and the reply's body
    std::int64_t receivedBytes = 32 << 20;
};

// The limits of one request, whose time runs from here on.
class NyNetworkWatch {
public:
    using Clock = std::chrono::steady_clock;

    explicit NyNetworkWatch(const NyNetworkLimits& requestLimits = {});

    // Throws after a cancel, and when the request's time is over.
    void Check() const;
    // Whether the descriptor has one of the poll events in time. A negative one never has.
    bool WaitFor(int descriptor, short events, NyNetworkLimits::Duration patience) const;
    void CountReceived(std::size_t bytes);

    [[noreturn]] static void ThrowTimeOut();

    NyNetworkLimits limits;

private:
    Clock::time_point deadline;
    std::int64_t received = 0;
};
