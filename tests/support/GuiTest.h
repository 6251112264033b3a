#pragma once

#include "dialogs/WindowServices.h"
#include "gui/content/NyControlContent.h"
#include "gui/windows/NyTopLevel.h"
#include "gui/windows/NyWindow.h"
#include "io/NyModule.h"
#include "platform/window/NyMemoryDisplay.h"
#include "tests/support/CaptionButtons.h"
#include "tests/support/GeometryPrinter.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/SettingsFolder.h"
#include "tests/support/Skin.h"

#include <gtest/gtest.h>

// For tests of controls: the real skin on a display in memory, an empty folder for settings, a window to put
// things into, and a user. Whatever the user does is dealt with, and painted, before the call returns.
//
//     auto& button = Open(window.Add<NyButton>("Go", content));
//     Click(button);
//
// A modal run does not return by itself. What the user does in it is queued before it begins:
//
//     Then([&] { Click(Find("OK")); });
//     EXPECT_EQ(dialog.ShowModal(&window), NyModalValue::Ok);
class GuiTest : public testing::Test {
protected:
    using Button = NyMouseButton;

    explicit GuiTest(NyWindowServices services = MakeWindowServices([] { return MakeSkin(); }))
        : windows(desktop, std::move(services))
    {
        display.onOutOfSteps = [] { ADD_FAILURE() << "A modal run waits for the user."; };
        NyEventProcessor::Global().SetRunner([] {
            if (NyDesktop* const woken = current)
                woken->Wake();
        });
        current = &desktop;
        windows.closeOnDeactivate = true; // as in the plug-in
        window.WindowOptions().autoSaveState = false;
    }
    ~GuiTest() override
    {
        EXPECT_FALSE(display.HasSteps()) << "No modal run has taken the queued steps.";
        current = nullptr;
        NyEventProcessor::Global().SetRunner(nullptr);
    }

    // Shows the window; the second with the control filling a client area of this size, or the one it needs.
    void Open()
    {
        window.ShowWindow();
        Settle();
    }
    template <class Control>
    Control& Open(Control& control, NySize clientSize = {200, 100})
    {
        window.SetClientControl(&control);
        window.geometry.minClientSize = clientSize;
        Open();
        return control;
    }

    // Time.
    void Settle() { desktop.Settle(); }
    void Pass(int milliseconds) { desktop.Pass(milliseconds); }
    void Then(std::function<void()> step) { display.Then(std::move(step)); }
    void ThenPass(int milliseconds) { display.ThenWait(milliseconds); }

    // The pointer. Points are in the control; without one it is its middle.
    using Where = std::optional<NyPoint>;
    static NyPoint Middle(const NyControl& control)
    {
        return {control.GetEffectiveSize().x / 2, control.GetEffectiveSize().y / 2};
    }
    static NyWindowPoint OnScreen(const NyControl& control, Where local = {})
    {
        const NyPoint point = control.GetScreenOrigin() + local.value_or(Middle(control));
        return {point.x, point.y};
    }
    void MoveTo(const NyControl& control, Where local = {})
    {
        Do([&] { display.MovePointer(OnScreen(control, local)); });
    }
    void MoveBy(NyPoint distance)
    {
        Do([&] {
            display.MovePointer(display.GetPointer().position + NyWindowPoint{distance.x, distance.y});
        });
    }
    // Never the second half of a double click.
    void Press(const NyControl& control, Where local = {}, Button button = Button::Left)
    {
        MoveTo(control, local);
        display.PauseBetweenClicks();
        Do([&] { display.Press(button); });
    }
    void Release(Button button = Button::Left)
    {
        Do([&] { display.Release(button); });
    }
    void Click(const NyControl& control, Where local = {}, Button button = Button::Left)
    {
        Do([&] { display.Click(OnScreen(control, local), button); });
    }
    void ClickCaption(NyControl& captioned, const NyString& name)
    {
        Click(FindCaptionButton(captioned, name));
    }
    void RightClick(const NyControl& control, Where local = {}) { Click(control, local, Button::Right); }
    void DoubleClick(const NyControl& control, Where local = {}, Button button = Button::Left)
    {
        Do([&] { display.DoubleClick(OnScreen(control, local), button); });
    }
    void Drag(const NyControl& control, Where from, NyPoint distance, Button button = Button::Left)
    {
        Press(control, from, button);
        MoveBy(distance);
        Release(button);
    }
    void Wheel(const NyControl& control, int notches, Where local = {})
    {
        MoveTo(control, local);
        Do([&] { display.TurnWheel(notches); });
    }

    // The keyboard.
    void Hold(std::uint8_t modifiers) { display.HoldKeys(modifiers); } // until the next call
    void Key(int key, std::uint8_t modifiers = 0)
    {
        Do([&] { display.HitKey(key, modifiers); });
    }
    void Type(std::u32string_view text)
    {
        Do([&] { display.Type(text); });
    }

    // What the user sees. The window on top is the one shown last.
    NyControl& TopWindow()
    {
        for (auto shown = display.Windows().rbegin(); shown != display.Windows().rend(); ++shown) {
            for (NyControl* root : windows.GetSystem().GetWindows()) {
                if (Seen(*root) == &*shown)
                    return *root;
            }
        }
        throw std::runtime_error("No window is shown.");
    }
    // The first control of that class and id, or of any id, within the control or the window on top.
    template <class Control = NyControl>
    Control& Find(const NyString& id = {}, NyControl* within = nullptr)
    {
        if (Control* const found = Search<Control>(id, within ? *within : TopWindow()))
            return *found;
        throw std::runtime_error("There is no control \"" + id.ToUTF8String() + "\".");
    }
    // What the label, the button or the value control of that id shows.
    NyString TextOf(const NyString& id, NyControl* within = nullptr)
    {
        return Find<NyControlContent>(id, within).GetContent()->GetText();
    }
    // The window of the control as the server has it. Null while it is hidden.
    const NyMemoryDisplay::Window* Seen(const NyControl& control) const
    {
        const NySystemWindow* const own = NyTopLevel::Of(control).GetSystemWindow();
        return own ? display.Find(own->Id()) : nullptr;
    }
    NyBitmap Picture(const NyControl& control)
    {
        Settle();
        const NyMemoryDisplay::Window* const seen = Seen(control);
        if (!seen)
            throw std::runtime_error("The window is hidden.");
        NyBitmap picture(control.GetEffectiveSize());
        const NyWindowArea area = seen->setup.bounds.At({});
        for (int y = 0; y < picture.Height(); ++y) {
            for (int x = 0; x < picture.Width(); ++x) {
                if (const NyPoint at = control.ToWindow({x, y}); area.Contains({at.x, at.y}))
                    picture.Row(y)[x] =
                        NyColor::FromARGB(seen->pixels[at.y * area.width + at.x] | 0xFF000000);
            }
        }
        return picture;
    }
    NyColor Pixel(const NyControl& control, Where local = {})
    {
        const NyPoint at = local.value_or(Middle(control));
        return Picture(control).Row(at.y)[at.x];
    }
    void SavePicture(const NyControl& control, const NyString& path) { Picture(control).SavePNGFile(path); }

    SettingsFolder home;
    NyModuleHold module;
    NyMemoryDesktop desktop{RunEvents};
    NyMemoryDisplay& display = desktop.Server();
    NyWindows windows;
    NyWindow window{nullptr, "Test", "Test"};

private:
    static void RunEvents()
    {
        try {
            NyEventProcessor::Global().ProcessEvents();
        } catch (const NyException& failure) {
            ADD_FAILURE() << "A handler has thrown: " << failure.message.ToUTF8String();
        }
    }

    // A user is slower than the moments for which a closed dialog blocks clicks and Enter.
    void Do(const std::function<void()>& action)
    {
        Settle();
        while (!windows.MayEnterPress())
            display.MoveClock(1);
        action();
        Settle();
    }

    template <class Control>
    static Control* Search(const NyString& id, NyControl& control)
    {
        if (auto* const found = dynamic_cast<Control*>(&control);
            found && (id.IsEmpty() || id == control.GetID()))
            return found;
        for (NyControl* child : control.GetChildren()) {
            if (Control* const found = Search<Control>(id, *child))
                return found;
        }
        return nullptr;
    }

    inline static std::atomic<NyDesktop*> current;
};
