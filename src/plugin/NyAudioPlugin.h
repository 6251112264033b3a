#pragma once

#include "core/containers/NySharedMemory.h"
#include "plugin/AutomationUpdateThread.h"
#include "plugin/BlockProcess.h"
#include "plugin/ChannelLayout.h"
#include "plugin/HostParameters.h"
#include "plugin/NyMIDIProcessor.h"
#include "plugin/editor/EditorBridge.h"

struct NyStoreContext;

// What a plug-in asks of its host, whatever the standard. Any thread may ask; the host hears of it later, on
// a thread of its own, with the value of that time.
class NyAudioPluginAdapter {
public:
    virtual void SendAutomation(int index, double value) = 0; // 0 to 1
    virtual void SendBypassAutomation(bool isBypassed) = 0;
    virtual void GenerateMIDIEvent(int offset, const NyMIDIMessage& message) = 0;
    virtual void ReportLatency() = 0;
    // The user has changed something that is no parameter: the host has a reason to save.
    virtual void ReportChange() = 0;

protected:
    ~NyAudioPluginAdapter() = default;
};

// The plug-in as the hosts' adapters see it, whatever the standard. Failures reach the adapter, which guards
// each call of its host.
//
// Reading and setting parameters takes no lock. An index that no parameter has is ignored, and answered with
// nothing.
class NyAudioPlugin : public NyEventTarget,
                      public NyMIDIProcessor,
                      public NyAutomationOwner,
                      protected BlockEffect {
public:
    using Type = NyAutomationAdapter::Type;

    NyAudioPlugin();

    int GetParameterCount() const { return parameters.PermanentCount(); }
    void SetParameter(int index, double value, bool silent);
    void SetParameterIfChanged(int index, double value, bool silent);
    double GetParameter(int index) const { return Ask(index, &NyAutomationAdapter::GetValue); }
    double GetParameterDefaultValue(int index) const
    {
        return Ask(index, &NyAutomationAdapter::GetDefaultValue);
    }
    Type GetParameterType(int index) const;
    NyString GetParameterName(int index) const { return Ask(index, &NyAutomationAdapter::GetName); }
    NyString GetParameterID(int index) const { return Ask(index, &NyAutomationAdapter::GetParameterID); }
    NyString GetParameterUnitsName(int index) const { return Ask(index, &NyAutomationAdapter::GetUnitsName); }
    NyString GetParameterValueName(int index) const { return Ask(index, &NyAutomationAdapter::GetValueName); }
    NyString GetParameterValueNameFrom01(int index, double value) const
    {
        return Ask(index, &NyAutomationAdapter::GetValueNameFrom01, value);
    }
    double ParseParameterValueName(int index, const NyString& text) const
    {
        return Ask(index, &NyAutomationAdapter::ParseValueName, text);
    }
    void RemoveTemporaryParameters();

    // Each of these starts from silence. A rate that no sound has is ignored.
    void SetSampleRate(double rate);
    void SetChannelCounts(int inputsPerGroup, int outputsPerGroup);
    virtual void InitProcessing();
    int ChannelsInUse() const; // of each group
    // Left and right where a state has brought surround, and the plug-in offers none.
    ChannelMode ChannelModeInUse() const;
    // One block, on the audio thread. The pointers lie in groups, see ChannelLayout. When it does not replace
    // the outputs, it adds to them.
    void ProcessAudio(float* const* inputs, float* const* outputs, int count, bool replacing);
    int GetLatency() const { return blocks.GetLatency(); } // in samples
    int GetTail() const { return blocks.GetTail(); }       // in samples; -1 without an end

    // The whole state. Throws when it cannot be stored or loaded; the plug-in then keeps its settings.
    virtual void Store(const NyStoreContext& context) = 0;
    // The same as the bytes that hosts keep: the document "settings", compressed. A plain one is read too.
    NySharedMemory SaveState();
    void LoadState(std::span<const std::uint8_t> state);
    // The state in which new plug-ins start. False when the user has chosen none, or none that can be loaded.
    void SetDefaultSettingsToCurrent();
    bool LoadDefaultSettings();

    // To the host; nothing without one.
    void SendAutomation(int index, double value) override;
    void SendAllAutomation();
    void SendMIDIEvent(int offset, const NyMIDIMessage& message) override;
    // When the latency may have changed.
    void UpdateLatency();

    void NeedUpdateEditor(NyAutomationAdapter& adapter) override;
    // On the GUI thread, after the editor was built, also anew: parameters listen to their controls.
    void EditorCreated();
    // The first editor starts the updates; they go on until the parameters go.
    void StartEditorUpdates();
    // On the GUI thread. The host's window follows the size soon.
    void ChangeEditorSize(NyEditorSize size) { editor.SizeChanged(size); }
    virtual void SetEditorOpen(bool isOpen) { editorOpen = isOpen; }
    bool IsEditorOpen() const { return editorOpen; }
    // From the host, on any thread; never waits.
    void SetBypassed(bool bypasses);

    // On the GUI thread, after a state, a preset or a slot was loaded, the processing was set up anew, or the
    // host has switched the bypass: whatever shows a setting reads it again.
    NyEvent<NyOnNotifyParams> SettingsChangedEvent;
    void RefreshEditor() { SettingsChangedEvent.Post(this); }

    NyString name;
    NyString vendor = "Veltrane";
    ChannelLayout channels;
    bool receivesMIDI = false;
    bool sendsMIDI = false;
    bool usesTransport = true;                   // else hosts are not asked for it
    NyAudioPluginAdapter* hostAdapter = nullptr; // set by the adapter itself
    NyString hostFormatName;                     // as is this
    EditorBridge editor{*this};

    HostParameters parameters;
    NyRelaxed<bool> isBypassed = false;
    // These count from the next InitProcessing on.
    NyRelaxed<ChannelMode> channelMode = ChannelMode::LeftAndRight;
    std::array<NyRelaxed<bool>, ChannelLayout::GroupStride> surroundChannels = BlockSetup().surroundChannels;
    NyRelaxed<int> presentInputs = -1; // channels of each group that the host has; -1 before it said so
    NyRelaxed<int> presentOutputs = -1;
    NyRelaxed<int> longestBlock = 0; // that the host has announced

    // Taken in this order. The audio thread never waits for the first, and holds the last while it processes;
    // the effect shares that one.
    NyLock pluginLock;
    NyLock editorLock;
    NyAudioLock processingLock;

    // Holds all three.
    class [[nodiscard]] Guard {
    public:
        explicit Guard(NyAudioPlugin& guarded)
            : plugin(guarded.pluginLock)
            , editor(guarded.editorLock)
            , processing(guarded.processingLock)
        {
        }

    private:
        NyLockGuard plugin;
        NyLockGuard editor;
        NyLockGuard processing;
    };

protected:
    // On the GUI thread, soon after a request: once there was an editor, ten times a second at most. Requests
    // come from any thread and never wait.
    virtual void UpdateEditor();
    void RequestEditorUpdate() { updateThread.RequestUpdate(); }
    bool HasEditorUpdates() const { return hasEditorUpdates; }

    // For a caller that holds all three locks. Its UpdateLatency is due when they are free.
    void PrepareProcessing();
    // On the audio thread, before a block takes any lock.
    virtual void BeforeBlock() { }
    // A part of a block, with the song where the part begins.
    virtual void Process(const NyTransport& song, float* const* inputs, float* const* outputs, int count) = 0;
    BlockProcess blocks{*this, parameters.smoothing};

    // Ends the updates of the editor first. What the adapters show must still be there.
    void ClearParameters();

private:
    template <class Result, class... Arguments>
    Result Ask(int index, Result (NyAutomationAdapter::*question)(int, Arguments...) const,
        std::type_identity_t<Arguments>... arguments) const
    {
        const HostParameters::Parameter* parameter = parameters.Find(index);
        return parameter ? (parameter->adapter->*question)(parameter->local, arguments...) : Result();
    }
    void ProcessPart(float* const* inputs, float* const* outputs, int count, double seconds) final;

    std::atomic<int> reportedLatency{0};
    AutomationUpdateThread updateThread;
    NyRelaxed<bool> hasEditorUpdates = false;
    NyRelaxed<bool> editorOpen = false;
    std::atomic<bool> bypassChanged{false}; // and the editor has not heard of it
};
