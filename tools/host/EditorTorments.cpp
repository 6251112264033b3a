/*
 * Loads a plug-in library as a host would and checks that its editor survives rough treatment. A
 * Stage supplies a private X server and private settings, a PlayingPlugin feeds audio from a
 * second thread, and windows are opened, operated and destroyed in several orders. Each
 * expectation goes into a Verdict, which the three entry points return as a bool at the end. Many
 * checks are wrapped in Soon, because the server and the threads of the plug-in need a moment to
 * catch up.
 */
#include "tests/support/SettingsFolder.h"
#include "tests/support/Soon.h"
#include "tests/support/XServer.h"
#include "tools/host/RandomUser.h"
#include "tools/host/Torments.h"

#include <thread>

#include <malloc.h>

namespace {

using namespace std::chrono_literals;

constexpr Standard Standards[] = {Standard::Vst2, Standard::Vst3};
enum class Ending { Closed, Deleted, ParentDestroyed };

// A server and settings of its own. No menu can start another program from here.
struct Stage {
    XServer server;
    NyXcbConnection watcher;
    const SettingsFolder folder;
    const ScopedVariable home{"HOME", folder / ""};
    const ScopedVariable programs{"PATH", folder / ""};
};

// A plug-in whose audio runs while the object lives.
class PlayingPlugin {
public:
    // The thread starts after Start has returned, since it calls Process at once. It keeps a
    // reference to the verdict, which therefore has to outlive this object.
    PlayingPlugin(const PluginLibrary& library, Standard standard, Verdict& verdict)
        : plugin(OpenPlugin(library, standard))
    {
        plugin->Start(48000, LongestBlock);
        audio = std::jthread([this, &verdict](std::stop_token stop) { Play(stop, verdict); });
    }
    ~PlayingPlugin()
    {
        // Assigning an empty thread requests a stop and joins the old one. Only then is Stop
        // called, so that it cannot overlap with Process.
        audio = {};
        plugin->Stop();
    }

    const std::unique_ptr<HostedPlugin> plugin;
    // Counted by the audio thread and read by others as a sign that audio is still running, hence
    // atomic.
    std::atomic<int> blocks = 0;

private:
    void Play(const std::stop_token& stop, Verdict& verdict)
    {
        constexpr unsigned FirstParameters = 8; // so few, so that each is set again and again
        // Belongs to this thread alone, so no generator is shared between threads.
        Random random;
        const auto block = std::make_unique<Block>();
        for (; !stop.stop_requested(); ++blocks) {
            block->Fill(random);
            // Values go from 0 to 1 in steps of a tenth, as random() % 11 gives 0 to 10.
            plugin->SetParameter(
                static_cast<int>(random() % FirstParameters), static_cast<float>(random() % 11) / 10);
            plugin->SendController(static_cast<int>(random() % 128), static_cast<int>(random() % 128));
            plugin->Process(block->inputs.data(), block->outputs.data(), block->count);
            // The user may have chosen the channel mode "L+R-".
            verdict.Expect(block->IsUnchanged() || block->IsUnchanged(true), "every block leaves as it came");
            std::this_thread::sleep_for(10ms);
        }
    }

    std::jthread audio;
};

bool ShowsNoWindow(NyXcbConnection& server)
{
    // A window may vanish between the listing and the question. Then the reply is null, and the
    // window counts as not shown.
    return std::ranges::none_of(ListChildren(server, server.screen.root), [&](xcb_window_t id) {
        const NyXcbRecord state(
            xcb_get_window_attributes_reply(server, xcb_get_window_attributes(server, id), nullptr));
        return state && state->map_state == XCB_MAP_STATE_VIEWABLE;
    });
}

bool IsPointerFree(NyXcbConnection& server)
{
    // The server grants a grab only when no other client holds one, so success means that the
    // pointer is free. The release is sent before the reply is read, so that the test holds the
    // pointer for as short a time as it can.
    const auto request = xcb_grab_pointer(server, false, server.screen.root, 0, XCB_GRAB_MODE_ASYNC,
        XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_CURRENT_TIME);
    xcb_ungrab_pointer(server, XCB_CURRENT_TIME);
    const NyXcbRecord reply(xcb_grab_pointer_reply(server, request, nullptr));
    return reply && reply->status == XCB_GRAB_STATUS_SUCCESS;
}

bool HasPicture(EditorWindow& window)
{
    // Handles waiting events first, so that the picture is up to date. Then the middle row is
    // compared with its own first pixel: a row of 600 equal pixels counts as unpainted, one
    // differing pixel is enough for a picture.
    window.Serve(0);
    const NyBitmap picture = window.TakePicture();
    const NyColor* const row = picture.Row(picture.Height() / 2);
    return std::ranges::count(row, row + picture.Width(), *row) < picture.Width();
}

class EditorTorment {
public:
    explicit EditorTorment(const std::string& path)
        : library(path)
    {
    }

    // While the server stands still, the GUI thread is stuck in a picture.
    void PlayWhileNothingCanBePainted(Standard standard)
    {
        PlayingPlugin playing(library, standard, verdict);
        EditorWindow window(*playing.plugin, "Frozen");
        // The editor has to have painted before the server is frozen, otherwise the test would
        // begin with a window that is still being set up.
        verdict.Expect(Soon([&] { return HasPicture(window); }), "the editor paints");
        stage.server.Freeze(true);
        // The audio thread sleeps 10 ms after each block, so 150 blocks take at least 1.5 seconds.
        // That is long enough to show that it does not depend on the stuck GUI thread.
        const int enough = playing.blocks + 150;
        verdict.Expect(Soon([&] { return playing.blocks > enough; }), "the audio waits for no picture");
        verdict.Expect(playing.plugin->LoadState(playing.plugin->SaveState()), "states wait for no picture");
        // Must come before the end of the function, because the window is destroyed there and
        // needs a server that answers.
        stage.server.Freeze(false);
    }

    void PlayRound(Standard standard, Ending ending, std::chrono::duration<double> time)
    {
        // Plug-in and window are optionals, so that each ending can destroy them in its own order.
        std::optional<PlayingPlugin> playing(std::in_place, library, standard, verdict);
        std::optional<EditorWindow> window(std::in_place, *playing->plugin, "Tormented");
        RandomUser user(*window, *playing->plugin, random);
        {
            // The seed is drawn here, on the calling thread, so the member random is not used by
            // two threads. At the end of this scope the thread is stopped and joined, hence nobody
            // else uses the plug-in when the ending begins.
            const std::jthread session([&, seed = random()](std::stop_token stop) {
                ChangeSession(*playing->plugin, Random(seed), stop);
            });
            for (const auto end = Clock::now() + time; Clock::now() < end; window->Serve(4))
                user.Act();
        }
        // Leaves something open on purpose, so that the ending has to deal with it.
        verdict.Expect(user.OpenMenuOrDialog(), "the caption opens a menu or a dialog");

        if (ending == Ending::ParentDestroyed) {
            window->DestroyEarly();
            verdict.Expect(
                Soon([&] { return ShowsNoWindow(stage.watcher); }), "its windows go with the parent");
        } else if (ending == Ending::Deleted) {
            // The window lets go of the plug-in before that is deleted, so that resetting the
            // window later does not reach a dead object.
            window->ForgetPlugin();
            playing.reset();
        }
        // For the ending Closed this is the whole ending: the plug-in is still playing while its
        // window goes.
        window.reset();
        verdict.Expect(Soon([&] { return ShowsNoWindow(stage.watcher); }), "no window outlives the editor");
        verdict.Expect(Soon([&] { return IsPointerFree(stage.watcher); }), "the pointer is let go");
    }

    Verdict verdict;

private:
    // What another thread of the host does meanwhile. Deleting an instance cancels dialogs, so it is rare.
    void ChangeSession(HostedPlugin& plugin, Random choice, const std::stop_token& stop)
    {
        // Filled before the loop, so that there is a state to load even when no saving has come
        // first.
        HostedPlugin::State kept = plugin.SaveState();
        std::optional<PlayingPlugin> other;
        for (; !stop.stop_requested(); std::this_thread::sleep_for(40ms)) {
            // Of twelve equally likely steps, 0 to 3 save, 4 and 5 load, 6 deletes the second
            // instance and 10 and 11 create one, as Vst2 and Vst3. The rest do nothing, and so do
            // 6, 10 and 11 when there is nothing to delete or an instance already exists.
            const auto step = choice() % 12;
            if (step < 4)
                kept = plugin.SaveState();
            else if (step < 6)
                verdict.Expect(plugin.LoadState(kept), "a plug-in takes its own state back");
            else if (step == 6 && other)
                other.reset();
            else if (step > 9 && !other)
                other.emplace(library, Standards[step % 2], verdict);
        }
    }

    // Stands before the library, so that display, HOME and PATH are set when the library is loaded
    // and until it has been closed.
    Stage stage;
    const PluginLibrary library;
    Random random;
};

// Half of the editors are new, half are opened again.
void OpenAndClose(const PluginLibrary& library, int times, Verdict& verdict)
{
    std::unique_ptr<HostedPlugin> plugin;
    for (int i = 0; i < times; ++i) {
        // Even rounds make a new instance, odd ones open the editor of the same instance again.
        // The standard changes every two rounds: 0 and 1 use Vst2, 2 and 3 use Vst3, 4 and 5 Vst2
        // again. The new instance is made before the old one is released, so the two exist
        // together for a moment.
        if (i % 2 == 0)
            plugin = OpenPlugin(library, Standards[i / 2 % 2]);
        EditorWindow window(*plugin, "Reopened");
        verdict.Expect(Soon([&] { return HasPicture(window); }), "the editor paints");
    }
}

// A sanitiser has a heap of its own, and looks for leaks itself.
std::size_t CountUsedBytes()
{
    // Large blocks are mapped separately and counted in hblkhd, so both numbers are needed for the
    // total.
    const struct mallinfo2 heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
}

} // namespace

bool TormentEditors(const std::string& path, double seconds)
{
    constexpr Ending Endings[] = {Ending::Closed, Ending::Deleted, Ending::ParentDestroyed};
    // Two standards with three endings make six rounds, so 60 seconds give each of them 10. The
    // time with the frozen server is not part of this.
    const std::chrono::duration<double> time(seconds / (std::size(Standards) * std::size(Endings)));
    EditorTorment torment(path);
    for (const Standard standard : Standards) {
        torment.PlayWhileNothingCanBePainted(standard);
        for (const Ending ending : Endings)
            torment.PlayRound(standard, ending, time);
    }
    // The counter is static and covers the calls of all instances, so it is looked at once, after
    // the last round.
    torment.verdict.Expect(
        HostedPlugin::callsOnWrongThreads == 0, "the host is called on its own threads only");
    return torment.verdict.IsGood();
}

bool OpenAndCloseEditors(const std::string& path, int times)
{
    constexpr std::size_t SpareBytes = 128 << 10; // what the allocator keeps at hand for its threads
    Stage stage;
    // Written before the library is loaded, so that the plug-in finds this style from the start.
    stage.folder.Write("Veltrane/Quellmere/Style.cfg", R"(<StyleConfiguration Style="Damaged"/>)");
    stage.folder.Write("Veltrane/NyTexturedStyles/Damaged.nyrf", "");
    Verdict verdict;
    std::thread([] {}).join(); // a sanitiser starts a thread of its own with the first one
    // Counted when the stage stands but no library is loaded, so that the later comparisons
    // contain only what the plug-in adds.
    const int threads = CountOwn("task");
    const int descriptors = CountOwn("fd");
    {
        const PluginLibrary library(path);
        // Four rounds open a new and a used editor of both standards. What is allocated only once
        // is then already in use and does not count as growth.
        OpenAndClose(library, 4, verdict);
        const std::size_t bytes = CountUsedBytes();
        OpenAndClose(library, times, verdict);
        // Growth has to stay below 131072 bytes in all. With 100 times, a loss of 2 KB per editor
        // gives 200 KB and is noticed, while 1 KB each would stay under the limit; more
        // repetitions make the test finer.
        verdict.Expect(CountUsedBytes() < bytes + SpareBytes, "no memory stays behind");
        // Checked while the library is still loaded, because the threads should end with the
        // instances and not only when the library is closed.
        verdict.Expect(
            Soon([&] { return CountOwn("task") == threads; }), "its threads end with the last plug-in");
        verdict.Expect(Soon([&] { return ListChildren(stage.watcher, stage.watcher.screen.root).empty(); }),
            "no window stays behind");
    }
    // Follows the inner block, whose end closes the library.
    verdict.Expect(CountOwn("fd") == descriptors, "no descriptor stays behind");
    verdict.Expect(!IsMapped(path), "the library leaves the process");
    return verdict.IsGood();
}

// Nothing of this is ever destroyed but the library's handle, which a host may close too early. The server
// ends with the process.
bool LeaveEditorOpen(const std::string& path)
{
    // The order of the members matters, since each initialiser uses those above it: the library
    // needs the path, the plug-in the library and the verdict, the window the plug-in.
    struct Host {
        const std::string path;
        XServer server{};
        Verdict verdict{};
        std::optional<PluginLibrary> library{path};
        PlayingPlugin playing{*library, Standard::Vst3, verdict};
        EditorWindow window{*playing.plugin, "Left open"};
    };
    // No destructor runs, not even at exit, because only the pointer is static and nothing deletes
    // the object. Audio and editor are therefore still alive when the process ends.
    static Host* const host = new Host{path};
    Random random;
    host->verdict.Expect(RandomUser(host->window, *host->playing.plugin, random).OpenMenuOrDialog(),
        "the caption opens a menu or a dialog");
    // Closes the handle of the host while the audio thread runs and a menu or a dialog is open. If
    // this removed the code from memory, the threads would continue in unmapped pages, so the
    // library has to stay mapped.
    host->library.reset();
    host->verdict.Expect(IsMapped(path), "the library stays while its threads run");
    return host->verdict.IsGood();
}
