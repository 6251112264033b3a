#include "plugin/ChannelMode.h"

#include "core/NyIdentifiers.h"

#include <algorithm>

namespace {

constexpr std::string_view names[]{"L+R", "L", "R", "M", "S", "M+S", "L+R-", "7.1"};
constexpr std::string_view longNames[]{
    "Left + Right", "Left", "Right", "Mono", "Stereo", "Mono + Stereo", "Left + Right (neg)", "Surround"};

} // namespace

NyString GetChannelModeName(ChannelMode mode)
{
    return GetIdentifier(names, static_cast<int>(mode));
}

ChannelMode ParseChannelMode(const NyString& name)
{
    return static_cast<ChannelMode>(
        std::max({FindIdentifier(names, name), FindIdentifier(longNames, name), 0}));
}
