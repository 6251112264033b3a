/*
 * Provides an editor that reports through shared counters what happens to it, so that code which
 * runs editors can be tested without a screen. Factory is the way in: it connects a display in
 * memory, keeps the desktop for later windows and makes the editors. Keys reach HandleKey, which
 * resizes, opens a dialog, changes a parameter or blocks, and the counters show the result to
 * other threads. The desktop has to be set before the first editor is made, because the editor's
 * window is built on it.
 */
#pragma once

#include "platform/window/NyMemoryDisplay.h"
#include "platform/window/NySystemWindow.h"
#include "plugin/NyAudioPlugin.h"
#include "plugin/editor/NyGUIThread.h"

#include <gtest/gtest.h>

#include <thread>

// An editor of one window and one dialog, on a display in memory whose host has the window 1. Keys stand for
// what a user does in it.
class FakeEditor final : public NyPluginEditor {
public:
    enum Key : char {
        ChangeSetting = 'C',
        OpenDialog = 'D',
        Enlarge = 'E',
        TurnKnob = 'K',
        Stall = 'S',
        Rebuild = 'R',
        Unknown = 'U'
    };
    static constexpr std::uintptr_t HostWindow = 1;
    static constexpr NyEditorSize FirstSize{640, 400};
    static constexpr NyEditorSize MinimalSize{300, 200};

    // Of all editors.
    struct Counts {
        std::atomic<int> managers{0};
        std::atomic<int> editors{0};
        std::atomic<int> dialogs{0}; // that are open
        std::atomic<int> rebuilds{0};
        std::atomic<int> width{0};
        // Whoever clears this must also call notify_all, since a waiting thread need not wake from
        // the store alone.
        std::atomic<bool> stalls{false}; // building and the key, until it is cleared
        std::atomic<bool> fails{false};
        std::atomic<bool> loopFails{false}; // once
    };
    static Counts counts;
    static const NyEditorFactory Factory;

    explicit FakeEditor(NyAudioPlugin& ofPlugin)
        : plugin(ofPlugin)
    {
        // Waiting and failing come before the count goes up. The destructor doesn't run for a
        // constructor that throws, so the count stays right.
        counts.stalls.wait(true);
        if (counts.fails)
            throw NyException("No skin.");
        ++counts.editors;
        Resize(FirstSize);
    }
    ~FakeEditor() override
    {
        // An editor has to go on the thread that made it, and not while one of its own key
        // handlers is still running.
        EXPECT_EQ(std::this_thread::get_id(), thread);
        EXPECT_EQ(handlers, 0);
        --counts.editors;
    }

    bool Attach(std::uintptr_t hostWindow) override { return window.ShowInside(hostWindow); }
    void Detach() override { window.Hide(); }
    NyEditorSize GetSize() const override { return size; }
    NyEditorSize GetMinimalSize() const override { return MinimalSize; }
    void SuggestSize(NyEditorSize suggested) override
    {
        window.SuggestSize(suggested.width, suggested.height);
    }

    bool HandleKey(const NyWindowMessage& message) override
    {
        // The modal loop of a dialog can deliver another key before the first call returns, so
        // this is a depth and not a flag.
        ++handlers;
        if (message.key == OpenDialog)
            RunDialog();
        if (message.key == Enlarge)
            Resize({size.width + 10, size.height});
        if (message.key == TurnKnob) {
            plugin.SetParameter(0, plugin.GetParameter(0) / 2, true);
            plugin.SendAutomation(0, plugin.GetParameter(0));
        }
        if (message.key == ChangeSetting)
            plugin.hostAdapter->ReportChange();
        if (message.key == Stall)
            counts.stalls.wait(true);
        if (message.key == Rebuild) {
            // Adds 1 only if the call runs with no handler on the stack. Run at once, from in
            // here, it would add 0.
            NyGUIThread::Global().Call(
                plugin, "Rebuild", [this] { counts.rebuilds += handlers == 0; },
                NyGUIThread::When::OutsideHandlers, 0);
        }
        --handlers;
        return message.key != NyKey::None && message.key != Unknown;
    }

private:
    struct Manager : NyObject {
        Manager() { ++counts.managers; }
        ~Manager() override { --counts.managers; }
    };

    static std::unique_ptr<NyDisplay> Connect()
    {
        auto display = std::make_unique<NyMemoryDisplay>();
        display->CreateForeignWindow({0, 0, 800, 600});
        // The conditions don't come true, so each wait lasts as long as the display allows.
        // exchange clears the flag as it reads it, which makes a single wait throw while the next
        // ones go on.
        for (int minute = 0; minute < 10; ++minute)
            display->ThenWaitUntil(
                [] { return counts.loopFails.exchange(false) ? throw std::bad_alloc() : false; });
        return display;
    }

    void Resize(NyEditorSize newSize)
    {
        // The width is published last: whoever sees 650 after Enlarge knows that window and
        // plug-in have been told.
        size = newSize;
        window.SetBounds({0, 0, size.width, size.height});
        plugin.ChangeEditorSize(size);
        counts.width = size.width;
    }
    bool Receive(const NyWindowMessage& message)
    {
        // Sizes that come from outside take the same path as the editor's own, so the plug-in
        // hears of both.
        if (message.kind == NyWindowMessage::Kind::Resized)
            Resize({message.area.width, message.area.height});
        return false;
    }
    void RunDialog()
    {
        NySystemWindow dialog(*desktop, [](const NyWindowMessage&) { return false; });
        ++counts.dialogs;
        // RunModal is called only if the dialog could be shown, and it must end without being
        // confirmed.
        EXPECT_FALSE(dialog.ShowAbove(&window, NySystemWindow::Role::Dialog) && dialog.RunModal());
        --counts.dialogs;
    }

    inline static NyDesktop* desktop = nullptr;
    // Members are built in this order and before the constructor's body, so the window is ready
    // when Resize first uses it.
    const std::thread::id thread = std::this_thread::get_id();
    NyAudioPlugin& plugin;
    NySystemWindow window{*desktop, [this](const NyWindowMessage& message) { return Receive(message); }};
    NyEditorSize size;
    int handlers = 0; // on the stack
};

inline FakeEditor::Counts FakeEditor::counts;
inline const NyEditorFactory FakeEditor::Factory{
    .createWindows = [](NyDesktop& shared) -> std::unique_ptr<NyObject> {
        desktop = &shared;
        return std::make_unique<Manager>();
    },
    .createEditor = [](NyAudioPlugin& owner) -> std::unique_ptr<NyPluginEditor> {
        return std::make_unique<FakeEditor>(owner);
    },
    .defaultSize = {800, 450},
    .connect = Connect,
};
