/*
 * Convolves a stream with fixed taps by overlap-add. SetTaps comes first: it sizes the transform,
 * stores the spectrum of the taps and calls Reset. Process gathers input until a whole block is
 * there, lets ProcessBlock filter it, and hands out finished samples one block late.
 */
#include "analysis/dsp/NyFFTBlockFilter.h"

#include "platform/vector/FilterSections.h"
#include "platform/vector/VectorArithmetic.h"
#include "platform/vector/VectorMath.h"

#include <algorithm>

void NyFFTBlockFilter::SetTaps(const std::vector<float>& taps)
{
    // With 129 taps the transform has 256 values, just enough for 128 samples convolved with them:
    // 128 + 129 - 1.
    const int size = 2 * (static_cast<int>(taps.size()) - 1);
    fft.normaliseInverse = true;
    fft.SetSize(size);
    spectrum = taps;
    spectrum.resize(static_cast<std::size_t>(size));
    fft.Forward(spectrum.data());
    frame.resize(static_cast<std::size_t>(size));
    Reset();
}

void NyFFTBlockFilter::Reset()
{
    overlap.assign(static_cast<std::size_t>(BlockLength()), 0.0f);
    input.Clear();
    output.Clear();
    // This silence lets Read find enough samples. With blocks of 128 and calls of 100, the first
    // call completes no block and leaves 28 of it.
    output.WriteCopies(0, BlockLength());
}

void NyFFTBlockFilter::Process(const float* source, float* target, int count)
{
    input.Write(source, count);
    while (input.Count() >= BlockLength())
        ProcessBlock();
    output.Read(target, count);
}

void NyFFTBlockFilter::ProcessBlock()
{
    const int length = BlockLength();
    float* const tail = frame.data() + length;
    input.Read(frame.data(), length);
    std::fill_n(tail, length, 0.0f);
    fft.Forward(frame.data());
    VectorAddConstant(frame.data(), fft.Size(), NyTinyOffset);
    VectorMultiplySpectrum(frame.data(), spectrum.data(), fft.Size());
    fft.Inverse(frame.data());
    VectorAdd(frame.data(), overlap.data(), length);
    output.Write(frame.data(), length);
    // What rings on behind this block is added to the start of the next.
    std::copy_n(tail, length, overlap.data());
}
