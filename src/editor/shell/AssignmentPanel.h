#pragma once

#include "editor/shell/MIDIPanel.h"
#include "plugin/NyAudioEffectPluginToAudioPluginAdapter.h"

class NyButton;
class NyListBox;

// One kind of MIDI assignments: their list, and beside it the target, the source and the values of the one
// that is selected. Whoever knows the kind completes the two forms.
class AssignmentPanel final : public MIDIPanel {
public:
    using Plugin = NyAudioEffectPluginToAudioPluginAdapter;
    using Assignments = std::array<NyMIDIAssignment*, NyControllers::Count>;
    using GetParameter = std::function<NyPluginParameter&()>; // of the assignment that is selected
    enum class Units { Percent, OfTarget };

    AssignmentPanel(NyControl* parent, const NyString& id, const NyString& listID, NyRelaxed<bool>& isEnabled,
        Plugin& ofPlugin, const Assignments& listed);

    int GetRow() const;
    void SelectRow(int row);
    NyMIDIAssignment& GetSelected() const { return *assignments[GetRow()]; }

    NyControl& GetSourceForm() const { return *sourceForm; }
    NyControl& GetValuesForm() const { return *valuesForm; }
    // These add a row to the form of the values.
    void AddTracker(const NyString& id, const NyString& label, const NyString& help, Units units,
        const GetParameter& parameter);
    void AddCheckBox(const NyString& label, const NyString& help, const GetParameter& parameter);

    void Actualise() override;

    std::array<bool, NyControllers::Count> learning{};

private:
    void AddList(const NyString& id);
    void AddDetails();
    void ChooseParameter();
    NyString ExchangeTargetText(NyValue& value, const NyString& typed) const;

    Plugin& plugin;
    const Assignments assignments;
    NyListBox* list = nullptr;
    NyButton* parameterButton = nullptr;
    NyControl* sourceForm = nullptr;
    NyControl* valuesForm = nullptr;
    std::vector<NyValue*> valuesOfTarget; // their trackers own them
};
