/*
 * Checks a box bound to a value of the caller, alone and in a group where one box switches the
 * others off. The states are counted 0, 1 and 2, and the fixture counts the notices.
 */
#include "controls/buttons/NyCheckBox.h"

#include "gui/layouts/Layouts.h"
#include "io/xml/NyXmlItem.h"
#include "tests/support/GuiTest.h"

namespace {

class NyCheckBoxTest : public GuiTest {
protected:
    NyCheckBox& AddBox(NyValueBinding<int> state)
    {
        NyCheckBox& box = window.Add<NyCheckBox>("", NyContentHandle::FromString("Option"), state);
        column.Add(box);
        box.NotifyEvent.Connect(&window, [this] { ++notices; });
        return box;
    }
    static void LoadCheck(NyCheckBox& box, int check)
    {
        NyXmlItem state;
        state.SetAttribute("check", check);
        box.LoadState(state);
    }

    NyLayout& column = window.AddLayout<NyLayoutLeft>();
    int notices = 0;
};

} // namespace

TEST_F(NyCheckBoxTest, ThePressAndEnterLeadThroughItsStates)
{
    char state = 7;
    NyCheckBox& box = AddBox(&state);
    // Binding already corrects the 7 and writes 2 back into the variable.
    EXPECT_EQ(state, 2);
    Open();
    std::string states;
    for (const bool threeState : {false, true}) {
        box.threeState = threeState;
        // The press is enough, even if let go elsewhere. From 2, two states give 0 and 1, three
        // states then 2 and 0.
        Drag(box, {}, {0, 200});
        states += char('0' + state);
        Key(NyKey::Enter);
        states += char('0' + state);
    }
    EXPECT_EQ(states, "0120");
    EXPECT_EQ(notices, 4);
}

TEST_F(NyCheckBoxTest, ADamagedOrEmptyStateLeavesABoxThatCanBePainted)
{
    NyCheckBox& box = AddBox(true);
    LoadCheck(box, 300);
    Open();
    EXPECT_EQ(box.GetCheckState(), NyCheckBoxState::Grayed);
    box.LoadState(NyXmlItem());
    EXPECT_EQ(box.GetCheckState(), NyCheckBoxState::On);
}

TEST_F(NyCheckBoxTest, OfAGroupExactlyOneIsOn)
{
    using States = std::array<bool, 3>;
    States on{false, true, true};
    NyCheckBoxGroup group;
    NyCheckBox* boxes[] = {
        &group.Add(AddBox(&on[0])), &group.Add(AddBox(&on[1])), &group.Add(AddBox(&on[2]))};
    // Two were on; adding the boxes one by one leaves the first of them on.
    EXPECT_EQ(on, (States{false, true, false}));
    Open();
    Click(*boxes[0]);
    // A click on the box that is on must not leave the group without one.
    Click(*boxes[0]);
    EXPECT_EQ(on, (States{true, false, false}));

    // The group has to forget a deleted box before the next change goes through its members.
    delete boxes[1];
    LoadCheck(*boxes[2], 1);
    Settle();
    EXPECT_EQ(on, (States{false, false, true}));
    EXPECT_EQ(group.GetSelected(), boxes[2]);
    EXPECT_EQ(notices, 2);
}
