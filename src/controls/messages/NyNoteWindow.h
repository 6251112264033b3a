#pragma once

#include "gui/windows/NyWindow.h"

class NyEdit;

// Asks for a note to the maker and for the user's mail address. Its owner shows it, and submits after Ok.
class NyNoteWindow : public NyWindow {
public:
    // An empty title stands for "Enter your note".
    NyNoteWindow(NyControl* owner, const NyString& id, const NyString& title = {},
        const NyContentHandle* information = nullptr);

    NyString GetEmail() const;
    NyString GetNote() const;
    // As SubmitOnWorker. An empty note throws.
    bool Submit(const NyString& address, const NyString& subject, const NyString& token);

private:
    NyEdit* emailEdit;
    NyEdit* noteEdit;
};
