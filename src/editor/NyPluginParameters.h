#pragma once

#include "effect/NyAudioEffectPluginHost.h"
#include "effect/ParameterAdapters.h"
#include "gui/NyPanel.h"

#include <vector>

class NyLayoutGrid;
class NyLayoutSwitch;
class NyScroller;

// Shows the parameters of any effect as controls, and keeps the two in step. What is left of its room goes to
// the effect's own controls. Advanced parameters get a second panel, in a window.
class NyPluginParameters : public NyPanel, public NyParameterPanel {
public:
    NyPluginParameters(NyControl* parent, const NyString& id, bool withBackground, bool scrollable);
    ~NyPluginParameters() override;

    NyEvent<NyOnPluginParameterChangeParams> ChangeEvent; // the user has changed a parameter

    // Builds the controls, unless they show that source already. It must outlive them; null is none.
    void SetParameters(NyAudioEffectPluginHost* newSource, bool advanced = false);
    // False when there was nothing to remove.
    bool Clear();

    // Shows all values anew.
    void Actualise() override;
    void UpdateParameterControl(int index) override;
    void UpdateSections() override { enableEvent.Post(this); }
    void UpdateGeometry() override;

    NySynchronizer* textLock = nullptr; // of the parameters that are texts
    bool inLeftColumn = false;          // else the parameters stand above the effect's own controls

protected:
    // After a change by the user, or by the effect itself.
    virtual void OnParameterChanged(int /*index*/) { }

private:
    // What shows one parameter. A switch in the caption of a group has no control.
    struct Item {
        NyControl* control = nullptr;
        NyControl* group = nullptr;
        NyCaptionButton* captionButton = nullptr;
    };
    // Where the next control goes while the panel is built.
    struct Place {
        NyControl& standard; // of all parameters
        NyControl* mainContainer = nullptr;
        NyControl* holder = &standard; // or the last group
        NyLayoutGrid* grid = nullptr;
    };

    NyPlugin& GetEffect() const { return source->Effect(); }
    int GetMode() const { return GetEffect().description.hostState->editorMode; }
    NyControl& GetArea() const;

    void BuildControls();
    void AttachEffect();
    void DetachEffect();
    NyControl& SplitArea();
    NyList<int> GetOrder() const;
    bool Shows(const NyPluginParameter& parameter) const;
    void AddParameter(int index, int position, Place& place);
    NyPanel& AddGroupPanel(const NyPluginParameter& parameter, int position, Place& place) const;
    void AddGroup(int index, int position, Place& place);
    void AddButton(int index, int position, const Place& place);
    void AddCaptionSwitch(
        int index, NyControl& group, const NyString& id, const NyContentHandle& shown, NyRelaxed<bool>& isOn);
    void AddValue(int index, const Place& place);
    void AddAdvancedPanel();

    void OnUserChange(int index);
    void OnParametersChanged(const NyOnItemParams<int>& changed);
    void UpdateEnabledStates();
    void UpdateGroups();

    NyScroller* const scroller; // null in a panel that does not scroll
    NyContainer& fillContainer;
    NyLayoutSwitch& layoutSwitch;

    NyAudioEffectPluginHost* source = nullptr;
    NyObject* userArea = nullptr; // where the effect puts its own controls
    std::vector<Item> items;      // by the index of the parameter
    bool isAdvanced = false;
    NyPluginParameters* mainPanel = this;
    std::unique_ptr<NyPluginParameters> advancedPanel;
    NyEvent<NyOnNotifyParams> enableEvent;
};
