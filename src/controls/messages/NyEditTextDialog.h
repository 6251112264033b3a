#pragma once

#include "controls/edits/NyEdit.h"

class NyButton;

// How a text is asked for.
struct NyTextRequest {
    bool withCancel = true;
    NyString title = {}; // without one the dialog has no caption
    const NyCharFilter::Interface* filter = &NyCharFilter::AllFilter;
    bool password = false;
    bool multiLine = false;
};

// Asks for one text, with a keyboard on the screen.
class NyEditTextDialog : public NyControl {
public:
    // An empty information is left out.
    NyEditTextDialog(NyControl* owner, const NyContentHandle& information, const NyString& text,
        const NyTextRequest& request = {});

    NyEvent<NyOnStringParams> TextEvent; // sent when a dialog that is not modal closes with Ok

    NyEdit& GetEdit() const { return *edit; }

protected:
    void OnHide() override;

private:
    void ArrangeSingleLine(NyControl* information, NyControl& keyboard);
    void ArrangeMultiLine(NyControl* information, NyControl& keyboard);
    NyButton& AddButton(NyLayout& row, const NyString& id, NyStdIcon icon, NyModalValue value);

    NyEdit* edit = nullptr;
};

// Waits for the user. Only with Ok the text is changed, and the answer is true.
bool AskForText(
    const NyContentHandle& information, NyString& text, NyControl* owner, const NyTextRequest& request = {});
// Returns the shown dialog at once, for the caller to connect to its TextEvent and to keep.
[[nodiscard]] std::unique_ptr<NyEditTextDialog> AskForTextModeless(const NyContentHandle& information,
    const NyString& text, NyControl* owner, const NyTextRequest& request = {});
