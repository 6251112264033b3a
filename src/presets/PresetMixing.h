#pragma once

#include "io/xml/NyXmlItem.h"

// Crosses a random preset of the file with some others. Presets in a top folder named "Randomizer" or
// "Randomizer Multi", if there is one, are the only ones to choose from; the latter's are mixed more. Returns
// how many there were to choose from, squared for the latter folder, or 0 when there was nothing to mix.
int MixRandomPresets(const NyXmlItem& root, NyXmlItem& mix);
