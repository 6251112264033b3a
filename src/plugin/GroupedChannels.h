#pragma once

#include "plugin/ChannelLayout.h"

#include <algorithm>
#include <array>

// The host's channel pointers in groups, as the plug-in takes them. What is not set is missing.
class GroupedChannels {
public:
    explicit GroupedChannels(int groupCount)
    {
        std::fill_n(pointers.data(), groupCount * ChannelLayout::GroupStride, nullptr);
    }
    // More channels than a group holds are left out.
    void SetGroup(int group, float* const* channels, int count)
    {
        const int first = group * ChannelLayout::GroupStride;
        std::copy_n(channels, std::clamp(count, 0, ChannelLayout::GroupStride), &pointers[first]);
    }
    float* const* Get() const { return pointers.data(); }

private:
    std::array<float*, ChannelLayout::MaxGroups * ChannelLayout::GroupStride> pointers;
};
