/*
 * Reads a channel mode from text: the long names, in the order of the enumeration, come before the
 * short identifiers.
 */
#include "plugin/ChannelMode.h"

namespace {

constexpr std::string_view longNames[]{
    "Left + Right", "Left", "Right", "Mono", "Stereo", "Mono + Stereo", "Left + Right (neg)", "Surround"};

} // namespace

ChannelMode ParseChannelMode(const NyString& name)
{
    const int index = FindIdentifier(longNames, name);
    return index < 0 ? ParseIdentifier<ChannelMode>(name) : static_cast<ChannelMode>(index);
}
