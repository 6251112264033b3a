#pragma once

// All kinds of layout, for whoever builds a window.

#include "gui/layouts/NyLayoutClient.h"
#include "gui/layouts/NyLayoutCorner.h"
#include "gui/layouts/NyLayoutGrid.h"
#include "gui/layouts/NyLayoutOccupyBorder.h"
#include "gui/layouts/NyLayoutSide.h"
#include "gui/layouts/NyLayoutSwitch.h"
