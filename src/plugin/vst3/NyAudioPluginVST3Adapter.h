#pragma once

#include "io/NyModule.h"
#include "platform/vst3/AudioEffect.h"
#include "platform/vst3/EditController.h"
#include "platform/vst3/Reference.h"
#include "plugin/HostOutbox.h"
#include "plugin/NyAudioPlugin.h"
#include "plugin/editor/NyGUIThread.h"

#include <thread>

// The plug-in as a VST 3 host sees it: component and controller in one object, which the last reference
// deletes. It starts with one.
//
// Hosts know the parameters by these identifiers: those of the plug-in by their numbers, then its bypass,
// then the MIDI controllers, which this standard turns into parameters.
class NyAudioPluginVST3Adapter final : private NyModuleHold,
                                       public Steinberg::Vst::AudioEffect,
                                       public Steinberg::Vst::EditControllerEx1,
                                       public Steinberg::Vst::IMidiMapping,
                                       private NyAudioPluginAdapter {
public:
    class NyEditor;
    using ParamID = Steinberg::Vst::ParamID;
    using ParamValue = Steinberg::Vst::ParamValue;
    using tresult = Steinberg::tresult;

    static constexpr ParamID BypassId = 0x7FFF;
    static constexpr ParamID FirstControllerId = 10000;

    explicit NyAudioPluginVST3Adapter(std::unique_ptr<NyAudioPlugin> adaptedPlugin);

    tresult queryInterface(const char* id, void** object) override;
    std::uint32_t addRef() override { return ++references; }
    std::uint32_t release() override;

    // The host calls these once for the component and once for the controller, in any order.
    tresult initialize(Steinberg::FUnknown* context) override;
    tresult terminate() override;
    tresult setState(Steinberg::IBStream* stream) override;
    tresult getState(Steinberg::IBStream* stream) override;

    tresult setActive(Steinberg::TBool state) override;
    tresult setBusArrangements(Steinberg::Vst::SpeakerArrangement* inputs, std::int32_t numIns,
        Steinberg::Vst::SpeakerArrangement* outputs, std::int32_t numOuts) override;
    tresult setupProcessing(Steinberg::Vst::ProcessSetup& setup) override;
    tresult process(Steinberg::Vst::ProcessData& data) override;
    std::uint32_t getLatencySamples() override;
    std::uint32_t getTailSamples() override;

    tresult getParamStringByValue(ParamID id, ParamValue value, Steinberg::String128& text) override;
    tresult getParamValueByString(ParamID id, char16_t* text, ParamValue& value) override;
    ParamValue getParamNormalized(ParamID id) override;
    tresult setComponentHandler(Steinberg::Vst::IComponentHandler* handler) override;
    Steinberg::IPlugView* createView(const char* name) override;

    tresult getMidiControllerAssignment(
        std::int32_t busIndex, std::int16_t channel, std::int16_t controller, ParamID& id) override;

    const NyString& GetHostName() const { return hostName; }    // empty until initialize
    std::int32_t GetProcessMode() const { return processMode; } // -1 until setupProcessing

private:
    struct HostValue {
        ParamID id;
        ParamValue value;
    };

    ~NyAudioPluginVST3Adapter() = default;

    void SendAutomation(int index, double) override { outbox.MarkParameter(index); }
    void SendBypassAutomation(bool) override { outbox.MarkBypass(); }
    void GenerateMIDIEvent(int offset, const NyMIDIMessage& message) override;
    void ReportLatency() override { outbox.MarkLatency(); }
    void ReportChange() override { outbox.MarkState(); }
    // At the end of a call of the host, without any lock: it may call back at once.
    void EmptyOutbox();
    // Likewise, but only in the calls of the view: no host expects it while it loads a state.
    void SendChange();
    template <class Send>
    void TakeChangedValues(Send send);
    // Null on another thread than the user's: the host takes no calls there.
    Steinberg::Reference<Steinberg::Vst::IComponentHandler> GetComponentHandler() const;

    bool IsPluginParameter(ParamID id) const;
    bool ChooseSpeakers(const Steinberg::Vst::SpeakerArrangement* asked, int count,
        Steinberg::Vst::SpeakerArrangement& chosen) const;
    void ReadHostName(Steinberg::FUnknown* context);
    void DescribeBuses();
    void DescribeParameters();

    void ReceiveValues(Steinberg::Vst::IParameterChanges& changes);
    void KeepValue(const HostValue& received);
    void ApplyValues();
    void ApplyValue(const HostValue& received);
    void ReadTransport(const Steinberg::Vst::ProcessContext& context);
    void ReceiveEvents(Steinberg::Vst::IEventList& events);
    void ReceiveNote(int offset, int channel, int note, double velocity, bool isOn);
    void ProcessBuses(const Steinberg::Vst::ProcessData& data);
    void SendQueuedMIDI(Steinberg::Vst::IEventList& events);
    void SendChangedValues(Steinberg::Vst::IParameterChanges& changes);

    std::atomic<std::uint32_t> references = 1;
    Steinberg::Vst::SpeakerArrangement inputSpeakers = Steinberg::Vst::kStereo;
    Steinberg::Vst::SpeakerArrangement outputSpeakers = Steinberg::Vst::kStereo;
    mutable NyLock handlerLock; // the host may take its handler back while a preset is loaded
    Steinberg::Reference<Steinberg::Vst::IComponentHandler> componentHandler;
    NyString hostName;
    std::int32_t processMode = -1;

    std::vector<HostValue> receivedValues; // not applied yet; belongs to the audio thread
    NyAudioLock queueLock;                 // of what the host takes at the end of the block
    std::vector<Steinberg::Vst::Event> queuedMIDI;

    HostOutbox outbox;
    NyRelaxed<std::thread::id> userThread; // of the host: it hears of edits on this one only
    NyEditor* attachedView = nullptr;
    NyRelaxed<bool> hasTimer = false; // of that view; else values leave with the blocks

    const NyPluginHolder plugin; // may call the above until it has gone
};
