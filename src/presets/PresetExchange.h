#pragma once

#include "core/NyDateTime.h"
#include "io/network/NyNetworkLimits.h"
#include "io/xml/NyXmlItem.h"

#include <functional>

class NyHTTPStream;
class PresetsFile;
struct NyAttribute;

// Trades presets with the maker's server: those that are new there are merged into the presets file, and the
// user's own that it has never had are sent. The file is not locked while the server is waited for, and what
// others save meanwhile stays as it is.
class PresetExchange {
public:
    static constexpr char Page[] = "/nyonlinepresetexchange.php";
    static constexpr int StepCount = 5;

    // Whether the last attempt that the root of a presets file tells of lies more than so many days back.
    static bool IsDue(const NyXmlItem& root, int intervalDays, const NyDateTime& now = NyDateTime::Now());

    PresetExchange(
        const NyString& filePrefix, const NyString& address, const NyNetworkLimits& serverLimits = {});

    // Waits for the server, so it is for a worker. Returns how many presets were added. A failure throws and
    // changes no preset; when nothing was received, the time of the attempt is saved.
    int Run();

    // Called by Run after each step, of which the first is to connect.
    std::function<void()> onStep = [] {};

private:
    void Receive();
    void ReadReply(NyHTTPStream& server);
    void DropKnownPresets(const NyXmlItem& local);
    bool KeepPresetsToSend(NyXmlItem& outgoing) const;
    void Send(const NyXmlItem& outgoing);
    void Open(NyHTTPStream& server, const std::vector<NyAttribute>& fields) const;
    void CheckCancelled() const;

    const NyString prefix;
    const NyString pageAddress;
    const NyNetworkLimits limits;
    PresetsFile& file;
    const NyString startTime = NyDateTime::Now().ToString();
    NyXmlItem received;
    int newIndex = 0; // one more than the highest that the server has named
};
