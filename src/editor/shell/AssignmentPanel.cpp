/*
 * Lists a fixed array of MIDI assignments and edits the one on the current row. The controls keep
 * no assignment of their own: their bindings look up the current row at each read or write, so
 * after a change of selection Actualise is enough to show another record. Parameter values are
 * written through plugin.controllers, the channel straight into the record. The list is built
 * before the details, because the details find their row through it.
 */
#include "editor/shell/AssignmentPanel.h"

#include "controls/buttons/NyButton.h"
#include "controls/buttons/NyCheckBox.h"
#include "controls/lists/NyListBox.h"
#include "controls/lists/NyStringListBoxWithTree.h"
#include "controls/values/NyTracker.h"
#include "gui/layouts/Layouts.h"
#include "values/NyValueNumber.h"

namespace {

constexpr char ParameterHelp[] = "<name>Parameter button</name> lets you choose the parameter being "
                                 "controlled. The set contains all automatable parameters.";

constexpr int ListWidth = 290; // for the longest name of a parameter

// The getter is copied into both functions and asked anew each time, so the caller may pass a
// temporary; the controllers are held by reference and must outlive the binding. With int as T the
// read truncates: 1.0 gives 1, but 0.99 gives 0.
template <class T>
NyValueBinding<T> BindParameter(NyControllers& controllers, const AssignmentPanel::GetParameter& parameter)
{
    return {[parameter] { return static_cast<T>(parameter().GetNormalised()); },
        [&controllers, parameter](T value) { controllers.SetValue(parameter(), value); }};
}

// A row of either list. Its check is the assignment's own switch.
class NyControllerListBoxItem final : public NyListBoxItem {
public:
    NyControllerListBoxItem(NyControllers& allControllers, NyMIDIAssignment& shown)
        : controllers(allControllers)
        , assignment(shown)
    {
    }

    NyCheckBoxState GetCheck() const override
    {
        return assignment.enabled.GetNormalised() > 0 ? NyCheckBoxState::On : NyCheckBoxState::Off;
    }
    void SetCheck(NyCheckBoxState state) override
    {
        controllers.SetValue(assignment.enabled, state != NyCheckBoxState::Off);
    }

private:
    NyControllers& controllers;
    NyMIDIAssignment& assignment;
};

NyControl& AddForm(NyControl& parent, NyLayout& layout, const NyString& name)
{
    auto& form = parent.Add<NyPanel>(name);
    form.SetCaption(Translate(name), NyCaptionType::Small);
    form.SetCaptionButtons(0);
    layout.Add(form);
    return form;
}

// Nothing when the user gives up. A current index below 0 stands for none.
std::optional<int> SelectParameter(const NyAudioPlugin& plugin, NyControl& owner, int current)
{
    NyStringListBoxWithTreeWindow selector(
        "ParameterSelector", Translate("Select parameter"), Translate("Global"));
    for (int i = 0; i < plugin.GetParameterCount(); ++i) {
        NyStringList parts;
        // An ID such as "Band 1 - Gain" becomes the parts "Band 1" and "Gain". The index i goes
        // along as the value that is handed back on Ok.
        plugin.GetParameterID(i).SplitByString(" - ", parts);
        selector.AddString(parts, i);
    }
    if (current >= 0)
        selector.SelectValue(current);
    return selector.ShowModal(&owner) == NyModalValue::Ok ? selector.GetSelectedValue() : std::nullopt;
}

} // namespace

AssignmentPanel::AssignmentPanel(NyControl* parent, const NyString& id, const NyString& listID,
    NyRelaxed<bool>& isEnabled, Plugin& ofPlugin, const Assignments& listed)
    : MIDIPanel(parent, id, isEnabled)
    , plugin(ofPlugin)
    , assignments(listed)
{
    SetCaption(Translate(id), NyCaptionType::Normal);
    AddList(listID);
    AddDetails();
}

void AssignmentPanel::AddList(const NyString& id)
{
    list = &Add<NyListBox>(id);
    list->itemChecks = true;
    list->savesItems = false;
    list->geometry.minClientSize.x = ListWidth;
    // Rows are made in the order of the array, so a row number is also an index into assignments.
    // GetSelected and Actualise rely on this.
    for (NyMIDIAssignment* const assignment : assignments)
        list->NewItem<NyControllerListBoxItem>(plugin.controllers, *assignment);
    list->OnSelectionChange.Connect(this, &AssignmentPanel::Actualise);
    // Switching a row also selects it, so that the details show the assignment just switched.
    list->OnItemCheck.Connect(this, [this](const NyOnItemParams<NyListBoxItem*>& checked) {
        list->SelectItem(list->IndexOf(checked.item), true);
    });
    AddLayout<NyLayoutLeft>().Add(*list);
}

void AssignmentPanel::AddDetails()
{
    AddLayout<NyLayoutGrid>(2);
    parameterButton = &Add<NyButton>("Parameter", NyContentHandle(), this, &AssignmentPanel::ChooseParameter);
    AddRow(*this, "Parameter", ParameterHelp, *parameterButton);

    auto& forms = AddLayout<NyLayoutHorizontal>();
    sourceForm = &AddForm(*this, forms, "MIDI");
    valuesForm = &AddForm(*this, forms, "Values");
    // Learning is kept per row, so selecting another row does not end it, and several rows can
    // learn at once.
    AddLearnButton(*sourceForm,
        {[this] { return learning[GetRow()]; }, [this](bool isOn) { learning[GetRow()] = isOn; }});
    AddChannelSwitcher(*sourceForm,
        {[this] { return int{GetSelected().channel}; },
            [this](int channel) { GetSelected().channel = channel; }});
}

void AssignmentPanel::AddTracker(const NyString& id, const NyString& label, const NyString& help, Units units,
    const GetParameter& parameter)
{
    auto value = std::make_unique<NyValueNumber<double>>(
        BindParameter<double>(plugin.controllers, parameter), 0, 1, &NyUnit::Percent);
    value->defaultValue = parameter().GetDefaultNormalised();
    // The plain pointer is noted before the value is moved into its tracker, as the unique_ptr is
    // empty afterwards.
    if (units == Units::OfTarget)
        valuesOfTarget.push_back(value.get());
    AddRow(*valuesForm, label, help, valuesForm->Add<NyTracker>(id, std::move(value)));
}

void AssignmentPanel::AddCheckBox(const NyString& label, const NyString& help, const GetParameter& parameter)
{
    AddRow(*valuesForm, label, help,
        valuesForm->Add<NyCheckBox>(
            label, NyContentHandle(), BindParameter<int>(plugin.controllers, parameter)));
}

int AssignmentPanel::GetRow() const
{
    return list->GetCurrentIndex();
}

void AssignmentPanel::SelectRow(int row)
{
    list->SelectItem(row);
}

void AssignmentPanel::Actualise()
{
    // The names come first, because the parameter button takes its content from the current row.
    for (int row = 0; row < list->GetItemCount(); ++row) {
        list->GetItem(row).content =
            NyContentHandle::FromString(plugin.controllers.GetTargetName(*assignments[row]));
    }
    parameterButton->SetContent(list->GetItem(GetRow()).content);

    // The values are shown in the units of the target, and without one in percent.
    for (NyValue* const value : valuesOfTarget) {
        // The hook is cleared first, or a row without a target would keep the one set for the row
        // shown before.
        value->textHook = nullptr;
        if (GetSelected().parameterIndex >= 0)
            value->textHook = [this, value](
                                  const NyString& typed) { return ExchangeTargetText(*value, typed); };
    }
    // Comes last, so that the children are refreshed with the new hooks and contents.
    MIDIPanel::Actualise();
}

// Works in both directions. Empty text asks for the current value in the target's wording. Other
// text is parsed into a normalised value and stored, limited to 0 to 1, so a result of 1.3 is
// stored as 1.0; the typed text is returned as it was.
NyString AssignmentPanel::ExchangeTargetText(NyValue& value, const NyString& typed) const
{
    const int target = GetSelected().parameterIndex;
    if (typed.IsEmpty())
        return plugin.GetParameterValueNameFrom01(target, value.GetNormalised());
    value.SetNormalised(std::clamp(plugin.ParseParameterValueName(target, typed), 0.0, 1.0));
    return typed;
}

void AssignmentPanel::ChooseParameter()
{
    // The panel may be destroyed while the modal selector is open. The watch is therefore tested
    // before a member is touched again.
    const NyWatched watched(this);
    const std::optional<int> chosen = SelectParameter(plugin, *parameterButton, GetSelected().parameterIndex);
    if (!watched || !chosen)
        return;
    plugin.controllers.SetTarget(GetSelected(), *chosen);
    Actualise();
}
