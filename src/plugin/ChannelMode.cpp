#include "plugin/ChannelMode.h"

#include "core/NyStringUtils.h"

#include <iterator>

namespace {

constexpr const char* Names[] = {"L+R", "L", "R", "M", "S", "M+S", "L+R-", "7.1"};

}

NyString GetChannelModeName(ChannelMode mode)
{
    return NyString::FromConstant(Names[static_cast<int>(mode)]);
}

ChannelMode ParseChannelMode(const NyString& name)
{
    for (int i = 0; i < std::ssize(Names); ++i) {
        const auto mode = static_cast<ChannelMode>(i);
        if (NyStringUtils::CompareNoCase(name, GetChannelModeName(mode)) == 0)
            return mode;
    }
    return ChannelMode::LeftAndRight;
}
