#include "analysis/QuellmereAudioEffectPlugin.h"
#include "controls/messages/NyWarningBoxes.h"
#include "dialogs/WindowServices.h"
#include "editor/analyzer/NyAnalyzerView.h"
#include "editor/shell/NyCustomEditor.h"
#include "editor/shell/StyleFile.h"
#include "graphs/XmlElements.h"
#include "gui/windows/NyWindowsModule.h"
#include "platform/vst3/PluginFactory.h"
#include "plugin/PluginConfiguration.h"
#include "plugin/shell/NyVeltraneAudioEffectPlugin.h"
#include "plugin/vst2/NyAudioPluginVSTAdapter.h"
#include "plugin/vst3/NyAudioPluginVST3Adapter.h"
#include "styles/NyTexturedStyle.h"

// What hosts call first when they have loaded the library.

namespace {

class Module final : public NyWindowsModule {
public:
    Module()
    {
        docFolder = "DocEffects";
        documentationFiles.Append("GENDOC_MIDI.txt");
        QuellmereAudioEffectPlugin::editorFactory = CreateAnalyzerEditor;
    }

    NyString GetFullName() const override { return "Veltrane Quellmere"; }
};
const NyModuleClass<Module> moduleClass;

std::unique_ptr<NyStyle> MakeStyle()
{
    auto style = std::make_unique<NyTexturedStyle>();
    StyleFile::ApplyTo(*style);
    return style;
}

// It comes from the bundle, whatever lies in the user's folder.
std::unique_ptr<NyStyle> MakeDefaultStyle()
{
    auto style = std::make_unique<NyTexturedStyle>();
    style->SetStyleDirectory(NyTexturedStyle::GetShippedDirectory());
    StyleFile::ApplyDefaultsTo(*style);
    style->SetStyleDirectory({}); // the next choice is among all again
    return style;
}

// The module has a window manager for as long as this lives.
class Windows final : public NyObject {
public:
    Windows(NyDesktop& desktop, std::unique_ptr<NyStyle> makeStyle())
    {
        module.CreateWindows(desktop, MakeWindowServices(makeStyle));
        NyWindows::Get().closeOnDeactivate = true;
        RegisterXmlElements();
    }
    ~Windows() override { module.DestroyWindows(); }

private:
    Module& module = static_cast<Module&>(NyModule::Get());
};

std::unique_ptr<NyObject> InitializeNyWindows(NyDesktop& desktop)
{
    try {
        return std::make_unique<Windows>(desktop, MakeStyle);
    } catch (const NyException&) {
        // The chosen skin may be damaged. The editor, where another one is chosen, opens without it.
    }
    try {
        return std::make_unique<Windows>(desktop, MakeDefaultStyle);
    } catch (const NyException&) {
        ShowWarningMessage(Translate("Could not load required resources. The software hasn't been installed "
                                     "correctly. Please reinstall the software and contact our support if it "
                                     "won't help."));
        throw;
    }
}

std::unique_ptr<NyPluginEditor> CreateEditorControl(NyAudioPlugin& plugin)
{
    return std::make_unique<NyCustomEditor>(static_cast<NyVeltraneAudioEffectPlugin&>(plugin));
}

constexpr NyEditorFactory Editors{
    .createWindows = InitializeNyWindows,
    .createEditor = CreateEditorControl,
    .defaultSize = NyCustomEditor::DefaultSize,
    .createWarningBoxes = NyWarningBoxes::Create,
};

std::unique_ptr<NyAudioPlugin> CreatePluginObject()
{
    auto plugin = std::make_unique<NyVeltraneAudioEffectPlugin>(
        "Quellmere", "Veltrane", QuellmereAudioEffectPluginInterface);
    plugin->editor.SetFactory(Editors);
    return plugin;
}

Steinberg::FUnknown* CreateVST3Component()
{
    return GuardEntrance<Steinberg::FUnknown*>("VST3 Plugin main", nullptr, [] {
        const NyModuleHold module; // the plug-in needs it before the adapter has its own
        auto* const adapter = new NyAudioPluginVST3Adapter(CreatePluginObject());
        return static_cast<Steinberg::Vst::IComponent*>(adapter);
    });
}

Steinberg::PluginFactory::Maker DescribeMaker()
{
    const PluginConfiguration::Maker maker = PluginConfiguration::GetMaker();
    return {"Veltrane", maker.webAddress.ToUTF8String(), maker.mailAddress.ToUTF8String()};
}

struct Factory {
    Steinberg::PluginFactory object{DescribeMaker(),
        {
            .id = Steinberg::Uid("rtlVwyhkQvLxQvLx"),
            .category = "Audio Module Class",
            .name = "Quellmere",
            .subCategories = "Fx|Tools",
            .version = NyVeltraneAudioEffectPlugin::VersionText,
            .sdkVersion = "VST 3.5.2",
            .create = CreateVST3Component,
        }};
};
constinit NyGlobal<Factory> factory;

} // namespace

// Older hosts call it by the name `main`, under which the library exports it too.
extern "C" [[gnu::visibility("default")]] AEffect* VSTPluginMain(Vst2HostCallback host)
{
    return GuardEntrance<AEffect*>("VST Plugin main", nullptr, [&]() -> AEffect* {
        if (!host || host(nullptr, audioMasterVersion, 0, 0, nullptr, 0) == 0)
            return nullptr;
        const NyModuleHold module; // the plug-in needs it before the adapter has its own
        return std::make_unique<NyAudioPluginVSTAdapter>(host, CreatePluginObject()).release()->getAeffect();
    });
}

extern "C" [[gnu::visibility("default")]] Steinberg::IPluginFactory* GetPluginFactory()
{
    return GuardEntrance<Steinberg::IPluginFactory*>("GetPluginFactory", nullptr, [] {
        factory->object.addRef();
        return &factory->object;
    });
}

// Hosts call these around all else. There is nothing to do: what the plug-ins need comes and goes with them.
extern "C" [[gnu::visibility("default")]] bool ModuleEntry(void*)
{
    return true;
}

extern "C" [[gnu::visibility("default")]] bool ModuleExit()
{
    return true;
}
