/*
 * Gives GUI tests a control that writes down what reaches it. A Probe appends its id and a word to
 * a log that it only refers to, so several probes can share one list that shows the order of
 * events between them. ProbeTest owns that list, passes it to its probes in AddProbe and empties
 * it in TakeLog between two steps of a test.
 */
#pragma once

#include "graphics/NyDrawer.h"
#include "tests/support/GuiTest.h"

#include <gmock/gmock.h>

// A freely placed control of one colour that writes down what it hears.
class Probe : public NyControl {
public:
    Probe(NyControl* parent, const NyString& id, NyRect place, std::vector<std::string>& sharedLog)
        : NyControl(parent, id)
        , log(sharedLog)
    {
        SetControlType(NyControlType::NoBackground);
        sizing.autoSize = false;
        geometry.position = {place.left, place.top};
        geometry.size = {place.Width(), place.Height()};
    }

    NyColor color = NyColor::FromRGB(200, 0, 0);
    std::vector<NyRect> painted;
    std::function<bool(const NySystemEvent&)> onEvent; // in place of the usual handling, when it says true

protected:
    void Paint(NyDrawer& drawer) override
    {
        painted.push_back(drawer.GetClipRect());
        drawer.FillRectangle(GetLocalRect(), color, NyColorOp::Copy);
    }
    bool ProcessSystemEvent(const NySystemEvent& event) override
    {
        // Works on a copy, so the function may replace or clear onEvent while it is still running.
        if (const auto handler = onEvent; handler && handler(event))
            return true;
        return NyControl::ProcessSystemEvent(event);
    }
    bool OnButtonDown(const NySystemEvent&) override { return Note("down"); }
    bool OnButtonUp(const NySystemEvent&) override { return Note("up"); }
    bool OnDoubleClick(const NySystemEvent&) override { return Note("double"); }
    // Note yields false, so the negated handlers return true, while those of the buttons return
    // false.
    bool OnWheel(const NySystemEvent&) override { return !Note("wheel"); }
    bool OnCharacter(const NySystemEvent& event) override { return !Note(std::to_string(event.character)); }
    bool OnDropFiles(const NyStringList& paths) override { return !Note(paths.Join("|").ToUTF8String()); }
    void OnMouseEnter() override { Note("enter"); }
    void OnMouseLeave() override { Note("leave"); }
    void OnCaptureLost() override { Note("lost"); }
    void OnTimer() override { Note("timer"); }

private:
    bool Note(const std::string& what)
    {
        log.push_back(GetID().ToUTF8String() + " " + what);
        return false;
    }

    std::vector<std::string>& log;
};

class ProbeTest : public GuiTest {
protected:
    using Kind = NySystemEvent::Kind;
    using Log = std::vector<std::string>;
    using GuiTest::GuiTest;

    // The window belongs to the base and would outlive the log, to which the probes keep a
    // reference, so they must go first.
    ~ProbeTest() override { window.DeleteChildren(); }

    Probe& AddProbe(NyControl& parent, const NyString& id, NyRect place)
    {
        return parent.Add<Probe>(id, place, log);
    }
    // Leaves the log empty, so that the next call returns only what came after this one.
    Log TakeLog() { return std::exchange(log, {}); }
    NyWindowId OpenInHost()
    {
        const NyWindowId host = display.CreateForeignWindow({100, 50, 600, 400});
        window.SetParentWindow(host);
        Open();
        return host;
    }

    Log log;
};

// Makes use of all room, so that its window can be resized.
class Filler : public NyControl {
public:
    using NyControl::NyControl;
    NyFill GetFillFlags() const override { return {true, true}; }
};
