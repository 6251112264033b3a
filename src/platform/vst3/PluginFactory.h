#pragma once

#include "platform/vst3/Vst3.h"

#include <atomic>
#include <string>

namespace Steinberg {

// What a host asks first: who made the library, and which plug-in it holds. There is one factory a library,
// and the last reference does not delete it.
class PluginFactory final : public IPluginFactory3 {
public:
    struct Maker {
        std::string vendor;
        std::string url;
        std::string email;
    };
    struct PluginClass {
        Uid id;
        std::string category;
        std::string name;
        std::string subCategories;
        std::string version;
        std::string sdkVersion;
        FUnknown* (*create)(); // with one reference; null when it fails
    };

    PluginFactory(Maker factoryMaker, PluginClass factoryClass);

    tresult queryInterface(const char* id, void** object) override;
    std::uint32_t addRef() override { return ++references; }
    std::uint32_t release() override { return --references; }

    tresult getFactoryInfo(PFactoryInfo* info) override;
    std::int32_t countClasses() override { return 1; }
    tresult getClassInfo(std::int32_t index, PClassInfo* info) override { return Describe(index, info); }
    tresult getClassInfo2(std::int32_t index, PClassInfo2* info) override { return Describe(index, info); }
    tresult getClassInfoUnicode(std::int32_t index, PClassInfoW* info) override
    {
        return Describe(index, info);
    }
    tresult createInstance(const char* cid, const char* iid, void** object) override;
    tresult setHostContext(FUnknown*) override { return kNotImplemented; }

private:
    template <class Info>
    tresult Describe(std::int32_t index, Info* info) const;

    Maker maker;
    PluginClass pluginClass;
    std::atomic<std::uint32_t> references = 0;
};

} // namespace Steinberg
