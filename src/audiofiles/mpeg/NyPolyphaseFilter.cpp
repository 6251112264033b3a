#include "audiofiles/mpeg/NyPolyphaseFilter.h"

#include "core/NyGlobal.h"
#include "platform/vector/ForThisProcessor.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

using std::numbers::pi;

struct Tables {
    Tables()
    {
        for (int subband = 0; subband < 16; ++subband) {
            for (int i = 0; i < 32; ++i)
                cosines[i % 2][subband][i / 2] =
                    static_cast<float>(std::cos((2 * subband + 1) * i * pi / 64));
        }

        // A sum of cosines that comes within 0.05 % of the standard's table.
        const double weights[]{0.5, -std::sqrt(0.999927818775177), std::sqrt(0.9924951195716858),
            -std::sqrt(0.8832327723503113), std::sqrt(0.5), -0.34171221, 0.086630754, -0.0084972903};
        for (int n = 0; n < 512; ++n) {
            double sum = 0;
            for (int j = 0; j < std::ssize(weights); ++j)
                sum += weights[j] * std::cos(j * n * 2 * pi / 512);
            window[n / 32][n % 32] = static_cast<float>(n / 64 % 2 == 0 ? 8192 * sum : -8192 * sum);
        }
    }

    float cosines[2][16][16]; // for the even and the odd values of the transform
    float window[16][32];
};

constinit NyGlobal<Tables> tables;

// A cosine transform of 32 values, continued by its symmetries. Subbands that mirror each other have the same
// cosines but for the sign, which halves the work.
void Transform(const Tables& table, const NySubbandSlot& slot, float vector[64])
{
    float halves[2][16]{};
    for (int subband = 0; subband < 16; ++subband) {
        const float sum = slot[subband] + slot[31 - subband];
        const float difference = slot[subband] - slot[31 - subband];
#pragma GCC unroll 1
        for (int i = 0; i < 16; ++i) {
            halves[0][i] += sum * table.cosines[0][subband][i];
            halves[1][i] += difference * table.cosines[1][subband][i];
        }
    }

    float values[32];
    for (int i = 0; i < 16; ++i) {
        values[2 * i] = halves[0][i];
        values[2 * i + 1] = halves[1][i];
    }
    vector[16] = 0;
    for (int i = 0; i < 16; ++i) {
        vector[i] = values[16 + i];
        vector[48 + i] = -values[i];
    }
    for (int i = 17; i < 48; ++i)
        vector[i] = -values[48 - i];
}

} // namespace

void NyPolyphaseFilter::Synthesize(Slots& slots)
{
    const Tables& table = *tables;
    ForThisProcessor([&] {
        for (int slot = 0; slot < SlotCount; ++slot)
            Transform(table, slots[slot], vectors[Depth - 1 + slot]);
        for (int slot = 0; slot < SlotCount; ++slot) {
            NySubbandSlot samples{};
            for (int age = 0; age < Depth; ++age) {
                const float* const vector = vectors[Depth - 1 + slot - age] + age % 2 * 32;
                for (int i = 0; i < 32; ++i)
                    samples[i] += vector[i] * table.window[age][i];
            }
            slots[slot] = samples;
        }
    });
    for (int i = 0; i < Depth - 1; ++i)
        std::ranges::copy(vectors[SlotCount + i], vectors[i]);
}
