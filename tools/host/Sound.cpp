#include "tools/host/Sound.h"

#include "analysis/NyLoudnessMeter.h"
#include "core/NyException.h"
#include "core/files/Paths.h"
#include "dsp/NySignalWindow.h"
#include "io/streams/NyStdFileStream.h"
#include "platform/vector/NyRealFFT.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <numbers>

namespace {

enum WaveFormat : std::uint16_t { WaveNumbers = 1, WaveFloats = 3, WaveExtensible = 0xFFFE };

struct WaveDescription {
    std::uint16_t format;
    std::uint16_t channels;
    std::uint32_t sampleRate;
    std::uint32_t bytesPerSecond;
    std::uint16_t bytesPerFrame;
    std::uint16_t bitsPerSample;
};
static_assert(sizeof(WaveDescription) == 16);

struct ChunkHead {
    char id[4];
    std::uint32_t size;
};

float ReadSample(const char* bytes, const WaveDescription& description)
{
    if (description.format == WaveFloats) {
        float value;
        std::memcpy(&value, bytes, sizeof value);
        return value;
    }
    std::int32_t value = 0; // the bytes there are become its highest ones
    const std::size_t size = description.bitsPerSample / 8;
    std::memcpy(reinterpret_cast<char*>(&value) + sizeof value - size, bytes, size);
    return static_cast<float>(value / 2147483648.0);
}

bool IsReadable(const WaveDescription& description)
{
    const int bits = description.bitsPerSample;
    const bool isKnown = description.format == WaveFloats
        ? bits == 32
        : description.format == WaveNumbers && (bits == 16 || bits == 24 || bits == 32);
    return isKnown && description.channels > 0 && description.sampleRate > 0
        && description.bytesPerFrame == description.channels * bits / 8;
}

Sound TakeSamples(const WaveDescription& description, const char* data, std::size_t size)
{
    Sound sound{static_cast<int>(description.sampleRate), {}};
    sound.channels.resize(description.channels);
    const std::size_t sampleSize = description.bitsPerSample / 8;
    for (const char* const end = data + size / description.bytesPerFrame * description.bytesPerFrame;
         data < end;) {
        for (std::vector<float>& channel : sound.channels) {
            channel.push_back(ReadSample(data, description));
            data += sampleSize;
        }
    }
    return sound;
}

// What stands before the samples. Formats other than whole numbers need the length as well.
struct [[gnu::packed]] WaveHead {
    ChunkHead file = {{'R', 'I', 'F', 'F'}, sizeof(WaveHead) - sizeof(ChunkHead)};
    char kind[4] = {'W', 'A', 'V', 'E'};
    ChunkHead formatHead = {{'f', 'm', 't', ' '}, sizeof format + sizeof formatExtension};
    WaveDescription format{};
    std::uint16_t formatExtension = 0;
    ChunkHead lengthHead = {{'f', 'a', 'c', 't'}, sizeof length};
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
            const double phase = frequency * static_cast<double>(i) / sound.sampleRate;
            channel[i] = static_cast<float>(Peak * std::sin(2 * std::numbers::pi * phase));
        }
    }
    return sound;
}

Sound ReadWave(const std::string& path)
{
    const NyString name = FromSystemPath(path);
    const std::string bytes = NyStdFileStream(name, NyStdFileStream::OpenRead).ReadAll();
    if (bytes.size() < 12 || bytes.compare(0, 4, "RIFF") != 0 || bytes.compare(8, 4, "WAVE") != 0)
        throw NyException(NyError::Data, "File \"{0}\" is no WAV file.", name);

    WaveDescription description{};
    for (std::size_t position = 12; position + sizeof(ChunkHead) <= bytes.size();) {
        ChunkHead head;
        std::memcpy(&head, bytes.data() + position, sizeof head);
        position += sizeof head;
        const std::size_t size = std::min<std::size_t>(head.size, bytes.size() - position);
        const char* const data = bytes.data() + position;
        if (std::memcmp(head.id, "fmt ", 4) == 0 && size >= sizeof description) {
            constexpr std::size_t SubFormat = 24;
            std::memcpy(&description, data, sizeof description);
            if (description.format == WaveExtensible && size >= SubFormat + sizeof description.format)
                std::memcpy(&description.format, data + SubFormat, sizeof description.format);
        } else if (std::memcmp(head.id, "data", 4) == 0) {
            if (!IsReadable(description))
                throw NyException(NyError::Data,
                    "File \"{0}\" has samples of a kind that is not read here. Convert it to 16, 24 or 32 "
                    "bits.",
                    name);
            return TakeSamples(description, data, size);
        }
        position += size + size % 2;
    }
    throw NyException(NyError::Data, "File \"{0}\" holds no sound.", name);
}

void WriteWave(const std::string& path, const Sound& sound)
{
    const auto channels = static_cast<std::uint16_t>(sound.channels.size());
    const auto rate = static_cast<std::uint32_t>(sound.sampleRate);
    const auto frameSize = static_cast<std::uint16_t>(channels * sizeof(float));
    std::vector<float> samples;
    for (std::size_t i = 0; i < static_cast<std::size_t>(sound.Length()); ++i) {
        for (const std::vector<float>& channel : sound.channels)
            samples.push_back(channel[i]);
    }
    const std::size_t size = samples.size() * sizeof(float);
    const NyString name = FromSystemPath(path);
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
    return Reference + meter.GetLoudness();
}

double FindStrongestFrequency(const Sound& sound, int channel)
{
    constexpr int Size = 1 << 15;
    NySignalWindow window;
    window.Generate(Size, NySignalWindow::Hann);
    NyRealFFT transform(Size);

    std::vector<float> samples = sound.channels[static_cast<std::size_t>(channel)];
    samples.resize((samples.size() / Size + 1) * Size);
    std::vector<float> power(Size / 2);
    std::vector<double> sum(Size / 2);
    for (std::size_t start = 0; start < samples.size(); start += Size) {
        transform.PowerSpectrum(samples.data() + start, window.Values(), power.data());
        std::transform(sum.begin(), sum.end(), power.begin(), sum.begin(), std::plus());
    }
    // The signal lies between the bins, nearer to the stronger neighbour.
    const auto strongest = std::max_element(sum.begin() + 1, sum.end() - 1);
    const double around = strongest[-1] + strongest[0] + strongest[1];
    const double offset = around > 0 ? (strongest[1] - strongest[-1]) / around : 0;
    return (static_cast<double>(strongest - sum.begin()) + offset) * sound.sampleRate / Size;
}
