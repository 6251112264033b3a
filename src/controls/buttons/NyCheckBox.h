#pragma once

#include "gui/content/NyControlContent.h"
#include "values/NyValueBinding.h"

class NyCheckBoxGroup;

// A content with a box before it that is off, on or grayed. In a group it is a radio button.
//
// The state is a number as in NyCheckBoxState. It may live in a variable of any width, also in a bool.
class NyCheckBox : public NyControlContent {
public:
    // What the state is at first becomes the default.
    NyCheckBox(NyControl* parent, const NyString& id, const NyContentHandle& shown = {},
        NyValueBinding<int> boundState = {});

    NyCheckBoxState GetCheckState() const;
    bool IsChecked() const { return GetCheckState() != NyCheckBoxState::Off; }
    // In a group, any change selects the box.
    void SetCheckState(NyCheckBoxState newState);
    void SetChecked(bool on) { SetCheckState(on ? NyCheckBoxState::On : NyCheckBoxState::Off); }
    void BindCheckState(NyValueBinding<int> boundState);
    // As a click does.
    void Toggle();

    bool IsRadioButton() const { return group != nullptr; }
    // A picture that the style draws in place of its own mark, and how opaque. None by default.
    virtual const NyBitmap* GetStateImage(NyCheckBoxState shown, std::uint8_t& alpha) const;

    NySize ComputeContentSize() override;
    NyStdCursor GetCursorAt(NyPoint) override { return NyStdCursor::Link; }
    void LoadFromXml(const NyXmlItem& element) override;
    bool SaveState(NyXmlItem& element) const override;
    void LoadState(const NyXmlItem& element) override;

    bool threeState = false;      // clicks also lead to the grayed state
    NyCheckBoxState defaultState; // when a saved state says nothing

protected:
    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnKeyDown(const NySystemEvent& event) override;
    bool OnKeyUp(const NySystemEvent& event) override;
    void AddDecorationSize(NyRect& contentRect, NyRect& clientRect) override;

private:
    friend class NyCheckBoxGroup;
    bool Store(NyCheckBoxState newState);

    NyValueBinding<int> state;
    NyCheckBoxGroup* group = nullptr;
};

// A check box with a bold title over a description. Both are markup.
class NyCheckBoxWithInfo : public NyCheckBox {
public:
    NyCheckBoxWithInfo(NyControl* parent, const NyString& id, const NyString& title,
        const NyString& description, NyValueBinding<int> boundState = {});
};

// Makes radio buttons of check boxes: the one that was chosen last is on. It may go before or after them.
class NyCheckBoxGroup {
public:
    NyCheckBoxGroup() = default;
    NyCheckBoxGroup(const NyCheckBoxGroup&) = delete;
    NyCheckBoxGroup& operator=(const NyCheckBoxGroup&) = delete;
    ~NyCheckBoxGroup();

    // The first box that comes switched on is the selected one. Later ones are switched off.
    NyCheckBox& Add(NyCheckBox& box);
    void Select(NyCheckBox& box);
    // Null while none is on.
    NyCheckBox* GetSelected() const;

private:
    NyList<NyWatched<NyCheckBox>> boxes;
};
