#pragma once

#include "gui/windows/NyWindows.h"

// What a window manager needs of the floors above it, as this library provides it. Each product, and each
// test, says where the style comes from.
NyWindowServices MakeWindowServices(std::function<std::unique_ptr<NyStyle>()> makeStyle);
