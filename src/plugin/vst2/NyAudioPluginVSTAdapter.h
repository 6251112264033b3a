#pragma once

#include "io/NyModule.h"
#include "platform/vst2/AudioEffectX.h"
#include "plugin/HostOutbox.h"
#include "plugin/NyAudioPlugin.h"
#include "plugin/editor/NyGUIThread.h"

#include <thread>
#include <vector>

// The plug-in as a VST 2.4 host sees it. The host deletes it.
class NyAudioPluginVSTAdapter final : private NyModuleHold,
                                      public AudioEffectX,
                                      private NyAudioPluginAdapter {
public:
    class NyEditor;

    // The identifier by which sessions find the plug-in again.
    static constexpr std::int32_t Id = FourCharCode("QvLx");

    NyAudioPluginVSTAdapter(Vst2HostCallback callback, std::unique_ptr<NyAudioPlugin> adaptedPlugin);

    void resume() override;
    void setSampleRate(float rate) override;
    void setBlockSize(int longest) override { plugin->longestBlock = longest; } // resume follows

    void process(float** inputs, float** outputs, int count) override;
    void processReplacing(float** inputs, float** outputs, int count) override;
    int processEvents(const VstEvents& events) override;

    void setParameter(int index, float value) override;
    float getParameter(int index) override;
    std::string getParameterName(int index) override;
    std::string getParameterDisplay(int index) override;
    std::string getParameterLabel(int index) override;

    // Programs and banks are the same: the whole state.
    int getChunk(void** data, bool isPreset) override;
    int setChunk(const void* data, int size, bool isPreset) override;

    bool getInputProperties(int index, VstPinProperties& properties) override;
    bool getOutputProperties(int index, VstPinProperties& properties) override;
    bool setSpeakerArrangement(
        const VstSpeakerArrangement* input, const VstSpeakerArrangement* output) override;

    bool getEffectName(std::string& name) override;
    bool getProductString(std::string& name) override { return getEffectName(name); }
    bool getVendorString(std::string& name) override;
    int canDo(const char* text) override;

private:
    void SendAutomation(int index, double) override { outbox.MarkParameter(index); }
    // Hosts of this standard have a bypass of their own. To them this one is a setting like any other.
    void SendBypassAutomation(bool) override { outbox.MarkState(); }
    void GenerateMIDIEvent(int offset, const NyMIDIMessage& message) override;
    void ReportLatency() override { outbox.MarkLatency(); }
    void ReportChange() override { outbox.MarkState(); }
    // At the end of a call of the host, without any lock: it may call back at once.
    void EmptyOutbox();
    // Likewise, but only in the calls of the editor: no host expects it while it loads a state.
    void SendChange();
    void SendChangedValues();

    void DescribeToHost();
    void PerformProcessing(float** inputs, float** outputs, int count, bool replacing);
    void ReadTransport();
    void ReadSong(const VstTimeInfo& time);
    void SendQueuedMIDI();
    bool DescribePin(const NyStringList& names, int index, VstPinProperties& properties) const;

    NySharedMemory chunk; // the host reads it until it asks for the next

    NyAudioLock midiLock; // of what waits for the end of the block
    std::vector<VstMidiEvent> queuedMIDI;
    NyRelaxed<bool> hasQueuedMIDI = false; // most blocks need no lock to know
    std::vector<VstMidiEvent> sentMIDI;    // belongs to the audio thread

    HostOutbox outbox;
    std::atomic<std::thread::id> reportingThread; // that tells the host of changed values, or none
    NyRelaxed<bool> isIdling = false;             // for an open editor; else values leave with the blocks

    const NyPluginHolder plugin; // may call the above until it has gone
};
