/*
 * Builds the names of the channels, and from them the size of a group. The main input comes first
 * and the sidechains follow, all with as many channels as the output, so the place of a name tells
 * its group and channel.
 */
#include "plugin/ChannelLayout.h"

#include "core/text/NyStringFormatter.h"
#include "core/text/NyStringUtils.h"

#include <algorithm>

namespace {

NyString JoinWithBlank(const NyString& a, const NyString& b)
{
    return b.IsEmpty() ? a : a + " " + b;
}

// The number is empty where one group of the name is all there is.
NyStringList NameChannels(const NyString& group, const NyString& number, bool isSurround)
{
    NyStringList names;
    if (isSurround) {
        for (int i = 0; i < ChannelLayout::GroupStride; ++i)
            names.Append(FormatText("{0} {1}", JoinWithBlank(group, number), i));
    } else {
        for (const NyString& side : {NyString("L"), NyString("R")})
            names.Append(JoinWithBlank(group + " " + side, number));
    }
    return names;
}

} // namespace

ChannelLayout::ChannelLayout(int inputGroups, bool isSurround)
    : inputs(NameChannels("In", {}, isSurround))
    , outputs(NameChannels("Out", {}, isSurround))
    , groupSize(outputs.Count())
{
    // Group 0 is the main input. A lone sidechain goes without a number, as in "Sidechain L"; with
    // three groups the names are "Sidechain L 1" and "Sidechain L 2".
    for (int i = 1; i < std::min(inputGroups, MaxGroups); ++i) {
        const NyString number = inputGroups > 2 ? NyString::FromInt64(i) : NyString();
        NameChannels("Sidechain", number, isSurround).MoveAllTo(inputs);
    }
}

void ChannelLayout::ReduceToStereo()
{
    constexpr int Stereo = 2;
    if (groupSize <= Stereo)
        return;
    inputs.Truncate(InputGroups() * Stereo);
    outputs.Truncate(Stereo);
    groupSize = Stereo;
}
