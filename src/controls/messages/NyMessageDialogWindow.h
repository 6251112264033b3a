#pragma once

#include "gui/NyControl.h"

class NyButton;

// These wait for the user in a modal window. An empty title stands for the usual one. A message that is given
// as a text is shown as it is, never as markup.
void ShowInformationMessage(const NyContentHandle& message, NyControl* owner, const NyString& title = {});
void ShowInformationMessage(const NyString& message, NyControl* owner, const NyString& title = {});
void ShowErrorMessage(const NyContentHandle& message, NyControl* owner, const NyString& title = {});
void ShowErrorMessage(const NyString& message, NyControl* owner, const NyString& title = {});
// True only for "Yes".
bool ShowQuestionMessage(
    const NyContentHandle& message, NyControl* owner, bool defaultYes, const NyString& title = {});
bool ShowQuestionMessage(
    const NyString& message, NyControl* owner, bool defaultYes, const NyString& title = {});

// Does what the user has asked for. When that throws, the user sees why, and the answer is false. The work
// may delete the owner.
bool ShowingFailure(NyControl& owner, const std::function<void()>& work);

// A message beside a picture, above a row of buttons that its maker fills.
class NyMessageDialogWindow : public NyControl {
public:
    static constexpr int MaxButtons = 8;

    // All buttons start empty, with the modal value Ok. An index outside them makes none the default.
    NyMessageDialogWindow(NyControl* owner, const NyString& title, NyContentHandle message,
        const NyContentHandle& image, int buttonCount, int defaultButton);

    NyButton& GetButton(int index) const { return *buttons[index]; }
    // For more controls between the message and the buttons.
    NyLayout& GetExtraLayout() const { return *extraLayout; }

    NyFill GetFillFlags() const override { return {}; } // it cannot be resized

private:
    NyList<NyButton*> buttons;
    NyLayout* extraLayout;
};
