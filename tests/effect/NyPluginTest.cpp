/*
 * Drives a DeclaringEffect through the plugin's own entry points and checks what reaches the
 * effect and the host. Opcodes go in through Dispatch, and the effect records the changed index
 * and counts its preparations. Sections of parameters travel through an NyXmlItem, and destruction
 * is tried against a worker thread that holds the effect's lock.
 */
#include "io/xml/NyXmlItem.h"
#include "tests/effect/DeclaringEffect.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

namespace {

using Parameter = NyPluginParameter;

Parameter Make(const NyString& name, const Parameter::Value& value)
{
    return Parameter(name, name, "", value);
}

} // namespace

TEST(NyPlugin, IsPreparedForChangesThatNeedIt)
{
    Parameter light = Make("Light", Parameter::Switch{true});
    light.needsSetup = false;
    DeclaringEffect effect({Make("Gain", Parameter::Float{0, 1, 0}), light});
    // Index 1 is the light, which needs no setup. The indices -1 and 2 name neither of the two
    // parameters, yet the effect is still prepared for them.
    for (const auto& [index, preparations] : {std::pair(0, 1), {1, 0}, {-1, 1}, {2, 1}}) {
        effect.preparations = 0;
        EXPECT_EQ(effect.Dispatch(NyPlugin::OpParameterChanged, NyCallbackArguments(index)), 0);
        EXPECT_EQ(effect.changed, index);
        EXPECT_EQ(effect.preparations, preparations) << index;
    }
    EXPECT_EQ(effect.Dispatch(99, {}), -1);
}

TEST(NyPlugin, LoadsTheStateOfOneSectionIntoAnother)
{
    NyRelaxed<bool> isOn[] = {false, true};
    const Parameter::Value level = Parameter::Float{0, 10, 5};
    DeclaringEffect effect({Make("Band 1", Parameter::Group{&isOn[0]}), Make("Level 1", level),
        Make("Band 2", Parameter::Group{&isOn[1]}), Make("Level 2", level)});
    effect.parameters[1].SetNormalised(0.1);
    effect.parameters[3].SetNormalised(0.9);

    // Static, so the lambda can write to it without a capture.
    static int notified;
    effect.SetHost(nullptr, [](NyObject*, int notification, const NyCallbackArguments&) -> std::intptr_t {
        return notified = notification;
    });
    NyXmlItem section;
    effect.SaveParameterGroup(0, section);
    effect.LoadParameterGroup(2, section);
    EXPECT_FALSE(isOn[1]);
    EXPECT_EQ(effect.parameters[3].GetNormalised(), 0.1);
    // 0.1 of the range 0 to 10 is the plain value 1.
    EXPECT_EQ(effect.parameters[3].As<Parameter::Float>().previousValue, 1);
    EXPECT_EQ(effect.preparations, 1);
    EXPECT_EQ(notified, NyPlugin::ParameterGroupLoaded);

    // An empty item brings back the default, 5 of 10, but in this section only.
    effect.LoadParameterGroup(0, NyXmlItem());
    EXPECT_EQ(effect.parameters[1].GetNormalised(), 0.5);
    EXPECT_EQ(effect.parameters[3].GetNormalised(), 0.1) << "belongs to the next section";
}

TEST(NyPlugin, IsDestroyedWhenNobodyWorksInIt)
{
    NyLock lock;
    NyPlugin* const effect = new DeclaringEffect({});
    effect->effectLock = &lock;
    NySemaphore isWorking;
    std::atomic<bool> isDone = false;
    // The worker signals only once it holds the lock, so OpDestroy starts while the effect is in
    // use. If it did not wait for the lock, isDone would still be false afterwards.
    const std::jthread worker([&] {
        const NyLockGuard guard(lock);
        isWorking.Unlock();
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        isDone = true;
    });
    isWorking.Lock();
    effect->Dispatch(NyPlugin::OpDestroy, {});
    EXPECT_TRUE(isDone);
}
