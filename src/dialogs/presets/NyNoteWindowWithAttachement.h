#pragma once

#include "gui/windows/NyWindow.h"
#include "io/network/NySubmission.h"

class NyEdit;
class NyPresetManager;

// Asks who the author of a preset is, before that is sent to the maker.
class NyNoteWindowWithAttachement : public NyWindow {
public:
    // An empty title stands for "Submit preset".
    explicit NyNoteWindowWithAttachement(const NyString& id, const NyString& title = {});

    // Only what the user has filled in.
    void StoreAuthor(NyXmlItem& item) const;
    // As SubmitOnWorker, with what is attached and a text about its author.
    bool SubmitItem(const NyXmlItem& item, NySubmission envelope, const NyString& attachmentName) const;
    bool SubmitAttachment(NyStream& document, NySubmission envelope, const NyString& attachmentName) const;

    NySubmission::Author GetAuthor() const;

private:
    NyEdit& AddField(const NyString& id, const NyString& label, bool isOptional);

    NyEdit* nameEdit;
    NyEdit* emailEdit;
    NyEdit* websiteEdit;
    NyEdit* notesEdit;
};

// Sends the settings that the manager's owner has now to the maker, and tells the user how it went.
void SubmitPreset(NyPresetManager& manager, NyControl& owner);
