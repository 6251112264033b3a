#pragma once

#include "dsp/NyDelayLine.h"
#include "plugin/BlockSetup.h"
#include "plugin/ParameterSmoothing.h"

#include <limits>

// An effect as the block process calls it. Channel pointers lie in groups, see ChannelLayout.
class BlockEffect {
public:
    virtual void SetupProcessing(int channels, double rate) = 0; // channels of each group
    virtual int GetEffectLatency() const = 0;                    // in samples at that rate
    virtual int GetEffectTail() const = 0;                       // likewise; -1 without an end

    // A part of the host's block that begins some seconds into it. An output may be the input of its channel.
    virtual void ProcessPart(float* const* inputs, float* const* outputs, int count, double seconds) = 0;
    // Parameters have moved between two parts.
    virtual void UpdateParameters() = 0;

protected:
    ~BlockEffect() = default;
};

// Gives the effect the channels of the mode, in parts that it takes, and leads the others around it in step.
class EffectStage {
public:
    EffectStage(BlockEffect& stageEffect, ParameterSmoothing& parameterSmoothing);

    // Sets the effect up too.
    void Setup(const BlockSetup& newSetup);
    // Changes the inputs too.
    void Process(float* const* inputs, float* const* outputs, int count);
    // Whether the effect gets every channel as it comes, and nothing else happens to them.
    bool IsPlain() const { return isPlain; }
    // Of the channels that the effect gets: left, right and centre come first.
    int CountFrontChannels() const;

    NyRelaxed<int> longestPart = std::numeric_limits<int>::max();
    NyRelaxed<int> longestGlidingPart = 256; // while parameters glide

private:
    void ProcessEffect(float* const* inputs, float* const* outputs, int count);
    void ProcessPart(int count, double seconds, bool isGliding);
    template <class Body>
    void ForEffectChannels(std::vector<float*>& channels, Body body);

    BlockEffect& effect;
    ParameterSmoothing& smoothing;
    BlockSetup setup;
    bool isPlain = false;
    std::vector<int> effectChannels; // of each group
    std::vector<float*> effectInputs;
    std::vector<float*> effectOutputs;
    std::vector<int> aroundOutputs; // the positions of all others
    std::vector<NyDelayLine> delays;
};
