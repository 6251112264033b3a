/*
 * Plays tracks through instances of a plug-in and shows the editor of the first. Session owns the
 * library, the tracks, a Channel for each instance and the audio thread that feeds them in step
 * with the clock. Meanwhile the calling thread runs the window, either until it is closed or its
 * time is up, or to write a picture of each view. The threads share the atomic isStopped and the
 * mailbox of controllers, which the window's side fills and the audio thread empties.
 */
#include "tools/host/Show.h"

#include "core/files/Paths.h"
#include "core/threads/NyMailbox.h"
#include "io/streams/NyMemoryStream.h"
#include "io/xml/NyXmlItem.h"
#include "tests/support/XServer.h"
#include "tools/host/EditorWindow.h"
#include "tools/host/Song.h"

#include <cstdio>
#include <filesystem>
#include <sstream>
#include <thread>

#include <poll.h>

namespace {

using Clock = std::chrono::steady_clock;

constexpr int BlockLength = 512;
// The period of the audio thread, not the length of a block: at 48000 Hz a block lasts 10.7 ms, so
// now and then a turn plays none.
constexpr auto BlockTime = std::chrono::milliseconds(10);

struct Controller {
    int number;
    int value;
};

// The standards have no other way to a setting that is no parameter.
void ChangeState(HostedPlugin& plugin, const NyString& key, const NyString& value)
{
    // The state is read as compressed XML; one attribute is set and the whole goes back.
    const HostedPlugin::State state = plugin.SaveState();
    NyMemoryStream stream;
    stream.AttachConstant(state.data(), state.size());
    NyXmlItem settings;
    settings.LoadCompressed(stream);
    settings.SetAttribute(key, value);
    stream.Clear();
    settings.SaveCompressed(stream);
    plugin.LoadState({stream.GetContent().begin(), stream.GetContent().end()});
}

// A track with its plug-in.
class Channel {
public:
    Channel(const PluginLibrary& library, Standard standard, const Track& track, const std::string& name)
        : plugin(OpenPlugin(library, standard))
        , sound(track.sound)
    {
        ChangeState(*plugin, "NameOverride", FromSystemPath(name));
        plugin->Start(sound.sampleRate, BlockLength);
    }
    ~Channel() { plugin->Stop(); }

    // A stopped song is silent, and goes on where it was.
    void PlayUntil(double seconds, bool isStopped)
    {
        // Plays the whole blocks that are due. At 48000 Hz and 0.02 seconds that is 960 samples:
        // the block up to 512 plays, the one up to 1024 waits.
        for (; static_cast<double>(played + BlockLength) <= seconds * sound.sampleRate;
             played += BlockLength) {
            std::array<float, BlockLength> left{};
            std::array<float, BlockLength> right{};
            const std::vector<float>& secondChannel = sound.channels[sound.channels.size() > 1 ? 1 : 0];
            // While the song is stopped, position stands still but played counts on, so that no
            // rush of blocks follows when it starts again. At its end the sound repeats, and the
            // remainder needs a length above 0.
            for (int i = 0; i < BlockLength && !isStopped; ++i, position = (position + 1) % sound.Length()) {
                left[i] = sound.channels[0][position];
                right[i] = secondChannel[position];
            }
            // The other six stay null, as channels that nobody connected. Input and output are the
            // same buffers, so the plug-in works in place.
            std::array<float*, 8> channels = {left.data(), right.data()};
            plugin->Process(channels.data(), channels.data(), BlockLength);
        }
    }

    const std::unique_ptr<HostedPlugin> plugin;

private:
    const Sound& sound;
    std::int64_t played = 0;
    int position = 0;
};

// All channels, and the thread that stands for a sound card.
class Session {
public:
    Session(const std::string& path, const ShowOptions& options, std::vector<Track> allTracks)
        : library(path)
        , tracks(std::move(allTracks))
    {
        const std::size_t count = options.trackCount > 0 ? options.trackCount : tracks.size();
        for (std::size_t i = 0; i < count; ++i) {
            const Track& track = tracks[i % tracks.size()];
            // With three tracks and eight channels, 3 to 5 repeat the tracks with " 2" after the
            // name, 6 and 7 with " 3".
            const std::string number = i < tracks.size() ? "" : " " + std::to_string(i / tracks.size() + 1);
            channels.push_back(
                std::make_unique<Channel>(library, options.standard, track, track.name + number));
        }
        // Starts last, when the list of channels is complete, as the thread walks through it
        // without a lock.
        audio = std::jthread([this](std::stop_token stop) { Play(stop); });
    }

    HostedPlugin& FirstPlugin() const { return *channels.front()->plugin; }

    std::atomic<bool> isStopped = false;
    NyMailbox<Controller, 256> controllers; // for the first plug-in

private:
    void Play(const std::stop_token& stop)
    {
        const Clock::time_point start = Clock::now();
        // This moves by fixed steps and not by the clock, so after a late turn the next ones do
        // not sleep until the thread has caught up.
        for (Clock::time_point now = start; !stop.stop_requested(); now += BlockTime) {
            std::this_thread::sleep_until(now);
            if (const auto controller = controllers.Take())
                FirstPlugin().SendController(controller->number, controller->value);
            for (const auto& channel : channels)
                channel->PlayUntil(std::chrono::duration<double>(now - start).count(), isStopped);
        }
    }

    // The order counts: members are destroyed from the last, so the thread is stopped and joined
    // first, then the plug-ins go, then the sounds that their channels refer to, and at last the
    // library with the plug-ins' code.
    const PluginLibrary library;
    const std::vector<Track> tracks;
    std::vector<std::unique_ptr<Channel>> channels;
    std::jthread audio;
};

// Names every file that cannot be read, and goes on with the others.
std::vector<Track> ReadTracks(const std::vector<std::string>& files)
{
    std::vector<Track> tracks;
    for (const std::string& file : files) {
        try {
            Sound sound = ReadSound(file);
            if (sound.Length() == 0)
                throw NyException("It holds no sound.");
            if (sound.channels.size() > 2)
                std::fprintf(stderr, "%s: Of its %zu channels the first two play.\n", file.c_str(),
                    sound.channels.size());
            tracks.push_back({std::filesystem::path(file).stem(), std::move(sound)});
        } catch (const NyException& failure) {
            std::fprintf(stderr, "%s: %s\n", file.c_str(), failure.message.ToUTF8String().c_str());
        }
    }
    if (tracks.empty())
        throw NyException("There is nothing to play.");
    return tracks;
}

// Never waits.
void ReadControllers(Session& session)
{
    pollfd input{STDIN_FILENO, POLLIN, 0};
    char lines[1024];
    // A read from the terminal by a background job would stop the process with SIGTTIN.
    const bool isInBackground = isatty(STDIN_FILENO) && tcgetpgrp(STDIN_FILENO) != getpgrp();
    const ssize_t size =
        !isInBackground && poll(&input, 1, 0) > 0 ? read(STDIN_FILENO, lines, sizeof lines) : 0;
    std::istringstream words(std::string(lines, std::max<ssize_t>(size, 0)));
    // "7 200" is sent as 7 and 127. The first word that is no number ends the reading, and what
    // follows it in the buffer is dropped.
    for (Controller controller{}; words >> controller.number >> controller.value;)
        session.controllers.Put(
            {std::clamp(controller.number, 0, 127), std::clamp(controller.value, 0, 127)});
}

void RunUntilClosed(Session& session, EditorWindow& window, double seconds)
{
    const auto end = Clock::now() + std::chrono::duration<double>(seconds);
    window.onSpace = [&] { session.isStopped = !session.isStopped; };
    while (!window.IsCloseRequested() && (seconds <= 0 || Clock::now() < end)) {
        window.Serve(40);
        ReadControllers(session);
    }
}

void WritePictures(Session& session, EditorWindow& window, const std::filesystem::path& folder)
{
    // In the order of the plug-in's modes, each with the time that it takes to fill.
    constexpr std::pair<const char*, int> Views[] = {
        {"spectrum", 2150}, {"sonogram", 6000}, {"collisions", 2000}, {"loudness", 3500}};
    std::filesystem::create_directories(folder);
    int mode = 0;
    for (const auto& [name, milliseconds] : Views) {
        ChangeState(session.FirstPlugin(), "Mode", NyString::FromInt64(mode++));
        // The audio thread plays on while the view fills; the four take 13.65 seconds together.
        window.Serve(milliseconds);
        const std::string path = folder / (name + std::string(".png"));
        window.TakePicture().SavePNGFile(FromSystemPath(path));
        std::puts(path.c_str());
    }
}

} // namespace

void Show(const std::string& library, const ShowOptions& options)
{
    // Has to run before the window connects to a display and, declared first, outlives it. The
    // session outlives the window too, whose destructor still closes the first plug-in's editor.
    std::optional<XServer> ownServer;
    if (!options.pictureFolder.empty())
        ownServer.emplace();
    Session session(library, options, options.files.empty() ? MakeSong() : ReadTracks(options.files));
    EditorWindow window(session.FirstPlugin(), session.FirstPlugin().Describe().name);
    if (ownServer)
        WritePictures(session, window, options.pictureFolder);
    else
        RunUntilClosed(session, window, options.seconds);
}
