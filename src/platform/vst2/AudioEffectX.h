#pragma once

#include "platform/vst2/Vst2.h"

#include <cstddef>
#include <memory>
#include <span>
#include <string>
#include <vector>

// The editor window of a plug-in, as a VST 2.4 host drives it.
class AEffEditor {
public:
    virtual ~AEffEditor() = default;

    // Points `rect` at a rectangle that lives as long as the editor.
    virtual bool getRect(ERect** rect) = 0;
    virtual bool open(void* window) = 0;
    virtual void close() = 0;
    virtual void idle() = 0;
    virtual bool onKeyDown(const VstKeyCode& key) = 0;
    virtual bool onKeyUp(const VstKeyCode& key) = 0;
};

// The plug-in side of VST 2.4: turns the calls of the host into the operations below, and offers the calls to
// the host. A plug-in derives from it and overrides what it answers. Texts are cut to what hosts grant.
class AudioEffectX {
public:
    AudioEffectX(Vst2HostCallback callback, int programs, int parameters);
    AudioEffectX(const AudioEffectX&) = delete;
    AudioEffectX& operator=(const AudioEffectX&) = delete;
    virtual ~AudioEffectX();

    AEffect* getAeffect() { return &effect; }

    virtual void open() { }
    virtual void close() { }
    virtual void resume() { }
    virtual void suspend() { }
    virtual void setSampleRate(float) { }
    virtual void setBlockSize(int) { }

    virtual void process(float** inputs, float** outputs, int count) = 0; // adds to the outputs
    virtual void processReplacing(float** inputs, float** outputs, int count) = 0;
    virtual int processEvents(const VstEvents& events) = 0;

    virtual void setParameter(int index, float value) = 0;
    virtual float getParameter(int index) = 0;
    virtual std::string getParameterName(int index) = 0;
    virtual std::string getParameterDisplay(int index) = 0;
    virtual std::string getParameterLabel(int index) = 0;
    virtual void setProgram(int) { }

    // The bytes stay valid until the next call. Returns their number.
    virtual int getChunk(void** data, bool isPreset) = 0;
    virtual int setChunk(const void* data, int size, bool isPreset) = 0;

    virtual bool getInputProperties(int index, VstPinProperties& properties) = 0;
    virtual bool getOutputProperties(int index, VstPinProperties& properties) = 0;
    // Either may be null.
    virtual bool setSpeakerArrangement(
        const VstSpeakerArrangement* input, const VstSpeakerArrangement* output) = 0;

    virtual bool getEffectName(std::string& name) = 0;
    virtual bool getProductString(std::string& name) = 0;
    virtual bool getVendorString(std::string& name) = 0;
    virtual int canDo(const char* text) = 0; // 1 yes, -1 no, 0 unknown

protected:
    // What hosts grant for each text of a parameter, without the final zero.
    static constexpr std::size_t ParameterTextLength = 24;

    void setEditor(std::unique_ptr<AEffEditor> newEditor);
    AEffEditor* getEditor() const { return editor.get(); }

    // To the host. Without a host, each answers nothing or false.
    std::intptr_t callHost(std::int32_t opcode, std::int32_t index = 0, std::intptr_t value = 0,
        void* ptr = nullptr, float opt = 0);
    bool hasHost() const { return host != nullptr; }
    void setParameterAutomated(int index, float value); // the plug-in's own setParameter runs first
    void setInitialDelay(int samples) { effect.initialDelay = samples; }
    void ioChanged() { callHost(audioMasterIOChanged); }
    void updateDisplay() { callHost(audioMasterUpdateDisplay); } // something has changed
    void wantEvents() { callHost(audioMasterWantMidi, 0, 1); }
    const VstTimeInfo* getTimeInfo(std::int32_t filter);
    void sendEvents(std::span<VstMidiEvent> events);
    bool sizeWindow(int width, int height) { return callHost(audioMasterSizeWindow, width, height) != 0; }

    AEffect effect;

private:
    std::intptr_t Dispatch(
        std::int32_t opcode, std::int32_t index, std::intptr_t value, void* ptr, float opt);
    std::intptr_t DispatchToEditor(std::int32_t opcode, const VstKeyCode& key, void* ptr);

    Vst2HostCallback host;
    std::unique_ptr<AEffEditor> editor;
    std::vector<std::byte> eventList; // keeps its room from one block to the next
};
