/*
 * Makes, reads, writes and measures sounds that are kept as one vector of floats for each channel.
 * Samples are interleaved just for writing, behind a header that is laid out in memory exactly as
 * in the file, which holds on little-endian machines. The two measurements look at a single
 * channel, whose index the caller has to keep in range.
 */
#include "tools/host/Sound.h"

#include "analysis/NyLoudnessMeter.h"
#include "audiofiles/NyAudioSample.h"
#include "core/NyException.h"
#include "core/files/Paths.h"
#include "dsp/NySignalWindow.h"
#include "io/streams/NyStdFileStream.h"
#include "platform/vector/NyRealFFT.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace {

constexpr std::uint16_t WaveFloats = 3;

struct WaveDescription {
    std::uint16_t format;
    std::uint16_t channels;
    std::uint32_t sampleRate;
    std::uint32_t bytesPerSecond;
    std::uint16_t bytesPerFrame;
    std::uint16_t bitsPerSample;
};
// Packing the header doesn't reach into its members, so this one must be free of padding by
// itself.
static_assert(sizeof(WaveDescription) == 16);

// The size counts what follows the head, without its own 8 bytes.
struct ChunkHead {
    char id[4];
    std::uint32_t size;
};

// What stands before the samples. Formats other than whole numbers need the length as well.
struct [[gnu::packed]] WaveHead {
    // Counts the header alone, 58 - 8 = 50 bytes; WriteWave adds the samples.
    ChunkHead file = {{'R', 'I', 'F', 'F'}, sizeof(WaveHead) - sizeof(ChunkHead)};
    char kind[4] = {'W', 'A', 'V', 'E'};
    ChunkHead formatHead = {{'f', 'm', 't', ' '}, sizeof format + sizeof formatExtension};
    WaveDescription format{};
    std::uint16_t formatExtension = 0;
    ChunkHead lengthHead = {{'f', 'a', 'c', 't'}, sizeof length};
    // In frames, however many channels there are.
    std::uint32_t length = 0;
    ChunkHead data = {{'d', 'a', 't', 'a'}, 0};
};

} // namespace

Sound MakeTestSignal()
{
    constexpr double Frequencies[] = {440, 1000};
    constexpr double Peak = 0.25;
    constexpr int Seconds = 5;
    Sound sound;
    for (const double frequency : Frequencies) {
        std::vector<float>& channel = sound.channels.emplace_back(Seconds * sound.sampleRate);
        for (std::size_t i = 0; i < channel.size(); ++i) {
            // In periods, and computed anew from the index, so that rounding errors don't add up.
            const double phase = frequency * static_cast<double>(i) / sound.sampleRate;
            channel[i] = static_cast<float>(Peak * std::sin(2 * std::numbers::pi * phase));
        }
    }
    return sound;
}

Sound ReadSound(const std::string& path)
{
    NyAudioSample sample;
    sample.LoadFile(FromSystemPath(path), NyAudioSample::ExtensibleWav::Read);
    Sound sound{static_cast<int>(std::lround(sample.sampleRate)), {}};
    // Copies the samples, as those of the loaded file go when this function returns.
    for (int channel = 0; channel < sample.ChannelCount(); ++channel)
        sound.channels.emplace_back(sample.Channel(channel), sample.Channel(channel) + sample.SampleCount());
    return sound;
}

void WriteWave(const std::string& path, const Sound& sound)
{
    const auto channels = static_cast<std::uint16_t>(sound.channels.size());
    const auto rate = static_cast<std::uint32_t>(sound.sampleRate);
    const auto frameSize = static_cast<std::uint16_t>(channels * sizeof(float));
    std::vector<float> samples;
    // Goes frame by frame, as WAV wants it. Length() is that of the first channel, so the others
    // must not be shorter.
    for (std::size_t i = 0; i < static_cast<std::size_t>(sound.Length()); ++i) {
        for (const std::vector<float>& channel : sound.channels)
            samples.push_back(channel[i]);
    }
    const std::size_t size = samples.size() * sizeof(float);
    const NyString name = FromSystemPath(path);
    // The sizes in the header have 32 bits. This is checked before the file is opened, so a sound
    // that is too long leaves an existing file alone.
    if (size > std::numeric_limits<std::uint32_t>::max() - sizeof(WaveHead))
        throw NyException("The sound is too long for WAV file \"{0}\".", name);

    WaveHead head;
    head.format = {WaveFloats, channels, rate, rate * frameSize, frameSize, 32};
    head.length = static_cast<std::uint32_t>(sound.Length());
    head.data.size = static_cast<std::uint32_t>(size);
    head.file.size += head.data.size;
    NyStdFileStream file(name, NyStdFileStream::OpenCreate);
    file.Write(&head, sizeof head);
    file.Write(samples.data(), size);
    file.Close();
}

double MeasureLoudness(const Sound& sound, int channel)
{
    constexpr double Reference = -23;
    NyLoudnessMeter meter(NyLoudnessMeter::Integrated);
    meter.Setup(sound.sampleRate, 1);
    const float* const samples = sound.channels[static_cast<std::size_t>(channel)].data();
    meter.Process(&samples, sound.Length());
    // The meter's answer is relative to -23 LUFS: a reading of 0 becomes -23.
    return Reference + meter.GetLoudness();
}

double FindStrongestFrequency(const Sound& sound, int channel)
{
    // At 48000 Hz the bins of this transform are about 1.46 Hz apart.
    constexpr int Size = 1 << 15;
    NySignalWindow window;
    window.Generate(Size, NySignalWindow::Hann);
    NyRealFFT transform(Size);

    std::vector<float> samples = sound.channels[static_cast<std::size_t>(channel)];
    // Fills up with zeros to whole blocks. A length that is already a multiple gets one more block
    // of silence, and an empty channel gets its first, so there is at least one to transform.
    samples.resize((samples.size() / Size + 1) * Size);
    std::vector<float> power(Size / 2);
    std::vector<double> sum(Size / 2);
    for (std::size_t start = 0; start < samples.size(); start += Size) {
        transform.PowerSpectrum(samples.data() + start, window.Values(), power.data());
        // Adding the power of all blocks finds the tone that is strongest over the whole length,
        // not in a single moment.
        std::transform(sum.begin(), sum.end(), power.begin(), sum.begin(), std::plus());
    }
    // The signal lies between the bins, nearer to the stronger neighbour.
    const auto strongest = std::max_element(sum.begin() + 1, sum.end() - 1);
    // The search leaves out the first and the last bin, so both neighbours exist.
    const double around = strongest[-1] + strongest[0] + strongest[1];
    // Powers of 1, 4 and 3 give (3 - 1) / 8, a quarter of a bin upwards. Silence would divide by
    // zero; it gets no offset and ends as bin 1.
    const double offset = around > 0 ? (strongest[1] - strongest[-1]) / around : 0;
    return (static_cast<double>(strongest - sum.begin()) + offset) * sound.sampleRate / Size;
}
