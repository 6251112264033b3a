#include "analysis/Deharmonizing.h"

#include "platform/vector/VectorArithmetic.h"

#include <cmath>
#include <vector>

void Deharmonize(float* magnitudes, int count, double strength)
{
    const float highest = VectorMaximum(magnitudes, count);
    if (strength <= 1e-10 || highest <= 1e-5f)
        return;

    const std::vector<float> original(magnitudes, magnitudes + count);
    const float untouched = static_cast<float>(std::pow(1 - strength, 16));
    for (const int harmonic : {2, 3, 4}) {
        magnitudes[0] *= untouched;
        int bin = 1;
        for (int at = 1; at < count; at += harmonic)
            magnitudes[bin++] *= (1 - untouched) * original[at] + untouched;
        ScaleFloatArray(magnitudes + bin, count - bin, untouched);
    }
    const float left = VectorMaximum(magnitudes, count);
    if (left > 1e-20f)
        ScaleFloatArray(magnitudes, count, highest / left);
}
