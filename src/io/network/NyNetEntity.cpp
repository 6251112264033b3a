#include "io/network/NyNetEntity.h"

#include "core/NyException.h"
#include "core/NyGlobal.h"
#include "core/threads/NyLock.h"

#include <memory>
#include <vector>

#include <arpa/inet.h>
#include <netdb.h>
#include <unistd.h>

namespace {

// A look-up cannot be interrupted, so it runs on a thread of the C library. That one knows nothing of our
// code and may go on after this library has been unloaded; only this block has to stay.
class LookUp {
public:
    explicit LookUp(const NyString& hostName)
        : name(hostName.ToUTF8String())
    {
        hints.ai_flags = AI_CANONNAME;
        hints.ai_family = AF_INET;
        hints.ai_socktype = SOCK_STREAM;
        request.ar_name = name.c_str();
        request.ar_request = &hints;
        gaicb* requests[] = {&request};
        hasStarted = getaddrinfo_a(GAI_NOWAIT, requests, 1, nullptr) == 0;
    }
    ~LookUp()
    {
        if (request.ar_result)
            freeaddrinfo(request.ar_result);
    }

    bool IsRunning()
    {
        if (!hasStarted)
            return false;
        // The result is there a moment before the C library lets go of the block. Cancelling tells which.
        return gai_error(&request) == EAI_INPROGRESS || gai_cancel(&request) == EAI_NOTCANCELED;
    }
    const addrinfo* GetAnswer() const { return request.ar_result; }

private:
    std::string name;
    addrinfo hints{};
    gaicb request{};
    bool hasStarted;
};

// The look-ups that nobody waits for any longer. One that outlasts the library leaves its block behind.
class AbandonedLookUps {
public:
    ~AbandonedLookUps() { DeleteFinished(); }

    void Add(LookUp* lookUp)
    {
        const NyLockGuard guard(lock);
        lookUps.push_back(lookUp);
        DeleteFinished();
    }

private:
    void DeleteFinished()
    {
        std::erase_if(lookUps, [](LookUp* lookUp) {
            const bool hasFinished = !lookUp->IsRunning();
            if (hasFinished)
                delete lookUp;
            return hasFinished;
        });
    }

    NyLock lock;
    std::vector<LookUp*> lookUps;
};
constinit NyGlobal<AbandonedLookUps> abandonedLookUps;

struct Abandon {
    void operator()(LookUp* lookUp) const { abandonedLookUps->Add(lookUp); }
};

} // namespace

void NyNetEntity::SetFromHostEntry(const addrinfo& entry)
{
    SetFromAddress(reinterpret_cast<const sockaddr_in*>(entry.ai_addr)->sin_addr.s_addr);
    hostName = NyString::FromCString(entry.ai_canonname);
}

void NyNetEntity::SetFromAddress(std::uint32_t newAddress)
{
    address = newAddress;
    hostName.Clear();
    valid = true;
}

void NyNetEntity::Resolve(const NyString& name, const NyNetworkWatch& watch)
{
    constexpr NyNetworkLimits::Duration Glance{2};
    const auto end = NyNetworkWatch::Clock::now() + watch.limits.connecting;
    const std::unique_ptr<LookUp, Abandon> lookUp(new LookUp(name));
    while (lookUp->IsRunning() && NyNetworkWatch::Clock::now() < end)
        watch.WaitFor(-1, 0, Glance);
    if (lookUp->IsRunning() || !lookUp->GetAnswer())
        throw NyException(NyError::Network, "Could not resolve network name \"{0}\".", name);
    SetFromHostEntry(*lookUp->GetAnswer());
}

void NyNetEntity::ResolveLocalHost()
{
    char name[256] = {};
    if (gethostname(name, sizeof name - 1) != 0)
        throw NyException(NyError::Network, "Could not resolve host network name.");
    SetFromAddress(htonl(INADDR_LOOPBACK));
    hostName = NyString::FromCString(name);
}

bool ParseIPv4Address(const NyString& text, std::uint32_t& address)
{
    const in_addr_t parsed = inet_addr(text.ToUTF8String().c_str());
    if (parsed == INADDR_NONE)
        return true;
    address = parsed;
    return false;
}

NyString FormatIPv4Address(std::uint32_t address)
{
    const auto octets = std::bit_cast<std::array<std::uint8_t, 4>>(address);
    return FormatText("{0}.{1}.{2}.{3}", octets[0], octets[1], octets[2], octets[3]);
}
