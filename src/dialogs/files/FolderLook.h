#pragma once

#include "gui/content/NyContentHandle.h"

// A folder may choose how its row looks: ".directoryicon" is a PNG picture for it and for all folders below,
// and the root element of ".dirsettings" may name a "font". A file that cannot be read counts as missing.

using NyFolderIcon = std::shared_ptr<const NyBitmap>; // null: the style's

NyFolderIcon LoadFolderIcon(const NyString& folder); // its own only
NyFolderIcon FindFolderIcon(NyString folder);        // its own, or the nearest one above
std::optional<NyStdFont> LoadFolderFont(const NyString& folder);

NyContentHandle MakeFolderContent(const NyString& name, const NyFolderIcon& icon);

// What a row needs for an icon of 16 pixels.
constexpr int NyIconRowHeight = 18;
