/*
 * Multiplies each bin by the strength found around its second, third and fourth harmonic, one pass
 * for each, then scales the whole spectrum back to its former maximum. The passes read harmonics
 * from a copy, since the bins they change are themselves harmonics of lower ones.
 */
#include "analysis/Deharmonizing.h"

#include "platform/vector/VectorArithmetic.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

float HighestOf(const float* first, int steps)
{
    float highest = *first;
    for (int i = 1; i <= steps; ++i)
        highest = std::max(highest, first[i]);
    return highest;
}

} // namespace

void Deharmonize(float* magnitudes, int count, double strength)
{
    const float highest = VectorMaximum(magnitudes, count);
    if (strength <= 1e-10 || highest <= 1e-5f)
        return;

    const std::vector<float> original(magnitudes, magnitudes + count);
    // The part of a bin that stays whatever its harmonics are: at strength 0.1 it is 0.9^16, about
    // 0.19, and at 1 nothing.
    const float untouched = static_cast<float>(std::pow(1 - strength, 16));
    // A tone lies up to a bin beside the one that shows it, and its harmonics that many times as far.
    for (const int harmonic : {2, 3, 4}) {
        magnitudes[0] *= untouched;
        int bin = 1;
        float below = HighestOf(original.data(), harmonic);
        // Bin 10 with harmonic 2 looks at bins 18 to 22. The condition keeps the upper end inside
        // the array.
        for (int at = harmonic; at + harmonic < count; at += harmonic) {
            const float above = HighestOf(original.data() + at, harmonic);
            magnitudes[bin++] *= (1 - untouched) * std::max(below, above) + untouched;
            below = above;
        }
        // The harmonics of these bins lie beyond the spectrum, so they count as silent.
        ScaleFloatArray(magnitudes + bin, count - bin, untouched);
    }
    const float left = VectorMaximum(magnitudes, count);
    if (left > 1e-20f)
        ScaleFloatArray(magnitudes, count, highest / left);
}
