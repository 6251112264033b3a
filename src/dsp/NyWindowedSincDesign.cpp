/*
 * Computes the taps of a low-pass as a sinc around a middle tap and, if wanted, shapes them with a
 * Kaiser window.
 */
#include "dsp/NyWindowedSincDesign.h"

#include "dsp/NySignalWindow.h"
#include "platform/vector/VectorArithmetic.h"

#include <algorithm>
#include <cmath>
#include <numbers>

std::vector<float> NyWindowedSincDesign::Taps() const
{
    // An odd number has a middle tap: 100 becomes 101.
    const int fullLength = length | 1;
    int sincLength = fullLength;
    if (transitionWidth > 0) {
        // At 48000 Hz a width of 1000 Hz needs 601 taps. The cap of 1e9 keeps a tiny width from
        // overflowing the int.
        const double needed = 180 / (transitionWidth / sampleRate * 14.357078426905355);
        sincLength = std::min(fullLength, static_cast<int>(std::min(needed, 1e9)) | 1);
    }

    std::vector<float> taps(static_cast<std::size_t>(fullLength));
    const int center = fullLength / 2;
    const double ratio = 2 * cutoff / sampleRate;
    // The limit of sin(x * ratio) / x at x = 0, where the loop's formula would divide by 0.
    taps[center] = static_cast<float>(ratio);
    for (int k = 1; k <= sincLength / 2; ++k) {
        const double x = std::numbers::pi * k;
        taps[center - k] = taps[center + k] = static_cast<float>(std::sin(x * ratio) / x);
    }
    if (applyWindow) {
        NySignalWindow window;
        window.Generate(sincLength, NySignalWindow::Kaiser);
        // Covers only the taps that were filled, which lie in the middle.
        VectorMultiply(taps.data() + (fullLength - sincLength) / 2, window.Values(), sincLength);
    }
    return taps;
}
