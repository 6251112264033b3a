/*
 * Finds the absolute peak of each channel in a block and hands it to the virtual AddPeak or
 * AddPeakSecondary.
 */
#include "analysis/NyChannelMeter.h"

#include "platform/vector/VectorArithmetic.h"

#include <algorithm>

void NyChannelMeter::Setup(double, int channels)
{
    channelCount = std::clamp(channels, 0, MaxChannels);
}

void NyChannelMeter::Process(const float* const* channels, int count)
{
    // With firstChannel 2 and six channels, channels 2 to 5 arrive as 0 to 3.
    for (int first = firstChannel, i = first; i < channelCount; ++i)
        AddPeak(i - first, VectorMaxAbs(channels[i], count), count);
}

void NyChannelMeter::ProcessSecondary(const float* const* channels, int count)
{
    for (int first = firstChannel, i = first; i < channelCount; ++i)
        AddPeakSecondary(i - first, VectorMaxAbs(channels[i], count), count);
}
