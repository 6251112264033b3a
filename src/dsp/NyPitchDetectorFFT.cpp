/*
 * Estimates the pitch from half-overlapping frames of 4096 samples. Each frame updates the
 * magnitudes and an exact frequency per bin; then a bin is chosen, its frequency checked against
 * the limits and the hold time, and the result moved towards it. Frames that fail a test leave the
 * last result standing. The phases of one frame are kept for the next.
 */
#include "dsp/NyPitchDetectorFFT.h"

#include "core/Rounding.h"
#include "platform/vector/VectorArithmetic.h"
#include "platform/vector/VectorMath.h"

#include <algorithm>
#include <numbers>
#include <span>
#include <utility>

namespace {

constexpr float Noticeable = 0.01f; // beside the highest peak

// The first of the largest values from `first` up to `end`; `first` when there are none.
int FindLargest(std::span<const float> values, int first, int end)
{
    return first < end ? first + VectorIndexOfMaximum(&values[first], end - first) : first;
}

// Only the local maxima keep their heights.
void FlattenFlanks(std::span<float> values)
{
    const int count = static_cast<int>(values.size());
    const float floor = VectorMinimum(values.data(), count);
    for (int peak = 1; peak < count - 1; ++peak) {
        if (!(values[peak] > values[peak - 1] && values[peak] > values[peak + 1]))
            continue;
        for (const int direction : {-1, 1}) {
            float above = values[peak];
            for (int i = peak + direction; i >= 0 && i < count && values[i] < above; i += direction)
                above = std::exchange(values[i], floor);
        }
    }
}

} // namespace

NyPitchDetectorFFT::NyPitchDetectorFFT()
    : NyAudioFFTReader(Size, 0.5)
{
    SetSampleRate(44100);
}

void NyPitchDetectorFFT::SetSampleRate(double rate)
{
    const auto binOf = [this](double hertz) {
        // Limited before the cast, so that low sample rates stay within the arrays. At 44100 Hz a
        // bin is about 10.77 Hz wide, and the search covers bins 4 to 184.
        return static_cast<int>(std::min<double>(hertz / binWidth, Bins - 1));
    };
    binWidth = std::max(rate, 1.0) / Size;
    lowBin = binOf(50);
    highBin = binOf(2000);
    previousPhase.fill(0);

    const double hopSeconds = Hop() / (binWidth * Size);
    holdFrames = static_cast<int>(RoundHalfUp(holdTime / hopSeconds));
    // With a hold, the result moves once in `holdFrames` frames, so the step grows by that number.
    // Speed 0.5 at 44100 Hz without a hold gives about 0.0585 decades.
    maxLogStep = speed < 1 ? hopSeconds * (20 * std::pow(speed, 4) + 0.01) * std::max(holdFrames, 1) : 0;
    frequency = candidate = 0;
    candidateCount = 0;
}

void NyPitchDetectorFFT::ProcessFrame(const float* spectrum)
{
    // Comes before the tests, even for quiet frames: the next estimate needs the phases from
    // exactly one hop ago.
    EstimateFrequencies(spectrum);
    // The default threshold of -1 leaves 1 as the limit; 0.01 would give 20.48.
    if (VectorMaximum(magnitudes.data(), Bins) < std::max(Bins * levelThreshold, 1.0))
        return;
    const int bin = FindPitchBin();
    if (bin < 1)
        return;
    const double found = trueFrequency[bin];
    if (found >= minFrequency && found <= maxFrequency && Confirm(found))
        SetFrequency(found);
}

void NyPitchDetectorFFT::EstimateFrequencies(const float* spectrum)
{
    constexpr double Turn = 2 * std::numbers::pi;
    const double advancePerBin = Turn * Hop() / Size;
    for (int k = lowBin; k < highBin; ++k) {
        const double phase = std::atan2(spectrum[2 * k + 1], spectrum[2 * k]);
        // What the phase advanced beyond a tone at the middle of bin k. Whole turns are lost in
        // it, so the remainder takes the nearest. At half overlap a bin counts pi: 440 Hz at 44100
        // lies at 40.867 bins, so bin 41 finds -0.133 pi and gets 440 Hz back.
        const double surplus = phase - std::exchange(previousPhase[k], phase) - k * advancePerBin;
        trueFrequency[k] = (k + std::remainder(surplus, Turn) / advancePerBin) * binWidth;
    }
    VectorMagnitude(magnitudes.data(), spectrum, Bins);
}

int NyPitchDetectorFFT::FindPitchBin() const
{
    Magnitudes work = magnitudes;
    FlattenFlanks(work);
    int lowest = FindLargest(work, lowBin, highBin);
    // Leaves out the bin next to the peak. Without a noticeable peak further down, the highest is
    // taken as it is.
    const bool hasPeakBelow =
        lowest - 1 > lowBin && work[FindLargest(work, lowBin, lowest - 1)] >= Noticeable * work[lowest];
    if (hasPeakBelow)
        lowest = WeighByHarmonics(work, lowest);

    // It may be the octave of a weaker fundamental.
    const int best = FindLargest(work, lowest, highBin);
    if (best < 2 * lowBin)
        return best;
    // The neighbours count too, since halving rounds down and the peak may lie beside it: 37 tries
    // 18, 19 and 17.
    for (const int half : {best / 2, best / 2 + 1, best / 2 - 1}) {
        if (half >= 0 && work[half] >= 0.1 * work[best])
            return half;
    }
    return best;
}

// Each bin becomes the product of its first four harmonics. Answers the lowest that is worth looking at.
int NyPitchDetectorFFT::WeighByHarmonics(Magnitudes& work, int peak) const
{
    constexpr int LastHarmonic = 4;
    // Starts again from the full magnitudes, as harmonics may fall on the flanks that were
    // flattened.
    work = magnitudes;
    int lowest = peak;
    for (int k = peak - 1; k >= lowBin; --k) {
        if (work[k] >= Noticeable * magnitudes[peak])
            lowest = k;
        else
            work[k] = 0;
    }
    for (int k = lowest; k < Bins; ++k) {
        // Multiplies by `magnitudes`, as `work` changes on the way. A bin whose fourth harmonic
        // lies beyond the spectrum becomes 0.
        for (int harmonic = 2; harmonic <= LastHarmonic; ++harmonic)
            work[k] *= LastHarmonic * k < Bins ? magnitudes[harmonic * k] : 0;
    }
    return lowest;
}

// Whether the pitch has stayed within a third for long enough.
bool NyPitchDetectorFFT::Confirm(double found)
{
    if (holdFrames <= 0)
        return true;
    // Compared with the last frame's pitch, so a slow glide passes. With two hold frames, the
    // first sighting sets the count to 2, the next makes it 1, and the third confirms and starts
    // the count again.
    const bool isNear = found >= 0.8 * candidate && found <= 1.25 * candidate;
    candidate = found;
    if (isNear && --candidateCount > 0)
        return false;
    candidateCount = holdFrames;
    return isNear;
}

void NyPitchDetectorFFT::SetFrequency(double found)
{
    // The limit is a ratio, so it is the same musical interval at every pitch. With 0.0585
    // decades, a leap from 440 to 880 Hz gets to about 503 at first. The first pitch found is
    // taken at once.
    const double ratio = std::pow(10, maxLogStep);
    frequency =
        maxLogStep > 0 && frequency >= 1 ? std::clamp(found, frequency / ratio, frequency * ratio) : found;
}
