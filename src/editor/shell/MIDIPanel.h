#pragma once

#include "gui/NyPanel.h"
#include "values/NyValue.h"

// A panel of the MIDI settings. "Enable" in its caption switches what it sets up, and all controls in it.
class MIDIPanel : public NyPanel {
public:
    MIDIPanel(NyControl* parent, const NyString& id, NyRelaxed<bool>& isEnabled);

    // Shows all that is in it anew.
    void Actualise() override;

    // These add to the form of such a panel, or of one within it. They translate the texts.
    static void AddLearnButton(NyControl& form, NyValueBinding<bool> isLearning);
    static void AddChannelSwitcher(NyControl& form, NyValueBinding<int> channel);
    static void AddSourceSwitcher(NyControl& form, NyValueBinding<int> source);
    static void AddSwitcher(NyControl& form, const NyString& id, const NyString& label, const NyString& help,
        std::unique_ptr<NyValue> value);
    static void AddRow(NyControl& form, const NyString& label, const NyString& help, NyControl& control);

private:
    NyRelaxed<bool>& enabled;
};
