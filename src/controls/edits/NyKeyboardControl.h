#pragma once

#include "core/text/NyCharFilter.h"
#include "gui/NyControl.h"

class NyButton;
class NyCheckBoxGroup;
class NyEdit;

// Keys on the screen, to type with the pointer. It has those that suit the filter, and none takes the focus.
class NyKeyboardControl : public NyControl {
public:
    explicit NyKeyboardControl(NyControl* parent, const NyString& id = {},
        const NyCharFilter::Interface& keyFilter = NyCharFilter::AllFilter, bool multiLine = false);
    ~NyKeyboardControl() override;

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
    void AddKeyRow(NyControl& section, const NyString& characters, int leftBorder = 0, int rightBorder = 0);

    void OnCharacterKey(char16_t character);
    void OnSpecialKey(int key);
    bool WantsCapital() const;
    void Send(NySystemEvent event);

    const NyCharFilter::Interface& filter;
    NyLayout& sections;
    std::uint8_t autoCaps = 1; // at the start of each sentence
    std::uint8_t capsLock = 0;
    std::unique_ptr<NyCheckBoxGroup> capsGroup;
};
