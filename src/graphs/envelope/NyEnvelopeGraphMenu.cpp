/*
 * Builds and runs the menu that changes a given set of envelope points. The controls are filled
 * from a copy of the envelope, but a change looks the points up again by id in the live one, under
 * the lock, because they may have moved or gone since the menu opened. Changes go through
 * ChangeSetting or the helpers built on it, and PostNotify tells the listeners about changed
 * points. Inserting and clearing only close the menu with a result of their own, which ExecuteMenu
 * then carries out. The editor may vanish while a dialog is open, so it is tested before use.
 */
#include "graphs/envelope/NyEnvelopeGraphMenu.h"

#include "controls/buttons/NyButton.h"
#include "controls/buttons/NyCheckBox.h"
#include "controls/menus/NyMenu.h"
#include "controls/values/NySelector.h"
#include "core/text/NyStringFormatter.h"
#include "graphs/envelope/SegmentIcons.h"
#include "graphs/signal/NyStepSequencerEditor.h"
#include "gui/NyPanel.h"
#include "gui/layouts/Layouts.h"

namespace {

constexpr NyModalValue InsertResult{10};
constexpr NyModalValue ClearResult{12};

// The test for all points comes first, so the only point of an envelope is captioned as all
// points, not as one. 3 of 8 gives the caption with the number.
NyString MakeCaption(int listed, int all)
{
    if (listed == all)
        return Translate("Properties of all points");
    return listed == 1 ? Translate("Point properties")
                       : FormatText(Translate("Properties of {0} points"), listed);
}

// The caption serves twice: untranslated as the name of the panel, and translated as the text the
// user sees.
NyPanel& AddPanel(NyControl& menu, const NyString& caption)
{
    auto& panel = menu.Add<NyPanel>(caption);
    panel.SetCaption(Translate(caption), NyCaptionType::Normal);
    menu.AddLayout<NyLayoutTop>().Add(panel);
    return panel;
}

} // namespace

// Base of the changes made here: runs the change on the live envelope under the lock, and has the
// curve shown after the unlock. Without an editor nothing is changed.
template <class Change>
void NyEnvelopeGraphMenu::ChangeSetting(Change change)
{
    if (!editor)
        return;
    NyLockGuard guard(graph.GetLock());
    change(graph.GetEnvelope());
    guard.Unlock();
    graph.ShowChangedCurve();
}

// The points are looked up inside the lock and handed on as pointers into the live list. The
// change must not use them after it has reordered or resized that list.
template <class Change>
void NyEnvelopeGraphMenu::ChangePoints(Change change)
{
    ChangeSetting([&](NyEnvelope& envelope) { change(envelope, FindPoints(envelope)); });
    PostNotify();
}

template <class Change>
void NyEnvelopeGraphMenu::ChangeEachPoint(Change change)
{
    ChangePoints([&](NyEnvelope&, const Points& listed) {
        for (ControlPoint* const point : listed)
            change(*point);
    });
}

NyEnvelopeGraphMenu::NyEnvelopeGraphMenu(NyGraphEditor& ofEditor, NyEnvelopeGraph& ofGraph, NyPoint pixel,
    const NyEnvelopeGraph::PointList& listed, bool canInsert)
    : NyWindowMenu("EnvelopeMenu")
    , editor(&ofEditor)
    , graph(ofGraph)
    , position(pixel)
    , points(listed.begin(), listed.end())
{
    // A copy lets the controls be built without holding the lock. The pointers in present lead
    // into this copy, so they are good only until the constructor ends.
    NyEnvelope envelope = graph.CopyEnvelope();
    const Points present = FindPoints(envelope);
    SetControlType(NyControlType::Window);
    SetCaption(MakeCaption(static_cast<int>(present.size()), envelope.Count()), NyCaptionType::Normal);
    NyDialogButtonBar::CreateOkCancel(*this, false);

    AddModes(envelope, present);
    AddCommands(envelope, present, canInsert);
    // Both panels show the values of the first point, whatever the others have. If the listed
    // points are gone, there is nothing to show.
    if (!present.empty()) {
        AddCurvaturePanel(*present.front());
        AddSmoothingPanel(*present.front());
    }
}

NyModalValue NyEnvelopeGraphMenu::ExecuteMenu()
{
    // Returns when the menu has closed; only then are the two results carried out. The new point
    // goes where the menu was asked for, not where the pointer is now.
    const NyModalValue result = ShowModalAtPointer(editor.Get());
    if (editor && result == InsertResult)
        graph.AddPoint(*editor.Get(), position);
    else if (result == ClearResult)
        ClearPoints();
    return result;
}

// False when the editor is gone, and then nothing is posted. ChangeEvent names the graph as its
// sender, EditedEvent this menu.
bool NyEnvelopeGraphMenu::PostNotify()
{
    if (!editor)
        return false;
    graph.ChangeEvent.Post(&graph);
    graph.EditedEvent.Post(this);
    editor->Invalidate();
    return true;
}

void NyEnvelopeGraphMenu::AddModes(const NyEnvelope& envelope, const Points& listed)
{
    static constexpr char SnapDescription[] =
        "In snap to grid mode most operations are moved to the nearest grid.";

    auto& modes = AddLayout<NyLayoutTop>();
    AddBox(*this, modes,
        {"DrawingMode", "Drawing mode",
            "Drawing mode hides smoothing and curvatures and lets you draw the shape."},
        envelope.drawingMode != 0,
        [this](bool on) { ChangeSetting([on](NyEnvelope& edited) { edited.drawingMode = on; }); });
    // Checked only if all listed points are locked. With two of three locked it starts unchecked,
    // and checking it locks all three.
    AddBox(*this, modes, {"Locked", "Locked", "Locked points cannot be moved or changed."},
        std::ranges::all_of(listed, &ControlPoint::isLocked),
        [this](bool on) { ChangeEachPoint([on](ControlPoint& point) { point.isLocked = on; }); });

    auto& snapping = AddLayout<NyLayoutTop>();
    // Without grid values on an axis there is nothing to snap to, so its box is left out.
    if (!editor->bottomAxis.gridValues.empty())
        AddSnapBox(snapping, {"SnaptogridX", "Snap to grid X", SnapDescription}, envelope,
            &NyEnvelope::snapToGridX, &NyEnvelope::overrideUnitsX);
    if (!editor->leftAxis.gridValues.empty())
        AddSnapBox(snapping, {"SnaptogridY", "Snap to grid Y", SnapDescription}, envelope,
            &NyEnvelope::snapToGridY, &NyEnvelope::overrideUnitsY);
}

void NyEnvelopeGraphMenu::AddCommands(const NyEnvelope& envelope, const Points& listed, bool canInsert)
{
    using enum NyStdIcon;
    auto& making = AddLayout<NyLayoutTop>();
    if (canInsert) {
        auto& insert = AddButton(
            *this, making, {"Insert", "Insert point", "Creates a point at mouse position."}, Pencil);
        insert.modalValue = InsertResult;
        // Decided when the menu opens; AddPoint checks the limit again under the lock, as points
        // may have been added meanwhile.
        insert.SetEnabled(envelope.Count() < graph.maximumPoints);
    }
    // Offered even without points, since it makes the whole envelope anew.
    AddButton(*this, making,
        {"StepSequencer", "Step sequencer", "Generates the envelope from step sequencer."}, Process)
        .ClickEvent.Connect(this, &NyEnvelopeGraphMenu::OnStepSequencer);
    if (listed.empty())
        return;

    auto& changing = AddLayout<NyLayoutTop>();
    // The first and the last point stay where they are, so it takes a third one to have something
    // to move.
    if (listed.size() >= 3)
        AddButton(
            *this, changing, {"Distribute", "Distribute points", "Makes all points equally spaced."}, Process)
            .ClickEvent.Connect(this, &NyEnvelopeGraphMenu::OnDistribute);
    AddButton(*this, changing, {"Randomize", "Randomize", "Modifies Y coordinates slightly."}, Process)
        .ClickEvent.Connect(this, &NyEnvelopeGraphMenu::OnRandomize);
    auto& clear = AddButton(*this, changing, {"Clear", "Clear points", "Deletes all points."}, Delete);
    clear.modalValue = ClearResult;
    clear.SetEnabled(envelope.Count() > graph.minimumPoints);
}

void NyEnvelopeGraphMenu::AddCurvaturePanel(const ControlPoint& first)
{
    NyPanel& panel = AddPanel(*this, "Curvature");
    auto& selector = panel.Add<NySelector>("Value");
    panel.AddLayout<NyLayoutTop>().Add(selector);
    // Item i stands for the type with the value i. The casts below rely on this, so the items must
    // be added in the order of the values and none may be left out.
    for (int i = 0; i < NyEnvelope::TypeCount; ++i) {
        const auto type = static_cast<NyEnvelope::Type>(i);
        // The item is given the address of the icon, so the icons are kept in the menu and not in
        // this loop.
        typeIcons[i] = DrawSegmentIcon(type);
        NyContentHandle item = NyContentHandle::FromTextAndImage(
            Translate(GetIdentifier(type)), &typeIcons[i], NyStdColor::Shape, NyImagePlacement::Above);
        item.Edit().textFlags |= NyTextFlags::Center;
        selector.AddItem(item);
    }
    // Selected before the handler is connected, so that opening the menu does not change any
    // point.
    selector.SetSelected(static_cast<int>(first.type));
    selector.NotifyEvent.Connect(this, [this, &selector] {
        const auto type = static_cast<NyEnvelope::Type>(selector.GetSelected());
        ChangeEachPoint([type](ControlPoint& point) { point.type = type; });
    });

    AddButton(panel, panel.AddLayout<NyLayoutTop>(),
        {"Clear", "Clear curvature", "Makes the curvature default value, thus straight line."},
        NyStdIcon::Delete)
        .ClickEvent.Connect(
            this, [this] { ChangeEachPoint([](ControlPoint& point) { point.c = point.cx = 0; }); });
}

void NyEnvelopeGraphMenu::AddSmoothingPanel(const ControlPoint& first)
{
    using enum NyEnvelope::Smoothing;
    NyPanel& panel = AddPanel(*this, "Smoothing");
    auto& row = panel.AddLayout<NyLayoutTop>();
    // Sets just the flag here. The two amounts become equal when the user next turns the wheel
    // over the controller or drags it.
    AddBox(panel, row,
        {"LockSides", "Lock sides", "If enabled smoothing factor will be equal on both sides."},
        first.hasSymmetricSmoothing, [this](bool on) {
            ChangeEachPoint([on](ControlPoint& point) { point.hasSymmetricSmoothing = on; });
        });
    AddBox(panel, row,
        {"Proportional", "Proportional",
            "If enabled the smoothing area size will be defined by the smaller side."},
        first.hasSymmetricRange,
        [this](bool on) { ChangeEachPoint([on](ControlPoint& point) { point.hasSymmetricRange = on; }); });
    // Any type but Mode1 shows as checked; switching the box writes Mode2 or Mode1.
    AddBox(panel, panel.AddLayout<NyLayoutTop>(),
        {"FasterSmoothness", "Faster smoothing",
            "Enables slightly faster algorithm, which can however often cause unnecessary curving."},
        first.smoothingType != Mode1, [this](bool on) {
            ChangeEachPoint([on](ControlPoint& point) { point.smoothingType = on ? Mode2 : Mode1; });
        });

    AddButton(panel, panel.AddLayout<NyLayoutTop>(),
        {"Clear", "Clear smoothing", "Makes the smoothing length zero, thus disabled."}, NyStdIcon::Delete)
        .ClickEvent.Connect(this,
            [this] { ChangeEachPoint([](ControlPoint& point) { point.smoothX1 = point.smoothX2 = 0; }); });
}

// The member pointers choose the axis, so one method serves both. The small button inside the box
// opens the menu for the units of the same axis.
void NyEnvelopeGraphMenu::AddSnapBox(NyLayout& row, const Label& label, const NyEnvelope& envelope,
    bool NyEnvelope::*snaps, int NyEnvelope::*units)
{
    NyCheckBox& box = AddBox(*this, row, label, envelope.*snaps,
        [this, snaps](bool on) { ChangeSetting([=](NyEnvelope& edited) { edited.*snaps = on; }); });
    box.AddLayout<NyLayoutRight>().Add(box.Add<NyButton>("Menu",
        NyContentHandle::FromStdIcon(NyStdIcon::Process), this, [this, units] { ShowUnitsMenu(units); }));
}

// The handler passes on the state after the click. It holds the box by reference, which works
// because the box belongs to the parent and is also the source of the event.
NyCheckBox& NyEnvelopeGraphMenu::AddBox(
    NyControl& parent, NyLayout& row, const Label& label, bool isOn, std::function<void(bool)> onChange)
{
    auto& box = parent.Add<NyCheckBoxWithInfo>(
        label.id, Translate(label.title), Translate(label.description), int{isOn});
    box.NotifyEvent.Connect(this, [&box, onChange] { onChange(box.IsChecked()); });
    row.Add(box);
    return box;
}

// The button does nothing yet: the caller connects its event or gives it a modal value.
NyButton& NyEnvelopeGraphMenu::AddButton(NyControl& parent, NyLayout& row, const Label& label, NyStdIcon icon)
{
    auto& button =
        parent.Add<NyButtonWithInfo>(label.id, Translate(label.title), Translate(label.description), icon);
    row.Add(button);
    return button;
}

// In the order of the envelope.
NyEnvelopeGraphMenu::Points NyEnvelopeGraphMenu::FindPoints(NyEnvelope& envelope) const
{
    // The pointers hold only until the list of this envelope changes. Ids whose points are gone
    // are simply not found, so the result may be shorter than the list of ids, or empty.
    Points found;
    for (ControlPoint& point : envelope.points) {
        if (IsListed(point))
            found.push_back(&point);
    }
    return found;
}

void NyEnvelopeGraphMenu::OnDistribute()
{
    ChangePoints([](NyEnvelope& envelope, const Points& listed) {
        // Five points have four gaps: between 0 and 1 the inner ones go to 0.25, 0.5 and 0.75. The
        // ends are left out of the loop, so the distance stays the same throughout. A fixed or
        // locked point keeps its place but still counts as one of the steps.
        const int gaps = static_cast<int>(listed.size()) - 1;
        for (int i = 1; i < gaps; ++i) {
            if (!listed[i]->isXFixed && !listed[i]->isLocked)
                listed[i]->x = listed.front()->x + (listed.back()->x - listed.front()->x) / gaps * i;
        }
        // Has to come after the loop, as sorting changes what the pointers lead to.
        envelope.SortPoints(); // they may have passed some that are not listed
    });
}

void NyEnvelopeGraphMenu::OnRandomize()
{
    constexpr double Farthest = 0.1; // of the range
    constexpr int Steps = 16384;     // to either side
    ChangePoints([](NyEnvelope& envelope, const Points& listed) {
        for (ControlPoint* const point : listed) {
            if (point->isYFixed || point->isLocked)
                continue;
            // The mask works as a remainder because 2 * Steps is a power of two. It leaves 0 to
            // 32767, and the subtraction makes that -16383 to 16384.
            const int drawn = static_cast<int>(DrawRandom() & (2 * Steps - 1)) - (Steps - 1);
            // Worked from left to right in floating point, so drawn / Steps is never an integer
            // division. In a range from 0 to 1, 8192 moves the point up by 0.05.
            point->y += (envelope.maxY - envelope.minY) * Farthest * drawn / Steps;
        }
        envelope.ClampPoints();
    });
}

void NyEnvelopeGraphMenu::OnStepSequencer()
{
    if (!editor)
        return;
    // The first time, all steps start at the base level. The sequence is kept in the graph, so the
    // next menu goes on from it.
    if (!graph.steps)
        graph.steps.emplace().values.fill(static_cast<float>(graph.baseLevel));
    // The dialog works on a copy, so cancelling it leaves the stored sequence as it was.
    NyStepSequence steps = *graph.steps;
    NyStepSequencerEditor dialog(this, "EnvelopeStepSequencerEditor", Translate("Step sequencer"),
        steps.count, steps.values, graph.GetRange().y, graph.baseLevel);
    // The editor is tested again, as it may have gone while the dialog was open.
    if (dialog.ShowModal() != NyModalValue::Ok || !editor)
        return;

    graph.steps = steps;
    ChangeSetting([&](NyEnvelope& envelope) {
        // Replaces all points, not just the listed ones. Four steps from 0 to 1 start at 0, 0.25,
        // 0.5 and 0.75; no point is put at maxX.
        envelope.points.clear();
        for (int i = 0; i < steps.count; ++i)
            envelope.points.push_back({.x = std::lerp(envelope.minX, envelope.maxX, 1.0 * i / steps.count),
                .y = steps.values[i],
                .type = NyEnvelope::Type::Stairs});
        envelope.ClampPoints(); // the steps may be from before a change of the range
    });
    PostNotify();
    // The points this menu was opened for no longer exist, so it closes as well.
    EndModal(NyModalValue::Ok);
}

void NyEnvelopeGraphMenu::ClearPoints()
{
    // Tests each point by its id instead of using ChangePoints, whose pointers would not outlast
    // the erasing. Points that may not be deleted stay.
    ChangeSetting([this](NyEnvelope& envelope) {
        std::erase_if(envelope.points,
            [this](const ControlPoint& point) { return IsListed(point) && point.IsDeletable(); });
    });
    PostNotify();
}

void NyEnvelopeGraphMenu::ShowUnitsMenu(int NyEnvelope::*units)
{
    constexpr int Fewest = 3;
    constexpr int Most = 16;
    if (!editor)
        return;
    NyMenu menu;
    // The current value is read once, from a copy, and marks its entry in the list. 0 stands for
    // no override.
    const auto add = [&menu, current = graph.CopyEnvelope().*units](const NyString& text, int value) {
        menu.AddItem(text, value == current ? NyStdIcon::CheckBoxOn : NyStdIcon::CheckBoxOff, value);
    };
    add(Translate("Disable"), 0);
    for (int value = Fewest; value <= Most; ++value)
        add(NyString::FromInt64(value), value);
    // The choice is stored only after the menu has closed, so the lock is not held while it is
    // open.
    if (menu.ShowModal(this) == NyModalValue::Ok)
        ChangeSetting([&](NyEnvelope& envelope) { envelope.*units = menu.GetChosenValue(); });
}
