#pragma once

#include "dsp/NyAutoGainMatch.h"
#include "plugin/EffectStage.h"
#include "plugin/NyOversampler.h"

// A block as it comes from the host. Null stands for a channel that the host does not have.
struct HostBlock {
    const float* const* inputs;
    float* const* outputs;
    int count;
    bool replacing; // else what the block gives is added to the outputs
};

// Leads each block of the host through the effect or, bypassed, around it with the same latency. The inputs
// of the host are never written. Only a block that is longer than any before and than announced allocates.
//
// Whoever calls Setup or Process holds the processing lock.
class BlockProcess {
public:
    BlockProcess(BlockEffect& blockEffect, ParameterSmoothing& smoothing);

    void Setup(const BlockSetup& newSetup);
    // When the effect fails, the outputs are silent and the failure goes on to the caller.
    void Process(const HostBlock& block, bool isBypassed);
    // For a block that does not get the lock: gives what comes in. Silence when that would be too early.
    void PassThrough(const HostBlock& block, bool isBypassed) const;

    // In samples of the host. A tail without an end is -1.
    int GetLatency() const;
    int GetTail() const;

    EffectStage stage;

private:
    // A block for each channel. Never shrinks.
    class Buffers {
    public:
        void SetSize(int channelCount, int blockLength);
        float* const* Channels() const { return channels.data(); }
        float* operator[](int channel) const { return channels[static_cast<std::size_t>(channel)]; }

    private:
        std::vector<float> samples;
        std::vector<float*> channels;
    };

    NyOversampler::Design GetOversampling() const;
    void FitBuffers(int blockLength);
    const float* FindInput(const HostBlock& block, int position) const;
    bool IsPlain(const HostBlock& block) const;
    void ProcessInPlace(const HostBlock& block);
    void ProcessInBuffers(const HostBlock& block, bool isBypassed);
    void TakeInputs(const HostBlock& block);
    void ChooseOutputs(const HostBlock& block);
    void Bypass(int count);
    void ProcessEffect(int count);
    void ProcessOversampled(int count);

    BlockEffect& effect;
    BlockSetup setup;
    NyRelaxed<int> latency = 0; // as of the set-up
    bool isPlain = false;       // the set-up leaves nothing to do but to call the effect

    Buffers inputs;
    Buffers ownOutputs;
    std::vector<float*> outputs; // those of the host where they are replaced, else own ones
    std::vector<NyDelayLine> bypassDelays;
    NyAutoGainMatch loudness;

    std::vector<NyOversampler> oversamplers;
    Buffers fastInputs; // at the oversampled rate
    Buffers fastOutputs;
};
