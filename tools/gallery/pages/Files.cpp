/*
 * Shows the file dialogs and the file selector. Saving and selecting work on a temporary folder
 * with made-up files, while loading starts at the root directory. The folder object has to exist
 * for as long as the dialog or control that shows it.
 */
#include "dialogs/files/NyFileDialog.h"
#include "dialogs/files/NyFileSelector.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/gallery/GalleryPage.h"

namespace {

// Its button "Root" leads everywhere. A tree that is limited to a folder has none.
const GalleryKeepOut wholeDisk("Drives");

// Something to rename and to delete.
class Project : public TemporaryFolder {
public:
    Project()
    {
        // The names include angle brackets, a backslash, letters outside ASCII and the lone byte
        // E9, which is not valid UTF-8. Those with slashes lie in subfolders.
        for (const char* name :
            {"Bass.wav", "Lead vocal.wav", "Mix <final>.flac", "Left\\Right.wav", "Caf\xE9.mp3", "Zpěv.wav",
                "Notes.txt", "Bounces/Monday/Mix 1.wav", "Drums/Kick.wav", "Drums/Room/Far.wav"})
            Write(name);
        Write("Drums/.dirsettings", "<settings font=\"bold\"/>");
    }
};

NyFileFilterList AudioFilters()
{
    // An empty list of extensions stands for all files.
    return {{"Audio files", {"flac", "mp3", "wav"}}, {"Wave files", {"wav"}}, {"All files", {}}};
}

const GalleryPage load("File dialog to load", [](NyControl* owner) {
    NyFileDialog dialog("GalleryLoad", NyFileDialog::Mode::Open, "Analyse audio file", AudioFilters());
    dialog.SetDirectory("/");
    dialog.ShowModal(owner);
});

const GalleryPage save("File dialog to save", [](NyControl* owner) {
    // Declared before the dialog, so it is destroyed after it.
    const Project project;
    NyFileDialog dialog(
        "GallerySave", NyFileDialog::Mode::Save, "Save the mix", {{"Wave files", {"wav"}}}, project.Path());
    dialog.SetFileName("Lead vocal.wav");
    dialog.ShowModal(owner);
});

const GalleryPage selector("File selector", [](GalleryWindow& window) {
    // The window keeps the project here, as the selector is still in use when this function has
    // returned.
    auto& files = window.Add<NyFileSelector>(
        "Files", window.Keep<Project>().Path(), NyFileFilterList(), NyFileSelectorOptions{.captions = true});
    files.SetMinVisibleRows(10);
    window.SetClientControl(&files);
    window.geometry.minClientSize.x = 480;
});

} // namespace
