/*
 * Opens an editor and presses F1 over its visible controls in two views, expecting a
 * NyViewerWindow in front each time. The fixture installs the editor factory and links the help
 * documents under home before the test body builds its plugin.
 */
#include "analysis/QuellmereAudioEffectPlugin.h"
#include "controls/containers/NyTabSet.h"
#include "controls/messages/NyViewerWindow.h"
#include "editor/analyzer/NyAnalyzerView.h"
#include "editor/shell/NyCustomEditor.h"
#include "tests/support/GuiTest.h"

namespace {

class EditorHelp : public GuiTest {
protected:
    EditorHelp()
    {
        QuellmereAudioEffectPlugin::editorFactory = CreateAnalyzerEditor;
        std::filesystem::create_directories(home / "Veltrane/Data");
        std::filesystem::create_symlink(SKIN_FOLDER "/../Data/DocEffects", home / "Veltrane/Data/Doc");
    }
    ~EditorHelp() override { QuellmereAudioEffectPlugin::editorFactory = nullptr; }

    // Markup that cannot be read brings an error message in place of the viewer.
    void ExpectHelpOverAll(const NyControl& control)
    {
        // A hidden or fully clipped control ends the walk for its whole subtree.
        if (!control.IsSetVisible() || control.geometry.clipRect.IsEmpty())
            return;
        for (const NyControl* const child : control.GetChildren())
            ExpectHelpOverAll(*child);

        bool isShown = false;
        MoveTo(control);
        // Queued before the key, because it has to run while the window that F1 opens is in front.
        Then([&] {
            isShown = dynamic_cast<NyViewerWindow*>(&TopWindow());
            Key(NyKey::Escape);
        });
        Key(NyKey::F1);
        // When F1 opens nothing, the queued step would run over a later control. An empty modal
        // window uses it up here, and since that is no viewer, isShown stays false.
        if (display.HasSteps())
            NyWindow(&control.GetRoot(), {}, {}).ShowModal(); // takes the step that is left
        EXPECT_TRUE(isShown) << control.GetPath().ToUTF8String();
    }
};

TEST_F(EditorHelp, F1AnswersOverEveryControlOfEveryView)
{
    NyVeltraneAudioEffectPlugin plugin("Quellmere", "Veltrane", QuellmereAudioEffectPluginInterface);
    NyCustomEditor editor(plugin);
    editor.ShowWindow();
    Settle();
    EXPECT_GE(editor.GetHelp().FindNoCase("mask each other"), 0);

    auto& tabs = Find<NyTabSet>({}, &editor);
    for (const int view : {QuellmereAudioEffectPlugin::Spectrum, QuellmereAudioEffectPlugin::Loudness}) {
        Click(tabs, NyPoint{tabs.GetTabRect(view).left + 20, 10});
        ExpectHelpOverAll(editor);
    }
}

} // namespace
