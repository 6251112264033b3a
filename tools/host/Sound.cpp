#include "tools/host/Sound.h"

#include "analysis/NyLoudnessMeter.h"
#include "analysis/dsp/NySignalWindow.h"
#include "core/NyException.h"
#include "platform/vector/NyRealFFT.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <iterator>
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
    if (!IsReadable(description))
        throw NyException::InvalidContents("The sound has a form that is not read here.");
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

template <class Record>
void Write(std::ofstream& file, const Record& record)
{
    file.write(reinterpret_cast<const char*>(&record), sizeof record);
}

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
    std::ifstream file(path, std::ios::binary);
    if (!file)
        throw NyException("Could not open file \"{0}\".", NyString::FromUTF8(path));
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    if (bytes.size() < 12 || bytes.compare(0, 4, "RIFF") != 0 || bytes.compare(8, 4, "WAVE") != 0)
        throw NyException::InvalidContents("This is no WAV file.");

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
            return TakeSamples(description, data, size);
        }
        position += size + size % 2;
    }
    throw NyException::InvalidContents("The WAV file holds no sound.");
}

void WriteWave(const std::string& path, const Sound& sound)
{
    const auto channels = static_cast<std::uint16_t>(sound.channels.size());
    const auto rate = static_cast<std::uint32_t>(sound.sampleRate);
    const auto frameSize = static_cast<std::uint16_t>(channels * sizeof(float));
    const auto dataSize = static_cast<std::uint32_t>(sound.Length()) * frameSize;
    const WaveDescription description{WaveFloats, channels, rate, rate * frameSize, frameSize, 32};

    std::ofstream file(path, std::ios::binary);
    Write(file, ChunkHead{{'R', 'I', 'F', 'F'}, dataSize + 36});
    file.write("WAVE", 4);
    Write(file, ChunkHead{{'f', 'm', 't', ' '}, sizeof description});
    Write(file, description);
    Write(file, ChunkHead{{'d', 'a', 't', 'a'}, dataSize});
    for (std::size_t i = 0; i < static_cast<std::size_t>(sound.Length()); ++i) {
        for (const std::vector<float>& channel : sound.channels)
            Write(file, channel[i]);
    }
    file.close();
    if (!file)
        throw NyException("Could not write file \"{0}\".", NyString::FromUTF8(path));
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
