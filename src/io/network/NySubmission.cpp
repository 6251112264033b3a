#include "io/network/NySubmission.h"

#include "core/NyDateTime.h"
#include "core/NyException.h"
#include "io/network/NyHTTPStream.h"
#include "io/streams/NyHashStream.h"
#include "io/streams/NyMemoryStream.h"
#include "io/xml/NyXmlItem.h"

namespace {

NyString Describe(const NySubmission::Author& author)
{
    const auto line = [](const NyString& label, const NyString& value) {
        return value.IsEmpty() ? value : label + value + "\n";
    };
    return "TESTING PRESET\n" + line("Name: ", author.name) + line("E-mail: ", author.email)
        + line("WWW: ", author.website) + line("Notes: ", author.notes);
}

NyString GetProof(const NySubmission& submission)
{
    const NySharedMemory bytes = (submission.token + submission.subject + submission.email).ToAnsiCopy();
    NyMD5Stream digest;
    digest.Write(bytes.Data(), bytes.Size());
    digest.Finish();
    return digest.GetDigestText();
}

// The names are spelt as the server knows them.
NyFormFields GetForm(const NySubmission& submission)
{
    NyFormFields fields = {
        {"email", submission.email},
        {"text", submission.text},
        {"subject", submission.subject},
        {"hash", GetProof(submission)},
    };
    if (!submission.attachmentName.IsEmpty()) {
        fields.push_back({"attachementname", submission.attachmentName});
        fields.push_back(
            {NyString::FromConstant(submission.attachmentIsHex ? "attachementhex" : "attachement"),
                submission.attachment});
    }
    return fields;
}

} // namespace

void NySubmission::AttachPreset(const NyXmlItem& preset, const NyString& name, const Author& author)
{
    NyMemoryStream document;
    preset.WriteDocument(document, NyXmlLayout::Indented);
    AttachPreset(document, name, author);
}

void NySubmission::AttachPreset(NyStream& document, const NyString& name, const Author& author)
{
    text = Describe(author);
    email = author.email;
    attachmentName = name;
    attachment = document.ReadAllAsHex(true);
    attachmentIsHex = true;
}

void SubmitNote(const NySubmission& submission, const NyNetworkLimits& limits)
{
    if (submission.address.IsEmpty())
        throw NyException(NyError::Network, "No server has been configured.");
    NyString host;
    NyString path;
    std::uint16_t port = 0;
    ParseHTTPAddress(submission.address, host, path, port);

    // The answer is shown to the user, so it is of a size that a window can hold.
    NyNetworkLimits shortAnswer = limits;
    shortAnswer.receivedBytes = std::min<std::int64_t>(limits.receivedBytes, 16 << 10);
    NyHTTPStream server(shortAnswer);
    server.Open(host, path, GetForm(submission), port);
    server.SendRequest();
    if (const NyString answer = server.ReadAllText(); !answer.IsEmpty())
        throw NyException(answer);
    server.CheckStatus();
}

NyString MakeSubmissionCheck(std::uint32_t multiplier)
{
    const auto year = static_cast<std::uint32_t>(NyDateTime::NowUtc().date.year);
    return NyStringUtils::Int64ToText(static_cast<std::int32_t>(year * multiplier));
}
