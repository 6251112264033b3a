/*
 * Runs one exchange with a preset server in two requests. Run first fills received and drops what
 * the file's index already covers, then merges the rest into a private copy of the file, from
 * which the unmarked presets are picked and sent. Then the file is changed in one go: sent presets
 * are marked 0, arrivals are merged under newIndex, and the root gets that index and the start
 * time. DropKnownPresets must set newIndex before the first merge, and an error before that last
 * change leaves the file's presets as they were.
 */
#include "presets/PresetExchange.h"

#include "core/NyException.h"
#include "core/threads/NyCancellation.h"
#include "io/network/NyHTTPStream.h"
#include "io/streams/NyHexaStream.h"
#include "io/streams/NyMemoryStream.h"
#include "presets/PresetCommands.h"
#include "presets/PresetDocument.h"
#include "presets/PresetTree.h"
#include "presets/PresetsFile.h"

using namespace PresetXml;

namespace {

constexpr char LastExchange[] = "LastOnlineExchange";

constexpr std::size_t MostReplyBytes = 32 << 20; // once it is inflated

[[noreturn]] void ThrowNoAccess()
{
    throw NyException(NyError::Network, "Could not access the preset exchange server.");
}

int ReadIndex(const NyXmlItem& item, const NyString& otherwise)
{
    return static_cast<int>(NyStringUtils::TextToInt64(item.GetAttribute(ExchangeIndex, otherwise)));
}

template <class Condition>
void RemoveItemsIf(NyXmlItem& root, Condition condition)
{
    for (NyXmlItemRecursiveIterator items(root); const NyXmlItem* const item = items.Next();) {
        if (condition(*item))
            items.RemoveCurrent();
    }
}

NyList<NyXmlItem*> CollectUnmarked(const NyXmlItem& root)
{
    NyList<NyXmlItem*> unmarked;
    for (NyXmlItem* const preset : CollectPresetItems(root)) {
        if (!preset->HasAttribute(ExchangeIndex))
            unmarked.Append(preset);
    }
    return unmarked;
}

// A preset that was added after the copy was made has not been sent, and stays without a mark. The others, of
// which there may be thousands, mostly stand in the same order still.
void MarkSent(NyXmlItem& root, const NyXmlItem& copy)
{
    // With A, N, B in the file and A, B in the copy, A matches at once; B is compared with N, then
    // searched for and found behind it, and N stays without a mark. One that was deleted meanwhile
    // is not found and is skipped.
    const NyList<NyXmlItem*> unmarked = CollectUnmarked(root);
    auto* next = unmarked.begin();
    for (const NyXmlItem* const sent : CollectUnmarked(copy)) {
        const bool isNext = next != unmarked.end() && IsSameItem(**next, *sent);
        auto* const found = isNext ? next : std::ranges::find(unmarked, FindAgain(*sent, root));
        if (found == unmarked.end())
            continue;
        (*found)->SetAttribute(ExchangeIndex, 0);
        next = found + 1;
    }
}

} // namespace

bool PresetExchange::IsDue(const NyXmlItem& root, int intervalDays, const NyDateTime& now)
{
    constexpr std::int64_t SecondsPerDay = 86400;
    NyString last = root.GetAttribute(LastExchange, {});
    last.Trim();
    if (last.Find(u' ') < 0) // no date and time
        return true;
    // An interval of 7 days is 604800 seconds, and an attempt exactly so long ago is not due yet.
    // SecondsPerDay makes the product 64 bits wide, so that long intervals do not overflow.
    return now.ToSeconds() - NyDateTime::Parse(last).ToSeconds() > intervalDays * SecondsPerDay;
}

PresetExchange::PresetExchange(
    const NyString& filePrefix, const NyString& address, const NyNetworkLimits& serverLimits)
    : prefix(filePrefix)
    , pageAddress(address)
    , limits(serverLimits)
    , file(PresetsFile::Get(filePrefix))
{
}

int PresetExchange::Run()
{
    if (pageAddress.IsEmpty())
        throw NyException(NyError::Network, "No server has been configured.");
    Receive();
    onStep();

    NyXmlItem local("presets");
    file.Read([&](const NyXmlItem& root) { local.CopyFrom(root); });
    local.SetAttribute(LastExchange, startTime);
    // The index in the file decides what is new, and newIndex comes from here, so this precedes
    // the merge. Arrivals marked with it are not sent back by KeepPresetsToSend.
    DropKnownPresets(local);
    MergePresets(local, received, newIndex);
    onStep();

    NyXmlItem outgoing;
    outgoing.CopyFrom(local);
    const bool hasPresetsToSend = KeepPresetsToSend(outgoing);
    onStep();
    // The last check by Run: once presets are sent, their marks must reach the file, or they would
    // be sent again.
    CheckCancelled();
    if (hasPresetsToSend)
        Send(outgoing);
    onStep();

    // Marks are set after compressing, which would hide them.
    CompressPresets(received);
    int added = 0;
    file.Change([&](NyXmlItem& root) {
        CompressPresets(root);
        if (hasPresetsToSend)
            MarkSent(root, local);
        // Merged anew into the file as it is now: a name that was saved meanwhile counts as known,
        // so fewer may be added than to the local copy.
        added = MergePresets(root, received, newIndex);
        root.SetAttribute(LastExchange, startTime);
        root.SetAttribute(ExchangeIndex, newIndex);
    });
    return added;
}

void PresetExchange::Receive()
{
    try {
        NyHTTPStream server(limits);
        Open(server, {{"id", prefix}, {"cmd", "receive"}});
        onStep();
        server.SendRequest();
        server.CheckStatus();
        ReadReply(server);
    } catch (const NyException&) {
        // Or a server that is down would be waited for each time the presets are opened.
        file.Change([&](NyXmlItem& root) { root.SetAttribute(LastExchange, startTime); });
        ThrowNoAccess();
    }
    // Outside the try block, so that its own message about the contents reaches the caller.
    CheckForeignPresets(received);
}

void PresetExchange::ReadReply(NyHTTPStream& server)
{
    const std::string document = InflateDocument(NyHexaStream(server).ReadAll(), MostReplyBytes);
    // After a part of it the index would pass over presets that never came.
    if (!LoadForeignPresets(document, received))
        ThrowNoAccess();
    // A complete document with an empty root counts as a failure too, not as "nothing new".
    if (received.attributes.IsEmpty() && received.children.IsEmpty())
        ThrowNoAccess();
}

void PresetExchange::DropKnownPresets(const NyXmlItem& local)
{
    // With 5 in the file, indices 3, 5 and 9 from the server leave 5 and 9, and newIndex becomes
    // 10. Without an index in the file, each preset from 0 upwards is new; one that has no index
    // itself reads as -1 and is dropped.
    const int firstNew = ReadIndex(local, "0");
    int highest = 0;
    RemoveItemsIf(received, [&](const NyXmlItem& item) {
        if (!IsPresetItem(item))
            return false;
        if (!item.HasAttribute(Name))
            ThrowNoAccess();
        const int index = ReadIndex(item, "-1");
        highest = std::max(highest, index);
        return index < firstNew;
    });
    // A second pass, because the first may have emptied folders.
    RemoveItemsIf(received, [](const NyXmlItem& item) {
        return IsFolderItem(item) && CollectPresetItems(item).IsEmpty(); // it would only be in the way
    });
    // The highest index is capped first, since adding 1 to the largest int would overflow.
    newIndex = std::min(highest, std::numeric_limits<int>::max() - 1) + 1;
}

// False when none is left. Names like the proposed one are not worth sharing.
bool PresetExchange::KeepPresetsToSend(NyXmlItem& outgoing) const
{
    bool hasPresets = false;
    RemoveItemsIf(outgoing, [&](const NyXmlItem& item) {
        if (!IsPresetItem(item))
            return false;
        if (item.HasAttribute(ExchangeIndex))
            return true;
        const NyString name = item.GetRequiredAttribute(Name);
        // "My Preset 3" stays at home, "Warm Pad" goes.
        const bool isSent = !name.IsEmpty() && name.FindNoCase("preset") < 0;
        hasPresets |= isSent;
        return !isSent;
    });
    RemoveItemsIf(outgoing, [](const NyXmlItem& item) {
        return IsFolderItem(item) && item.attributes.IsEmpty() && item.children.IsEmpty();
    });
    return hasPresets;
}

void PresetExchange::Send(const NyXmlItem& outgoing)
{
    NyMemoryStream document;
    outgoing.SaveCompressed(document);
    NyHTTPStream server(limits);
    Open(server, {{"id", prefix}, {"cmd", "send"}, {"data", document.ReadAllAsHex(true)}});
    NyString answer;
    try {
        server.SendRequest();
        server.CheckStatus();
        answer = server.ReadRequiredLine();
    } catch (const NyException&) {
        ThrowNoAccess();
    }
    answer.Trim();
    // Anything but OK ends Run before the file is changed, so the next run asks from the same
    // index and sends the unmarked presets again.
    if (NyStringUtils::CompareNoCase(answer, "OK") != 0)
        ThrowNoAccess();
}

void PresetExchange::Open(NyHTTPStream& server, const NyFormFields& fields) const
{
    NyString host;
    NyString path;
    std::uint16_t port = 0;
    ParseHTTPAddress(pageAddress, host, path, port);
    server.Open(host, path, fields, port);
}

void PresetExchange::CheckCancelled() const
{
    if (limits.cancellation && limits.cancellation->IsCancelled())
        throw NyException("Processing has been cancelled.");
}
