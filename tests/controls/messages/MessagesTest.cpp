/*
 * Puts up question, error, text, progress, note and warning windows and answers them as a user
 * would. Calls that block get their answers queued with Then first; windows that return at once
 * are driven directly. FailureOf turns a thrown NyException into its text, so refusals and
 * cancellations can be compared like results. The last test uses a bare desktop and display
 * instead of the fixture.
 */
#include "controls/buttons/NyButton.h"
#include "controls/containers/NyStatic.h"
#include "controls/messages/NyEditTextDialog.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "controls/messages/NyNoteWindow.h"
#include "controls/messages/NyProgressWindow.h"
#include "controls/messages/NyWarningBoxes.h"
#include "controls/values/NyProgressBar.h"
#include "tests/support/GuiTest.h"
#include "tests/support/LoopbackServer.h"

#include <gmock/gmock.h>

#include <set>

namespace {

class Messages : public GuiTest {
protected:
    Messages() { Open(); }

    static NyString FailureOf(const std::function<void()>& action)
    {
        try {
            action();
        } catch (const NyException& failure) {
            return failure.message;
        }
        return "none";
    }

    const NyContentHandle information = NyContentHandle::FromString("Information");
};

} // namespace

TEST_F(Messages, OnlyYesAnswersAQuestionWithTrue)
{
    // The fields are the default answer, what the user does and the result. In the third case
    // Escape leaves the question open, so Button0, the yes, can still be clicked.
    const std::tuple<bool, std::function<void()>, bool> cases[] = {
        {true, [&] { Key(NyKey::Enter); }, true},
        {false, [&] { Key(NyKey::Enter); }, false},
        {false, [&] { Key(NyKey::Escape), Click(Find("Button0")); }, true},
        {true, [&] { display.RequestClose(Seen(TopWindow())->id); }, false},
    };
    for (const auto& [defaultYes, user, answer] : cases) {
        Then(user);
        EXPECT_EQ(ShowQuestionMessage("Sure?", &window, defaultYes), answer);
    }
}

TEST_F(Messages, ALongMessageWrapsAndHasTheUsualCursor)
{
    NyString message;
    for (int i = 0; i < 100; ++i)
        message += "Many words. ";
    // The message lifts this waiting cursor while it is open and puts it back afterwards.
    const NyCursorOverride waiting;
    Then([&] {
        auto& shown = Find<NyStatic>("Info");
        EXPECT_EQ(TopWindow().GetCaption(), "Error");
        EXPECT_LT(TopWindow().geometry.size.x, 1920 / 3);
        // The height must be enough for the text wrapped at this width, or lines would be cut off.
        EXPECT_GE(shown.geometry.size.y, shown.ComputePlasticSize(NyAxis::Horizontal, shown.geometry.size.x));
        EXPECT_EQ(windows.GetCursorOverride(), std::nullopt);
        Key(NyKey::Escape);
    });
    ShowErrorMessage(message, &window);
    EXPECT_EQ(windows.GetCursorOverride(), NyStdCursor::Wait);
}

TEST_F(Messages, NoMessageIsLargerThanTheScreen)
{
    // Too many lines, one word without a place to break, and a text too long even when wrapped.
    for (const char* piece :
        {"A line\n", "W", "So many words that they fill more than the screen even when they are wrapped. "}) {
        NyString message;
        for (int i = 0; i < 600; ++i)
            message += NyString::FromConstant(piece);
        Then([&] {
            EXPECT_LE(TopWindow().geometry.size.x, 1920) << piece;
            EXPECT_LE(TopWindow().geometry.size.y, 1080) << piece;
            Key(NyKey::Enter);
        });
        ShowErrorMessage(message, &window);
    }
}

TEST_F(Messages, ATextIsTakenOnlyWithOkAndNeverComesBack)
{
    NyString text = "old";
    Then([&] { Type(U"new"), Key(NyKey::Enter); });
    EXPECT_TRUE(AskForText(information, text, &window, {.password = true}));
    EXPECT_EQ(text, "new");
    Then([&] { Type(U"lost"), Key(NyKey::Escape); });
    EXPECT_FALSE(AskForText(information, text, &window));
    EXPECT_EQ(text, "new");

    std::vector<NyString> heard;
    // The first dialog is cancelled and must send nothing, so one text is heard in the end.
    for (const char* button : {"Cancel", "Ok"}) {
        const auto dialog = AskForTextModeless({}, "own", &window);
        dialog->TextEvent.Connect(
            &window, [&](const NyOnStringParams& answer) { heard.push_back(answer.text); });
        Click(Find(NyString::FromConstant(button)));
    }
    EXPECT_THAT(heard, testing::ElementsAre(NyString("own")));

    const auto widthFor = [&](int length) {
        int width = 0;
        Then([&] {
            width = TopWindow().geometry.size.x;
            Key(NyKey::Escape);
        });
        AskForText(NyContentHandle::FromString(NyString().Append(u'W', length)), text, &window);
        return width;
    };
    // A long prompt widens its own dialog, but the next short one must be back at the usual width.
    const int usual = widthFor(1);
    EXPECT_GT(widthFor(100), usual);
    EXPECT_EQ(widthFor(1), usual);
}

TEST_F(Messages, ProgressAddsUpItsLevelsAndEstimatesTheTime)
{
    NyProgressWindow progress(information, &window, 0, 10, 0, true, 2);
    progress.ShowModeless();
    progress.AddProgress(2);
    display.MoveClock(30'000);
    // The second level fills part of one step of the first: 2 + 5 / 10 = 2.5 of 10. That quarter
    // took 30 seconds, so the whole is estimated at 120 and 90 remain.
    progress.SetProgress(0, 1);
    progress.SetProgress(5, 1);
    EXPECT_EQ(Find<NyProgressBar>().GetPosition(), 2.5);
    EXPECT_EQ(
        TextOf("Statistics"), "Elapsed: 0 min, 30 sec\nEstimated: 2 min, 0 sec\nRemaining: 1 min, 30 sec");
    // Going back to 0 starts the time anew, and without progress there is nothing to estimate
    // from.
    progress.SetProgress(0);
    Pass(1000);
    EXPECT_EQ(TextOf("Statistics"), "Elapsed: 0 min, 1 sec\nEstimated: \nRemaining: ");

    Key(NyKey::Escape);
    // Enter takes the default answer and the work goes on, while Button0 confirms. The
    // cancellation is then thrown by the next AddProgress.
    Then([&] { Key(NyKey::Enter); });
    Click(Find("cancel"));
    EXPECT_EQ(FailureOf([&] { progress.AddProgress(1); }), "none");
    Then([&] { Click(Find("Button0")); });
    Click(Find("cancel"));
    Pass(2000); // the timer does not throw
    EXPECT_EQ(FailureOf([&] { progress.AddProgress(1); }), "Processing has been cancelled.");
}

TEST_F(Messages, ANoteIsSentByAWorkerThatNobodyWaitsFor)
{
    // Raised by the server's handlers while the display polls it, hence atomic.
    std::atomic<int> waiting = 0;
    const auto keepsSilent = [&](int connection) { ++waiting, LoopbackServer::KeepsSilent(connection); };
    LoopbackServer server({LoopbackServer::Sends("HTTP/1.0 200 OK\n\n"),
        LoopbackServer::Sends("HTTP/1.0 200 OK\n\nRefused"), keepsSilent, keepsSilent});
    NyNoteWindow note(&window, "Note");
    const auto submit = [&] { return note.Submit(server.GetAddress("/"), "s", "t"); };
    // Fails before connecting, so the server's four answers are left for the submissions below.
    EXPECT_EQ(FailureOf(submit), "You did not specify any note.");

    Then([&] { Type(U"me"), Click(Find("text")), Type(U"Hi"), Click(Find("okbutton")); });
    ASSERT_EQ(note.ShowModal(), NyModalValue::Ok);
    // Queued steps keep their order: the user waits for the first silent connection and presses
    // Button0, later waits for the second and hides the owner. Both end the submission though the
    // server never answers.
    display.ThenWaitUntil([&] { return waiting == 1; }); // the user sits through the first two
    EXPECT_TRUE(submit());
    EXPECT_EQ(FailureOf(submit), "Refused");

    const auto start = std::chrono::steady_clock::now();
    Then([&] { Click(Find("Button0")); });
    EXPECT_FALSE(submit());
    display.ThenWaitUntil([&] { return waiting == 2; });
    Then([&] { window.Hide(); });
    EXPECT_FALSE(submit());
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
    EXPECT_THAT(server.Finish().at(0), testing::HasSubstr("email=me&text=Hi&subject=s&"));
}

TEST_F(Messages, AWarningFromAnotherThreadOpensABox)
{
    const NyWarningBoxes boxes(desktop);
    // The thread can be joined before the box is answered, so the warning does not wait for the
    // user. The box is worked in Settle below.
    std::jthread([] { ShowWarningMessage("A file is damaged."); }).join();
    Then([&] {
        EXPECT_EQ(TextOf("Info"), "A file is damaged.");
        Key(NyKey::Enter);
    });
    Settle();
}

TEST(WarningBox, NeedsNoSkin)
{
    NyMemoryDesktop desktop;
    NyMemoryDisplay& display = desktop.Server();
    display.onOutOfSteps = [] { ADD_FAILURE() << "The box stays."; };
    const NyWarningBoxes boxes(desktop);
    ShowWarningMessage("The skin is missing.");
    display.Then([&] {
        const NyMemoryDisplay::Window& box = display.Windows().back();
        const NyWindowArea bounds = box.setup.bounds;
        // Pixel row 28 runs through the message: a blank row would have few colours, smoothed
        // letters have more than five.
        const auto line = box.pixels.begin() + 28 * bounds.width;
        EXPECT_GT(std::set(line, line + bounds.width).size(), 5u) << "the shades of a text";
        display.Click({bounds.x + bounds.width / 2, bounds.y + bounds.height - 30});
    });
    desktop.Settle();
    EXPECT_FALSE(display.HasSteps());
    EXPECT_TRUE(display.Windows().empty());
}
