/*
 * Tells the host who made the library and creates objects of its single class. The three class
 * queries share the Describe template, which fills whichever record it is given. createInstance
 * checks the class id, makes the object and lets that object pick the interface asked for.
 */
#include "platform/vst3/PluginFactory.h"

#include "platform/vst3/Text.h"

#include <utility>

namespace Steinberg {

namespace {

    constexpr std::int32_t ManyInstances = 0x7FFFFFFF;

    // The texts of a class are ASCII.
    template <class Character, std::size_t Size>
    void CopyClassText(Character (&field)[Size], const std::string& text)
    {
        // Each char becomes one Character, which is right for ASCII but would garble multi-byte
        // text in the wide record.
        CopyText(field, std::basic_string<Character>(text.begin(), text.end()));
    }

} // namespace

PluginFactory::PluginFactory(Maker factoryMaker, PluginClass factoryClass)
    : maker(std::move(factoryMaker))
    , pluginClass(std::move(factoryClass))
{
}

tresult PluginFactory::queryInterface(const char* id, void** object)
{
    if (!id || !object)
        return kInvalidArgument;
    // The factory interfaces form a single line of inheritance, so one address serves all four
    // ids.
    const bool isOurs = FUnknown::Id.Equals(id) || IPluginFactory::Id.Equals(id)
        || IPluginFactory2::Id.Equals(id) || IPluginFactory3::Id.Equals(id);
    *object = isOurs ? this : nullptr;
    if (!isOurs)
        return kNoInterface;
    addRef();
    return kResultOk;
}

tresult PluginFactory::getFactoryInfo(PFactoryInfo* info)
{
    if (!info)
        return kInvalidArgument;
    CopyText(info->vendor, maker.vendor);
    CopyText(info->url, maker.url);
    CopyText(info->email, maker.email);
    info->flags = PFactoryInfo::kUnicode;
    return kResultOk;
}

template <class Info>
tresult PluginFactory::Describe(std::int32_t index, Info* info) const
{
    if (index != 0 || !info)
        return kInvalidArgument;
    // The id is 16 raw bytes without an end mark; CopyText would overwrite the last one with zero.
    std::memcpy(info->cid, pluginClass.id.bytes, sizeof info->cid);
    info->cardinality = ManyInstances;
    CopyText(info->category, pluginClass.category);
    CopyClassText(info->name, pluginClass.name);
    // PClassInfo ends after the name, so these fields must not even be compiled for it.
    if constexpr (!std::is_same_v<Info, PClassInfo>) {
        info->classFlags = 0;
        CopyText(info->subCategories, pluginClass.subCategories);
        CopyClassText(info->vendor, maker.vendor);
        CopyClassText(info->version, pluginClass.version);
        CopyClassText(info->sdkVersion, pluginClass.sdkVersion);
    }
    return kResultOk;
}

tresult PluginFactory::createInstance(const char* cid, const char* iid, void** object)
{
    if (!object)
        return kInvalidArgument;
    *object = nullptr;
    if (!cid || !iid || !pluginClass.id.Equals(cid))
        return kNoInterface;
    FUnknown* created = pluginClass.create();
    if (!created)
        return kOutOfMemory;
    // create gives one reference and a successful query adds the caller's. Releasing ours leaves
    // one; after a failed query none of ours remains.
    const tresult result = created->queryInterface(iid, object);
    created->release();
    return result;
}

} // namespace Steinberg
