/*
 * Runs whole plug-ins with their editors inside windows that stand for those of a host.
 * OpenInstance builds a plug-in, its recording host and its editor, then ShowInHostWindow attaches
 * the editor to a foreign window and settles the display. Tests act through GuiTest and read what
 * reached the host from Instance::host.
 */
#pragma once

#include "analysis/QuellmereAudioEffectPlugin.h"
#include "controls/menus/NyMenu.h"
#include "editor/analyzer/NyAnalyzerView.h"
#include "editor/shell/NyCustomEditor.h"
#include "tests/support/GuiTest.h"

#include <map>

// For tests of the whole editor: plug-ins that show it in the window of a host, on the display in memory.
class EditorTest : public GuiTest {
protected:
    struct Host final : NyAudioPluginAdapter {
        void SendAutomation(int index, double value) override { automation[index] = value; }
        void SendBypassAutomation(bool isBypassed) override { bypass = isBypassed; }
        void GenerateMIDIEvent(int, const NyMIDIMessage&) override { }
        void ReportLatency() override { }
        void ReportChange() override { ++changes; }

        // Holds the last value sent for an index; earlier ones are overwritten.
        std::map<int, double> automation;
        // Empty until the plug-in first reports a bypass, which tells "never sent" from "sent
        // false".
        std::optional<bool> bypass;
        int changes = 0;
    };

    struct Instance {
        explicit Instance(NyPluginFactory factory)
            : plugin("Quellmere", "Veltrane", factory)
        {
            plugin.hostAdapter = &host;
        }

        // The order matters: members go in reverse, so the editor goes before its plug-in, and the
        // plug-in before the host it points to.
        Host host;
        NyVeltraneAudioEffectPlugin plugin;
        NyCustomEditor editor{plugin};
        NyWindowId hostWindow = 0;
    };

    EditorTest() { QuellmereAudioEffectPlugin::editorFactory = CreateAnalyzerEditor; }
    ~EditorTest() override { QuellmereAudioEffectPlugin::editorFactory = nullptr; }

    Instance& OpenInstance(NyPluginFactory factory = QuellmereAudioEffectPluginInterface)
    {
        // Held by pointer, so the returned reference stays good when the list grows.
        Instance& made = *instances.emplace_back(std::make_unique<Instance>(factory));
        made.hostWindow = ShowInHostWindow(made.editor);
        return made;
    }
    // The first two lie side by side.
    NyWindowId ShowInHostWindow(NyCustomEditor& editor)
    {
        constexpr int Width = 960;
        // The left edges go 0, 960, 0, 960, so a third window covers the first.
        const NyWindowId hostWindow =
            display.CreateForeignWindow({hostWindowCount++ % 2 * Width, 0, Width, 1000});
        display.Map(hostWindow);
        editor.GetPlugin().SetEditorOpen(editor.Attach(hostWindow));
        Settle();
        return hostWindow;
    }

    // Of the menu on top.
    void ClickMenuItem(int index)
    {
        NyMenu& menu = Find<NyMenu>();
        Click(menu, CenterOf(menu.GetItemRect(index)));
    }

    std::vector<std::unique_ptr<Instance>> instances;

private:
    int hostWindowCount = 0;
};
