#include "plugin/editor/NyGUIThread.h"

#include "core/NyGlobal.h"
#include "io/NyModule.h"
#include "plugin/NyAudioPlugin.h"

NyGUIThread& NyGUIThread::Global()
{
    static constinit NyGlobal<NyGUIThread> thread;
    return *thread;
}

NyGUIThread::NyGUIThread()
    : desktop([this] { return connect(); },
        [] { GuardEntrance("NyGUIThread::Thread", [] { NyEventProcessor::Global().ProcessEvents(); }); })
{
    mayGetStuck = true; // in a folder or in the X server
}

void NyGUIThread::AddPlugin()
{
    const NyLockGuard guard(lifeLock);
    ++pluginCount;
}

void NyGUIThread::StartFor(const NyEditorFactory& editors)
{
    const NyLockGuard guard(lifeLock);
    if (IsStarted())
        return;
    connect = editors.connect;
    desktop.Restart();
    Start();
}

int NyGUIThread::Thread()
{
    NyEventProcessor::Global().SetRunner([] { Global().desktop.Wake(); });
    RunDesktop();
    NyEventProcessor::Global().SetRunner(nullptr);
    if (pluginCount == 0) { // else the process ends, and the host may still call its plug-ins
        windows.reset();
        warningBoxes.reset();
        desktop.Disconnect();
    }
    return 0;
}

// Handlers are guarded, but the loop itself may fail too, such as for want of memory. Hosts wait for this
// thread, so it goes on.
void NyGUIThread::RunDesktop()
{
    constexpr int Pause = 10;
    const auto run = [this] { return desktop.Run(), true; };
    while (!GuardEntrance("NyGUIThread::Thread", false, run) && Sleep(Pause))
        desktop.Wake(); // the turn that failed may have left events behind
}

bool NyGUIThread::Call(
    const NyAudioPlugin& owner, const char* name, NyDesktop::Job job, When when, int timeout)
{
    return desktop.Call(
        &owner, [name, work = std::move(job)] { GuardEntrance(name, work); }, when, timeout);
}

std::unique_ptr<NyPluginEditor> NyGUIThread::CreateEditor(
    NyAudioPlugin& plugin, const NyEditorFactory& editors)
{
    if (!warningBoxes && editors.createWarningBoxes)
        warningBoxes = editors.createWarningBoxes(desktop);
    if (!windows)
        windows = editors.createWindows(desktop);
    return editors.createEditor(plugin);
}

void NyGUIThread::DeletePlugin(std::unique_ptr<NyAudioPlugin> plugin)
{
    {
        const NyLockGuard guard(lifeLock);
        if (!IsStarted())
            plugin.reset();
    }
    if (plugin && !DeleteInJob(plugin.release())) {
        [[maybe_unused]] static const auto* const needed = new NyModuleHold(); // by the plug-in that stays
        return;
    }

    const NyLockGuard guard(lifeLock);
    if (--pluginCount == 0)
        StopAndWait();
}

// False when the end of the process has stopped the thread: the job never runs, and the plug-in stays. The
// thread may be stuck then, so nobody waits for it.
bool NyGUIThread::DeleteInJob(NyAudioPlugin* plugin)
{
    desktop.DropJobs(plugin);
    const auto job = [this, plugin] {
        plugin->editor.Destroy();
        desktop.DropJobs(plugin); // what the editor has asked for meanwhile
        delete plugin;
    };
    return desktop.Call(this, job, When::OutsideHandlers, NyDesktop::Forever);
}

NyPluginHolder::NyPluginHolder(std::unique_ptr<NyAudioPlugin> heldPlugin)
    : plugin(heldPlugin.release())
{
    NyGUIThread::Global().AddPlugin();
}

NyPluginHolder::~NyPluginHolder()
{
    NyGUIThread::Global().DeletePlugin(std::unique_ptr<NyAudioPlugin>(plugin));
}
