#pragma once

#include "effect/NyPlugin.h"

// Where the host's song stands. -1 where the host did not say.
struct NyTransport {
    double tempo = -1;    // beats per minute
    double position = -1; // in quarter notes
    double barStart = -1; // in quarter notes
    int numerator = -1;
    int denominator = -1;
};

// An effect that works on audio.
class NyAudioEffectPlugin : public NyPlugin {
public:
    enum AudioOpcode {
        OpSetupProcessing = 100, // channels, pointer to the sample rate
        OpProcess = 101,         // transport, inputs, outputs, sample count
        OpIsReady = 102,
        OpGetLatency = 103,
        OpSetOption = 104, // a value
        OpGetTail = 105,
        OpProcessUpdate = 106,
        OpInitGUI = 107,
    };

    std::intptr_t Dispatch(int opcode, const NyCallbackArguments& arguments) override;

    virtual void SetupProcessing(int channels, double rate);
    // As SetupProcessing, and all that depends on it.
    void PrepareProcessing(int channels, double rate);
    // An output may be the input of its channel. The caller holds the effect's lock.
    virtual void Process(
        const NyTransport& transport, float* const* inputs, float* const* outputs, int count) = 0;
    virtual int GetLatency() const { return 0; } // in samples
    virtual int GetTail() const { return -1; }   // in samples; -1 without an end
    // What these mean is between an effect and whoever has made it.
    virtual bool IsReady() const { return true; }
    virtual void SetOption(std::intptr_t) { }

    virtual void InitGUI() { }
    // Now and then on the GUI thread while an editor exists.
    virtual void ProcessUpdate() { }

protected:
    int channelCount = 0;
    double sampleRate = 0;
};
