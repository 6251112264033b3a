#pragma once

#include "plugin/editor/HostKeys.h"
#include "plugin/editor/NyPluginEditor.h"

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <vector>

// A library in this process, for as long as the object lives.
class PluginLibrary {
public:
    explicit PluginLibrary(const std::string& path);
    PluginLibrary(const PluginLibrary&) = delete;
    PluginLibrary& operator=(const PluginLibrary&) = delete;
    ~PluginLibrary();

    template <class Function>
    Function* Get(const char* name) const
    {
        return reinterpret_cast<Function*>(Find(name));
    }

private:
    void* Find(const char* name) const;

    void* handle;
};

// A plug-in as a host uses it, whatever its standard. Whoever processes audio does so on one thread; states
// and texts may be asked for on another meanwhile. The editor belongs to the thread that has opened the
// plug-in.
class HostedPlugin {
public:
    struct Bus {
        std::string name;
        int channels;
    };
    struct Description {
        std::string name;
        std::string vendor;
        std::vector<Bus> inputs;
        std::vector<Bus> outputs;
        int parameters;
        int latency; // in samples
    };
    using State = std::vector<char>;

    virtual ~HostedPlugin() = default;

    virtual Description Describe() = 0;
    virtual std::string GetParameterText(int index) = 0;
    virtual void Start(double sampleRate, int longestBlock) = 0;
    virtual void Stop() = 0;

    // These count from the next block on.
    virtual void SetParameter(int index, float value) = 0;
    virtual void PlayNote(int note, bool isOn) = 0;
    virtual void SendController(int controller, int value) = 0; // on channel 1; both 0 to 127
    // All channels of all buses, one after the other. Null stands for a channel that nobody connected.
    virtual void Process(float** inputs, float** outputs, int count) = 0;

    virtual State SaveState() = 0;
    virtual bool LoadState(const State& state) = 0; // false when the plug-in refuses it

    // False when the plug-in has none, or cannot show it.
    virtual bool OpenEditor(NyWindowId parent) = 0;
    virtual void CloseEditor() = 0;
    // These while it is open.
    virtual void Idle() = 0;
    virtual NyEditorSize GetEditorSize() = 0;
    // Gives the size that the editor takes instead.
    virtual NyEditorSize ResizeEditor(NyEditorSize size) = 0;
    virtual bool PassKey(const HostKey& key) = 0;
    std::function<void(NyEditorSize)> onEditorResize = [](NyEditorSize) {};

    // Of all plug-ins: how often one has called the host on a thread on which it must not.
    inline static std::atomic<int> callsOnWrongThreads{0};
};

enum class Standard { Vst2, Vst3 };
std::unique_ptr<HostedPlugin> OpenPlugin(const PluginLibrary& library, Standard standard);
std::unique_ptr<HostedPlugin> OpenVst2Plugin(const PluginLibrary& library);
std::unique_ptr<HostedPlugin> OpenVst3Plugin(const PluginLibrary& library);
