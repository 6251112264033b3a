#pragma once

#include "gui/NyStyle.h"

// The file in which the look of all editors is kept from one start of the host to the next.
namespace StyleFile {

// Both before the style is loaded. Without a file that can be read it gets the product's own look.
void ApplyTo(NyStyle& style);
void ApplyDefaultsTo(NyStyle& style);
void Save(const NyStyle& style);
// The style in use stays. That there is no file is no failure.
void Delete();

} // namespace StyleFile
