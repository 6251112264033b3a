#pragma once

#include "core/text/NyString.h"
#include "io/network/NyNetworkLimits.h"

class NyStream;
class NyXmlItem;

// A note or a preset on its way to the maker. It owns all that it sends, so a worker can take it along.
struct NySubmission {
    static constexpr char Page[] = "/submitnoteprog.php"; // on the maker's server

    struct Author {
        NyString name;
        NyString email;
        NyString website;
        NyString notes;
    };

    // Makes this the submission of a preset: its document is attached, and the text describes its author.
    void AttachPreset(const NyXmlItem& preset, const NyString& name, const Author& author);
    void AttachPreset(NyStream& document, const NyString& name, const Author& author);

    NyString address; // of the page that takes it
    NyString subject;
    NyString token; // see MakeSubmissionCheck
    NyString text = {};
    NyString email = {};
    NyString attachmentName = {}; // without one, nothing is attached
    NyString attachment = {};
    bool attachmentIsHex = false;
};

// Returns when the server has accepted it. Any text that the server answers is thrown.
void SubmitNote(const NySubmission& submission, const NyNetworkLimits& limits = {});

// Shows the server that a submission comes from this program: the year times a number that both know.
NyString MakeSubmissionCheck(std::uint32_t multiplier);
