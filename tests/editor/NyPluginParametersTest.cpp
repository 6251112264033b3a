/*
 * Turns lists of plug-in parameters into controls and checks what the panel shows, reports and
 * removes. The fixture holds a stub effect inside a host, and Declare gives it parameters. A test
 * may then adjust them before Show hands the host to the panel and opens it. From there data runs
 * both ways: clicks must arrive in the effect's parameters and its list of changes, while values
 * altered by the test reach the controls through Notify or a preset, and are read after Settle.
 */
#include "editor/NyPluginParameters.h"

#include "controls/buttons/NyButton.h"
#include "controls/buttons/NyCheckBox.h"
#include "controls/edits/NyEdit.h"
#include "controls/values/NyKnob.h"
#include "controls/values/NySelector.h"
#include "controls/values/NySwitcher.h"
#include "controls/values/NyTracker.h"
#include "controls/values/NyValueButton.h"
#include "editor/CreatePluginParameterControl.h"
#include "effect/NyPresetManagerPluginGroupBase.h"
#include "tests/support/CaptionButtons.h"
#include "tests/support/GuiTest.h"
#include "values/NyValueNumber.h"

namespace {

using Parameter = NyPluginParameter;
using Control = Parameter::Control;
using Kind = NyValueControlKind;

constexpr const char* Shapes[] = {"Sine", "Square", "Saw"};

Parameter Make(const NyString& name, const Parameter::Value& value, Control control = Control::Usual)
{
    // The name fills the first two arguments, so tests find a control by the string they gave it.
    // Groups and buttons are found by their place in the list instead, as in "Group0" or
    // "Button3".
    Parameter parameter(name, name, {}, value);
    parameter.control = control;
    return parameter;
}

// Has the parameters that a test gives it, and remembers what it was told.
class ShownEffect final : public NyAudioEffectPlugin {
public:
    static std::intptr_t Factory(NyPlugin* effect, int opcode, const NyCallbackArguments& arguments)
    {
        // Without an effect the call creates one and returns its address as an integer; with one
        // it passes the opcode on to that effect.
        return effect ? effect->Dispatch(opcode, arguments)
                      : reinterpret_cast<std::intptr_t>(new ShownEffect);
    }
    void Process(const NyTransport&, float* const*, float* const*, int) override { }
    void ParameterChanged(int index) override { changes.push_back(index); }
    // Keeps the control that the panel offers for the effect's own interface, so that tests can
    // check where it stands and that it is withdrawn.
    void CreateGUI(NyObject* parent) override { area = static_cast<NyControl*>(parent); }
    void DestroyGUI(NyObject*) override { area = nullptr; }
    using NyPlugin::Notify;

    std::vector<Parameter> parameters;
    std::vector<int> changes;
    NyControl* area = nullptr;
};

class ParameterPanel : public GuiTest {
protected:
    // Runs before the members are destroyed, so the panel goes while the host, the effect and
    // isSectionOn still exist. The window belongs to the base class and outlives them all.
    ~ParameterPanel() override { delete &panel; }

    void Declare(std::vector<Parameter> declared)
    {
        effect.parameters = std::move(declared);
        effect.description.parameters = effect.parameters;
    }
    void Show()
    {
        panel.SetParameters(&source);
        Open(panel, {600, 400});
    }
    NyPoint PlaceOf(const NyString& id) { return Find(id, &panel).geometry.origin; }

    // Stands before effect because members are initialised in the order of their declaration, and
    // the reference is taken from the effect that this host has created.
    NyAudioEffectPluginHost source{ShownEffect::Factory};
    ShownEffect& effect = static_cast<ShownEffect&>(source.Effect());
    NyRelaxed<bool> isSectionOn = true;
    NyPluginParameters& panel = window.Add<NyPluginParameters>("Panel", false, true);
};

TEST_F(ParameterPanel, TheKindOfControlFollowsTheParameterAndTheMode)
{
    const Parameter::Float real{0, 1, 0};
    const Parameter::Integer whole{1, 8, 2};
    const Parameter::Enumeration shape{Shapes, 3, 1};
    // The requested kind decides the type for plain numbers only. A whole number marked Switcher
    // becomes a NySwitcher although a knob was asked for, whereas a real number with the same mark
    // still gives the knob.
    const struct {
        Parameter::Value value;
        Control control;
        Kind kind;
        const std::type_info& expected;
    } cases[] = {
        {real, Control::Usual, Kind::Tracker, typeid(NyTracker)},
        {real, Control::Switcher, Kind::Knob, typeid(NyKnob)},
        {whole, Control::Usual, Kind::ValueButton, typeid(NyValueButton)},
        {whole, Control::Switcher, Kind::Knob, typeid(NySwitcher)},
        {shape, Control::Usual, Kind::Knob, typeid(NySwitcher)},
        {shape, Control::Selector, Kind::Tracker, typeid(NySelector)},
        {Parameter::Switch{true}, Control::Usual, Kind::Knob, typeid(NyCheckBox)},
        {Parameter::Switch{true}, Control::Button, Kind::Knob, typeid(NyButton)},
        {Parameter::Text{}, Control::Usual, Kind::Knob, typeid(NyEdit)},
    };
    for (const auto& [value, control, kind, expected] : cases) {
        Parameter parameter = Make("Any", value, control);
        const std::unique_ptr<NyControl> made(CreatePluginParameterControl(parameter, window, kind));
        // typeid yields the type of the created object only through a reference or dereferenced
        // pointer to a polymorphic class. The names are compared as strings, so a failure prints
        // both.
        const NyControl& shown = *made;
        EXPECT_STREQ(typeid(shown).name(), expected.name());
        // Make leaves the description empty, and then there is no help at all, not even the range
        // that follows a description in the next test.
        EXPECT_EQ(shown.GetHelp(), "");
    }
}

TEST_F(ParameterPanel, ANumberHasItsStepsItsScaleAndItsRangeInTheHelp)
{
    // The numbers are minimum, maximum and default, and after the scale comes the current value:
    // the help speaks of a default of +6 while the text shows +12.
    Parameter gain("Gain", "Gain", "Louder.", Parameter::Float{-48, 48, 6, NyScale::Square, 12.0});
    gain.format = "{+0.2} dB";
    const std::unique_ptr<NyControl> made(CreatePluginParameterControl(gain, window, Kind::Knob));
    auto& value = dynamic_cast<NyValueNumber<double>&>(*static_cast<NyKnob&>(*made).GetValue());

    EXPECT_EQ(made->GetHelp(), "Louder.<p><range>Range: -48.00 dB to +48.00 dB, default +6.00 dB</range>");
    EXPECT_EQ(value.GetText(), "+12.00 dB");
    EXPECT_DOUBLE_EQ(value.GetNormalised(), gain.GetNormalised());
    // The range is 96 dB wide, and 96 / 2000 = 0.048; the large step is ten times that. Both are
    // in decibels, unaffected by the square scale.
    EXPECT_DOUBLE_EQ(value.step, 0.048);
    EXPECT_DOUBLE_EQ(value.largeStep, 0.48);
    // The control's value is bound to the parameter itself, so resetting it has to change gain
    // from 12 to 6 without any further call.
    value.SetDefault();
    EXPECT_EQ(gain.As<Parameter::Float>().value, 6);
}

TEST_F(ParameterPanel, ChangesGoBothWays)
{
    int clicked = -1;
    Declare({Make("Shape", Parameter::Enumeration{Shapes, 3, 0}, Control::Selector),
        Make("Loud", Parameter::Switch{false}), Make("Title", Parameter::Text{"Bass"}),
        Make("Reset", Parameter::Button{[&](int index) { clicked = index; }})});
    std::vector<int> reported;
    panel.ChangeEvent.Connect(
        &panel, [&](const NyOnPluginParameterChangeParams& change) { reported.push_back(change.parameter); });
    Show();

    // A click without a point lands on the second of the three items, which takes Shape from
    // "Sine" to "Square".
    Click(Find("Shape"));
    Click(Find("Loud"));
    Click(Find("Title"));
    Type(U"!");
    Click(Find("Button3"));
    EXPECT_EQ(effect.parameters[0].GetText(), "Square");
    EXPECT_EQ(effect.parameters[1].GetText(), "On");
    EXPECT_EQ(effect.parameters[2].As<Parameter::Text>().text, "Bass!");
    EXPECT_EQ(clicked, 3);
    // The button has index 3 and is not in the list: pressing it runs its callback, but counts as
    // no change of a value.
    EXPECT_EQ(effect.changes, (std::vector{0, 1, 2}));
    EXPECT_EQ(reported, effect.changes);

    // A normalised 1 is the last of three items, index 2. Writing to the parameter alone tells the
    // panel nothing, hence the notification.
    effect.parameters[0].SetNormalised(1);
    effect.Notify(NyPlugin::ControlsChanged, 0);
    Settle();
    EXPECT_EQ(Find<NySelector>().GetSelected(), 2);
    effect.parameters[2].As<Parameter::Text>().text = "Drums";
    // Neither index names the text parameter: -1 is no position and 99 lies beyond the four
    // parameters. Afterwards the edit must still show the new text.
    effect.Notify(NyPlugin::ControlsChanged, -1);
    effect.Notify(NyPlugin::ControlsChanged, 99);
    Settle();
    EXPECT_EQ(Find<NyEdit>().GetText(), "Drums");

    // Taking the parameters away has to remove the controls and withdraw the effect's area. A
    // notification that comes afterwards must not bring them back.
    panel.SetParameters(nullptr);
    effect.Notify(NyPlugin::ParametersEnabled);
    Settle();
    EXPECT_EQ(effect.area, nullptr);
    EXPECT_THROW(Find<NyEdit>(), std::runtime_error);
}

TEST_F(ParameterPanel, ParametersStandInTheirOrderColumnsAndRowsOfGroups)
{
    const Parameter::Float real{0, 1, 0};
    Declare({Make("A", real), Make("B", real), Make("Hidden", real), Make("C", real),
        Make("Low", Parameter::Group{}), Make("D", real), Make("High", Parameter::Group{}), Make("E", real)});
    effect.parameters[0].panelOffset[0] = 1;
    effect.parameters[1].panelColumns[0] = 2;
    effect.parameters[2].hidden = true;
    effect.parameters[4].startsMainContainer[0] = true;
    effect.description.panelSplit = NyPluginDescription::Split::Halves;
    Show();

    EXPECT_EQ(PlaceOf("B").y, PlaceOf("A").y);
    EXPECT_LT(PlaceOf("B").x, PlaceOf("A").x);
    EXPECT_EQ(PlaceOf("C").x, PlaceOf("B").x);
    EXPECT_THROW(Find("HiddenLabel"), std::runtime_error);
    // The hidden parameter keeps its index, so "High" is number 6: A, B, Hidden, C, Low and D come
    // before it. D and E share a height because their two groups stand side by side.
    EXPECT_EQ(Find("E").GetParent(), &Find("Group6"));
    EXPECT_EQ(PlaceOf("D").y, PlaceOf("E").y);
    EXPECT_EQ(effect.area, &Find("user"));
    EXPECT_GT(PlaceOf("user").y, PlaceOf("E").y);
    EXPECT_EQ(effect.description.rightPanel, &Find("right"));
    EXPECT_GT(PlaceOf("right").x, PlaceOf("E").x);
}

TEST_F(ParameterPanel, TheCaptionOfAGroupHasItsSwitchesAndItsPresets)
{
    Declare({Make("Band", Parameter::Group{&isSectionOn}), Make("Depth", Parameter::Float{0, 1, 0}),
        Make("Solo", Parameter::Switch{false}, Control::CaptionButton)});
    NyPresetManagerPluginGroupBase band(effect, 0, "Band");
    Show();
    NyControl& group = Find("Group0");
    EXPECT_NO_THROW(FindCaptionButton(group, "presetbutton"));
    EXPECT_NO_THROW(FindCaptionButton(group, "Random"));

    ClickCaption(group, "Solo");
    ClickCaption(group, "enable");
    EXPECT_EQ(effect.parameters[2].GetText(), "On");
    EXPECT_FALSE(isSectionOn);
    EXPECT_FALSE(Find("Depth").IsEnabled());
    // Solo is parameter 2. The switch in the caption reports the index of the group it belongs to,
    // which is 0.
    EXPECT_EQ(effect.changes, (std::vector{2, 0}));

    NyXmlItem preset;
    // The attribute is "parameter" followed by the parameter's name. Loading the preset also
    // switches the section on again, which is why Depth is enabled below.
    preset.SetAttribute("parameterDepth", 0.5);
    band.presets.LoadPreset(preset);
    effect.parameters[2].enabled = false;
    Settle();
    EXPECT_TRUE(Find("Depth").IsEnabled());
    EXPECT_EQ(Find<NyTracker>().GetContent()->GetText(), Find<NyTracker>().GetValue()->GetTextAt(0.5));
    EXPECT_FALSE(FindCaptionButton(group, "Solo").IsEnabled());
    // The preset manager is a local and is destroyed before the fixture deletes the panel, so the
    // controls are cleared while it still exists.
    panel.Clear();
}

TEST_F(ParameterPanel, AdvancedParametersHaveAWindowOfTheirOwn)
{
    const Parameter::Enumeration shape{Shapes, 3, 0};
    Declare({Make("Plain", shape), Make("Both", shape, Control::Selector), Make("Rare", shape)});
    effect.parameters[1].inAdvancedPanel = effect.parameters[2].inAdvancedPanel = true;
    effect.parameters[2].inMainPanel = false;
    Show();
    NyControl* const area = effect.area;
    EXPECT_THROW(Find("Rare"), std::runtime_error);

    Click(Find("AdvancedButton"));
    EXPECT_THROW(Find("Plain"), std::runtime_error);
    EXPECT_TRUE(Find("Rare").IsVisible());
    Click(Find("Both"));
    // One parameter has a control in each window. A click in the advanced one must move the
    // selector in the panel too, yet be reported once.
    EXPECT_EQ(Find<NySelector>("Both", &panel).GetSelected(), 1);
    EXPECT_EQ(effect.changes, std::vector{1});
    EXPECT_EQ(effect.area, area);

    // Clearing the panel must also close the advanced window, which leaves the main window on top.
    panel.Clear();
    EXPECT_EQ(&TopWindow(), &window);
}

} // namespace
