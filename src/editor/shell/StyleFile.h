#pragma once

#include "gui/NyStyle.h"

// The file in which the look of all editors is kept from one start of the host to the next.
namespace StyleFile {

// The style that it describes, not loaded yet. Without a file that can be read it is the product's own.
std::unique_ptr<NyStyle> MakeStyle();
void Save(const NyStyle& style);
// The style in use stays. That there is no file is no failure.
void Delete();

} // namespace StyleFile
