/*
 * Lets MakerContact talk to a scripted server on the local machine and reads the messages that the
 * user gets. Each test queues the user's answers first and then makes the call, which returns
 * after the windows are dealt with. Finish hands back the requests that the server received, so
 * both sides of the exchange are checked.
 */
#include "editor/shell/MakerContact.h"

#include "controls/containers/NyStatic.h"
#include "tests/support/GuiTest.h"
#include "tests/support/LoopbackServer.h"
#include "tests/support/OwnProcess.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

class MakerContactTest : public GuiTest {
protected:
    MakerContactTest() { Open(); }

    MakerContact With(const LoopbackServer& server)
    {
        return {window, "Louder", "7.10", {.server = "127.0.0.1", .port = server.port, .checkMultiplier = 3}};
    }
    // The user waits for a message, and reads it.
    void ThenRead(std::string& message, const NyString& button = "Button0")
    {
        // The waiting window has its own caption, so the first other caption in front belongs to
        // the message.
        display.ThenWaitUntil([&] { return TopWindow().GetCaption() != "Wait please..."; });
        // The step runs after this method has returned: button is therefore copied, while message
        // is a reference and has to outlive the call that shows the window.
        Then([&, button] {
            message = TextOf("Info").ToUTF8String();
            Click(Find(button));
        });
    }
};
using MakerContactDeathTest = MakerContactTest;

} // namespace

TEST_F(MakerContactTest, TheUpdateCheckTellsWhatTheServerHasAnswered)
{
    const char* const none = "No new updates have been found.";
    const char* const failure = "Couldn't connect to Veltrane server.";
    // The first line of the body decides, in either case of letters. A version equal to the 7.10
    // given in With means no update, and 7.11 is offered with its markup shown as plain text. An
    // OK without a version, an error status and a reply of 100,000 digits all count as a failed
    // connection.
    const std::tuple<std::string, const char*, NyString> cases[] = {
        {"200 OK\n\nok\r\n7.10\r\n", none, "Button0"},
        {"200 OK\n\nUnknown product\n", none, "Button0"},
        {"200 OK\n\nOK\n<b>7.11", "There is a newer version <b>7.11 available.", "Button1"},
        {"200 OK\n\nOK\n", failure, "Button0"},
        {"503 Down\n\nCome back later\n", failure, "Button0"},
        {"200 OK\n\nOK\n" + std::string(100'000, '8'), failure, "Button0"},
    };
    for (const auto& [reply, expected, button] : cases) {
        LoopbackServer server({LoopbackServer::Sends("HTTP/1.0 " + reply)});
        std::string message;
        ThenRead(message, button);
        With(server).CheckForUpdates();
        EXPECT_THAT(message, StartsWith(expected));
        EXPECT_THAT(server.Finish().at(0), StartsWith("GET /updatecheck.php?cmd=check&product=Louder HTTP"));
    }

    const LoopbackServer silent({LoopbackServer::KeepsSilent});
    Then([&] { Key(NyKey::Escape); }); // and no message follows
    With(silent).CheckForUpdates();
}

TEST_F(MakerContactTest, ANoteStaysUntilItIsPostedOrGivenUp)
{
    // One reply for each request that is expected: the first body is a refusal, the empty second
    // one means success.
    LoopbackServer server(
        {LoopbackServer::Sends("HTTP/1.0 200 OK\n\nRefused"), LoopbackServer::Sends("HTTP/1.0 200 OK\n\n")});
    const auto write = [&] { Click(Find("text")), Type(U"Hello"); };
    const auto confirm = [&] { Click(Find("okbutton")); };

    // Cancelling must send nothing, or it would use up the first reply and add a third request at
    // the end.
    Then([&] { write(), Click(Find("cancelbutton")); });
    With(server).ShowContactForm();

    std::string messages[3];
    // Confirming the empty form brings a message without a request. The written note is then
    // refused, and the last confirm sends it again without any typing, which works only if the
    // form has kept the text.
    Then(confirm);
    ThenRead(messages[0]);
    Then([&] { write(), confirm(); });
    ThenRead(messages[1]);
    Then(confirm);
    ThenRead(messages[2]);
    With(server).ShowContactForm();
    EXPECT_THAT(messages,
        ElementsAre("You did not specify any note.", "Refused", "Your note has successfully been posted."));
    // The subject is percent-encoded: %20 is a space, %28 and %29 are the parentheses around PROG.
    const auto isTheNote = testing::AllOf(StartsWith("POST /submitnoteprog.php "), HasSubstr("text=Hello&"),
        HasSubstr("subject=LOUDER%20%28PROG%29"));
    EXPECT_THAT(server.Finish(), ElementsAre(isTheNote, isTheNote));
}

TEST_F(MakerContactDeathTest, TheUserHearsWhenNoProgramOpensAnAddress)
{
    RunInAProcessOfItsOwn([this] {
        // The search path holds just the test's home folder, so no program for opening addresses
        // is found.
        const ScopedVariable noPrograms("PATH", home / "");
        const MakerContact contact{window, "Louder", "7.10",
            {.webAddress = "https://maker.test/", .mailAddress = "help@maker.test"}};
        std::string message;
        ThenRead(message);
        contact.OpenMailSupport();
        EXPECT_THAT(message, StartsWith("Could not open your mail client."));

        // A product page that cannot be opened is told by an exception, unlike the mail client
        // above, and its message carries the complete address.
        try {
            contact.OpenProductPage();
            ADD_FAILURE();
        } catch (const NyException& failure) {
            EXPECT_THAT(failure.message.ToUTF8String(),
                HasSubstr("https://maker.test/plugins/product.php?id=Louder"));
        }
    });
}
