#pragma once

#include "platform/vst3/Vst3.h"

#include <string>
#include <vector>

namespace Steinberg::Vst {

// The component side of a plug-in: its buses and the state that hosts set. 32-bit samples only.
class AudioEffect : public IComponent, public IAudioProcessor, public IConnectionPoint {
public:
    // Finds the interfaces of this class. No reference is added.
    void* FindInterface(const char* id);

    // kResultFalse when it was done already.
    tresult initialize(FUnknown* context) override;
    // May come more than once: the host ends what it knows as two objects.
    tresult terminate() override;

    tresult getControllerClassId(char*) override { return kNotImplemented; } // it is its own controller
    tresult setIoMode(std::int32_t) override { return kNotImplemented; }
    std::int32_t getBusCount(std::int32_t type, std::int32_t direction) override;
    tresult getBusInfo(std::int32_t type, std::int32_t direction, std::int32_t index, BusInfo& info) override;
    tresult getRoutingInfo(RoutingInfo&, RoutingInfo&) override { return kNotImplemented; }
    tresult activateBus(std::int32_t type, std::int32_t direction, std::int32_t index, TBool) override;
    tresult setActive(TBool) override { return kResultOk; }

    tresult getBusArrangement(
        std::int32_t direction, std::int32_t index, SpeakerArrangement& arrangement) override;
    tresult canProcessSampleSize(std::int32_t size) override;
    tresult setupProcessing(ProcessSetup& setup) override;
    tresult setProcessing(TBool) override { return kNotImplemented; }

    tresult connect(IConnectionPoint*) override { return kResultOk; }
    tresult disconnect(IConnectionPoint*) override { return kResultOk; }
    tresult notify(IMessage*) override { return kResultFalse; }

protected:
    ~AudioEffect() = default;

    void addAudioInput(const char16_t* name, SpeakerArrangement speakers, BusTypes type = kMain,
        std::uint32_t flags = BusInfo::kDefaultActive);
    void addAudioOutput(const char16_t* name, SpeakerArrangement speakers);
    void addEventInput(const char16_t* name, int channels);
    void addEventOutput(const char16_t* name, int channels);
    void removeAudioBusses();

private:
    struct Bus {
        std::u16string name;
        SpeakerArrangement speakers;
        int channels;
        BusTypes type;
        std::uint32_t flags;
    };

    // Null when the host asks for a kind that does not exist.
    std::vector<Bus>* BusesOf(std::int32_t type, std::int32_t direction);
    const Bus* FindBus(std::int32_t type, std::int32_t direction, std::int32_t index);

    std::vector<Bus> buses[2][2]; // by media type and direction
    bool isInitialized = false;
};

} // namespace Steinberg::Vst
