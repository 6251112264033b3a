/*
 * Feeds simulated pointer, key, wheel, drop and timer input to a small tree of controls and checks
 * who receives it and in what order. The probes write what reaches them to a shared log, and
 * handlers connected by the tests add their own names to it. TakeLog hands over the entries and
 * empties the log, so an expectation covers only what happened since the previous call. The later
 * tests delete controls from within their own event handlers and then carry on with the input.
 */
#include "gui/NyPanel.h"
#include "tests/gui/Probe.h"

namespace {

class ControlInput : public ProbeTest {
protected:
    ControlInput()
        : ProbeTest({.makeStyle = [] { return MakeSkin(); },
            .showHelp = [this](NyHelpMode, NyControl& control) { helped = &control; }})
    {
    }

    void Count(NyEvent<NyOnClickParams>& event, const std::string& name)
    {
        event.Connect(&window, [this, name] { log.push_back(name); });
    }

    NyControl* helped = nullptr;
    // Rectangles include their last pixel and are relative to the parent, so b covers 70 to 99
    // horizontally in the window. The order of these members matters: box has to exist before b
    // can be added to it.
    Probe& a = AddProbe(window, "a", {0, 0, 49, 49});
    Probe& box = AddProbe(window, "box", {60, 0, 159, 99});
    Probe& b = AddProbe(box, "b", {10, 10, 39, 39});
};

TEST_F(ControlInput, APressKeepsThePointerUntilItsReleaseWhichClicksOnlyWithin)
{
    Count(a.ClickEvent, "click");
    Open();
    Click(a);
    EXPECT_EQ(TakeLog(), (Log{"a enter", "a down", "a up", "click"}));

    // While the button is held, a keeps the pointer, so neither its own leaving nor the entering
    // of b is reported. The release over b gives a its "up" but no click.
    Press(a);
    MoveTo(b);
    MoveBy({1000, 0});
    MoveTo(b);
    Release();
    EXPECT_EQ(TakeLog(), (Log{"a down", "a up"}));
    // The leave and enter events held back by the drag arrive with the first movement after the
    // release, the outer control being entered before the inner one.
    MoveBy({1, 0});
    EXPECT_EQ(TakeLog(), (Log{"a leave", "box enter", "b enter"}));

    Drag(b, {}, {1000, 0});
    EXPECT_EQ(TakeLog(), (Log{"b down", "b up", "b leave", "box leave"}));
}

TEST_F(ControlInput, ADragOutlastsAClickOfAnotherButton)
{
    Open();
    Press(a);
    display.Press(Button::Right);
    // Only the release of the button that began the drag ends it. If the right one did, the move
    // to b would log "a leave" and the enter events before the final "a up".
    Release(Button::Right);
    MoveTo(b);
    EXPECT_TRUE(a.HasCapture());
    Release();
    EXPECT_EQ(TakeLog(), (Log{"a enter", "a down", "a down", "a up", "a up"}));
    EXPECT_FALSE(a.HasCapture());
}

TEST_F(ControlInput, ADoubleClickThatNobodyTakesIsAPressAndLeavesNothingHeld)
{
    Open();
    MoveTo(b);
    TakeLog();
    DoubleClick(b);
    // The double click is offered to b, then to its parent, and when both decline b gets it as an
    // ordinary press. The matcher ignores order but needs a separate entry for each expected one,
    // so "b down" really has to occur twice.
    EXPECT_THAT(
        TakeLog(), testing::IsSupersetOf(Log{"b down", "b up", "b double", "box double", "b down", "b up"}));
    EXPECT_FALSE(box.IsButtonDown(Button::Left));
    EXPECT_FALSE(window.IsButtonDown(Button::Left));
}

TEST_F(ControlInput, AMenuThatOpensAtAPressEndsTheDrag)
{
    NyWindow menu(nullptr, "", "");
    menu.SetControlType(NyControlType::Menu);
    a.onEvent = [&](const NySystemEvent& event) {
        return event.kind == Kind::ButtonDown && menu.ShowModal(&a) == NyModalValue::Cancel;
    };
    Open();
    MoveTo(a);
    display.Press();
    // ShowModal runs inside the handler of the press and returns only once the menu closes. The
    // release and the Escape must therefore be queued before Settle lets the press through.
    Then([&] { Release(), Key(NyKey::Escape); });
    Settle();
    EXPECT_THAT(TakeLog(), testing::Contains("a lost"));
    EXPECT_FALSE(a.HasCapture() || a.IsButtonDown(Button::Left));
}

TEST_F(ControlInput, TheParentGetsWhatADisabledChildWouldAndTheWheelIgnoresTheFocus)
{
    Open();
    a.SetFocus();
    // The focus is in a, yet the wheel goes to b because the pointer is over it.
    Wheel(b, 1);
    b.SetEnabled(false);
    Click(b);
    EXPECT_EQ(TakeLog(), (Log{"box enter", "b enter", "b wheel", "box down", "box up"}));
}

TEST_F(ControlInput, TheFocusGoesRoundAndLeavesWhatIsHiddenOrDisabled)
{
    const auto focus = [&] { return window.GetFocusedControl()->GetID(); };
    Open();
    EXPECT_EQ(focus(), "a");
    // Tab and Down both step forward through a, box and b. From b the next Tab wraps to a, and
    // Shift with Tab wraps back to b.
    for (const auto& [key, modifiers, id] : {std::tuple{NyKey::Tab, 0, "box"}, {NyKey::Down, 0, "b"},
             {NyKey::Tab, 0, "a"}, {NyKey::Tab, NyModifier::Shift, "b"}}) {
        Key(key, static_cast<std::uint8_t>(modifiers));
        EXPECT_EQ(focus().ToUTF8String(), id);
    }
    // The focus is in b, which disappears along with its parent, so it has to move to a control
    // that can still be seen.
    box.SetVisible(false);
    EXPECT_EQ(focus(), "a");
    TakeLog();
    // Characters arrive as UTF-16 units. U+1F3B5 lies beyond the first 65536 code points and is
    // split into the surrogates 0xD83C and 0xDFB5, logged as 55356 and 57269.
    Type(U"x\U0001F3B5");
    a.SetEnabled(false); // nobody else can have the focus
    Type(U"y");
    EXPECT_EQ(TakeLog(), (Log{"a 120", "a 55356", "a 57269"}));
}

TEST_F(ControlInput, ShortcutsComeBeforeOrAfterTheFocusedControlAndF1Last)
{
    const auto connect = [&](NyControl& control, NyKeyboardShortcut key, const std::string& name) {
        control.ShortcutEvent.Connect(&window, key, [this, name] { log.push_back(name); });
    };
    connect(window, {.keyCode = 'P', .modifiers = NyModifier::Alt, .preview = true}, "preview");
    connect(window, {'T', NyModifier::Alt}, "taken before");
    connect(window, {'S', NyModifier::Alt}, "outer");
    connect(box, {'S', NyModifier::Alt}, "inner");
    // P and T are both taken by the focused control. P still logs "preview" because that shortcut
    // runs ahead of it, whereas "taken before" never gets its turn.
    b.onEvent = [](const NySystemEvent& event) { return event.keyCode == 'P' || event.keyCode == 'T'; };
    Open();
    b.SetFocus();
    // Nobody takes S as a key, so the search goes outwards from b and stops at box. The window's
    // shortcut for the same key stays silent.
    for (const int key : {'P', 'T', 'S'})
        Key(key, NyModifier::Alt);
    EXPECT_EQ(TakeLog(), (Log{"preview", "inner"}));

    // The focus remains in b while the pointer rests on a, which shows that F1 asks for help on
    // the control under the pointer.
    MoveTo(a);
    Key(NyKey::F1);
    EXPECT_EQ(helped, &a);
}

TEST_F(ControlInput, AnEditorWaitsForAClickAndLeavesTheHostTheKeysThatNobodyTakes)
{
    a.onEvent = [](const NySystemEvent& event) { return event.keyCode == NyKey::Home; };
    OpenInHost();
    // Before the first click the editor does not even react to the wheel. The click then gives a
    // the keys.
    Wheel(a, 1);
    EXPECT_EQ(TakeLog(), Log{});
    Click(a);
    Key(NyKey::Home);
    EXPECT_TRUE(display.sentKeys.empty());
    // Home was taken by a and stayed here, while End is wanted by nobody and is passed to the
    // host.
    Key(NyKey::End);
    EXPECT_EQ(display.sentKeys.size(), 2u);
}

TEST_F(ControlInput, DroppedFilesGoToTheNearestControlThatAcceptsThem)
{
    // b does not accept files, but both of its ancestors do; box is nearer and gets them. The path
    // of 3001 characters has to arrive uncut.
    window.handling.acceptsDrop = box.handling.acceptsDrop = true;
    Open();
    const std::string longPath = "/" + std::string(3000, 'x');
    display.DropFiles(OnScreen(b), {"/one", longPath});
    Settle();
    EXPECT_EQ(TakeLog(), Log{"box /one|" + longPath});
}

TEST_F(ControlInput, TheCursorFollowsTheControlTheEdgeAndTheOverride)
{
    const auto shown = [&] { return Seen(window)->cursor.value().pixels; };
    a.handling.clickable = true;
    Open();
    MoveTo(b);
    const auto arrow = shown();
    MoveTo(a);
    const auto link = shown();
    EXPECT_NE(link, arrow);
    {
        // The override lasts as long as this object. After the block the cursor of a must return
        // without any movement of the pointer.
        const NyCursorOverride waiting;
        EXPECT_THAT(shown(), testing::AllOf(testing::Ne(arrow), testing::Ne(link)));
    }
    EXPECT_EQ(shown(), link);

    windows.tabletMode = true;
    EXPECT_FALSE(b.SetCursorPosition({3, 4}));
    windows.tabletMode = false;
    EXPECT_TRUE(b.SetCursorPosition({3, 4}));
    EXPECT_EQ(display.GetPointer().position, OnScreen(b, NyPoint{3, 4}));
}

TEST_F(ControlInput, EachControlHasItsTimerWhichEndsWithIt)
{
    a.StartTimer(30);
    b.StartTimer(50);
    // Within 70 the timer of a fires at 30 and 60 and that of b at 50. Deleting box also destroys
    // b, whose next turn at 100 would fall into the second wait.
    Pass(70);
    delete &box;
    a.StopTimer();
    Pass(200);
    EXPECT_EQ(TakeLog(), (Log{"a timer", "b timer", "a timer"}));
}

// What the sanitiser does not object to is the point here.
TEST_F(ControlInput, AHandlerMayDeleteItsControlItsParentOrItsWindowAtAnyEvent)
{
    // Each of the twelve kinds is tried with three victims: the child that receives the event, its
    // parent, and the whole window.
    for (int depth = 0; depth < 3; ++depth) {
        for (const Kind fatal : {Kind::ButtonDown, Kind::ButtonUp, Kind::DoubleClick, Kind::PointerMove,
                 Kind::Wheel, Kind::PointerEnter, Kind::PointerLeave, Kind::KeyDown, Kind::Character,
                 Kind::FocusGained, Kind::FocusLost, Kind::Hidden}) {
            const NyWatched<NyControl> root = new NyWindow(nullptr, "", "");
            Probe& other = AddProbe(*root.Get(), "other", {0, 0, 19, 19});
            Probe& parent = AddProbe(*root.Get(), "parent", {30, 0, 99, 99});
            Probe& child = AddProbe(parent, "child", {0, 0, 49, 49});
            child.AddRootEventHook();
            other.SetLinkedControl(&child);
            const NyWatched victim = std::array<NyControl*, 3>{&child, &parent, root.Get()}[depth];
            child.onEvent = [&](const NySystemEvent& event) {
                if (event.kind != fatal)
                    return false;
                child.onEvent = nullptr;
                delete victim.Get();
                return true;
            };
            root->ShowWindow();
            Settle();
            // The position is taken now because the control may no longer exist when the click is
            // sent.
            const NyWindowPoint onOther = OnScreen(other);
            display.DoubleClick(OnScreen(child));
            display.TurnWheel(1);
            display.HitKey('A');
            display.Click(onOther);
            display.HitKey(NyKey::Tab);
            Settle();
            // The window may already have died with its victim, and root is then empty. If it
            // survives, so does other, since the remaining victims are child and parent.
            if (root)
                root->Hide();
            if (root)
                other.SetEnabled(false);
            // A victim still alive here would mean that the event never reached the child, and the
            // round would have proved nothing.
            EXPECT_FALSE(victim) << "at kind " << static_cast<int>(fatal);
            delete root.Get();
            // Gives whatever was still queued or timed for the deleted controls the chance to run.
            Pass(100);
        }
    }
}

TEST_F(ControlInput, AHandlerMayDeleteWhatIsBeingHiddenDisabledOrCollapsed)
{
    const std::pair<Kind, std::function<void(NyControl&)>> cases[] = {
        {Kind::Hidden, [](NyControl& control) { control.SetVisible(false); }},
        {Kind::FocusLost, [](NyControl& control) { control.SetVisible(false); }},
        {Kind::FocusLost, [](NyControl& control) { control.SetEnabled(false); }},
        {Kind::Collapsed, [](NyControl& control) { control.SetCollapsed(true); }},
    };
    Open();
    for (const auto& [fatal, change] : cases) {
        // With the focus in the linked control, FocusLost has to reach one of the two handlers
        // although victim never had the focus itself.
        for (const bool isFocusInLinked : {false, true}) {
            Probe& linked = AddProbe(window, "linked", {0, 60, 19, 79});
            const NyWatched<Probe> victim = &AddProbe(window, "victim", {30, 60, 49, 79});
            victim->SetLinkedControl(&linked);
            linked.onEvent = victim->onEvent = [&](const NySystemEvent& event) {
                if (event.kind == fatal)
                    delete victim.Get();
                return event.kind == fatal;
            };
            (isFocusInLinked ? linked : *victim.Get()).SetFocus();
            change(*victim.Get());
            EXPECT_FALSE(victim) << static_cast<int>(fatal);
            linked.onEvent = nullptr;
            delete &linked;
        }
    }
}

} // namespace
