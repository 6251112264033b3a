/*
 * Shows the parameters of an effect as rows of labels and controls and keeps both sides in step.
 * SetParameters removes the old controls, builds the new ones in panel order and connects the
 * effect. A change by the user goes through OnUserChange to the effect and then out as
 * ChangeEvent; a change by the effect comes in through OnParametersChanged. A main panel may own a
 * second panel for advanced parameters, which is not connected to the effect itself but served by
 * the main one. The items are indexed by parameter, not by position, and stay empty for parameters
 * that are not shown.
 */
#include "editor/NyPluginParameters.h"

#include "controls/buttons/NyButton.h"
#include "controls/containers/NyStatic.h"
#include "controls/edits/NyEdit.h"
#include "controls/scrolling/NyScroller.h"
#include "controls/values/NyKnob.h"
#include "dialogs/presets/PresetButtons.h"
#include "editor/CreatePluginParameterControl.h"
#include "gui/NyCaptionButton.h"
#include "gui/layouts/Layouts.h"

namespace {

using Parameter = NyPluginParameter;

constexpr int CellsOfParameter = 2; // its label and its control
constexpr NySize AdvancedWindowSize{400, 300};

NyLayoutGrid& AddGrid(NyControl& holder, int parameterColumns)
{
    // The grid counts cells, so 3 columns of parameters become 6. A count of 0 is raised to 1,
    // which gives 2 cells.
    constexpr int MostColumns = NyLayoutGrid::MaxColumns / CellsOfParameter;
    return holder.AddLayout<NyLayoutGrid>(CellsOfParameter * std::clamp(parameterColumns, 1, MostColumns));
}

// A knob gains nothing from more room, so its label takes that, and shows the name right beside the knob.
void KeepTogether(NyStatic& label, NyControl& knob)
{
    NyContentHandle name = label.GetContentHandle();
    name.Edit().alignment = NyAlignment::Right;
    label.SetContent(name);
    label.placing.ratioFromMinimalSize = true;
    knob.placing.ratio.x = 0;
}

} // namespace

NyPluginParameters::NyPluginParameters(
    NyControl* parent, const NyString& id, bool withBackground, bool scrollable)
    : NyPanel(parent, id, withBackground)
    , scroller(scrollable ? &Add<NyScroller>("container") : nullptr)
    , fillContainer(Add<NyContainer>("fillcontainer"))
    , layoutSwitch(AddLayout<NyLayoutSwitch>())
{
    helping.isContainer = true;
    saving.saveSubControlState = false; // the effect keeps the values
    if (scroller)
        layoutSwitch.Add(*scroller);
    // The scroller and the plain container are pages of one switch; BuildControls activates the
    // one that GetArea has chosen.
    layoutSwitch.Add(fillContainer);
    enableEvent.Connect(this, &NyPluginParameters::UpdateEnabledStates);
}

NyPluginParameters::~NyPluginParameters()
{
    // Disconnects the effect, which would otherwise keep events that lead to a deleted panel.
    Clear();
}

NyControl& NyPluginParameters::GetArea() const
{
    // Depends on the description of the effect, so it may be called only while a source is set.
    return scroller && !GetEffect().description.fillsPanel ? scroller->GetContainer() : fillContainer;
}

void NyPluginParameters::SetParameters(NyAudioEffectPluginHost* newSource, bool advanced)
{
    if (newSource == source)
        return;
    // Has to be asked before Clear, which deletes the control that may have the focus.
    const bool hadFocus = ContainsFocus();
    {
        const NyInvalidationSuspender suspender(*this);
        // Works with the old source and the old mode, so both are replaced only after it.
        Clear();
        source = newSource;
        isAdvanced = advanced;
        if (source)
            BuildControls();
        // The advanced panel shows the same effect. If it were attached too, the effect would be
        // told twice to create its GUI.
        if (source && !isAdvanced)
            AttachEffect();
    }
    // Controls that come into a window already prepared have to be given their sizes here.
    if (source && IsWindowPrepared()) {
        ApplyStyleSizes();
        ComputeMinimalSize();
    }
    Relayout();
    if (hadFocus)
        GetRoot().FocusNext();
}

bool NyPluginParameters::Clear()
{
    if (!source)
        return false;
    // The order matters. The advanced panel goes first, as it uses the same source. The items are
    // dropped before the controls they point to. The effect is detached while userArea still
    // exists, and the source is reset last because GetEffect and GetArea need it.
    advancedPanel.reset();
    items.clear();
    if (!isAdvanced)
        DetachEffect();
    GetArea().DeleteChildren();
    userArea = nullptr;
    source = nullptr;
    return true;
}

void NyPluginParameters::BuildControls()
{
    const auto isForAdvanced = [](const Parameter& any) { return any.inAdvancedPanel && !any.hidden; };
    // One parameter that is meant for the advanced panel and not hidden is enough. The advanced
    // panel itself never makes another one.
    if (!isAdvanced && std::ranges::any_of(GetEffect().description.parameters, isForAdvanced))
        AddAdvancedPanel();

    const NyList<int> order = GetOrder();
    // One item for each parameter, also for those that are not shown, so that an index from the
    // effect can be used directly.
    items.resize(static_cast<std::size_t>(order.Count()));
    // Carries the current container, grid and main container from one parameter to the next. That
    // makes the order of the calls below decide where a control lands.
    Place place{SplitArea()};
    for (int position = 0; position < order.Count(); ++position)
        AddParameter(order[position], position, place);

    NyControl* const page = &GetArea() == &fillContainer ? &GetArea() : scroller;
    layoutSwitch.SetActive(page, false);
    Actualise();
}

void NyPluginParameters::AttachEffect()
{
    source->ParametersEnabledEvent.Connect(this, &NyPluginParameters::UpdateEnabledStates);
    source->ControlsChangedEvent.Connect(this, &NyPluginParameters::OnParametersChanged);
    // The controls take on their states before the effect is asked to fill userArea.
    UpdateEnabledStates();
    GetEffect().Dispatch(NyPlugin::OpCreateGUI, NyCallbackArguments(userArea));
}

void NyPluginParameters::DetachEffect()
{
    source->ParametersEnabledEvent.DisconnectTarget(*this);
    source->ControlsChangedEvent.DisconnectTarget(*this);
    // The effect still receives the container it was given on creation, so this has to come before
    // the children are deleted.
    GetEffect().Dispatch(NyPlugin::OpDestroyGUI, NyCallbackArguments(userArea));
    // Points to a container that Clear is about to delete.
    GetEffect().description.rightPanel = nullptr;
}

// Returns the container of the parameters.
NyControl& NyPluginParameters::SplitArea()
{
    using Split = NyPluginDescription::Split;
    NyPluginDescription& description = GetEffect().description;
    NyControl& area = GetArea();
    // Without a split, the effect gets the whole area for its own controls. With one, this is
    // replaced by the lower part of the left side.
    userArea = &area;
    // The advanced panel is never split, whatever the description says.
    if (isAdvanced || description.panelSplit == Split::None) {
        if (!inLeftColumn)
            return area;
        NyControl& column = area.Add<NyContainer>("standard");
        area.AddLayout<NyLayoutLeft>().Add(column);
        return column;
    }

    NyControl& left = area.Add<NyContainer>("left");
    NyControl& right = area.Add<NyContainer>("right");
    if (description.panelSplit == Split::Halves) {
        NyLayout& halves = area.AddLayout<NyLayoutHorizontal>();
        halves.Add(left);
        halves.Add(right);
    } else if (description.panelSplit == Split::NarrowRight) {
        // The right side is placed first and the left one takes what remains. The last case does
        // the same the other way round.
        area.AddLayout<NyLayoutRight>().Add(right);
        area.SetClientControl(&left);
    } else {
        area.AddLayout<NyLayoutLeft>().Add(left);
        area.SetClientControl(&right);
    }
    NyControl& standard = left.Add<NyContainer>("standard");
    NyControl& user = left.Add<NyContainer>("user");
    // The parameters stand at the top of the left side, and the rest below them belongs to the
    // effect. The right side is handed over through the description.
    left.AddLayout<NyLayoutTop>().Add(standard);
    left.SetClientControl(&user);
    userArea = &user;
    description.rightPanel = &right;
    return standard;
}

// The indexes of the parameters, as they stand in this mode: one after the other is moved by its offset.
NyList<int> NyPluginParameters::GetOrder() const
{
    const auto parameters = GetEffect().description.parameters;
    const int count = static_cast<int>(parameters.size());
    NyList<int> order;
    for (int index = 0; index < count; ++index)
        order.Append(index);
    for (int index = 0; index < count; ++index) {
        const auto from = std::ranges::find(order, index);
        // The offset counts from where earlier moves have left the parameter. With four parameters
        // and -2 for the last, 0 1 2 3 becomes 0 3 1 2. An offset that leads beyond an end stops
        // there.
        const std::ptrdiff_t wanted = from - order.begin() + parameters[index].panelOffset[GetMode()];
        const auto to = order.begin() + std::clamp<std::ptrdiff_t>(wanted, 0, count - 1);
        // Either rotation moves a single entry and shifts those in between by one place, to the
        // left or to the right.
        if (to > from)
            std::rotate(from, from + 1, to + 1);
        else
            std::rotate(to, from, from + 1);
    }
    return order;
}

bool NyPluginParameters::Shows(const Parameter& parameter) const
{
    const bool isHere = isAdvanced ? parameter.inAdvancedPanel : parameter.inMainPanel;
    const bool isThere = isAdvanced ? parameter.inMainPanel : parameter.inAdvancedPanel;
    // A parameter marked for neither panel is shown in both; one that is marked only for the other
    // panel is left out.
    return !parameter.hidden && (isHere || !isThere);
}

void NyPluginParameters::AddParameter(int index, int position, Place& place)
{
    Parameter& parameter = GetEffect().GetParameter(index);
    // The item stays without a control, which the update methods have to allow for.
    if (!Shows(parameter))
        return;
    if (parameter.Is<Parameter::Group>())
        return AddGroup(index, position, place);
    // A column count above 0 starts a new grid in the same container, and 0 goes on with the
    // present one. Parameters ahead of the first group have no grid yet and get one in any case.
    if (const int columns = parameter.panelColumns[GetMode()]; columns > 0 || !place.grid)
        place.grid = &AddGrid(*place.holder, columns);

    // If the container has no caption to hold it, the switch falls through to AddValue and becomes
    // a check box.
    const bool isInCaption = parameter.Is<Parameter::Switch>()
        && parameter.control == Parameter::Control::CaptionButton
        && place.holder->GetCaptionType() != NyCaptionType::None;
    if (isInCaption)
        AddCaptionSwitch(index, *place.holder, parameter.shortName, MakeParameterLabel(parameter),
            parameter.As<Parameter::Switch>().value);
    else if (parameter.Is<Parameter::Button>())
        AddButton(index, position, place);
    else
        AddValue(index, place);
}

// The groups of a main container stand side by side, all others beneath each other.
NyPanel& NyPluginParameters::AddGroupPanel(const Parameter& parameter, int position, Place& place) const
{
    // The groups that follow go into this container too, until another parameter starts a new one.
    if (parameter.startsMainContainer[GetMode()]) {
        place.mainContainer = &place.standard.Add<NyContainer>("MainContainer");
        place.mainContainer->AddLayout<NyLayoutHorizontal>();
        place.standard.AddLayout<NyLayoutTop>().Add(*place.mainContainer);
    }
    NyControl& parent = place.mainContainer ? *place.mainContainer : place.standard;
    // The last layout of a main container is the horizontal one that it was given above.
    NyLayout& row = place.mainContainer ? *parent.GetLayouts().Last() : parent.AddLayout<NyLayoutTop>();
    NyPanel& group = parent.Add<NyPanel>(FormatText("Group{0}", position), parameter.hasBackground);
    row.Add(group);
    return group;
}

void NyPluginParameters::AddGroup(int index, int position, Place& place)
{
    const Parameter& parameter = GetEffect().GetParameter(index);
    const auto& section = parameter.As<Parameter::Group>();
    NyPanel& group = AddGroupPanel(parameter, position, place);
    // Must be set before the switch is added. AddCaptionSwitch and UpdateGroups recognise the
    // switch of a whole section by its item having the group as its control.
    items[index].control = &group;
    if (parameter.hasBackground)
        group.SetCaption(Translate(parameter.name), NyCaptionType::Normal);
    group.SetHelp(Translate(parameter.helpText));
    group.SetCaptionButtons(parameter.helpText.IsEmpty() ? 0 : NyCaptionButtons::Help);
    if (section.icon)
        group.AddLayout<NyLayoutLeft>().Add(
            group.Add<NyStatic>("icon", NyContentHandle::FromBitmap(section.icon)));
    if (parameter.groupPresets) {
        AddRandomButton(*parameter.groupPresets, group);
        AddPresetButtons(*parameter.groupPresets, group, {.full = false});
    }
    if (section.isOn)
        AddCaptionSwitch(
            index, group, "enable", NyContentHandle::FromStdIcon(NyStdIcon::Enable), *section.isOn);
    // From here on, parameters are added to this group, until the next group replaces both.
    place.holder = &group;
    place.grid = &AddGrid(group, parameter.panelColumns[GetMode()]);
}

void NyPluginParameters::AddButton(int index, int position, const Place& place)
{
    const Parameter& parameter = GetEffect().GetParameter(index);
    NyButton& button =
        place.holder->Add<NyButton>(FormatText("Button{0}", position), MakeParameterLabel(parameter));
    button.SetHelp(Translate(parameter.helpText));
    // The handler is looked up at the click, so it may be set after the button was made. The
    // parameter is held by reference and has to outlive the button.
    button.ClickEvent.Connect(this, [&parameter, index] {
        if (const auto& onClick = parameter.As<Parameter::Button>().onClick)
            onClick(index);
    });
    place.grid->Add(button, CellsOfParameter);
    items[index].control = &button;
}

void NyPluginParameters::AddCaptionSwitch(
    int index, NyControl& group, const NyString& id, const NyContentHandle& shown, NyRelaxed<bool>& isOn)
{
    NyCaptionButton& button =
        group.AddCaptionButton(std::make_unique<NyCaptionButton>(id, shown, true, &isOn));
    // The switch of a section needs no help of its own, as the group already shows that of the
    // same parameter.
    if (items[index].control != &group)
        button.help = Translate(GetEffect().GetParameter(index).helpText);
    button.ClickEvent.Connect(this, [this, index] { OnUserChange(index); });
    // Remembered because the caption button is drawn by the group, which has to be invalidated or
    // laid out again when the button changes.
    items[index].group = &group;
    items[index].captionButton = &button;
}

void NyPluginParameters::AddValue(int index, const Place& place)
{
    Parameter& parameter = GetEffect().GetParameter(index);
    // The mode is used as the kind of control, so the numbers of both have to agree. It is also
    // the index into the columns and offsets of a parameter.
    const auto kind = static_cast<NyValueControlKind>(GetMode());
    NyControl* const control = CreatePluginParameterControl(parameter, *place.holder, kind);
    if (!control)
        return;
    items[index].control = control;
    control->NotifyEvent.Connect(this, [this, index] { OnUserChange(index); });
    // A switch bears its own name, so it needs no label and takes both cells of the row.
    if (parameter.Is<Parameter::Switch>())
        return place.grid->Add(*control, CellsOfParameter);

    const int alignment = kind == NyValueControlKind::Tracker ? NyTextFlags::Left : NyTextFlags::Center;
    NyStatic& label =
        place.holder->Add<NyStatic>(parameter.shortName + "Label", MakeParameterLabel(parameter, alignment));
    if (parameter.emphasized)
        label.SetFont(NyStdFont::Bold);
    if (dynamic_cast<NyKnob*>(control))
        KeepTogether(label, *control);
    control->SetLinkedControl(&label);
    // The grid is filled cell by cell, so the label has to come before its control.
    place.grid->Add(label);
    place.grid->Add(*control);
}

void NyPluginParameters::AddAdvancedPanel()
{
    advancedPanel = std::make_unique<NyPluginParameters>(nullptr, "Advanced", false, true);
    advancedPanel->mainPanel = this;
    // Has to be set before SetParameters, which ends its building with a reading of the texts
    // under this lock.
    advancedPanel->textLock = textLock;
    advancedPanel->CreateWindow(
        this, Translate("Advanced settings"), NyCaptionType::Large, {}, AdvancedWindowSize);
    // The second argument keeps this call from making yet another advanced panel.
    advancedPanel->SetParameters(source, true);

    NyControl& area = GetArea();
    NyButton& button =
        area.Add<NyButton>("AdvancedButton", NyContentHandle::FromString(Translate("Advanced settings")));
    button.SetFont(NyStdFont::Large3);
    button.ClickEvent.Connect(this, [this] { advancedPanel->Show(); });
    area.AddLayout<NyLayoutBottom>().Add(button);
}

// A change in the advanced panel is announced by the main one, as its own are.
void NyPluginParameters::OnUserChange(int index)
{
    NyPlugin& effect = GetEffect();
    Parameter& parameter = effect.GetParameter(index);
    // Null for a switch in a caption that is not the switch of a whole section.
    NyControl* const control = items[index].control;
    if (parameter.Is<Parameter::Text>()) {
        // Other controls write to the parameter themselves, but a text has to be copied before the
        // effect hears of the change. The lock ends with this block, so the effect is not called
        // while it is held.
        const NyLockGuard guard(textLock);
        parameter.As<Parameter::Text>().text = static_cast<NyEdit*>(control)->GetText();
    }
    effect.Dispatch(NyPlugin::OpParameterChanged, NyCallbackArguments(index));
    // Goes through the main panel, which passes the update on to the advanced one. A parameter
    // that is shown in both is thus brought up to date in both.
    mainPanel->UpdateParameterControl(index);
    mainPanel->ChangeEvent.Post(mainPanel, control, index);
    mainPanel->OnParameterChanged(index);
}

void NyPluginParameters::OnParametersChanged(const NyOnItemParams<int>& changed)
{
    // A negative index means that all parameters may have changed. The controls are then read
    // anew, without a call of OnParameterChanged for each.
    if (changed.item < 0)
        return Actualise();
    UpdateParameterControl(changed.item);
    OnParameterChanged(changed.item);
}

void NyPluginParameters::Actualise()
{
    for (int index = 0; index < std::ssize(items); ++index)
        UpdateParameterControl(index);
}

void NyPluginParameters::UpdateParameterControl(int index)
{
    // Also catches an index that arrives while the panel has no items.
    if (index < 0 || index >= std::ssize(items))
        return;
    // Comes before the look at this panel's own item, which may be empty for a parameter shown
    // only over there.
    if (advancedPanel)
        advancedPanel->UpdateParameterControl(index);
    const Item& item = items[index];
    const Parameter& parameter = GetEffect().GetParameter(index);
    if (item.captionButton) {
        // The button may switch a whole section, so the controls of the group have to follow it.
        UpdateGroups();
        item.group->Invalidate();
    } else if (item.control && parameter.Is<Parameter::Text>()) {
        NyLockGuard guard(textLock);
        // Copied under the lock, which is released before the edit is touched.
        const NyString text = parameter.As<Parameter::Text>().text;
        guard.Unlock();
        // OnUserChange comes back here after the user's own input. As the text is then the same,
        // the edit is left alone.
        if (auto& edit = static_cast<NyEdit&>(*item.control); edit.GetText() != text)
            edit.SetText(text);
    } else if (item.control) {
        item.control->Actualise();
    }
}

void NyPluginParameters::UpdateEnabledStates()
{
    UpdateGroups();
    for (int index = 0; index < std::ssize(items); ++index) {
        const Item& item = items[index];
        const bool isEnabled = GetEffect().GetParameter(index).enabled;
        // A group with a switch of its own has both a control and a caption button, and both are
        // set.
        if (item.control)
            item.control->SetEnabled(isEnabled);
        if (item.captionButton) {
            item.captionButton->enabled = isEnabled;
            item.group->Relayout();
        }
    }
    if (scroller && scroller->IsSetVisible())
        scroller->Actualise();
    // The advanced panel is not connected to the effect's events and hears of the change only from
    // here.
    if (advancedPanel)
        advancedPanel->UpdateEnabledStates();
}

// The controls of a section that is off cannot be used.
void NyPluginParameters::UpdateGroups()
{
    for (const Item& item : items) {
        // Only the switch of a section has the group as its control. Any other switch in a caption
        // leaves the controls beneath it usable.
        if (item.captionButton && item.control == item.group)
            item.group->handling.childrenEnabled = item.captionButton->switched.Get();
    }
}

void NyPluginParameters::UpdateGeometry()
{
    NyPanel::UpdateGeometry();
    // Applies the state of the switches again each time the geometry is brought up to date.
    UpdateGroups();
}
