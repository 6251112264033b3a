/*
 * Keeps a plug-in's buses in a table by media type and direction and answers the host's questions
 * from it. A derived class fills the lists through the add functions, and a bus's place in its
 * list is the index that the host uses. Lookups of a single bus go through FindBus, which lets
 * BusesOf check the kind first. terminate empties the lists, so buses have to be added again after
 * it.
 */
#include "platform/vst3/AudioEffect.h"

#include "platform/vst3/Text.h"

#include <bit>
#include <utility>

namespace Steinberg::Vst {

void* AudioEffect::FindInterface(const char* id)
{
    // FUnknown is reachable through three bases, so one fixed path has to answer for it, or one
    // object would show several identities.
    if (FUnknown::Id.Equals(id) || IPluginBase::Id.Equals(id) || IComponent::Id.Equals(id))
        return static_cast<IComponent*>(this);
    // The cast must come before the pointer turns into void*, since this base has an address of
    // its own inside the object.
    if (IAudioProcessor::Id.Equals(id))
        return static_cast<IAudioProcessor*>(this);
    if (IConnectionPoint::Id.Equals(id))
        return static_cast<IConnectionPoint*>(this);
    return nullptr;
}

tresult AudioEffect::initialize(FUnknown*)
{
    // exchange yields the old flag: the first call finds false and returns kResultOk, a second
    // finds true.
    return std::exchange(isInitialized, true) ? kResultFalse : kResultOk;
}

tresult AudioEffect::terminate()
{
    for (auto& directions : buses) {
        for (auto& list : directions)
            list.clear();
    }
    isInitialized = false;
    return kResultOk;
}

std::vector<AudioEffect::Bus>* AudioEffect::BusesOf(std::int32_t type, std::int32_t direction)
{
    // Both values index the table directly, so a type of 2 has to stop here.
    const bool exists = (type == kAudio || type == kEvent) && (direction == kInput || direction == kOutput);
    return exists ? &buses[type][direction] : nullptr;
}

const AudioEffect::Bus* AudioEffect::FindBus(std::int32_t type, std::int32_t direction, std::int32_t index)
{
    std::vector<Bus>* list = BusesOf(type, direction);
    // The pointer leads into the vector and lasts until the next add or clear of that list.
    return list && index >= 0 && index < static_cast<int>(list->size()) ? &(*list)[index] : nullptr;
}

std::int32_t AudioEffect::getBusCount(std::int32_t type, std::int32_t direction)
{
    const std::vector<Bus>* list = BusesOf(type, direction);
    return list ? static_cast<std::int32_t>(list->size()) : 0;
}

tresult AudioEffect::getBusInfo(std::int32_t type, std::int32_t direction, std::int32_t index, BusInfo& info)
{
    const Bus* bus = FindBus(type, direction, index);
    if (!bus)
        return kInvalidArgument;
    info.mediaType = type;
    info.direction = direction;
    info.channelCount = bus->channels;
    CopyText(info.name, bus->name);
    info.busType = bus->type;
    info.flags = bus->flags;
    return kResultOk;
}

tresult AudioEffect::activateBus(std::int32_t type, std::int32_t direction, std::int32_t index, TBool)
{
    return FindBus(type, direction, index) ? kResultOk : kInvalidArgument;
}

tresult AudioEffect::getBusArrangement(
    std::int32_t direction, std::int32_t index, SpeakerArrangement& arrangement)
{
    const Bus* bus = FindBus(kAudio, direction, index);
    if (!bus)
        return kInvalidArgument;
    arrangement = bus->speakers;
    return kResultOk;
}

tresult AudioEffect::canProcessSampleSize(std::int32_t size)
{
    return size == kSample32 ? kResultOk : kResultFalse;
}

tresult AudioEffect::setupProcessing(ProcessSetup& setup)
{
    return canProcessSampleSize(setup.symbolicSampleSize);
}

void AudioEffect::addAudioInput(
    const char16_t* name, SpeakerArrangement speakers, BusTypes type, std::uint32_t flags)
{
    // One bit a speaker makes the bit count the channel count: kStereo, 0x3, gives 2.
    buses[kAudio][kInput].push_back({name, speakers, std::popcount(speakers), type, flags});
}

void AudioEffect::addAudioOutput(const char16_t* name, SpeakerArrangement speakers)
{
    buses[kAudio][kOutput].push_back(
        {name, speakers, std::popcount(speakers), kMain, BusInfo::kDefaultActive});
}

void AudioEffect::addEventInput(const char16_t* name, int channels)
{
    // Events have no speakers, so the channel count is passed in instead of being counted from
    // bits.
    buses[kEvent][kInput].push_back({name, 0, channels, kMain, BusInfo::kDefaultActive});
}

void AudioEffect::addEventOutput(const char16_t* name, int channels)
{
    buses[kEvent][kOutput].push_back({name, 0, channels, kMain, BusInfo::kDefaultActive});
}

void AudioEffect::removeAudioBusses()
{
    buses[kAudio][kInput].clear();
    buses[kAudio][kOutput].clear();
}

} // namespace Steinberg::Vst
