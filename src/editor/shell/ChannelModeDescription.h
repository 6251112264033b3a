#pragma once

#include "core/text/NyString.h"
#include "plugin/ChannelMode.h"

// Markup: the name of the mode, and beneath it what it does.
NyString ChannelModeDescription(ChannelMode mode);
