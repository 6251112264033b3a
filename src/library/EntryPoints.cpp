#include "analysis/QuellmereAudioEffectPlugin.h"
#include "editor/analyzer/NyAnalyzerView.h"
#include "platform/vst3/PluginFactory.h"
#include "plugin/PluginConfiguration.h"
#include "plugin/shell/NyVeltraneAudioEffectPlugin.h"
#include "plugin/vst2/NyAudioPluginVSTAdapter.h"
#include "plugin/vst3/NyAudioPluginVST3Adapter.h"

// What hosts call first when they have loaded the library.

namespace {

class Module final : public NyModule {
public:
    Module()
    {
        docFolder = "DocEffects";
        QuellmereAudioEffectPlugin::editorFactory = CreateAnalyzerEditor;
    }
};
const NyModuleClass<Module> moduleClass;

std::unique_ptr<NyAudioPlugin> CreatePluginObject()
{
    return std::make_unique<NyVeltraneAudioEffectPlugin>(
        "Quellmere", "Veltrane", QuellmereAudioEffectPluginInterface);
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
