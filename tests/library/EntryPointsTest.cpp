/*
 * Calls the exported VST2 and VST3 entry points as a host would and checks what they hand out or
 * refuse.
 */
#include "platform/vst2/Vst2.h"
#include "platform/vst3/Reference.h"

#include <gtest/gtest.h>

extern "C" AEffect* VSTPluginMain(Vst2HostCallback host);
extern "C" Steinberg::IPluginFactory* GetPluginFactory();

TEST(EntryPoints, AHostWithoutAVersionGetsNoPlugin)
{
    // Answers 0 to every request, including the one for the host's version.
    const auto answerNothing = [](AEffect*, std::int32_t, std::int32_t, std::intptr_t, void*,
                                   float) -> std::intptr_t { return 0; };
    EXPECT_EQ(VSTPluginMain(answerNothing), nullptr);
    EXPECT_EQ(VSTPluginMain(nullptr), nullptr);
}

TEST(EntryPoints, TheFactoryMakesOneKindOfPlugin)
{
    const Steinberg::Reference<Steinberg::IPluginFactory> factory(GetPluginFactory());
    const Steinberg::Reference<Steinberg::IPluginFactory> again(GetPluginFactory());
    // Repeated calls hand out the same factory object.
    EXPECT_EQ(factory, again);

    Steinberg::PClassInfo info{};
    ASSERT_EQ(factory->getClassInfo(0, &info), Steinberg::kResultOk);
    EXPECT_NE(factory->getClassInfo(1, &info), Steinberg::kResultOk);
    void* component = nullptr;
    const std::string unknown(16, '?');
    // Sixteen question marks form an id of the right length that no class has. The output pointer
    // must stay null.
    EXPECT_NE(factory->createInstance(unknown.data(), Steinberg::FUnknown::Id.bytes, &component),
        Steinberg::kResultOk);
    EXPECT_EQ(component, nullptr);
    ASSERT_EQ(
        factory->createInstance(info.cid, Steinberg::FUnknown::Id.bytes, &component), Steinberg::kResultOk);
    // A count of 0 shows that creation left exactly one reference, the host's.
    EXPECT_EQ(static_cast<Steinberg::FUnknown*>(component)->release(), 0u) << "only the host held it";
}
