/*
 * Puts a VST 2.4 plug-in behind the interface of HostedPlugin. Most methods turn into an opcode
 * for the plug-in's one dispatcher, by way of Call; parameters and audio have functions of their
 * own. In the other direction the plug-in calls AnswerPlugin, which finds the instance through the
 * effect's user pointer. A flag for each thread tells whether the host has entered the plug-in
 * there, and calls from other threads are counted.
 */
#include "core/NyException.h"
#include "platform/vst2/Vst2.h"
#include "tools/host/HostedPlugin.h"

namespace {

// Starts as false on each new thread and, once set, stays so until the thread ends.
thread_local bool isThreadOfHost = false; // it has called a plug-in

std::intptr_t AnswerPlugin(
    AEffect* effect, std::int32_t opcode, std::int32_t index, std::intptr_t value, void*, float)
{
    // Adds 1 for a thread without the flag, whatever the plug-in asks.
    HostedPlugin::callsOnWrongThreads += !isThreadOfHost;
    // Static, since the plug-in gets a pointer to it that must hold after the return. Its position
    // stays 0 although the transport plays.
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
        // Version 2.4. Plug-ins may ask for it while they are being made, so this answer doesn't
        // touch the effect.
        return 2400;
    case audioMasterGetTime:
        return reinterpret_cast<std::intptr_t>(&song);
    case audioMasterSizeWindow:
        // The index carries the width and the value the height.
        static_cast<HostedPlugin*>(effect->user)->onEditorResize({index, static_cast<int>(value)});
        return 1;
    default:
        return 0;
    }
}

class Vst2Plugin final : public HostedPlugin {
public:
    explicit Vst2Plugin(AEffect& pluginEffect)
        : effect(pluginEffect)
    {
        // Set before effOpen, during which the plug-in may already call back. The cast matters:
        // AnswerPlugin turns the bare pointer back into a HostedPlugin, so it must have been one.
        effect.user = static_cast<HostedPlugin*>(this);
        Call(effOpen);
    }
    // With effClose the plug-in deletes its effect, which must not be used afterwards.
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
        // Rate and block size are set while the plug-in is still switched off; then it is switched
        // on and told that processing starts. Stop undoes the last two in reverse.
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
    void PlayNote(int note, bool isOn) override { SendMIDI(isOn ? NoteOn : NoteOff, note, 100); }
    void SendController(int controller, int value) override { SendMIDI(ControlChange, controller, value); }
    void Process(float** inputs, float** outputs, int count) override
    {
        // Process doesn't go through Call, so it has to set the flag itself.
        isThreadOfHost = true;
        effect.processReplacing(&effect, inputs, outputs, count);
    }

    State SaveState() override
    {
        char* data = nullptr;
        const std::intptr_t size = Call(effGetChunk, 0, 0, &data);
        // The data belongs to the plug-in, so it is copied at once. Without an answer the state is
        // empty.
        return State(data, data + size);
    }
    bool LoadState(const State& state) override
    {
        // The dispatcher takes pointers to changeable data for all opcodes, hence the cast.
        return Call(effSetChunk, 0, std::ssize(state), const_cast<char*>(state.data())) != 0;
    }

    bool OpenEditor(NyWindowId parent) override
    {
        return Call(effEditOpen, 0, 0, reinterpret_cast<void*>(std::uintptr_t{parent})) != 0;
    }
    void CloseEditor() override { Call(effEditClose); }
    void Idle() override { Call(effEditIdle); }
    NyEditorSize GetEditorSize() override
    {
        // The plug-in puts the address of its own rectangle here. If it doesn't, the size is an
        // empty one.
        ERect* rect = nullptr;
        Call(effEditGetRect, 0, 0, &rect);
        return rect ? NyEditorSize{rect->right - rect->left, rect->bottom - rect->top} : NyEditorSize{};
    }
    NyEditorSize ResizeEditor(NyEditorSize) override { return GetEditorSize(); } // only the editor itself can
    bool PassKey(const HostKey& key) override
    {
        // The index carries the character and the value the virtual key.
        return Call(key.isDown ? effEditKeyDown : effEditKeyUp, static_cast<std::int32_t>(key.character),
                   key.virtualKey)
            != 0;
    }

private:
    // The lower four bits are the MIDI channel, here the first.
    enum Status : std::uint8_t { NoteOff = 0x80, NoteOn = 0x90, ControlChange = 0xB0 };

    void SendMIDI(Status status, int first, int second)
    {
        // Event and list live on the stack, just for the length of the call.
        VstMidiEvent event{
            .midiData = {status, static_cast<std::uint8_t>(first), static_cast<std::uint8_t>(second)}};
        VstEvents events{1, 0, {&event}};
        Call(effProcessEvents, 0, 0, &events);
    }
    std::intptr_t Call(std::int32_t opcode, std::int32_t index = 0, std::intptr_t value = 0,
        void* ptr = nullptr, float opt = 0)
    {
        isThreadOfHost = true;
        return effect.dispatcher(&effect, opcode, index, value, ptr, opt);
    }
    std::string Ask(std::int32_t opcode, int index = 0)
    {
        // Far longer than the standard's own limits for names, as plug-ins often exceed them. It
        // starts empty, so an opcode without an answer gives an empty string.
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
            // Each channel becomes a bus of one, with an empty name if the plug-in doesn't
            // describe it.
            buses.push_back({pin.label, 1});
        }
        return buses;
    }

    AEffect& effect;
};

} // namespace

std::unique_ptr<HostedPlugin> OpenVst2Plugin(const PluginLibrary& library)
{
    // The entry point may call AnswerPlugin before it returns, and it is not reached through Call.
    isThreadOfHost = true;
    AEffect* const effect = library.Get<AEffect*(Vst2HostCallback)>("VSTPluginMain")(AnswerPlugin);
    if (!effect)
        throw NyException("The library gives no VST 2.4 plug-in.");
    return std::make_unique<Vst2Plugin>(*effect);
}
