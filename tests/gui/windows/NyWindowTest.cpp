/*
 * Checks windows on a simulated desktop: modal runs, owners, focus, hosts, closing, dragging and
 * shapes, and the module that sets up the window manager. ShowModal does not return before its run
 * has ended, so a test first hands Then the step that is to happen during the run. Nested runs
 * work the same way, with one step opening the inner window and the next ending it. Seen tells
 * what the desktop knows of a window and is empty while it is not shown, which checks more than
 * the window's own state would.
 */
#include "bitmaps/NyAlphaMask.h"
#include "gui/windows/NyWindowsModule.h"
#include "tests/gui/Probe.h"

namespace {

using enum NyModalValue;

class Window : public ProbeTest {
protected:
    Window()
    {
        dialog.geometry.minClientSize = {40, 20};
        // Keeps the dialog at the place set below instead of moving it when it is shown, so that
        // clicks on the probe fall beside it.
        dialog.WindowOptions().moveToScreenCenter = false;
        dialog.SetWindowPosition({10, 700});
    }

    NyRect Bounds() const
    {
        // Takes the bounds from the desktop, not from the window, and turns position and size into
        // a rectangle that includes its last pixel.
        const NyWindowArea area = Seen(window)->setup.bounds;
        return RectAt({area.x, area.y}, {area.width, area.height});
    }

    Probe& a = AddProbe(window, "a", {0, 0, 149, 49});
    NyWindow dialog{&window, "", "Dialog"};
};

TEST_F(Window, AModalRunEndsWithItsFirstResultOrAsCancelled)
{
    const auto nothing = [] {};
    // A result that is already there stays: a second EndModal does not change it, and Close does
    // not turn a No into Cancel. The other ways out give Cancel, among them hiding the owner and a
    // call that waits to be run outside handlers.
    const std::pair<std::function<void()>, NyModalValue> ends[] = {
        {[&] { dialog.EndModal(Yes), dialog.EndModal(No); }, Yes},
        {[&] { dialog.SetModalResult(No), dialog.Close(); }, No},
        {[&] { Key(NyKey::Escape); }, Cancel},
        {[&] { Click(Find("Close")); }, Cancel},
        {[&] { display.RequestClose(Seen(dialog)->id); }, Cancel},
        {[&] { window.HideWindow(), window.ShowWindow(); }, Cancel},
        {[&] { desktop.Call(this, nothing, NyDesktop::When::OutsideHandlers, 0); }, Cancel},
    };
    dialog.geometry.minClientSize = {200, 20};
    Open();
    for (const auto& [end, result] : ends) {
        Then(end);
        EXPECT_EQ(dialog.ShowModal(), result);
        Settle();
        EXPECT_FALSE(Seen(dialog));
        // The owner has to get the focus back after each kind of ending, or the next round would
        // start from another state.
        EXPECT_TRUE(window.IsWindowActive());
    }
}

TEST_F(Window, ClosingAnOwnerEndsItsRunAndThoseAboveIt)
{
    NyWindow inner(&dialog, "", "Inner");
    Open();
    // The inner run lies within that of the dialog. Closing the dialog has to end both, the inner
    // one first, as its ShowModal was called from the outer run.
    Then([&] { EXPECT_EQ(inner.ShowModal(), Cancel); });
    Then([&] { dialog.Close(); });
    EXPECT_EQ(dialog.ShowModal(), Cancel);

    auto doomed = std::make_unique<NyWindow>(&window, "", "Doomed");
    Then([&] { EXPECT_EQ(inner.ShowModal(doomed.get()), Cancel); });
    // Deletes the window while its own ShowModal is still running. The call must return Cancel
    // without touching the window, and the inner one, owned by it for this run, must forget its
    // owner.
    Then([&] { doomed.reset(); });
    EXPECT_EQ(doomed->ShowModal(), Cancel);
    EXPECT_EQ(inner.GetOwner(), nullptr);
    EXPECT_EQ(display.Windows().size(), 1u);
}

TEST_F(Window, ADialogKeepsInputAndActivationFromItsOwner)
{
    // Without this the click beside the dialog would close it, and the test could not tell whether
    // input is held back.
    dialog.WindowOptions().closeOnDeactivate = false;
    Open();
    dialog.Show();
    Click(a);
    Type(U"x");
    EXPECT_EQ(TakeLog(), Log{});
    EXPECT_TRUE(dialog.IsWindowActive());

    dialog.HiddenEvent.Connect(&a, [&] { log.push_back("hidden"); });
    dialog.EndModal(Yes);
    Type(U"x");
    EXPECT_EQ(dialog.GetModalResult(), Yes);
    // The event comes before the owner receives input again. 120 is the code of "x", and the one
    // typed earlier is lost, not delayed.
    EXPECT_EQ(TakeLog(), (Log{"hidden", "a 120"}));
}

TEST_F(Window, AClickBesideADialogClosesItAndDoesNothingElse)
{
    NyWindow menu(nullptr, "", "");
    menu.SetControlType(NyControlType::Menu);
    const NyWindowId other = display.CreateForeignWindow({1500, 0, 100, 100});
    Open();

    // None of this may close the dialog: neither a menu that takes the activation nor a change to
    // another program and back. The time passed gives a delayed closing the chance to show.
    Then([&] {
        menu.ShowWindow();
        menu.ActivateWindow();
        menu.Hide();
        display.SetFocus(other); // as Alt+Tab does
        Pass(500);
        display.SetFocus(Seen(dialog)->id);
    });
    Then([&] { display.Click(OnScreen(a)); });
    EXPECT_EQ(dialog.ShowModal(), Cancel);
    // For a while after the click that closed the dialog, further clicks are swallowed as well, so
    // that a double click does not press what lies beneath. After 99 a click still does nothing;
    // after 100 the next one arrives.
    Pass(99);
    display.Click(OnScreen(a));
    Pass(1);
    EXPECT_THAT(TakeLog(), testing::Not(testing::Contains("a down")));
    display.Click(OnScreen(a));
    Settle();
    EXPECT_EQ(TakeLog(), (Log{"a down", "a up"}));
}

TEST_F(Window, OwnedWindowsGoAndComeBackWithTheirOwner)
{
    OpenInHost();
    dialog.ShowWindow();
    window.HideWindow();
    EXPECT_FALSE(Seen(dialog));
    // While the owner is hidden the run ends at once, so no step is needed to finish it.
    EXPECT_EQ(dialog.ShowModal(), Cancel) << "A closed editor opens nothing.";

    Open();
    dialog.ShowWindow();
    window.HideWindow();
    Open();
    EXPECT_TRUE(Seen(dialog));
    // HideWindow lets owned windows return with their owner, as seen above; after Hide they stay
    // away.
    window.Hide();
    Open();
    EXPECT_FALSE(Seen(dialog));
}

TEST_F(Window, LosingTheParentOrTheConnectionHidesItUntilItIsShownAgain)
{
    display.Destroy(OpenInHost());
    Settle();
    EXPECT_FALSE(window.IsWindowVisible());
    // The parent is gone, so showing fails until a new one has been set, which OpenInHost does.
    EXPECT_FALSE(window.ShowWindow());

    OpenInHost();
    EXPECT_EQ(Pixel(a), a.color);
    Then([&] { display.LoseConnection(); });
    EXPECT_EQ(dialog.ShowModal(), Cancel);
    Settle();
    EXPECT_FALSE(window.IsWindowVisible());
}

TEST_F(Window, ClosingAsksFirstWhereThatIsWanted)
{
    window.WindowOptions().confirmClose = true;
    Open();
    for (const NyModalValue answer : {No, Yes}) {
        EXPECT_TRUE(window.IsWindowVisible());
        // The question opens within the handling of Escape, so its answer has to be prepared
        // before the key is pressed. After No the window is still there for the second round.
        Then([&] { TopWindow().EndModal(answer); });
        Key(NyKey::Escape);
    }
    EXPECT_FALSE(window.IsWindowVisible());
}

TEST_F(Window, IsMovedByItsCaptionAndResizedByItsEdges)
{
    const NyRect start{500, 300, 799, 499};
    // The window starts as 300 by 200. Dragged sizes come out in tens: 300 + 52 gives 350, 300 +
    // 15 gives 310 and 200 + 25 gives 220. The left edge ignores vertical movement, and a grip 10
    // pixels inside no longer belongs to it.
    const struct {
        NyPoint grip;
        NyPoint distance;
        NyRect expected;
    } drags[] = {
        {{60, 15}, {-70, 20}, {430, 320, 729, 519}}, {{2, 100}, {-52, 9}, {450, 300, 799, 499}},
        {{10, 100}, {-50, 0}, start}, {{295, 195}, {15, 25}, {500, 300, 809, 519}},
        {{2, 100}, {400, 0}, {650, 300, 799, 499}},  // the least size
        {{2, 100}, {-400, 0}, {400, 300, 799, 499}}, // the largest
    };
    delete &a;
    Open(window.Add<Filler>(""), {});
    window.geometry.minSize = {150, 100};
    window.WindowOptions().maxSize = {400, 400};
    for (const auto& [grip, distance, expected] : drags) {
        window.SetWindowRect(start);
        Drag(window, grip, distance);
        EXPECT_EQ(Bounds(), expected) << grip.x << ' ' << distance.x;
        EXPECT_FALSE(window.IsDragging());
    }
    EXPECT_EQ(Seen(window)->sizeLimits, (NySizeLimits{150, 100, 400, 400})) << "for the window manager";

    window.SetWindowRect(start);
    window.Maximize();
    // The second call must not overwrite the remembered place with the maximized one, or
    // ToggleMaximize could not return to the start. In between, dragging the caption moves
    // nothing.
    window.Maximize();
    Drag(window, NyPoint{60, 15}, {30, 30});
    EXPECT_EQ(Bounds(), (NyRect{0, 0, 1919, 1079}));
    window.ToggleMaximize();
    EXPECT_EQ(Bounds(), start);
    window.MoveWindowInsideWorkArea({1900, -5});
    // The window is pushed back until it fits: 1920 - 300 = 1620 across, and from -5 to 0 down.
    EXPECT_EQ(Bounds(), (NyRect{1620, 0, 1919, 199}));
    window.SetWindowRect({0, 0, 299, 1199});
    window.CenterOnScreen();
    EXPECT_EQ(Bounds(), (NyRect{809, 0, 1108, 1199})) << "Its caption is on the screen.";
}

TEST_F(Window, InsideAHostItOnlyGrowsAndTellsOfNoSizeThatCameFromThere)
{
    class Editor : public NyWindow {
    public:
        using NyWindow::NyWindow;
        // Keeps the last size that was reported; sizes the host has asked for must not turn up
        // here.
        void OnWindowResized(NySize, NySize newSize) override { told = newSize; }
        NySize told;
    } editor(nullptr, "", "Editor");
    editor.SetClientControl(&editor.Add<Filler>(""));
    editor.SetSize({300, 200});
    editor.SetParentWindow(display.CreateForeignWindow({100, 50, 600, 400}));
    editor.ShowWindow();

    // In a host the caption moves nothing and the left edge does not resize, so only the third
    // drag has an effect: 300 + 21 gives 320.
    Drag(editor, NyPoint{60, 15}, {30, 30});
    Drag(editor, NyPoint{2, 100}, {-30, 0});
    Drag(editor, NyPoint{299, 100}, {21, 0});
    EXPECT_EQ(editor.GetScreenOrigin(), (NyPoint{100, 50}));
    EXPECT_EQ(editor.told, (NySize{320, 200}));
    EXPECT_FALSE(editor.CanMinimize() || NyWindow(&editor, "", "Tool").CanMinimize());

    editor.SuggestWindowSize({400, 250});
    Pass(300);
    EXPECT_EQ(editor.geometry.size, (NySize{400, 250}));
    // The new size is taken over but not reported, as the host already knows it. Reporting it
    // could start an exchange of sizes without end.
    EXPECT_EQ(editor.told, (NySize{320, 200}));
}

TEST_F(Window, TakesItsShapeFromItsStyle)
{
    class ShapedStyle : public NyTexturedStyle {
        void PrepareWindow(NyControl&, NyAlphaMask& shape) override
        {
            shape.Create({4, 1});
            // Of these four pixels the second and third belong to the window, so the limit lies
            // between 99 and 100.
            std::ranges::copy(std::array{99, 100, 255, 0}, shape.Row(0));
        }
    } shaped;
    shaped.SetStyleDirectory(FromSystemPath(SKIN_FOLDER));
    shaped.ApplySettings(NyXmlItem());
    shaped.Load(&windows);
    window.SetStyle(&shaped);
    Open();
    EXPECT_EQ(Seen(window)->shape, (std::vector<NyWindowArea>{{1, 0, 2, 1}}));
    // The style is a local object and the window is not, so it has to be taken off before the test
    // ends.
    window.SetStyle(nullptr);
    EXPECT_THAT(Seen(window)->shape, testing::IsEmpty());
}

TEST(WindowsModule, MakesAWindowManagerOnlyWhereThereIsNone)
{
    const NyWindowServices services = MakeWindowServices([] { return MakeSkin(); });
    NyMemoryDesktop desktop;
    NyWindowsModule first;
    NyWindowsModule second;
    first.CreateWindows(desktop, services);
    NyWindows* const windows = NyWindows::Find();
    ASSERT_TRUE(windows);

    // Makes it look as if no manager were known, as in another library. The second module gets the
    // existing one handed over, so it creates none and its DestroyWindows must leave that one
    // alone.
    NyWindows::Adopt(nullptr);
    second.AccessService("NyWindowsConfiguration", NyCallbackArguments(windows));
    second.CreateWindows(desktop, services);
    second.DestroyWindows();
    EXPECT_EQ(NyWindows::Find(), windows);
    first.DestroyWindows();
    EXPECT_EQ(NyWindows::Find(), nullptr);
}

} // namespace
