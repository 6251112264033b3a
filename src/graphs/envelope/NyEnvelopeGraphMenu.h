#pragma once

#include "bitmaps/NyAlphaMask.h"
#include "controls/menus/NyWindowMenu.h"
#include "graphs/envelope/NyEnvelopeGraph.h"

#include <set>

class NyButton;
class NyCheckBox;

// The settings of some points and of their envelope, as the right button shows them. Each change holds at
// once. Points that go while it is open are left out from then on.
class NyEnvelopeGraphMenu final : public NyWindowMenu {
public:
    // A point would be inserted at that pixel of the editor.
    NyEnvelopeGraphMenu(NyGraphEditor& ofEditor, NyEnvelopeGraph& ofGraph, NyPoint pixel,
        const NyEnvelopeGraph::PointList& listed, bool canInsert);

    NyModalValue ExecuteMenu();
    // Tells the listeners of the graph.
    bool PostNotify() override;

private:
    using ControlPoint = NyEnvelope::ControlPoint;
    using Points = std::vector<ControlPoint*>;
    struct Label {
        NyString id;
        NyString title;
        NyString description;
    };

    void AddModes(const NyEnvelope& envelope, const Points& listed);
    void AddCommands(const NyEnvelope& envelope, const Points& listed, bool canInsert);
    void AddCurvaturePanel(const ControlPoint& first);
    void AddSmoothingPanel(const ControlPoint& first);
    void AddSnapBox(NyLayout& row, const Label& label, const NyEnvelope& envelope, bool NyEnvelope::*snaps,
        int NyEnvelope::*units);
    NyCheckBox& AddBox(
        NyControl& parent, NyLayout& row, const Label& label, bool isOn, std::function<void(bool)> onChange);
    static NyButton& AddButton(NyControl& parent, NyLayout& row, const Label& label, NyStdIcon icon);

    bool IsListed(const ControlPoint& point) const { return points.contains(NyEnvelopeGraph::IdOf(point)); }
    Points FindPoints(NyEnvelope& envelope) const;
    // These call the function under the lock, unless the editor is gone. The last two tell the listeners.
    template <class Change>
    void ChangeSetting(Change change);
    template <class Change>
    void ChangePoints(Change change);
    template <class Change>
    void ChangeEachPoint(Change change);

    void OnDistribute();
    void OnRandomize();
    void OnStepSequencer();
    void ClearPoints();
    void ShowUnitsMenu(int NyEnvelope::*units);

    const NyWatched<NyGraphEditor> editor;
    NyEnvelopeGraph& graph; // counts as gone when the editor is
    const NyPoint position;
    const std::set<NyEnvelopeGraph::PointId> points;
    std::array<NyAlphaMask, NyEnvelope::TypeCount> typeIcons;
};
