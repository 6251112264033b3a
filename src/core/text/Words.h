#pragma once

#include "core/text/NyStringList.h"

#include <limits>

// Names compared word by word.

// Leaves letters and digits only, drops words that become empty, and joins a number to the word before it.
void NormalizeWords(NyStringList& words);

// How well two names match: PerfectMatch when all words of one are in the other, else more for longer runs of
// common words.
inline constexpr int PerfectMatch = std::numeric_limits<int>::max();
int WordMatchScore(const NyString& a, const NyString& b);
