/*
 * Builds automation adapters from an effect's parameters and checks the names, values and
 * notifications that pass through them. A value set on an adapter goes to its parameter, and
 * unless the change is silent the effect and the NyAutomationOwner are told as well. Values for
 * the host go the other way, out through the owner's SendAutomation. Owner records both kinds of
 * call so that the tests can compare them.
 */
#include "effect/ParameterFactory.h"

#include "tests/effect/DeclaringEffect.h"
#include "tests/support/Allocations.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

namespace {

using Parameter = NyPluginParameter;

class Owner final : public NyAutomationOwner {
public:
    void SendAutomation(int index, double value) override { sent.emplace_back(index, value); }
    void NeedUpdateEditor(NyAutomationAdapter&) override { ++updates; }

    std::vector<std::pair<int, double>> sent;
    int updates = 0;
};

Parameter Level(const NyString& name)
{
    return Parameter(name, name, "", Parameter::Float{0, 1, 0.5});
}

NyParameterPanel* const noPanel = nullptr;

} // namespace

TEST(ParameterFactory, GroupsNameTheParametersAfterThem)
{
    NyRelaxed<bool> isOn = true;
    Parameter hidden = Level("Hidden");
    hidden.automatable = false;
    Parameter filter = Level("Cutoff");
    filter.categoryPrefix = "Filter";
    Parameter alone = Level("Alone");
    alone.startsNewGroup = true;
    DeclaringEffect effect({Level("Gain"), hidden, Parameter("Band 1", "Band 1", "", Parameter::Group{&isOn}),
        filter, Parameter("Band 2", "Band 2", "", Parameter::Group{}), Level("Gain"), alone});
    Owner owner;

    const auto adapters = CreateParameterAdapters(effect, owner, noPanel);
    // Seven parameters give five adapters, since the hidden one and Band 2, a group without a
    // switch, get none. A group's name goes before its own switch and the parameters after it, a
    // category prefix goes before that, and startsNewGroup ends the group.
    const NyString ids[] = {"Gain", "Band 1 - Band 1", "Filter - Band 1 - Cutoff", "Band 2 - Gain", "Alone"};
    ASSERT_EQ(adapters.Count(), std::ssize(ids));
    for (int i = 0; i < adapters.Count(); ++i)
        EXPECT_EQ(adapters[i]->GetParameterID(0), ids[i]);

    // The group's switch takes any number, and 0.3 counts as off.
    adapters[1]->SetValue(0, 0.3, false);
    EXPECT_FALSE(isOn);
    // Adapter 3 stands for parameter 5, because two parameters before it were left out.
    adapters[3]->SetValue(0, 1, false);
    EXPECT_EQ(effect.changed, 5);
    EXPECT_TRUE(effect.parametersChanged);
}

TEST(ParameterFactory, AButtonHasNoValueToAutomate)
{
    DeclaringEffect effect({Parameter("Press", "Press", "", Parameter::Button{})});
    Owner owner;
    // A button still marked as automatable is an error, while one without the mark is simply
    // passed over.
    EXPECT_THROW(CreateParameterAdapters(effect, owner, noPanel), NyException);
    effect.parameters[0].automatable = false;
    EXPECT_EQ(CreateParameterAdapters(effect, owner, noPanel).Count(), 0);
}

TEST(ParameterAdapters, AChangeIsToldUnlessItIsSilent)
{
    DeclaringEffect effect({Level("Gain")});
    Owner owner;
    const auto adapters = CreateParameterAdapters(effect, owner, noPanel);
    // The third argument makes the change silent. The value is stored all the same, so the next
    // call with 1 finds nothing to change.
    adapters[0]->SetValue(0, 1, true);
    EXPECT_EQ(effect.changed, -1);
    EXPECT_EQ(owner.updates, 0);
    adapters[0]->SetValueIfChanged(0, 1, false);
    EXPECT_EQ(owner.updates, 0);
    adapters[0]->SetValueIfChanged(0, 0, false);
    EXPECT_EQ(owner.updates, 1);

    // Local index 0 goes out as firstIndex + 0 = 7. The value is already 0, so sending 1e-10 first
    // is what makes a change visible.
    adapters[0]->firstIndex = 7;
    adapters[0]->SendAutomationValueWithChange(0, 0);
    EXPECT_EQ(owner.sent, (std::vector<std::pair<int, double>>{{7, 1e-10}, {7, 0}}));
}

TEST(ParameterAdapters, CallbacksOfTheirOwnHearSilentChangesToo)
{
    Parameter level = Level("Value");
    Owner owner;
    const auto adapter = CreateCustomParameterAdapters(level, owner, "MIDI controllers", 73);
    EXPECT_EQ(adapter->GetParameterID(0), "MIDI controllers - Value");

    int calls = 0;
    NyEventTarget listener;
    // This callback runs even for the silent change below, of which the owner hears nothing.
    adapter->ChangeCallback.Connect(&listener, [&](const NyOnNotifyParams&) { ++calls; });
    adapter->SetValue(0, 1, true);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(owner.updates, 0);
}

TEST(ParameterAdapters, AutomationAllocatesNothing)
{
    DeclaringEffect effect({Level("Gain")});
    Parameter own = Level("Own");
    Owner owner;
    auto adapters = CreateParameterAdapters(effect, owner, noPanel);
    auto custom = CreateCustomParameterAdapters(own, owner, {}, 0);
    NyEventTarget listener;
    // The listeners are connected before any counter exists, so that only SetValue and GetValue
    // are measured, with the listeners being called.
    custom->ChangeEvent.Connect(&listener, [] {});
    custom->ChangeCallback.Connect(&listener, [] {});
    adapters.Append(std::move(custom));
    for (const auto& adapter : adapters) {
        const AllocationCounter counter;
        for (int i = 0; i < 100; ++i) {
            adapter->SetValue(0, i / 100.0, false);
            adapter->GetValue(0);
        }
        EXPECT_EQ(counter.Count(), 0);
    }
}
