/*
 * Gives the windows of a signal generator their shared pieces: number values bound to a setting
 * under the generator's lock, panels with translated texts, and the loading of an audio file with
 * failures shown to the user.
 */
#include "graphs/signal/SignalWindowParts.h"

#include "controls/messages/NyMessageDialogWindow.h"
#include "dialogs/files/NyFileDialog.h"
#include "gui/NyPanel.h"
#include "gui/windows/NyWindows.h"
#include "modulation/NySignalGenerator.h"
#include "values/NyValueNumber.h"

NyControlValue::Held BindSetting(NySignalGenerator& generator, double& setting, SignalSettingRange range)
{
    // The binding is given the addresses of the setting and of the generator's lock, so the
    // generator must outlive the value.
    auto value = std::make_unique<NyValueNumber<double>>(
        NyValueBinding<double>(&setting, &generator.Lock()), range.minimum, 1, range.unit);
    value->defaultValue = range.usual;
    return value;
}

NyPanel& AddCaptionedPanel(
    NyControl& parent, const NyString& id, const NyString& caption, const NyString& help)
{
    auto& panel = parent.Add<NyPanel>(id);
    panel.SetCaption(Translate(caption), NyCaptionType::Normal);
    panel.SetHelp(Translate(help));
    return panel;
}

void LoadChosenAudioFile(NyControl& window, const NyString& title,
    const std::function<void(NyAudioSample&& sample, const NyString& path)>& use)
{
    const NyWatched<> owner(&window);
    ShowingFailure(window, [&] {
        NyFileDialog dialog("AudioFileAnalysis", NyFileDialog::Mode::Open, title,
            {{Translate("Audio files"), {"flac", "mp3", "wav"}}});
        // The window may be deleted while the dialog runs. owner then tests false, and nothing is
        // loaded or handed to use.
        if (dialog.ShowModal(&window) != NyModalValue::Ok || !owner)
            return;
        const NyCursorOverride waiting(NyStdCursor::Wait);
        NyAudioSample sample;
        sample.LoadFile(dialog.GetFilePath());
        use(std::move(sample), dialog.GetFilePath());
    });
}
