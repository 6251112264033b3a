/*
 * Reads the command line, runs one command of the small plug-in host and turns its outcome into an
 * exit code: 0 for success, 1 for a failed trial or a caught exception, 2 with the usage text for
 * a line that fits no command. The play command is worked out here, by PlayThroughBoth and Play,
 * which push a sound through the plug-in block by block and measure the result. The show command
 * and the trials are handed on, with their words turned into options or numbers.
 */
#include "core/NyException.h"
#include "tools/host/HostedPlugin.h"
#include "tools/host/Show.h"
#include "tools/host/Sound.h"
#include "tools/host/Torments.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr char Usage[] =
    "A small host for plug-in libraries. The editor, while a little song or one track for each file plays:\n"
    "    PluginHost show LIBRARY [OPTION...] [FILE...]\n"
    "        --vst2             as VST 2.4 instead of VST 3\n"
    "        --tracks N         so many, taken in turn from those that there are\n"
    "        --seconds N        ends by itself\n"
    "        --pictures FOLDER  writes a picture of each view instead, on an X server of its own\n"
    "    Space stops and starts. A line \"CONTROLLER VALUE\" on standard input is sent as MIDI.\n"
    "A sound runs through the plug-in as VST 2.4 and again as VST 3:\n"
    "    PluginHost play LIBRARY OUTPUT.wav [INPUT]\n"
    "Trials, which fail when the plug-in does:\n"
    "    PluginHost torment LIBRARY SECONDS\n"
    "    PluginHost reload LIBRARY TIMES\n"
    "    PluginHost leave LIBRARY\n"
    "    PluginHost torment-editor LIBRARY SECONDS\n"
    "    PluginHost reopen-editor LIBRARY TIMES\n"
    "    PluginHost leave-editor LIBRARY\n";

constexpr int BlockLength = 512;

void PrintBuses(const char* direction, const std::vector<HostedPlugin::Bus>& buses)
{
    std::printf("    %s:", direction);
    const char* separator = " ";
    for (const HostedPlugin::Bus& bus : buses) {
        std::printf("%s%s (%d)", separator, bus.name.c_str(), bus.channels);
        separator = ", ";
    }
    std::puts("");
}

void Print(const HostedPlugin::Description& plugin)
{
    std::printf("    %s by %s, %d parameters, latency %d samples\n", plugin.name.c_str(),
        plugin.vendor.c_str(), plugin.parameters, plugin.latency);
    PrintBuses("in", plugin.inputs);
    PrintBuses("out", plugin.outputs);
}

void Print(const Sound& sound)
{
    constexpr double Quietest = -70; // what is below does not count as sound
    // The text counts channels from 1, and a frequency is looked for only in a channel that is
    // loud enough.
    for (int i = 0; i < std::ssize(sound.channels); ++i) {
        const double loudness = MeasureLoudness(sound, i);
        if (loudness < Quietest)
            std::printf("    channel %d: too quiet or too short to measure\n", i + 1);
        else
            std::printf("    channel %d: %.1f LUFS, strongest at %.0f Hz\n", i + 1, loudness,
                FindStrongestFrequency(sound, i));
    }
}

std::size_t CountChannels(const std::vector<HostedPlugin::Bus>& buses)
{
    std::size_t count = 0;
    for (const HostedPlugin::Bus& bus : buses)
        count += static_cast<std::size_t>(bus.channels);
    return count;
}

// Channels that the plug-in does not have pass it by.
Sound Play(HostedPlugin& plugin, Sound input)
{
    const HostedPlugin::Description description = plugin.Describe();
    // Starting as a copy, the output keeps the input's samples in channels that the plug-in does
    // not write.
    Sound output = input;
    // Process needs an entry for each channel of the plug-in, and the loop sets one for each
    // channel of the sound, so the larger count is taken. A plug-in with four inputs gets a stereo
    // sound as two pointers and two nulls.
    std::vector<float*> inputs(std::max(CountChannels(description.inputs), input.channels.size()));
    std::vector<float*> outputs(std::max(CountChannels(description.outputs), input.channels.size()));
    plugin.Start(input.sampleRate, BlockLength);
    // For 1200 samples the blocks start at 0, 512 and 1024 and hold 512, 512 and 176; none is
    // longer than Start was told.
    for (int start = 0; start < input.Length(); start += BlockLength) {
        for (std::size_t i = 0; i < input.channels.size(); ++i) {
            inputs[i] = input.channels[i].data() + start;
            outputs[i] = output.channels[i].data() + start;
        }
        plugin.Process(inputs.data(), outputs.data(), std::min(BlockLength, input.Length() - start));
    }
    plugin.Stop();
    return output;
}

// Gives the largest absolute gap between two samples at the same place, 0 for identical sounds.
// The loops follow the shape of a, so b needs at least as many channels and samples.
double FindLargestDifference(const Sound& a, const Sound& b)
{
    double largest = 0;
    for (std::size_t channel = 0; channel < a.channels.size(); ++channel) {
        for (std::size_t i = 0; i < a.channels[channel].size(); ++i)
            largest = std::max<double>(largest, std::abs(a.channels[channel][i] - b.channels[channel][i]));
    }
    return largest;
}

void PlayThroughBoth(const char* path, const char* outputPath, const char* inputPath)
{
    // Declared before the plug-ins, so that the library is unloaded only after they are gone.
    const PluginLibrary library(path);
    const Sound input = inputPath ? ReadSound(inputPath) : MakeTestSignal();
    Sound output = input;
    // The two run in series: VST 3 gets what VST 2.4 has put out. The input itself stays untouched
    // for the comparison at the end, which therefore covers both passes.
    for (const Standard standard : {Standard::Vst2, Standard::Vst3}) {
        std::puts(standard == Standard::Vst2 ? "VST 2.4" : "VST 3");
        const std::unique_ptr<HostedPlugin> plugin = OpenPlugin(library, standard);
        Print(plugin->Describe());
        output = Play(*plugin, std::move(output));
        Print(output);
    }
    WriteWave(outputPath, output);
    std::printf("The output is in %s. It differs from the input by %g at most.\n", outputPath,
        FindLargestDifference(input, output));
}

// Nothing for an option that there is not.
std::optional<ShowOptions> ReadShowOptions(std::span<char*> words)
{
    ShowOptions options;
    for (std::size_t i = 0; i < words.size(); ++i) {
        const std::string word = words[i];
        // An option without its value, such as "--tracks" as the last word, misses its own branch
        // and is refused like an unknown one. The ++i in the branches steps over the value, which
        // would otherwise count as a file.
        const bool hasValue = i + 1 < words.size();
        if (word == "--vst2")
            options.standard = Standard::Vst2;
        else if (word == "--tracks" && hasValue)
            options.trackCount = std::atoi(words[++i]);
        else if (word == "--seconds" && hasValue)
            options.seconds = std::atof(words[++i]);
        else if (word == "--pictures" && hasValue)
            options.pictureFolder = words[++i];
        else if (word.starts_with('-'))
            return std::nullopt;
        else
            options.files.push_back(word);
    }
    return options;
}

} // namespace

int main(int count, char** arguments)
{
    // A count above 2 means that arguments[2] exists and that arguments + 3 is at most the end, so
    // the range of options may be empty but is valid.
    const std::string command = count > 2 ? arguments[1] : "";
    try {
        if (const auto options =
                command == "show" ? ReadShowOptions({arguments + 3, arguments + count}) : std::nullopt) {
            Show(arguments[2], *options);
            return 0;
        }
        if (command == "play" && (count == 4 || count == 5)) {
            PlayThroughBoth(arguments[2], arguments[3], count == 5 ? arguments[4] : nullptr);
            return 0;
        }
        // The trials return true when they succeed, while a shell takes 0 for success.
        if (command == "torment" && count == 4)
            return TormentPlugins(arguments[2], std::atof(arguments[3])) ? 0 : 1;
        if (command == "reload" && count == 4)
            return LoadAndUnload(arguments[2], std::atoi(arguments[3])) ? 0 : 1;
        if (command == "leave" && count == 3) {
            PlayForEver(arguments[2]);
            return 0;
        }
        if (command == "torment-editor" && count == 4)
            return TormentEditors(arguments[2], std::atof(arguments[3])) ? 0 : 1;
        if (command == "reopen-editor" && count == 4)
            return OpenAndCloseEditors(arguments[2], std::atoi(arguments[3])) ? 0 : 1;
        if (command == "leave-editor" && count == 3)
            return LeaveEditorOpen(arguments[2]) ? 0 : 1;
    } catch (const std::runtime_error& failure) {
        std::fprintf(stderr, "%s\n", failure.what());
        return 1;
    } catch (const NyException& failure) {
        std::fprintf(stderr, "%s\n", failure.message.ToUTF8String().c_str());
        return 1;
    }
    std::fputs(Usage, stderr);
    return 2;
}
