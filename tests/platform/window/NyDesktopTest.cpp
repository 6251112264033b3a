/*
 * Runs a desktop and its windows against a display server in memory, where the tests move the
 * clock, the pointer and the focus themselves. Input is queued at the server, Log lets the desktop
 * handle it, and the text that the probe windows wrote meanwhile is compared. Modal runs block the
 * test, so what shall happen during one is queued beforehand with server.Then.
 */
#include "platform/window/NyMemoryDisplay.h"
#include "tests/platform/window/ProbeWindow.h"

#include <gtest/gtest.h>

namespace {

using Role = NySystemWindow::Role;
using Kind = NyWindowMessage::Kind;
using Type = NyDisplay::WindowSetup::Type;
using When = NyDesktop::When;

// An editor inside a host's window, with a dialog and a menu at hand.
class NyDesktopTest : public testing::Test {
protected:
    // The host lies at 100,80 and the socket 0,20 inside it, so the editor starts at 100,100 and
    // this point is 10,20 to the editor.
    static constexpr NyWindowPoint InEditor{110, 120};
    static constexpr NyWindowPoint InOtherProgram{1010, 10};

    NyDesktopTest()
    {
        // A modal run with no queued step left could not end, so this is reported as a failure.
        server.onOutOfSteps = [] { ADD_FAILURE() << "A loop would sleep for ever."; };
        editor.ShowInside(socket);
        // The click makes the editor the active window, and the Log after it throws away what was
        // written up to then.
        server.Click(InEditor);
        Log();
    }

    // Handles what is due, lets the given time pass, and empties the log, so that an expectation
    // sees only what came since the last call.
    std::string Log(int milliseconds = 0)
    {
        desktop.Pass(milliseconds);
        return std::exchange(log, {});
    }
    void Show(ProbeWindow& window, NySystemWindow* owner, Role role)
    {
        EXPECT_TRUE(window.ShowAbove(owner, role));
        window.Activate();
        Log();
    }
    // Shows what the server holds, not what the window believes. The window must exist there,
    // since the result of Find is used unchecked.
    const NyDisplay::WindowSetup& SetupOf(const ProbeWindow& window)
    {
        return server.Find(window.Id())->setup;
    }

    // The order of the members matters: the windows refer to the log and the desktop, so they are
    // built after both and destroyed before them.
    std::string log;
    NyMemoryDesktop desktop;
    NyMemoryDisplay& server = desktop.Server();
    const NyWindowId otherProgram = server.CreateForeignWindow({1000, 0, 100, 100});
    const NyWindowId host = server.CreateForeignWindow({100, 80, 400, 330});
    const NyWindowId socket = server.CreateForeignWindow({0, 20, 400, 300}, host);
    ProbeWindow editor{desktop, log, "editor", {0, 0, 400, 300}};
    ProbeWindow dialog{desktop, log, "dialog", {600, 100, 200, 200}};
    ProbeWindow menu{desktop, log, "menu", {600, 400, 100, 100}};
};

} // namespace

TEST_F(NyDesktopTest, JobsComeBeforeMessagesPaintsAndTimers)
{
    editor.logsMoves = editor.logsPaints = true;
    NyTimer timer(desktop, [&] { log += "timer; "; });
    timer.Start(10);
    server.MoveClock(35);
    editor.Invalidate({1, 1, 2, 2});
    // The two areas are painted as one that encloses both, cut at the editor's width: from 1,1 to
    // 400,6, which is 399 by 5.
    editor.Invalidate({390, 5, 50, 1});
    server.MovePointer({111, 121});
    // Only the later of two moves in a row is reported, as 12,22.
    server.MovePointer({112, 122});
    desktop.Call(
        this, [&] { log += "job; "; }, When::NextTurn, 0);
    desktop.Call(
        &timer, [&] { log += "dropped job; "; }, When::OutsideHandlers, 0);
    // The first argument of Call names the owner of a job, and by it the jobs are dropped. The job
    // of this test has another owner and stays.
    desktop.DropJobs(&timer);
    // The clock is 35 ms on and the timer set to 10, yet it fires once and does not catch up.
    EXPECT_EQ(Log(), "job; editor move 12,22; editor paint 1,1 399,5; timer; ");
    EXPECT_EQ(Log(20), "timer; timer; ");
    EXPECT_TRUE(desktop.Pump()) << "a dropped job cancels nothing";
}

TEST_F(NyDesktopTest, APumpEndsWhateverComes)
{
    int paints = 0;
    int wheels = 0;
    editor.handler = [&](const NyWindowMessage& message) {
        paints += message.kind == Kind::Paint;
        wheels += message.kind == Kind::Wheel;
        // Each message asks for another paint, so a pump that went on until nothing was left would
        // never return.
        editor.Invalidate({0, 0, 1, 1});
        return true;
    };
    for (int i = 0; i < 2000; ++i)
        server.TurnWheel(1);
    EXPECT_TRUE(desktop.Pump());
    // One pump takes 1024 of the messages and leaves the other 976 to the next.
    EXPECT_EQ(wheels, 1024);
    EXPECT_TRUE(desktop.Pump());
    EXPECT_EQ(wheels, 2000);
    EXPECT_EQ(paints, 11);
    desktop.Stop();
    EXPECT_FALSE(desktop.Pump());
}

TEST_F(NyDesktopTest, AJobOutsideHandlersCancelsAllRunsAndWaitsForTheirEnd)
{
    editor.handler = [&](const NyWindowMessage& message) {
        if (message.kind == Kind::Wheel) {
            dialog.ShowAbove(&editor, Role::Dialog);
            log += dialog.RunModal() ? "ended; " : "cancelled; ";
            // Until the handler has returned, a new run and a pump must both refuse at once, or
            // the waiting job would never get its turn.
            log += dialog.RunModal() || desktop.Pump() ? "asked again; " : "";
        }
        return true;
    };
    server.TurnWheel(1);
    // This step comes while the handler of the wheel is still inside dialog.RunModal, so the job
    // cannot run yet and cancels that run first.
    server.Then([&] {
        desktop.Call(
            this, [&] { log += "job; "; }, When::OutsideHandlers, 0);
    });
    EXPECT_EQ(Log(), "editor wheel 120; cancelled; job; ");
}

TEST_F(NyDesktopTest, ARunThatEndsBeneathAnotherIsHiddenAtOnce)
{
    Show(dialog, &editor, Role::Dialog);
    server.Then([&] {
        menu.ShowAbove(&editor, Role::Dialog);
        log += menu.RunModal() ? "upper ended; " : "";
    });
    // The dialog's run lies beneath the menu's on the stack and cannot return before it. Its
    // window goes at once all the same, so "dialog hidden" stands before "upper ended".
    server.Then([&] { dialog.EndModal(); });
    server.Then([&] { menu.EndModal(); });
    EXPECT_TRUE(dialog.RunModal());
    EXPECT_EQ(Log(), "dialog lost to editor; editor gained; dialog hidden; upper ended; ");
}

TEST_F(NyDesktopTest, ARunThatEndsByAnExceptionIsForgotten)
{
    Show(dialog, &editor, Role::Dialog);
    server.Then([] { throw std::bad_alloc(); });
    EXPECT_THROW(dialog.RunModal(), std::bad_alloc);
    dialog.EndModal(); // before the next run
    // No step is left that could end this run. It returns because of the EndModal before it, and
    // only if the run that threw is no longer counted.
    EXPECT_TRUE(dialog.RunModal());
}

TEST_F(NyDesktopTest, HoweverTheEditorGoesItTakesAllThatItOwns)
{
    // The text is what the editor itself is told: nothing when it hides by its own call, "hidden"
    // when the window is taken from it. The lost connection has to come last, as the desktop
    // connects again only after the loop.
    const std::pair<std::function<void()>, std::string> ends[] = {
        {[&] { editor.Hide(); }, ""},
        {[&] { server.Destroy(SetupOf(editor).parent); }, "editor hidden; "},
        {[&] { server.LoseConnection(); }, "editor hidden; "},
    };
    for (const auto& [end, lastWords] : ends) {
        // The previous round may have destroyed the socket, so each gets a new one.
        editor.ShowInside(server.CreateForeignWindow({0, 20, 400, 300}, host));
        server.Click(InEditor);
        Log();
        Show(dialog, &editor, Role::Dialog);
        Show(menu, &dialog, Role::Popup);
        server.Then(end);
        EXPECT_FALSE(dialog.RunModal());
        // The windows go from the top down, the menu before the dialog that owns it and the editor
        // last.
        EXPECT_EQ(Log(), "menu lost; menu hidden; dialog hidden; " + lastWords);
        EXPECT_EQ(server.GrabWindow(), 0);
        EXPECT_TRUE(server.GetFocus() == host || !lastWords.empty());
        EXPECT_FALSE(menu.ShowAbove(&dialog, Role::Dialog)) << "a closed editor refuses windows";
    }
    EXPECT_TRUE(desktop.Connect());
    EXPECT_TRUE(editor.ShowInside(desktop.Server().CreateForeignWindow({0, 0, 400, 300})));
}

TEST_F(NyDesktopTest, AReceiverMayDestroyItsWindow)
{
    for (const Kind last :
        {Kind::FocusGained, Kind::ButtonDown, Kind::KeyDown, Kind::Paint, Kind::FocusLost}) {
        // The handler holds the pointer by reference and resets it at one kind of message, so the
        // window vanishes while its own message is being delivered.
        auto window = std::make_unique<ProbeWindow>(desktop, log, "doomed", NyWindowArea{600, 600, 50, 50});
        window->handler = [&](const NyWindowMessage& message) {
            // Holds the capture from the press until the next message, so that one of the rounds
            // destroys the window while it has it.
            window->SetCapture(message.kind == Kind::ButtonDown);
            if (message.kind == last)
                window.reset();
            return false;
        };
        window->ShowAbove(&editor, Role::Dialog);
        server.Click({610, 610});
        Log();
        server.HitKey('A');
        server.Click(InEditor);
        Log();
        EXPECT_FALSE(window);
        EXPECT_TRUE(editor.IsActive());
    }
}

TEST_F(NyDesktopTest, WindowsLieAboveTheirOwners)
{
    ProbeWindow second(desktop, log, "second", {0, 0, 10, 10});
    Show(dialog, nullptr, Role::Dialog);
    EXPECT_EQ(SetupOf(dialog).parent, host);
    // Without a named owner the new window goes above the dialog, which is active by now, and no
    // longer above the host.
    Show(second, nullptr, Role::Dialog);
    EXPECT_EQ(SetupOf(second).parent, dialog.Id());

    dialog.Hide();
    Show(second, &dialog, Role::Dialog);
    EXPECT_EQ(SetupOf(second).parent, host) << "a hidden owner passes it on";
    Show(menu, &second, Role::Popup);
    Show(dialog, &menu, Role::Dialog);
    // A dialog above a popup is not left to the window manager, and the popup's grab of the
    // pointer has ended.
    EXPECT_EQ(SetupOf(dialog).type, Type::Unmanaged);
    EXPECT_EQ(server.GrabWindow(), 0);
}

TEST_F(NyDesktopTest, APressWaitsUntilTheDialogThatItDismissesHasUnwound)
{
    Show(dialog, &editor, Role::Dialog);
    EXPECT_EQ(server.GetFocus(), dialog.Id());
    dialog.handler = [&](const NyWindowMessage& message) {
        // Ends the run and takes the message if it dismisses the dialog, and leaves other messages
        // alone.
        return message.dismisses && (dialog.EndModal(), true);
    };
    server.Then([&] { server.Click(InEditor); });
    log += dialog.RunModal() ? "unwound; " : "";
    // "unwound" stands before "editor down": the press is held back until RunModal has returned,
    // so the editor never handles it inside the dialog's run.
    EXPECT_EQ(Log(), "dialog dismissed to editor; editor gained; unwound; editor down 10,20; editor up; ");
}

TEST_F(NyDesktopTest, OnlyAPressInAnotherProgramDismissesADialog)
{
    Log(300);
    Show(dialog, &editor, Role::Dialog);
    server.SetFocus(otherProgram);
    Log(40);
    server.SetFocus(dialog.Id());
    EXPECT_EQ(Log(100), "") << "the focus was away for a moment only";

    server.SetFocus(otherProgram);
    // A focus that stays away is a mere loss. The dialog counts as dismissed only when a press in
    // the other program goes with it, as below.
    EXPECT_EQ(Log(100), "dialog lost; ");
    // While another program has the focus, activating a window of ours must not take it away.
    editor.Activate();
    EXPECT_EQ(server.GetFocus(), otherProgram);

    server.SetFocus(dialog.Id());
    Log();
    server.MovePointer(InOtherProgram);
    server.Press();
    Log(10);
    server.Release();
    EXPECT_EQ(Log(100), "dialog dismissed; ");
}

TEST_F(NyDesktopTest, TheFocusOfAPressIsTakenBackFromTheHostOnce)
{
    server.SetFocus(host);
    EXPECT_EQ(Log(60), "");
    // The host took the focus right after the press in the editor, which silently takes it back.
    // The second time, the editor gives in.
    EXPECT_EQ(server.GetFocus(), editor.Id());
    server.SetFocus(socket);
    EXPECT_EQ(Log(60), "editor lost; ");
}

TEST_F(NyDesktopTest, APressBesideAMenuIsDroppedAndEndsTheGrab)
{
    for (const NyWindowPoint beside : {InEditor, InOtherProgram}) {
        Show(menu, &editor, Role::Popup);
        EXPECT_EQ(server.GrabWindow(), menu.Id());
        // The menu grabs the pointer but leaves the keyboard focus with the editor, and still the
        // key below is reported to the menu.
        EXPECT_EQ(server.GetFocus(), editor.Id());
        server.HitKey(NyKey::Down);
        server.Click({605, 406});
        server.Click(beside);
        // The press beside the menu only dismisses it, so no "editor down" follows, even when it
        // was in the editor.
        EXPECT_EQ(Log(), "menu key 40; menu down 5,6; menu up; menu dismissed to editor; editor gained; ");
        EXPECT_EQ(server.GrabWindow(), 0);
    }
    Log(300);
    Show(menu, &editor, Role::Popup);
    server.SetFocus(otherProgram);
    // A menu goes when the focus leaves for another program, even without a press there, unlike a
    // dialog.
    EXPECT_EQ(Log(60), "menu dismissed; ");
    EXPECT_EQ(server.GrabWindow(), 0);
}

TEST_F(NyDesktopTest, KeysThatTheEditorDoesNotTakeGoToTheHost)
{
    editor.handler = [](const NyWindowMessage& message) {
        return message.character == 'a' || message.key == 'B';
    };
    // For "a" the character is taken and for "b" the key, and either is enough to keep it from the
    // host. The space is taken as neither and goes on.
    server.Type(U"ab ");
    // A key marked as sent is not passed on again, or it could go round in circles between editor
    // and host.
    server.Queue({.kind = NyDisplayEvent::Kind::KeyDown, .window = editor.Id(), .key = 'C', .isSent = true});
    EXPECT_EQ(Log(),
        "editor key 65; editor character 97; editor key 66; editor character 98; editor character 32; "
        "editor key 67; ");
    server.HitKey(NyKey::Delete);
    server.HitKey(NyKey::Backspace);
    EXPECT_EQ(Log(), "editor key 46; editor key 8; editor character 8; ");
    Show(dialog, &editor, Role::Dialog);
    // Keys that a dialog does not take end there, so this space adds nothing to sentKeys.
    server.Type(U" ");
    EXPECT_EQ(Log(), "dialog key 32; dialog character 32; ");

    ASSERT_EQ(server.sentKeys.size(), 2) << "The host would delete something.";
    EXPECT_EQ(server.sentKeys[0].key, NyKey::Space);
    EXPECT_EQ(server.sentKeys[1].kind, NyDisplayEvent::Kind::KeyUp);
    EXPECT_EQ(server.sentKeys[1].window, host);
}

TEST_F(NyDesktopTest, ADoubleClickIsQuickAndNear)
{
    const struct {
        int pause;
        int distance;
        NyMouseButton button;
        bool isDouble;
    } cases[] = {
        {400, 4, NyMouseButton::Left, true},
        {401, 0, NyMouseButton::Left, false},
        {0, 5, NyMouseButton::Left, false},
        {0, 0, NyMouseButton::Right, false},
    };
    for (const auto& [pause, distance, button, isDouble] : cases) {
        server.Click(InEditor);
        Log(pause);
        server.MovePointer(InEditor + NyWindowPoint{0, distance});
        server.Press(button);
        server.Release(button);
        EXPECT_EQ(Log().starts_with("editor double"), isDouble) << pause << " " << distance;
    }
    // The third press in a row is a plain one, so a double click does not pair with what follows.
    server.DoubleClick(InEditor);
    server.Press();
    EXPECT_EQ(Log(), "editor down 10,20; editor up; editor double; editor up; editor down 10,20; ");
}

TEST_F(NyDesktopTest, ADoubleClickLeavesTheDialogThatItsFirstClickOpens)
{
    editor.handler = [&](const NyWindowMessage& message) {
        if (message.kind == Kind::ButtonUp) {
            dialog.ShowAbove(&editor, Role::Dialog);
            dialog.Activate();
        }
        return true;
    };
    server.DoubleClick(InEditor);
    // The second press was meant for the editor, so it neither dismisses the new dialog nor
    // reaches the editor.
    EXPECT_EQ(Log(500), "editor down 10,20; editor up; editor dismissed to dialog; dialog gained; ");
    editor.handler = [](const NyWindowMessage&) { return true; };
    server.Click(InEditor);
    EXPECT_EQ(Log(), "dialog dismissed to editor; editor gained; editor down 10,20; editor up; ");
}

TEST_F(NyDesktopTest, ADoubleClickPressesNothingThatItsFirstClickBringsUnderThePointer)
{
    const auto click = [&] {
        server.Press();
        server.Release();
        return Log(100);
    };
    // The menu will cover the pointer, which is at 110,120 and hence at 10,20 inside the menu too.
    menu.SetBounds({100, 100, 50, 50});
    editor.handler = [&](const NyWindowMessage& message) {
        if (message.kind == Kind::ButtonUp) {
            menu.ShowAbove(&editor, Role::Popup);
            menu.Activate();
        }
        return true;
    };
    // Sets the click of the fixture apart, which would otherwise make a pair with the first one
    // here.
    server.PauseBetweenClicks();
    EXPECT_EQ(click(), "editor down 10,20; editor up; editor dismissed to menu; menu gained; ");
    EXPECT_EQ(click(), "") << "opened";

    menu.handler = [&](const NyWindowMessage& message) {
        if (message.kind == Kind::ButtonUp)
            menu.Hide();
        return true;
    };
    // Now enough time has passed that the next press counts as a new click and not as the second
    // half of the last.
    Log(400);
    EXPECT_EQ(click(), "menu down 10,20; menu up; menu lost to editor; editor gained; ");
    EXPECT_EQ(click(), "") << "uncovered";
    Log(400);
    EXPECT_EQ(click(), "editor down 10,20; editor up; editor dismissed to menu; menu gained; ");
}

TEST_F(NyDesktopTest, ADragThatWarpsCountsEveryPixelOnce)
{
    int dragged = 0;
    editor.handler = [&](const NyWindowMessage& message) {
        // A move to y = 20 is where the warp puts the pointer and adds nothing.
        if (message.kind == Kind::PointerMove && message.position.y != 20) {
            dragged += message.position.y - 20;
            editor.WarpPointer({10, 20});
        }
        return true;
    };
    for (int y = 1; y <= 100; ++y) { // all are on their way before the first is handled
        server.MovePointer(InEditor + NyWindowPoint{0, y});
        // The wheel keeps the moves apart, since moves in a row are merged. Measured from 20
        // without regard to the warps, they would add up to 1 + 2 + ... + 100 = 5050, not 100.
        server.TurnWheel(1);
    }
    Log();
    EXPECT_EQ(dragged, 100);
    EXPECT_EQ(server.GetPointer().position, InEditor);
}

TEST_F(NyDesktopTest, ACaptureEndsWhenItsReleaseWasMissed)
{
    server.Press(NyMouseButton::Right);
    editor.SetCapture(true);
    Log();
    editor.logsMoves = true;
    server.MovePointer({90, 90});
    // This event reports no button as held, though no release was seen. The capture therefore ends
    // first, and then the move is told, as 101 - 100 = 1.
    server.Queue({.kind = NyDisplayEvent::Kind::PointerMove,
        .window = editor.Id(),
        .pointer = {{101, 101}},
        .origin = {100, 100}});
    EXPECT_EQ(Log(), "editor move -10,-10; editor capture lost; editor move 1,1; ");
}

TEST_F(NyDesktopTest, OnlyTheLastWordOnItsBoundsIsTakenAndNotDuringADrag)
{
    editor.SetBounds({0, 0, 500, 350});
    // A size that differs from the one just asked for is not believed at once, because the right
    // one may follow.
    editor.SuggestSize(400, 300); // the host first repeats the old size
    editor.SuggestSize(500, 350);
    EXPECT_EQ(Log(300), "");
    EXPECT_EQ(editor.Bounds(), (NyWindowArea{100, 100, 500, 350}));

    editor.SetBounds({0, 0, 600, 400});
    editor.SuggestSize(600, 400);
    server.SetBounds(editor.Id(), {0, 0, 500, 350}); // or does so through the server, and is heard later
    server.SetBounds(editor.Id(), {0, 0, 600, 400});
    EXPECT_EQ(Log(300), "");

    editor.SetBounds({0, 0, 300, 200});
    editor.SuggestSize(400, 300); // and this time means it
    // Without a better word from the host, its size holds after a wait: there is silence up to 190
    // ms, and the news has come by 220.
    EXPECT_EQ(Log(190), "");
    EXPECT_EQ(Log(30), "editor resized 400,300; ");
    EXPECT_EQ(SetupOf(editor).bounds, (NyWindowArea{0, 0, 400, 300}));

    editor.SuggestSize(410, 300);
    editor.SuggestSize(420, 300);
    EXPECT_EQ(Log(300), "editor resized 410,300; editor resized 420,300; ") << "and no echo of either";

    Show(dialog, &editor, Role::Dialog);
    // While the dialog has the capture its new size is held back, however long that takes, and
    // told once the capture ends.
    dialog.SetCapture(true);
    server.SetBounds(dialog.Id(), {5, 6, 70, 80});
    EXPECT_EQ(Log(500), "");
    dialog.SetCapture(false);
    EXPECT_EQ(Log(30), "dialog resized 70,80; ");
}

TEST_F(NyDesktopTest, ADialogThatWasMovedWithoutAWordIsHitWhereItIs)
{
    Show(dialog, &editor, Role::Dialog);
    const NyWindowArea asked = SetupOf(dialog).bounds;
    server.SetBounds(dialog.Id(), asked.At({2, 18})); // as some window managers do when they show it
    Log(300);
    // The window was moved without being told, and the desktop has put it back where it was asked
    // to be.
    EXPECT_EQ(SetupOf(dialog).bounds, asked);

    // The origin in the event outranks the remembered bounds: 905,507 less 900,500 gives 5,7. The
    // size is told again, although only the place has changed.
    server.Queue({.kind = NyDisplayEvent::Kind::PointerMove,
        .window = dialog.Id(),
        .pointer = {{905, 507}},
        .origin = {900, 500}});
    dialog.logsMoves = true;
    EXPECT_EQ(Log(), "dialog resized 200,200; dialog move 5,7; ");
}

TEST_F(NyDesktopTest, AMenuStaysWhereOnlyTopLevelsMayHaveTheFocus)
{
    Show(menu, &editor, Role::Popup);
    // The host takes the focus back each time, and the menu must stay open without a word. Only
    // the focus in another program deactivates it.
    for (int refusal = 0; refusal < 2; ++refusal) {
        server.SetFocus(host);
        EXPECT_EQ(Log(60), "");
    }
    EXPECT_EQ(Log(1000), "");
    server.SetFocus(otherProgram);
    Log(60);
    EXPECT_FALSE(menu.IsActive());
}

TEST_F(NyDesktopTest, PaintingRestsWhileTheHostHidesItsWindow)
{
    server.Unmap(host);
    Log(500);
    editor.logsPaints = true;
    editor.Invalidate({0, 0, 5, 5});
    EXPECT_EQ(Log(1000), "");
    EXPECT_FALSE(editor.IsViewable());
    server.Map(host);
    // The small area asked for while hidden was not painted. On return the whole window is.
    EXPECT_EQ(Log(1000), "editor paint 0,0 400,300; ");
}

TEST_F(NyDesktopTest, TheWorkAreaIsThatOfTheNearestMonitor)
{
    // Each monitor has its full area and then its work area, and y tells them apart: 10 for the
    // first, 50 for the second. The point -5,5 is 5 pixels from the first and 45 from the second,
    // while 5,140 is 40 from the first and 5 from the second.
    server.monitors = {{{0, 0, 100, 100}, {0, 10, 100, 90}}, {{-200, 50, 200, 100}, {-200, 50, 200, 100}}};
    EXPECT_EQ(desktop.WorkArea().y, 10);
    EXPECT_EQ(desktop.WorkArea({-5, 5}).y, 10);
    EXPECT_EQ(desktop.WorkArea({5, 140}).y, 50);
}
