/*
 * Plays the host for one modulated effect, first through VST2 and then through VST3, and checks
 * that automated values reach the descriptions, the open editor and the saved state. Each test
 * wraps the calls of its standard in a Host, and Exercise runs the same steps on either. The
 * plug-in creates its editor itself on the GUI thread, so the test looks at it only through calls
 * that run there. The editor has to be open before Exercise begins, as that looks for a row in it.
 */
#include "dialogs/WindowServices.h"
#include "graphs/signal/NySignalGeneratorEditor.h"
#include "gui/windows/NyWindow.h"
#include "io/NyModule.h"
#include "platform/window/NyMemoryDisplay.h"
#include "plugin/NyAudioEffectPluginToAudioPluginAdapter.h"
#include "plugin/editor/NyGUIThread.h"
#include "plugin/vst2/NyAudioPluginVSTAdapter.h"
#include "plugin/vst3/NyAudioPluginVST3Adapter.h"
#include "tests/plugin/vst3/Vst3Host.h"
#include "tests/support/ModulatedEffect.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/SettingsFolder.h"
#include "tests/support/Skin.h"

#include <gmock/gmock.h>

#include <thread>

// A modulated effect under both standards, with the editor of its generator open on the real GUI thread.

using namespace Steinberg;

namespace {

using Plugin = NyAudioEffectPluginToAudioPluginAdapter;

// A window number in the form of a pointer, as both standards pass it. Nothing in these tests
// dereferences it.
void* const HostWindow = reinterpret_cast<void*>(1);

class Editor final : public NyPluginEditor {
public:
    // The casts hold because the factory is only given to plug-ins from MakePlugin, which all wrap
    // a ModulatedEffect. If its first special parameter were no signal generator, std::get would
    // throw.
    explicit Editor(NyAudioPlugin& plugin)
        : record(std::get<NyPluginSpecialParameter::SignalGenerator>(
            static_cast<ModulatedEffect&>(static_cast<Plugin&>(plugin).GetEffect()).specials[0].object))
    {
        auto& editor = window.Add<NySignalGeneratorEditor>("LFO", record.generator);
        window.SetClientControl(&editor);
        // Makes the editor known to the effect's record, so that the two find each other while the
        // window exists.
        record.editor = &editor;
        shown = &editor;
    }
    // Runs before the window, a member, destroys the control, so the record never keeps a pointer
    // to a deleted editor.
    ~Editor() override { record.editor = nullptr; }

    bool Attach(std::uintptr_t hostWindow) override
    {
        // The parent is set before showing, so that the window appears inside the host's at once.
        window.SetParentWindow(hostWindow);
        return window.ShowWindow();
    }
    void Detach() override { window.Hide(); }
    NyEditorSize GetSize() const override { return Factory.defaultSize; }
    // Equal to the default size, and suggestions are ignored, so the editor has one fixed size.
    NyEditorSize GetMinimalSize() const override { return GetSize(); }
    void SuggestSize(NyEditorSize) override { }
    bool HandleKey(const NyWindowMessage&) override { return false; }

    static const NyEditorFactory Factory;
    // The way from the test to the editor, which the plug-in creates out of its reach. To be read
    // on the GUI thread while the editor is open.
    inline static NyControl* shown = nullptr;

private:
    NyPluginSpecialParameter::SignalGenerator& record;
    NyWindow window{nullptr, {}, {}};
};

// Defined after the class because its functions create an Editor, which has to be complete by
// then.
const NyEditorFactory Editor::Factory{
    .createWindows = [](NyDesktop& desktop) -> std::unique_ptr<NyObject> {
        return std::make_unique<NyWindows>(desktop, MakeWindowServices([] { return MakeSkin(); }));
    },
    .createEditor = [](NyAudioPlugin& plugin) -> std::unique_ptr<NyPluginEditor> {
        return std::make_unique<Editor>(plugin);
    },
    .defaultSize = {500, 300},
    .connect = []() -> std::unique_ptr<NyDisplay> {
        // A display in memory, so the GUI thread runs without a screen. The foreign window takes
        // the part of the one a host would own.
        auto display = std::make_unique<NyMemoryDisplay>();
        display->CreateForeignWindow({0, 0, 800, 600});
        for (int minute = 0; minute < 10; ++minute)
            display->ThenWaitUntil([] { return false; });
        return display;
    },
};

// Searches depth first, the control itself before its children. A control with the right id but of
// another type does not count. Once something is found, the conditional no longer calls itself for
// the remaining children. Gives null if there is no such row.
NyControlValue* FindRow(NyControl& control, const NyString& id)
{
    NyControlValue* found = control.GetID() == id ? dynamic_cast<NyControlValue*>(&control) : nullptr;
    for (NyControl* const child : control.GetChildren())
        found = found ? found : FindRow(*child, id);
    return found;
}

// What the test asks of a plug-in, in the words of one standard.
struct Host {
    std::function<NyString(int index)> describe;          // name and value
    std::function<void(int index, float value)> automate; // and plays a block
    std::function<std::vector<char>()> save;
    // Takes the state by value: one standard wants a pointer to bytes that are not const, the
    // other moves them into a stream.
    std::function<void(std::vector<char> state)> load;
};

class ModulationInHosts : public testing::Test {
protected:
    // The caller becomes the owner and passes the plug-in on to an adapter. The plain pointer kept
    // here is valid only as long as that adapter lives.
    std::unique_ptr<Plugin> MakePlugin()
    {
        auto made = std::make_unique<Plugin>("Tremolo", "Somebody", ModulatedEffect::Factory<>);
        // Must be set before the host opens the editor, which is created through this factory.
        made->editor.SetFactory(Editor::Factory);
        plugin = made.get();
        return made;
    }

    // Asks again until the text appears, as the editor follows the sound with some delay. With
    // 6000 rounds of 10 ms it gives up after about a minute. The row must exist in the open
    // editor, for the result of the search is used unchecked.
    bool SoonShows(const NyString& rowID, const NyString& text)
    {
        bool shows = false;
        const auto look = [&] { shows = FindRow(*Editor::shown, rowID)->GetContent()->GetText() == text; };
        for (int i = 0; i < 6000 && !shows; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            // The function writes to a local variable by reference, so the call has to wait until
            // it has run; hence the unlimited time.
            NyGUIThread::Global().Call(*plugin, "Look", look, NyDesktop::When::NextTurn, NyDesktop::Forever);
        }
        return shows;
    }

    // Automates three parameters, compares their descriptions and the editor, then saves, disturbs
    // and restores the state.
    void Exercise(const Host& host)
    {
        constexpr int Attack = 1, PointY = 16, Shape = 31;
        const auto describe = [&] {
            // Kept as UTF-8 strings, which the matchers below compare and print.
            return std::vector{host.describe(Attack).ToUTF8String(), host.describe(PointY).ToUTF8String(),
                host.describe(Shape).ToUTF8String()};
        };
        for (int block = 0; block < 40; ++block) { // longer than values glide
            // Rises from 0 to 1 in the first ten rounds and stays there for the other thirty, so
            // gliding values can arrive. Attack ends at 0.5, the point at 0.25 and the shape at 1.
            const float place = std::min(block / 10.0f, 1.0f);
            host.automate(Attack, place / 2);
            host.automate(PointY, place / 4);
            host.automate(Shape, place);
        }
        const auto automated = describe();
        EXPECT_THAT(automated,
            testing::ElementsAre("Note - Attack = 625 ms", "Curve - Point 2 Y = 25.0%",
                testing::MatchesRegex("Band 1 - Tremolo - LFO -.* = Mess")));
        EXPECT_TRUE(SoonShows("Shape", "Mess"));

        const std::vector<char> state = host.save();
        plugin->GenerateRandomSettings(1);
        // Shows that the settings really were changed; otherwise loading could do nothing and
        // still pass.
        EXPECT_NE(describe(), automated);
        host.load(state);
        EXPECT_EQ(describe(), automated);
    }

    SettingsFolder folder;
    NyModuleHold module;
    Plugin* plugin = nullptr;
    // Room for two channels of 2048 samples each. The pointers below lead into this vector, so it
    // has to be declared first and must keep its size.
    std::vector<float> samples = std::vector<float>(4096);
    float* channels[2]{samples.data(), samples.data() + 2048};
};

} // namespace

TEST_F(ModulationInHosts, Vst2)
{
    // The host's side of VST2: it tells its version and answers everything else with 0. It
    // captures nothing, so it can be passed as a plain function pointer.
    const auto hear = [](AEffect*, std::int32_t opcode, std::int32_t, std::intptr_t, void*,
                          float) -> std::intptr_t { return opcode == audioMasterVersion ? 2400 : 0; };
    // Not deleted here. A VST2 host gives up a plug-in by effClose, which is the last call of this
    // test.
    AEffect* const effect = (new NyAudioPluginVSTAdapter(hear, MakePlugin()))->getAeffect();
    const auto call = [&](std::int32_t opcode, void* pointer = nullptr, int index = 0,
                          std::intptr_t value = 0) {
        // The dispatcher expects index and value before the pointer; the helper reorders them, so
        // that the arguments needed least can be left out.
        return effect->dispatcher(effect, opcode, index, value, pointer, 0);
    };
    const auto ask = [&](std::int32_t opcode, int index) {
        // Filled with zeros, so the text is terminated even if the plug-in writes nothing.
        char text[256]{};
        call(opcode, text, index);
        return NyString::FromUTF8(text);
    };
    // Switches processing on, which a host does before it plays the first block.
    call(effMainsChanged, nullptr, 0, 1);
    call(effEditOpen, HostWindow);
    Exercise({
        .describe =
            [&](int index) { return ask(effGetParamName, index) + " = " + ask(effGetParamDisplay, index); },
        .automate =
            [&](int index, float value) {
                effect->setParameter(effect, index, value);
                // Input and output are the same buffers, so the effect works in place.
                effect->processReplacing(effect, channels, channels, 2048);
            },
        .save =
            [&] {
                char* bytes = nullptr;
                // The plug-in sets the pointer to memory of its own and returns the size. The
                // bytes are copied at once, because they are not the host's to keep.
                const std::intptr_t size = call(effGetChunk, &bytes);
                return std::vector(bytes, bytes + size);
            },
        .load = [&](std::vector<char> state) { call(effSetChunk, state.data(), 0, std::ssize(state)); },
    });
    call(effClose);
}

TEST_F(ModulationInHosts, Vst3)
{
    // Declared before the view that holds a pointer to it, so it is destroyed after the view.
    HostFrame frame;
    const Reference<Vst::IComponent> component(new NyAudioPluginVST3Adapter(MakePlugin()));
    // Processor and controller are interfaces of the same object. A state set through the
    // component therefore needs no second call to reach the controller.
    const auto processor = Query<Vst::IAudioProcessor>(*component);
    const auto controller = Query<Vst::IEditController>(*component);
    // The order is that of the standard: initialise, activate, then process. The view likewise
    // gets its frame before it is attached.
    component->initialize(nullptr);
    component->setActive(true);
    const Reference<IPlugView> view(controller->createView("editor"));
    view->setFrame(&frame);
    view->attached(HostWindow, "X11EmbedWindowID");
    // VST3 addresses parameters by id. The test counts them by index, as in VST2, so each access
    // looks up the id first.
    const auto infoOf = [&](int index) {
        Vst::ParameterInfo info{};
        controller->getParameterInfo(index, info);
        return info;
    };
    Exercise({
        .describe =
            [&](int index) {
                const Vst::ParameterInfo info = infoOf(index);
                String128 text{};
                controller->getParamStringByValue(info.id, controller->getParamNormalized(info.id), text);
                return NyString(info.title) + " = " + NyString(text);
            },
        .automate =
            [&](int index, float value) {
                // One queue with a single value for one parameter, handed over with the block it
                // belongs to.
                HostChanges changes({HostQueue(infoOf(index).id, {value})});
                // Two channels, none marked as silent, and used for input and output alike.
                Vst::AudioBusBuffers bus{2, 0, channels};
                Vst::ProcessData data{};
                data.numSamples = 2048;
                data.numInputs = data.numOutputs = 1;
                data.inputs = data.outputs = &bus;
                data.inputParameterChanges = &changes;
                processor->process(data);
            },
        .save =
            [&] {
                HostStream stream;
                component->getState(&stream);
                return stream.bytes;
            },
        .load =
            [&](std::vector<char> state) {
                // Each load gets a new stream, which is therefore read from its beginning.
                HostStream stream(std::move(state));
                component->setState(&stream);
            },
    });
    // The view has to leave the host's window before the references let go of it.
    view->removed();
}
