#include "dsp/NyHalfBandDecimator.h"

#include "platform/vector/FilterSections.h"

#include <cmath>
#include <numbers>

namespace {

// At a quarter of the rate, the poles of the filter lie in pairs on the imaginary axis: no output needs the
// one before, only the one before that. So the outputs that nobody wants are never computed. The zeros all
// lie at -1: the inputs are weighted with the binomial coefficients of 8.
struct HalfBand {
    HalfBand()
    {
        for (int k = 0; k < 4; ++k) {
            const double alpha = std::sin((2 * k + 1) * std::numbers::pi / 16);
            poles[k] = -(1 - alpha) / (1 + alpha);
            gain *= 0.5 / (1 + alpha);
        }
    }
    double poles[4];
    double gain = 1;
};
const HalfBand halfBand;

} // namespace

void NyHalfBandDecimator::Process(const float* source, float* target, int count)
{
    NyHalfBandDecimator now = *this; // in registers
    const HalfBand filter = halfBand;
    for (int i = 0; i < count; ++i) {
        for (int k = 4; k > 0; --k)
            now.even[k] = now.even[k - 1];
        now.even[0] = source[2 * i];
        double value = (now.even[0] + now.even[4]) + 8 * (now.odd[0] + now.odd[3])
            + 28 * (now.even[1] + now.even[3]) + 56 * (now.odd[1] + now.odd[2]) + 70 * now.even[2];
        value *= filter.gain;
        for (int k = 0; k < 4; ++k) {
            value += filter.poles[k] * now.outputs[k];
            now.outputs[k] = value;
        }
        for (int k = 3; k > 0; --k)
            now.odd[k] = now.odd[k - 1];
        now.odd[0] = source[2 * i + 1];
        target[i] = static_cast<float>(value) + NyTinyOffset;
    }
    for (double& output : now.outputs)
        output = WithoutTraces(output);
    *this = now;
}
