/*
 * Draws the waveform of an audio sample into a bitmap, all channels over one another. When the
 * view holds more samples than the picture has pixels along the time, each pixel gets a stroke
 * from the lowest to the highest sample; otherwise a line runs from sample to sample. The strokes
 * take their extremes from NyAudioPeaks, which measures whole blocks once so that a wide view need
 * not scan every sample. Softening follows after the last channel.
 */
#include "graphs/AudioImage.h"

#include "audiofiles/NyAudioSample.h"
#include "core/NyException.h"
#include "raster/NyRasteriser.h"

namespace {

constexpr std::uint8_t TraceAlpha = 240;
constexpr float Softening = 0.2F;

// 1 at full level, and 0 from so many decibels below it.
double ToDecibelShare(double magnitude, double range)
{
    // A magnitude of 0.1 is 20 decibels down, which leaves about 0.78 of a range of 90. The
    // logarithm of 0 is minus infinity, and the maximum turns that into 0.
    return std::max(1 + 20 * std::log10(magnitude) / range, 0.0);
}

double ToScale(double value, NyAmplitudeScale scale)
{
    switch (scale) {
    case NyAmplitudeScale::Linear:
        break;
    case NyAmplitudeScale::Magnitude:
        return std::abs(value);
    case NyAmplitudeScale::Power:
        return value * value;
    case NyAmplitudeScale::Decibels90:
        return ToDecibelShare(std::abs(value), 90);
    case NyAmplitudeScale::Decibels120:
        return ToDecibelShare(std::abs(value), 120);
    }
    return value;
}

// Draws the channels of one picture. It thinks along the time and across it, whichever way the picture lies.
class WaveformPainter {
public:
    WaveformPainter(const NyAudioPeaks& shown, NyBitmap& target, const NyAudioImageView& shownView)
        : audio(shown)
        , image(target)
        , view(shownView)
        , length(view.vertical ? image.Height() : image.Width())
        , breadth(view.vertical ? image.Width() : image.Height())
        , count(view.last - view.first + 1)
    {
    }

    void Draw(int channel, NyColor color)
    {
        if (count > length)
            DrawExtremes(channel, color);
        else if (count > 0)
            DrawLine(audio.sample.Channel(channel) + view.first, color);
    }

private:
    int Across(float value) const
    {
        // Pixels count down from the upper end of the range. Between -1 and 1 on a linear scale,
        // 0.5 lies at pixel 25 of 100.
        const double belowTop = view.amplitudes.high - ToScale(value, view.scale);
        return TruncateToPixel(belowTop * breadth / view.amplitudes.Length());
    }

    NyRasteriser::Point PointAt(int along, int across) const
    {
        return view.vertical ? NyRasteriser::Point{across, along} : NyRasteriser::Point{along, across};
    }

    // From sample to sample.
    void DrawLine(const float* samples, NyColor color)
    {
        NyRasteriser rasteriser(image);
        color.alpha = TraceAlpha;
        // A single sample becomes a level line over the whole length; the division by count - 1
        // below would fail for it.
        if (count == 1) {
            const int across = Across(samples[0]);
            return rasteriser.Line(PointAt(0, across), PointAt(length, across), color, NyColorOp::Copy);
        }
        // LineTo continues from the current point, so the trace starts at half the breadth.
        image.currentPoint = PointAt(view.vertical ? length - 1 : 0, breadth / 2);
        for (std::int64_t i = 0; i < count; ++i) {
            // Spreads the samples evenly: 5 of them over 100 pixels lie at 0, 25, 50, 75 and 100.
            // In a vertical picture time runs from the bottom up. The 64-bit index keeps the
            // product from overflowing.
            const int along = static_cast<int>((view.vertical ? count - 1 - i : i) * length / (count - 1));
            rasteriser.LineTo(PointAt(along, Across(samples[i])), color, NyColorOp::Copy);
        }
    }

    // For each pixel of the time a stroke over all its samples, which touches the stroke before it.
    void DrawExtremes(int channel, NyColor color)
    {
        const auto sampleAt = [this](std::int64_t pixel) {
            // Each pixel ends where the next begins, so no sample is skipped, and with more
            // samples than pixels none is without one. For 250 samples on 100 pixels, pixel 0
            // covers 0 and 1, and pixel 1 covers 2 to 4.
            return view.first + static_cast<int>(pixel * count / length);
        };
        NyRasteriser rasteriser(image);
        NyVectorRange previous{0, 0};
        for (int pixel = 0; pixel < length; ++pixel) {
            const NyVectorRange own = audio.GetExtremes(channel, sampleAt(pixel), sampleAt(pixel + 1));
            // Stretches the stroke to meet the one before: after 0.1 to 0.3, samples from 0.5 to
            // 0.8 are drawn from 0.3 up. The next stroke is compared with this stretched one.
            const float low = std::min(std::max(-1.0F, own.minimum), previous.maximum);
            const float high = std::max(std::min(1.0F, own.maximum), previous.minimum);
            previous = {low, high};

            // The other scales drop the sign, so a stroke through zero must reach down to silence
            // instead of ending at the value of its low side. The louder side sets its top.
            const bool passesSilence = view.scale != NyAmplitudeScale::Linear && low < 0 && high > 0;
            const int from = Across(passesSilence ? std::max(-low, high) : high);
            const int to = passesSilence ? breadth - 1 : Across(low);
            if (view.vertical)
                rasteriser.ModulateHLineSetAlpha(from, length - 1 - pixel, to, color, TraceAlpha);
            else
                rasteriser.ModulateVLineSetAlpha(pixel, from, to, color, TraceAlpha);
        }
    }

    // The sizes below are initialized from the image and the view, so these must be declared
    // before them.
    const NyAudioPeaks& audio;
    NyBitmap& image;
    const NyAudioImageView& view;
    const int length; // in pixels
    const int breadth;
    const int count; // of the samples in view
};

} // namespace

NyAudioPeaks::NyAudioPeaks(const NyAudioSample& measured)
    : sample(measured)
    , channels(measured.ChannelCount())
{
    for (int channel = 0; channel < sample.ChannelCount(); ++channel) {
        // Only whole blocks are measured; GetExtremes reads the samples after the last one
        // directly.
        for (int block = 0; block < sample.SampleCount() / BlockSize; ++block) {
            const NyVectorRange range = VectorMinMax(sample.Channel(channel) + block * BlockSize, BlockSize);
            channels[channel].minima.push_back(range.minimum);
            channels[channel].maxima.push_back(range.maximum);
        }
    }
}

// Covers begin up to but not including end, which must lie after begin. With blocks of 100, the
// range 150 to 720 scans 150 to 199 and 700 to 719 and takes blocks 2 to 6 from the stored peaks.
NyVectorRange NyAudioPeaks::GetExtremes(int channel, int begin, int end) const
{
    const float* const samples = sample.Channel(channel);
    const int firstBlock = begin / BlockSize + 1;
    // Taking end - 1 keeps the tail from being empty when end lies on a block boundary.
    const int endBlock = (end - 1) / BlockSize;
    // No whole block lies between head and tail, so a direct scan is all that is needed.
    if (firstBlock >= endBlock)
        return VectorMinMax(samples + begin, end - begin);

    const NyVectorRange head = VectorMinMax(samples + begin, firstBlock * BlockSize - begin);
    const NyVectorRange tail = VectorMinMax(samples + endBlock * BlockSize, end - endBlock * BlockSize);
    const float minimum = VectorMinimum(&channels[channel].minima[firstBlock], endBlock - firstBlock);
    const float maximum = VectorMaximum(&channels[channel].maxima[firstBlock], endBlock - firstBlock);
    return {std::min({head.minimum, minimum, tail.minimum}), std::max({head.maximum, maximum, tail.maximum})};
}

void RenderAudioImage(const NyAudioPeaks& audio, NyBitmap& image, const NyAudioImageView& view)
{
    if (image.IsEmpty())
        throw NyException("Bitmap is not initialized.");
    // Without samples the picture stays as it was, and is not softened either.
    if (audio.sample.IsEmpty())
        return;

    WaveformPainter painter(audio, image, view);
    if (audio.sample.ChannelCount() == 1) {
        painter.Draw(0, NyColor::FromRGB(0, 0, 0, TraceAlpha));
    } else {
        for (int channel = 0; channel < audio.sample.ChannelCount(); ++channel)
            painter.Draw(channel, channel % 2 == 0 ? view.evenColor : view.oddColor);
    }
    image.Soften(Softening);
}
