/*
 * Collects samples in `input` until a frame is full, then windows it into `frame`, transforms it
 * there and passes it to ProcessFrame, within the call of AddSamples. The last `keepSamples` then
 * move to the front and begin the next frame. With size 4096 and overlap 0.5, the first frame
 * takes 4096 samples and later ones 2048.
 */
#include "dsp/NyAudioFFTReader.h"

#include "platform/vector/FilterSections.h"
#include "platform/vector/VectorArithmetic.h"

#include <algorithm>

NyAudioFFTReader::NyAudioFFTReader(int frameSize, double overlap)
    : keepSamples(std::clamp(static_cast<int>(frameSize * overlap), 0, frameSize - 1))
    , input(static_cast<std::size_t>(frameSize))
    , frame(input.size())
{
    window.Generate(frameSize, NySignalWindow::Hann);
    fft.SetSize(frameSize);
}

void NyAudioFFTReader::AddSamples(const float* samples, int count)
{
    while (count > 0) {
        const int taken = std::min(count, FrameSize() - fillPosition);
        std::copy_n(samples, taken, input.begin() + fillPosition);
        samples += taken;
        count -= taken;
        fillPosition += taken;
        if (fillPosition < FrameSize())
            return;

        // The window goes into a copy, as the next frame needs the overlapping samples unweighted.
        VectorMultiply(frame.data(), input.data(), window.Values(), FrameSize());
        fft.Forward(frame.data());
        VectorAddConstant(frame.data(), FrameSize(), NyTinyOffset);
        ProcessFrame(frame.data());
        std::shift_left(input.begin(), input.end(), Hop());
        fillPosition = keepSamples;
    }
}
