#pragma once

#include "controls/buttons/NyCheckBox.h"
#include "core/text/NyCharFilter.h"
#include "gui/NyControl.h"

class NyEdit;

// Keys on the screen, to type with the pointer. It has those that suit the filter, and none takes the focus.
class NyKeyboardControl : public NyControl {
public:
    explicit NyKeyboardControl(NyControl* parent, const NyString& id = {},
        const NyCharFilter::Interface& keyFilter = NyCharFilter::AllFilter, bool multiLine = false);

    // For controls above and below the keys.
    NyLayout& topLayout;
    NyLayout& bottomLayout;
    // Each key goes to both, in this order.
    NyWatched<> target;
    NyWatched<NyEdit> edit;

private:
    NyControl& AddSection(const NyString& id, int ratio);
    void AddSpacer();
    void AddCapsSection();
    void AddLetters();
    void AddSpecialKeys(bool multiLine);
    void AddKeyRows(NyControl& section, std::initializer_list<NyString> rows);
    void AddKeyRow(NyControl& section, const NyString& characters, int leftBorder = 0, int rightBorder = 0);

    void OnCharacterKey(char16_t character);
    void OnSpecialKey(int key);
    bool WantsCapital() const;
    void Send(NySystemEvent event);

    const NyCharFilter::Interface& filter;
    bool autoCaps = true; // at the start of each sentence
    bool capsLock = false;
    NyCheckBoxGroup capsGroup;
};
