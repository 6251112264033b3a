#include "dialogs/help/HelpActions.h"

#include "bitmaps/NyBitmap.h"
#include "controls/buttons/NyButton.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "controls/messages/NyViewerWindow.h"
#include "core/NyException.h"
#include "core/files/Paths.h"
#include "dialogs/files/NyFileDialog.h"
#include "dialogs/help/HelpMarkup.h"
#include "dialogs/help/Manual.h"
#include "gui/windows/NyWindows.h"
#include "io/NyModule.h"

namespace {

constexpr char BrowserHelp[] =
    "<name>View in web browser button</name> generates the documentation as HTML and opens it in your web "
    "browser. This has a few advantages. First you can control the layout, font sizes etc., the same way "
    "you are used to in your browser. Second, you can browse it offline, thus without having the software "
    "open, on your mobile for instance.";

constexpr int LastScreenshot = 99;

class HelpViewer final : public NyViewerWindow {
public:
    HelpViewer(NyControl& subject, const NyContentHandle& content)
        : NyViewerWindow(&subject.GetRoot(), "help", content)
    {
        WindowOptions().autoSaveState = false;
        geometry.minClientSize.x = 400;
    }

    // The button ends the window with Yes.
    void AddBrowserButton()
    {
        auto& button =
            Add<NyButton>("Generate", NyContentHandle::FromString(Translate("View in web browser")));
        button.modalValue = NyModalValue::Yes;
        button.SetHelp(Translate(BrowserHelp));
        AddBeforeOk(button);
    }

    NyModalValue Run()
    {
        const NyCursorOverride usualCursor(std::nullopt);
        return ShowModal();
    }
};

NyString ToFileName(NyString name)
{
    name.ReplaceNoCase("Veltrane ", {});
    name.ReplaceChar(u'/', {});
    return name;
}

void OpenManual(NyControl& control)
{
    const NyCursorOverride waiting;
    const NyString name = ToFileName(control.GetID());
    const NyString folder = CombinePath(ReplaceFileName(NyModule::GetOwnDataPath(), "Documentations"), name);
    const NyString path = CombinePath(folder, name + "_documentation.htm");
    NyFile::CreatePath(folder);
    GenerateDocumentation(control, path);
    if (!NyFile::ExecuteWWW(path))
        throw NyException("Could not execute file \"{0}\".", path);
}

NyString FindScreenshotPath()
{
    const NyString stem = CombinePath(GetAuthorsFolder(), ToFileName(NyModule::Get().name));
    for (int number = 0;; ++number) {
        const NyString path = FormatText("{0}{1;02}.png", stem, number);
        if (number == LastScreenshot || !NyFile::Exists(path))
            return path;
    }
}

} // namespace

void ShowHelpWindow(NyHelpMode mode, NyControl& control)
{
    const NyString help = ComposeHelp(control);
    if (help.IsEmpty()) {
        if (mode == NyHelpMode::Explicit)
            HelpViewer(control,
                NyContentHandle::FromString(Translate("Sorry, no help is defined for this control.")))
                .Run();
        return;
    }

    const NyWatched subject(&FindHelpControl(control));
    ShowingFailure(*subject.Get(), [&] {
        HelpViewer viewer(control, NyContentHandle::FromSTMLText(help));
        viewer.AddBrowserButton();
        if (viewer.Run() == NyModalValue::Yes && subject)
            OpenManual(*subject.Get());
    });
}

void SaveDocumentation(NyControl& control)
{
    const NyWatched subject(&control);
    NyFileDialog dialog("generatedocumentation", NyFileDialog::Mode::Save,
        Translate("Generate documentation"), {{Translate("HTM files"), {"htm"}}});
    if (const NyString folder = GetAuthorsFolder(); NyFile::DirectoryExists(folder))
        dialog.SetDirectory(folder);
    if (dialog.ShowModal(&control) == NyModalValue::Ok && subject)
        ShowingFailure(control, [&] { GenerateDocumentation(control, dialog.GetFilePath()); });
}

void SaveScreenshot(NyControl& control)
{
    ShowingFailure(control, [&] {
        const NyCursorOverride waiting;
        NyBitmap image;
        NyWindowSystem::CaptureWindowImage(control, image);
        image.SavePNGFile(FindScreenshotPath());
    });
}
