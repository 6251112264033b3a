/*
 * Convolves a stream by overlap-add. Process swaps new samples for finished ones in the first half
 * of `frame`; when that half is full, ProcessBlock filters it and leaves the next output in its
 * place. SetTaps must come first, since it sets the block length.
 */
#include "dsp/NyFFTBlockFilter.h"

#include "platform/vector/FilterSections.h"
#include "platform/vector/VectorArithmetic.h"
#include "platform/vector/VectorMath.h"

#include <algorithm>
#include <utility>

void NyFFTBlockFilter::SetTaps(const std::vector<float>& taps)
{
    // 1025 taps give a size of 2048 and blocks of 1024. A block convolved with the taps is 1024 +
    // 1025 - 1 = 2048 long, so nothing wraps round.
    const int size = 2 * (static_cast<int>(taps.size()) - 1);
    fft.normaliseInverse = true;
    fft.SetSize(size);
    spectrum = taps;
    spectrum.resize(static_cast<std::size_t>(size));
    fft.Forward(spectrum.data());
    Reset();
}

void NyFFTBlockFilter::Reset()
{
    frame.assign(static_cast<std::size_t>(fft.Size()), 0.0f);
    overlap.assign(static_cast<std::size_t>(BlockLength()), 0.0f);
    position = 0;
}

void NyFFTBlockFilter::Process(const float* source, float* target, int count)
{
    while (count > 0) {
        const int run = std::min(count, BlockLength() - position);
        float* const place = frame.data() + position;
        for (int i = 0; i < run; ++i)
            target[i] = std::exchange(place[i], source[i]);
        source += run;
        target += run;
        count -= run;
        position += run;
        if (position == BlockLength())
            ProcessBlock();
    }
}

void NyFFTBlockFilter::ProcessBlock()
{
    const int length = BlockLength();
    float* const tail = frame.data() + length;
    // The second half still holds the last result and must be zero, or it would be filtered again
    // as input.
    std::fill_n(tail, length, 0.0f);
    fft.Forward(frame.data());
    VectorAddConstant(frame.data(), fft.Size(), NyTinyOffset);
    VectorMultiplySpectrum(frame.data(), spectrum.data(), fft.Size());
    fft.Inverse(frame.data());
    // Adds what the previous block left over before the new tail replaces it.
    VectorAdd(frame.data(), overlap.data(), length);
    std::copy_n(tail, length, overlap.data());
    position = 0;
}
