#pragma once

#include "core/text/NyStringList.h"

// The channels that a plug-in offers, in groups: the main input, its side-chains, and one output.
struct ChannelLayout {
    // In arrays of channel pointers each group begins this many places after the one before.
    static constexpr int GroupStride = 8;
    static constexpr int MaxGroups = 16;

    ChannelLayout() = default;
    ChannelLayout(int inputGroups, bool isSurround);

    // For a host that knows no larger groups.
    void ReduceToStereo();

    int InputGroups() const { return inputs.Count() / groupSize; }
    int OutputGroups() const { return outputs.Count() / groupSize; }

    NyStringList inputs; // the names of all channels
    NyStringList outputs;
    int groupSize = 2;
};
