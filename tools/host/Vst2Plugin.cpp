#include "core/NyException.h"
#include "platform/vst2/Vst2.h"
#include "tools/host/HostedPlugin.h"

namespace {

std::intptr_t AnswerPlugin(AEffect*, std::int32_t opcode, std::int32_t, std::intptr_t, void*, float)
{
    static const VstTimeInfo song = [] {
        VstTimeInfo time{};
        time.tempo = 120;
        time.timeSigNumerator = 4;
        time.timeSigDenominator = 4;
        time.flags = kVstTransportPlaying | kVstPpqPosValid | kVstTempoValid | kVstTimeSigValid;
        return time;
    }();
    switch (opcode) {
    case audioMasterVersion:
        return 2400;
    case audioMasterGetTime:
        return reinterpret_cast<std::intptr_t>(&song);
    default:
        return 0;
    }
}

class Vst2Plugin final : public HostedPlugin {
public:
    explicit Vst2Plugin(AEffect& pluginEffect)
        : effect(pluginEffect)
    {
        Call(effOpen);
    }
    ~Vst2Plugin() override { Call(effClose); }

    Description Describe() override
    {
        return {Ask(effGetEffectName), Ask(effGetVendorString),
            DescribeBuses(effGetInputProperties, effect.numInputs),
            DescribeBuses(effGetOutputProperties, effect.numOutputs), effect.numParams, effect.initialDelay};
    }
    std::string GetParameterText(int index) override
    {
        return Ask(effGetParamName, index) + ": " + Ask(effGetParamDisplay, index) + " "
            + Ask(effGetParamLabel, index);
    }

    void Start(double sampleRate, int longestBlock) override
    {
        Call(effSetSampleRate, 0, 0, nullptr, static_cast<float>(sampleRate));
        Call(effSetBlockSize, 0, longestBlock);
        Call(effMainsChanged, 0, 1);
        Call(effStartProcess);
    }
    void Stop() override
    {
        Call(effStopProcess);
        Call(effMainsChanged, 0, 0);
    }

    void SetParameter(int index, float value) override { effect.setParameter(&effect, index, value); }
    void PlayNote(int note, bool isOn) override
    {
        const auto status = static_cast<std::uint8_t>(isOn ? 0x90 : 0x80);
        VstMidiEvent event{.midiData = {status, static_cast<std::uint8_t>(note), 100}};
        VstEvents events{1, 0, {&event}};
        Call(effProcessEvents, 0, 0, &events);
    }
    void Process(float** inputs, float** outputs, int count) override
    {
        effect.processReplacing(&effect, inputs, outputs, count);
    }

    State SaveState() override
    {
        char* data = nullptr;
        const std::intptr_t size = Call(effGetChunk, 0, 0, &data);
        return State(data, data + size);
    }
    bool LoadState(const State& state) override
    {
        return Call(effSetChunk, 0, std::ssize(state), const_cast<char*>(state.data())) != 0;
    }

private:
    std::intptr_t Call(std::int32_t opcode, std::int32_t index = 0, std::intptr_t value = 0,
        void* ptr = nullptr, float opt = 0)
    {
        return effect.dispatcher(&effect, opcode, index, value, ptr, opt);
    }
    std::string Ask(std::int32_t opcode, int index = 0)
    {
        char text[256] = "";
        Call(opcode, index, 0, text);
        return text;
    }
    // This standard knows channels only.
    std::vector<Bus> DescribeBuses(std::int32_t opcode, int channels)
    {
        std::vector<Bus> buses;
        for (int i = 0; i < channels; ++i) {
            VstPinProperties pin{};
            Call(opcode, i, 0, &pin);
            buses.push_back({pin.label, 1});
        }
        return buses;
    }

    AEffect& effect;
};

} // namespace

std::unique_ptr<HostedPlugin> OpenVst2Plugin(const PluginLibrary& library)
{
    AEffect* const effect = library.Get<AEffect*(Vst2HostCallback)>("VSTPluginMain")(AnswerPlugin);
    if (!effect)
        throw NyException("The library gives no VST 2.4 plug-in.");
    return std::make_unique<Vst2Plugin>(*effect);
}
