/*
 * Carries out the ways of reaching the maker: asking the server for the newest version, posting a
 * note, opening web pages and starting a mail. The methods rely on the caller having checked the
 * matching Has method first. Failures take two routes: the update check and the mail show a
 * message themselves, while a page that does not open throws to the caller.
 */
#include "editor/shell/MakerContact.h"

#include "controls/messages/NyMessageDialogWindow.h"
#include "controls/messages/NyNoteWindow.h"
#include "controls/workers/RunOnWorker.h"
#include "gui/content/NyContentHandle.h"
#include "io/network/NyHTTPStream.h"
#include "io/network/NySubmission.h"

namespace {

constexpr char UpdatePage[] = "/updatecheck.php";

constexpr char NoteIntroduction[] =
    "You can use this form to contact Veltrane directly. You can present your notes, opinions, ideas, bugs "
    "or just anything you want our people to know. This way we would like to improve our software as much as "
    "possible!";

// Nothing when the server names none.
std::optional<NyString> AskNewestVersion(
    const PluginConfiguration::Maker& maker, const NyString& product, const NyCancellation& cancellation)
{
    // 16 << 10 is 16384 bytes, ample for the two short lines that are read.
    constexpr int LongestReply = 16 << 10; // its second line is shown
    NyHTTPStream request({.cancellation = &cancellation, .receivedBytes = LongestReply});
    // A port of 0 stands for none being set, and the standard one is used.
    request.OpenGet(maker.server, UpdatePage, {{"cmd", "check"}, {"product", product}},
        maker.port != 0 ? maker.port : NyHTTPStream::StandardPort);
    request.SendRequest();
    request.CheckStatus();
    // The first line is a status, compared without regard to case, and the second is the version.
    // "ok" followed by "2.1" gives "2.1"; with another status the second line is not read and the
    // result is empty.
    if (NyStringUtils::CompareNoCase(request.ReadRequiredLine(), "OK") != 0)
        return {};
    return request.ReadRequiredLine();
}

void OpenPage(const NyString& address)
{
    if (!NyFile::ExecuteWWW(address))
        throw NyException("Could not open \"{0}\" in a web browser.", address);
}

NyString OnWebSite(const NyString& site, const NyString& path)
{
    // Puts in a slash only if the site does not end in one. The site must not be empty, since its
    // last character is looked at.
    return site[site.Length() - 1] == u'/' ? site + path : site + "/" + path;
}

} // namespace

void MakerContact::CheckForUpdates() const
{
    // Filled by the task through a reference, and read here only after RunOnWorker has returned.
    std::optional<NyString> newest;
    try {
        const auto ask = [&](const NyCancellation& cancellation) {
            newest = AskNewestVersion(maker, product, cancellation);
        };
        if (!RunOnWorker(&owner, Translate("Checking for updates..."), ask))
            return;
    } catch (const NyException&) {
        // Whatever NyException the check raises, the user gets this one message.
        return ShowErrorMessage(
            Translate("Couldn't connect to Veltrane server. Please check your internet connection."), &owner);
    }

    // The server decides what is newest: the versions are compared for equality alone, ignoring
    // case.
    if (!newest || NyStringUtils::CompareNoCase(*newest, version) == 0)
        return ShowInformationMessage(Translate("No new updates have been found."), &owner);
    const NyString question = FormatText(
        Translate("There is a newer version {0} available. Would you like to proceed to the download page?"),
        *newest);
    if (ShowQuestionMessage(question, &owner, true)) {
        // Stands outside the try above, so a browser that does not open is not reported as a
        // failed connection. The product name is escaped because a space or an & in it would break
        // the query.
        OpenPage("http://" + maker.GetPageAddress(UpdatePage)
            + "?cmd=redirect&product=" + EscapeQueryValue(product));
    }
}

void MakerContact::ShowContactForm() const
{
    NyContentHandle introduction =
        NyContentHandle::FromStringAndStdBitmap(Translate(NoteIntroduction), NyStdBitmap::Notice);
    introduction.Edit().textFlags = NyTextFlags::Justify | NyTextFlags::Middle;
    NyNoteWindow note(&owner, "note", {}, &introduction);

    const NyString address = maker.GetPageAddress(NySubmission::Page);
    // A product called "Abc" gives the subject "ABC (PROG)".
    const NyString subject = (product + " (prog)").ToUpper();
    // When Submit returns false, nothing is thrown, so the loop below ends without the message of
    // success. An exception is what brings the form back.
    const auto send = [&] {
        if (note.Submit(address, subject, MakeSubmissionCheck(maker.checkMultiplier)))
            ShowInformationMessage(Translate("Your note has successfully been posted."), &owner);
    };
    // After a failure the form comes back, so that what the user has written is not lost.
    while (note.ShowModal() == NyModalValue::Ok) {
        if (ShowingFailure(owner, send))
            return;
    }
}

void MakerContact::OpenProductPage() const
{
    OpenPage(OnWebSite(maker.webAddress, "plugins/product.php?id=" + EscapeQueryValue(product)));
}

void MakerContact::OpenTutorials() const
{
    OpenPage(OnWebSite(maker.webAddress, "audiotutorials/"));
}

void MakerContact::OpenMailSupport() const
{
    if (!NyFile::ExecuteMail(maker.mailAddress, product)) {
        ShowInformationMessage(
            Translate("Could not open your mail client. There is probably none configured in your system."),
            &owner);
    }
}
