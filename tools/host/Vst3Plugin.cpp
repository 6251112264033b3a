/*
 * Loads a VST 3 plug-in from a library and drives it through the HostedPlugin interface. The
 * component, processor and controller are three interfaces of one plug-in object, reached by
 * query. Parameter values and notes gather in queues between blocks, and the next Process hands
 * them over and empties the queues. Calls from the plug-in come back through the handler and the
 * frame, which check the calling thread. Start must come before Process, and OpenEditor before the
 * other editor calls that use the view.
 */
#include "core/NyException.h"
#include "tests/plugin/vst3/Vst3Host.h"
#include "tools/host/HostedPlugin.h"

#include <thread>

using namespace Steinberg;
using namespace Steinberg::Vst;

namespace {

// Turns a missing interface into an exception, so the constructor fails before initialize is
// called. Optional interfaces go through Query directly, as in SendController.
template <class Interface>
Reference<Interface> Require(FUnknown& object)
{
    Reference<Interface> found = Query<Interface>(object);
    if (!found)
        throw NyException("The plug-in lacks an interface that every VST 3 plug-in has.");
    return found;
}

std::string ToText(const char16_t* text)
{
    return NyString(text).ToUTF8String();
}

// Belongs to the thread that has made it.
class Handler final : public HostHandler {
public:
    Handler()
    {
        // Changes reported through this second object are counted by the same thread check.
        second.onChange = [this] { Hear(); };
    }
    tresult beginEdit(ParamID) override { return Hear(); }
    tresult performEdit(ParamID, double) override { return Hear(); }
    tresult endEdit(ParamID) override { return Hear(); }
    tresult restartComponent(std::int32_t) override { return Hear(); }

    tresult Hear() const
    {
        // The comparison adds 1 for a call from a foreign thread and 0 otherwise. The call itself
        // still succeeds, so the plug-in carries on and the host can read the total later.
        HostedPlugin::callsOnWrongThreads += std::this_thread::get_id() != thread;
        return kResultOk;
    }

private:
    // Initialised during construction, so it holds the id of the thread that creates the plug-in.
    const std::thread::id thread = std::this_thread::get_id();
};

class Vst3Plugin final : public HostedPlugin {
public:
    Vst3Plugin(std::string pluginName, std::string pluginVendor, Reference<IComponent> pluginComponent)
        : name(std::move(pluginName))
        , vendor(std::move(pluginVendor))
        , component(std::move(pluginComponent))
        , processor(Require<IAudioProcessor>(*component))
        , controller(Require<IEditController>(*component))
    {
        component->initialize(nullptr);
        controller->initialize(nullptr); // the same object again, as hosts do
        controller->setComponentHandler(&handler);
        frame.onResize = [this](int width, int height) {
            handler.Hear();
            onEditorResize({width, height});
        };
        // Buses are read only after initialize, because a VST 3 component sets them up there.
        inputs.FitTo(DescribeBuses(kInput));
        outputs.FitTo(DescribeBuses(kOutput));
    }
    ~Vst3Plugin() override
    {
        // The view goes first because it came from the controller. The two terminate calls then
        // mirror the initialize calls in reverse.
        view.reset();
        controller->terminate();
        component->terminate();
    }

    Description Describe() override
    {
        return {name, vendor, DescribeBuses(kInput), DescribeBuses(kOutput), controller->getParameterCount(),
            static_cast<int>(processor->getLatencySamples())};
    }
    std::string GetParameterText(int index) override
    {
        ParameterInfo info{};
        String128 text{};
        // The host counts parameters by index, but the plug-in addresses them by id, so the index
        // is translated first.
        controller->getParameterInfo(index, info);
        controller->getParamStringByValue(info.id, controller->getParamNormalized(info.id), text);
        return ToText(info.title) + ": " + ToText(text) + " " + ToText(info.units);
    }

    void Start(double sampleRate, int longestBlock) override
    {
        ProcessSetup setup{0, kSample32, longestBlock, sampleRate};
        // VST 3 wants the setup made while the component is inactive, so this precedes setActive.
        // Stop undoes the other two steps in reverse.
        processor->setupProcessing(setup);
        component->setActive(true);
        processor->setProcessing(true);
    }
    void Stop() override
    {
        processor->setProcessing(false);
        component->setActive(false);
    }

    void SetParameter(int index, float value) override
    {
        ParameterInfo info{};
        controller->getParameterInfo(index, info);
        // Nothing reaches the plug-in until the next Process. Setting one parameter twice before
        // that leaves two entries, in call order.
        newValues.emplace_back(info.id, std::vector<double>{value});
    }
    void PlayNote(int note, bool isOn) override
    {
        Event event{};
        event.type = isOn ? Event::kNoteOnEvent : Event::kNoteOffEvent;
        // The two structures order their fields differently: velocity is fourth in noteOn but
        // third in noteOff. The -1 means that the note has no id of its own.
        if (isOn)
            event.noteOn = {0, static_cast<std::int16_t>(note), 0, 0.8f, 0, -1};
        else
            event.noteOff = {0, static_cast<std::int16_t>(note), 0, -1, 0};
        events.addEvent(event);
    }
    void SendController(int number, int value) override
    {
        constexpr double LargestValue = 127;
        const Reference<IMidiMapping> mapping = Query<IMidiMapping>(*controller);
        ParamID id = 0;
        // A plug-in without a mapping, or without a parameter for this controller, ignores the
        // message. Otherwise 0 to 127 becomes 0 to 1, so 127 gives 1.0.
        if (mapping
            && mapping->getMidiControllerAssignment(0, 0, static_cast<std::int16_t>(number), id) == kResultOk)
            newValues.emplace_back(id, std::vector<double>{value / LargestValue});
    }
    void Process(float** inputChannels, float** outputChannels, int count) override
    {
        inputs.Connect(inputChannels);
        outputs.Connect(outputChannels);
        // The exchange leaves newValues empty, so each change is delivered in one block only.
        HostChanges changes(std::exchange(newValues, {}));
        ProcessData data{};
        data.numSamples = count;
        data.numInputs = static_cast<std::int32_t>(inputs.buffers.size());
        data.numOutputs = static_cast<std::int32_t>(outputs.buffers.size());
        data.inputs = inputs.buffers.data();
        data.outputs = outputs.buffers.data();
        data.inputParameterChanges = &changes;
        data.inputEvents = &events;
        processor->process(data);
        // Cleared only after process returns, since data points to these events during the call.
        events.events.clear();
    }

    State SaveState() override
    {
        HostStream stream;
        return component->getState(&stream) == kResultOk ? std::move(stream.bytes) : State();
    }
    bool LoadState(const State& state) override
    {
        HostStream stream(state);
        return component->setState(&stream) == kResultOk;
    }

    bool OpenEditor(NyWindowId parent) override
    {
        constexpr const char* Type = kPlatformTypeX11EmbedWindowID;
        view.reset(controller->createView("editor"));
        if (!view || view->isPlatformTypeSupported(Type) != kResultTrue)
            return false;
        // The frame is set before attaching, so the view already has it if it needs the host while
        // it opens.
        view->setFrame(&frame);
        // The X11 window id itself travels in the pointer argument, not the address of a variable.
        return view->attached(reinterpret_cast<void*>(std::uintptr_t{parent}), Type) == kResultOk;
    }
    void CloseEditor() override
    {
        view->removed();
        view->setFrame(nullptr);
        view.reset();
    }
    void Idle() override { frame.loop.FireTimers(); }
    NyEditorSize GetEditorSize() override
    {
        ViewRect rect{};
        view->getSize(&rect);
        return {rect.right - rect.left, rect.bottom - rect.top};
    }
    NyEditorSize ResizeEditor(NyEditorSize size) override
    {
        ViewRect rect{0, 0, size.width, size.height};
        // The view may alter the rectangle here, and onSize then gets the altered one. If 500 by
        // 300 is cut to 400 by 300, the caller gets 400 by 300 back.
        view->checkSizeConstraint(&rect);
        view->onSize(&rect);
        return {rect.right, rect.bottom};
    }
    bool PassKey(const HostKey& key) override
    {
        const auto pass = key.isDown ? &IPlugView::onKeyDown : &IPlugView::onKeyUp;
        return (*view.*pass)(
                   static_cast<char16_t>(key.character), static_cast<std::int16_t>(key.virtualKey), 0)
            == kResultTrue;
    }

private:
    struct Channels {
        void FitTo(const std::vector<Bus>& buses)
        {
            buffers.clear();
            for (const Bus& bus : buses)
                buffers.push_back({bus.channels, 0, nullptr});
        }
        // Splits one flat array of channel pointers among the buses in order. With buses of 2 and
        // 1 channels, the first gets entries 0 and 1, the second entry 2. The array must cover the
        // channels of all buses.
        void Connect(float** channels)
        {
            for (AudioBusBuffers& bus : buffers) {
                bus.channelBuffers32 = channels;
                channels += bus.numChannels;
            }
        }

        std::vector<AudioBusBuffers> buffers;
    };

    std::vector<Bus> DescribeBuses(BusDirections direction)
    {
        std::vector<Bus> buses;
        for (int i = 0; i < component->getBusCount(kAudio, direction); ++i) {
            BusInfo info{};
            component->getBusInfo(kAudio, direction, i, info);
            buses.push_back({ToText(info.name), info.channelCount});
        }
        return buses;
    }

    const std::string name;
    const std::string vendor;
    // The handler and frame are declared before the references, so they are destroyed after them
    // and outlive the plug-in's use of their addresses.
    Handler handler;
    HostFrame frame;
    const Reference<IComponent> component;
    const Reference<IAudioProcessor> processor;
    const Reference<IEditController> controller;
    Reference<IPlugView> view;
    Channels inputs;
    Channels outputs;
    std::vector<HostQueue> newValues;
    HostEvents events;
};

} // namespace

std::unique_ptr<HostedPlugin> OpenVst3Plugin(const PluginLibrary& library)
{
    const Reference<IPluginFactory> factory(library.Get<IPluginFactory*()>("GetPluginFactory")());
    PFactoryInfo maker{};
    PClassInfo pluginClass{};
    void* component = nullptr;
    // The order matters: a null factory is never called, and createInstance needs the cid that
    // getClassInfo fills in. Only class 0 is opened.
    if (!factory || factory->getFactoryInfo(&maker) != kResultOk
        || factory->getClassInfo(0, &pluginClass) != kResultOk
        || factory->createInstance(pluginClass.cid, IComponent::Id.bytes, &component) != kResultOk)
        throw NyException("The library gives no VST 3 plug-in.");
    return std::make_unique<Vst3Plugin>(
        pluginClass.name, maker.vendor, Reference<IComponent>(static_cast<IComponent*>(component)));
}
