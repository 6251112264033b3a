#pragma once

#include "core/threads/NyRelaxed.h"
#include "plugin/ChannelLayout.h"
#include "plugin/ChannelMode.h"

#include <algorithm>
#include <array>

// What the blocks to come look like. Each field can be read while another thread changes it.
struct BlockSetup {
    NyRelaxed<double> sampleRate = 44100; // of the host
    NyRelaxed<int> longestBlock = 0;      // that it has announced
    NyRelaxed<int> inputGroups = 1;
    NyRelaxed<int> outputGroups = 1;
    NyRelaxed<int> groupSize = 2;
    NyRelaxed<int> presentInputs = -1; // of each group, -1 for all
    NyRelaxed<int> channelsInUse = 2;  // of each group

    NyRelaxed<ChannelMode> mode = ChannelMode::LeftAndRight;
    std::array<NyRelaxed<bool>, ChannelLayout::GroupStride> surroundChannels{
        true, true, true, true, true, true, true, true};

    NyRelaxed<int> oversampling = 1; // times the host's rate
    NyRelaxed<bool> hasLinearPhase = true;
    NyRelaxed<bool> matchesLoudness = false; // of the input
    NyRelaxed<bool> givesDifference = false; // to the input
    NyRelaxed<bool> addsToOutputs = false;   // the effect, instead of writing them
    NyRelaxed<float> clipLevel = -1;         // of what was oversampled; below 0 none

    int ChannelCount() const { return std::clamp<int>(channelsInUse, 1, groupSize); }
    bool IsMidAndSide() const { return ChannelCount() > 1 && UsesMidAndSide(mode); }
    bool InvertsRight() const { return ChannelCount() > 1 && mode == ChannelMode::InvertedRight; }

    // Positions are places in arrays of channel pointers.
    int InputEnd() const { return inputGroups * ChannelLayout::GroupStride; }
    int OutputEnd() const { return outputGroups * ChannelLayout::GroupStride; }
    template <class Body>
    void ForPositions(int end, Body body) const
    {
        for (int group = 0; group < end; group += ChannelLayout::GroupStride) {
            for (int i = group; i < group + groupSize; ++i)
                body(i);
        }
    }
};
