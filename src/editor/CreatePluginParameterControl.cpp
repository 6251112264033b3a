/*
 * Makes the control that edits one parameter of a plug-in and gives it its help. AddControl goes
 * by the type of the parameter: numbers and enumerations are wrapped in a NyValue that is handed
 * over to the control, a switch is bound directly, and a text gets a plain edit. The values and
 * switches receive pointers into the parameter, so it has to stay in place as long as the control
 * exists. The help text ends with the range for numbers.
 */
#include "editor/CreatePluginParameterControl.h"

#include "controls/buttons/NyButton.h"
#include "controls/buttons/NyCheckBox.h"
#include "controls/edits/NyEdit.h"
#include "controls/values/NyKnob.h"
#include "controls/values/NySelector.h"
#include "controls/values/NySwitcher.h"
#include "controls/values/NyTracker.h"
#include "controls/values/NyValueButton.h"
#include "effect/NyPluginParameter.h"
#include "richtext/NySTML.h"
#include "values/NyValueList.h"
#include "values/NyValueNumber.h"

namespace {

using Parameter = NyPluginParameter;

// For the range of a float or of an integer.
template <class Range>
auto MakeNumber(const Parameter& parameter, Range& range)
{
    // The type of the limits decides the type of the number, so one template serves floats and
    // integers.
    auto number = std::make_unique<NyValueNumber<decltype(range.minimum)>>(
        &range.value, range.minimum, range.maximum, parameter.unit);
    number->defaultValue = range.defaultValue;
    // MakeFloat replaces this by the scale of the range; integers stay linear.
    number->scale = NyScale::Linear;
    // A unit takes precedence: the parameter's own format counts only when there is none.
    if (!parameter.unit && !parameter.format.IsEmpty())
        number->format = parameter.format;
    return number;
}

std::unique_ptr<NyValue> MakeFloat(Parameter& parameter)
{
    auto& range = parameter.As<Parameter::Float>();
    auto number = MakeNumber(parameter, range);
    const double width = range.maximum - range.minimum;
    // A range from 0 to 10 gets steps of 0.005, which is 2000 steps from end to end, and large
    // steps of 0.05.
    number->step = width * (width > 0 ? 0.0005 : 0.01);
    number->largeStep = 10 * number->step;
    number->scale = range.scale;
    return number;
}

std::unique_ptr<NyValue> MakeList(Parameter::Enumeration& choice)
{
    NyStringList names;
    // The names are added in the order of their indexes, since the list is bound to the index of
    // the choice.
    for (const char* name : std::span(choice.names, choice.count))
        names.Append(NyString::FromConstant(name));
    auto list = std::make_unique<NyValueList>(&choice.index, std::move(names));
    list->defaultIndex = choice.defaultIndex;
    return list;
}

NyControl* AddNumberControl(
    const Parameter& parameter, NyControl& parent, NyValueControlKind kind, std::unique_ptr<NyValue> number)
{
    const NyString& id = parameter.shortName;
    switch (kind) {
    case NyValueControlKind::Tracker:
        return &parent.Add<NyTracker>(id, std::move(number));
    case NyValueControlKind::ValueButton:
        return &parent.Add<NyValueButton>(id, std::move(number));
    case NyValueControlKind::Knob:
        NyKnob& knob = parent.Add<NyKnob>(id, std::move(number));
        // The knob carries the name itself, apart from any label that the caller puts beside it.
        knob.SetLabelContent(MakeParameterLabel(parameter));
        return &knob;
    }
    // Reached only by a kind without a case above. The number is then deleted with its pointer,
    // and no control is added.
    return nullptr;
}

NyControl* AddSwitch(Parameter& parameter, NyControl& parent)
{
    // Check box and button are bound to the same flag. The check box is the default, and only
    // Control::Button asks for the other.
    NyRelaxed<bool>* const isOn = &parameter.As<Parameter::Switch>().value;
    if (parameter.control != Parameter::Control::Button)
        return &parent.Add<NyCheckBox>(parameter.shortName, MakeParameterLabel(parameter), isOn);
    NyButton& button = parent.Add<NyButton>(parameter.shortName, MakeParameterLabel(parameter));
    button.switchable = true;
    button.BindSwitchedValue(isOn);
    return &button;
}

NyControl* AddControl(Parameter& parameter, NyControl& parent, NyValueControlKind kind)
{
    const NyString& id = parameter.shortName;
    if (parameter.Is<Parameter::Float>())
        return AddNumberControl(parameter, parent, kind, MakeFloat(parameter));
    if (parameter.Is<Parameter::Integer>()) {
        std::unique_ptr<NyValue> number = MakeNumber(parameter, parameter.As<Parameter::Integer>());
        // A switcher asked for by the parameter itself wins over the kind that the caller wants.
        // Enumerations do not look at the kind at all.
        if (parameter.control == Parameter::Control::Switcher)
            return &parent.Add<NySwitcher>(id, std::move(number));
        return AddNumberControl(parameter, parent, kind, std::move(number));
    }
    if (parameter.Is<Parameter::Enumeration>()) {
        std::unique_ptr<NyValue> list = MakeList(parameter.As<Parameter::Enumeration>());
        if (parameter.control == Parameter::Control::Selector)
            return &parent.Add<NySelector>(id, std::move(list));
        return &parent.Add<NySwitcher>(id, std::move(list));
    }
    if (parameter.Is<Parameter::Switch>())
        return AddSwitch(parameter, parent);
    // The edit is given no pointer to the text; NyPluginParameters copies it in both directions
    // under its textLock. Groups and buttons end up here as well and give null.
    return parameter.Is<Parameter::Text>() ? &parent.Add<NyEdit>(id) : nullptr;
}

template <class Range>
NyString DescribeRange(const Parameter& parameter)
{
    // The caller adds the texts for float and integer, of which at most one is not empty. A
    // parameter without help gets no range either, so that its help stays empty.
    if (!parameter.Is<Range>() || parameter.helpText.IsEmpty())
        return {};
    const Range& range = parameter.As<Range>();
    // The formatted value goes into markup, so characters with a meaning there have to be escaped.
    const auto text = [&](double number) { return EscapeSTML(parameter.TextOfValue(number)); };
    return FormatText(Translate("<p><range>Range: {0} to {1}, default {2}</range>"), text(range.minimum),
        text(range.maximum), text(range.defaultValue));
}

} // namespace

NyControl* CreatePluginParameterControl(
    NyPluginParameter& parameter, NyControl& parent, NyValueControlKind kind)
{
    NyControl* const control = AddControl(parameter, parent, kind);
    // Null is passed on, and the caller has to expect it.
    if (control) {
        control->SetHelp(Translate(parameter.helpText) + DescribeRange<Parameter::Float>(parameter)
            + DescribeRange<Parameter::Integer>(parameter));
    }
    return control;
}

NyContentHandle MakeParameterLabel(const NyPluginParameter& parameter, int alignment)
{
    return NyContentHandle::FromString(Translate(parameter.name), NyContentHandle::OneLine | alignment);
}
