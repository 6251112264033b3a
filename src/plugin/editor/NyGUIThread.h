#pragma once

#include "core/threads/NyThread.h"
#include "platform/window/NyDesktop.h"
#include "plugin/editor/NyPluginEditor.h"

// The one thread of the library that touches windows and controls, and runs the posted events. It lives from
// the first editor until the last plug-in goes. Menus and dialogs are nested loops, which is why no thread of
// the host is borrowed for it.
//
// Four rules keep it from deadlock. It never calls the host. Only a host's thread waits for it, holding no
// lock of ours. It holds no lock of a plug-in across a nested loop. No handler waits long.
class NyGUIThread final : private NyThread {
public:
    using When = NyDesktop::When;

    static NyGUIThread& Global();
    NyGUIThread();
    ~NyGUIThread() override { StopAndWait(); }

    // These three on a host's thread.
    void AddPlugin();
    // Before any Call; nothing when it runs.
    void StartFor(const NyEditorFactory& editors);
    // While the thread runs it does this itself, outside handlers: the parts of a plug-in receive events.
    void DeletePlugin(std::unique_ptr<NyAudioPlugin> plugin);

    // See NyDesktop::Call. The job may throw. Those of a plug-in that goes are dropped.
    bool Call(const NyAudioPlugin& owner, const char* name, NyDesktop::Job job, When when, int timeout);

    // These two on the thread itself.
    std::unique_ptr<NyPluginEditor> CreateEditor(NyAudioPlugin& plugin, const NyEditorFactory& editors);
    std::uint8_t GetInputModifiers() { return desktop.Pointer().modifiers; }

private:
    int Thread() override;
    void WakeForStop() override { desktop.Stop(); }
    void RunDesktop();
    bool DeleteInJob(NyAudioPlugin* plugin);

    NyLock lifeLock; // of starting and stopping; the thread itself never takes it
    std::atomic<int> pluginCount{0};
    std::unique_ptr<NyDisplay> (*connect)() = nullptr;
    NyDesktop desktop; // outlives the thread, since anybody may wake it at any time
    std::unique_ptr<NyObject> warningBoxes;
    std::unique_ptr<NyObject> windows;
};

// Owns a plug-in for the adapter of a host.
class NyPluginHolder {
public:
    explicit NyPluginHolder(std::unique_ptr<NyAudioPlugin> heldPlugin);
    NyPluginHolder(const NyPluginHolder&) = delete;
    NyPluginHolder& operator=(const NyPluginHolder&) = delete;
    ~NyPluginHolder();

    NyAudioPlugin* operator->() const { return plugin; }
    NyAudioPlugin& operator*() const { return *plugin; }

private:
    NyAudioPlugin* const plugin;
};
