/*
 * Shows preset controls on an owner whose whole state is one text. Motto links that text with a
 * preset manager: storing writes it into an XML item, loading reads it back and the manager's
 * event then tells the edit field. The presets live in a file that is filled with examples while
 * it has no entries. The button page keeps its Motto with the window, whereas the modal page needs
 * it only for the length of a call.
 */
#include "controls/containers/AddLabeledControl.h"
#include "controls/edits/NyEdit.h"
#include "dialogs/presets/NyNoteWindowWithAttachement.h"
#include "dialogs/presets/PresetButtons.h"
#include "dialogs/presets/PresetWindow.h"
#include "presets/NyPresetManager.h"
#include "presets/PresetTree.h"
#include "presets/PresetsFile.h"
#include "tools/gallery/GalleryPage.h"

namespace {

// Its one setting is a text.
class Motto final : public PresetOwner {
public:
    // The body runs after presets has been constructed, so its prefix can name the file. Only an
    // empty root is filled; otherwise each new Motto would add the examples once more and mix them
    // with presets that the user has stored.
    Motto()
    {
        PresetsFile::Get(presets.prefix).Change([](NyXmlItem& root) {
            if (root.children.IsEmpty())
                Fill(root);
        });
    }

    NyObject* GetPresetSender() override { return &presets; }
    // Writes the text first and leaves the name to the dialog, whose answer decides whether the
    // preset counts as stored.
    bool StorePreset(NyXmlItem& preset, const PresetStoring& storing) override
    {
        preset.SetAttribute("Text", text);
        return AskNewPresetName(preset, storing);
    }
    // A preset without the attribute gives the default text and still counts as loaded.
    bool LoadPreset(NyXmlItem& preset, NyObject*) override
    {
        text = preset.GetAttribute("Text", {});
        return true;
    }

    NyString text;
    NyPresetManager presets{*this, "Gallery"};

private:
    static void Fill(NyXmlItem& root)
    {
        // The attribute has to be the one that StorePreset writes and LoadPreset reads.
        const auto addPreset = [](NyXmlItem& folder, const NyString& name) {
            NyXmlItem& preset = folder.AddSubItem(PresetXml::Preset);
            preset.SetAttribute(PresetXml::Name, name);
            preset.SetAttribute("Text", "As in " + name);
        };
        const auto addFolder = [](NyXmlItem& parent, const NyString& name) -> NyXmlItem& {
            NyXmlItem& folder = parent.AddSubItem(PresetXml::Folder);
            folder.SetAttribute(PresetXml::FolderName, name);
            return folder;
        };
        // One name contains angle brackets, which must show up as they are and not act as markup.
        for (const char* const name : {"Mastering", "Low end", "Find the resonance", "Vocals <dry>", ""})
            addPreset(root, NyString::FromConstant(name));
        // The folder is filled before Studio is added to the root, so the reference is no longer
        // used when the root gets its next child. With 40 songs the folder is longer than a menu
        // or a list can comfortably show.
        NyXmlItem& live = addFolder(root, "Live");
        addFolder(live, "Monitors");
        for (int i = 1; i <= 40; ++i)
            addPreset(live, FormatText("Song {0}", i));
        addPreset(addFolder(root, "Studio"), "Drum bus");
    }
};

const GalleryPage buttons("Preset buttons", [](GalleryWindow& window) {
    // The handlers below refer to this object long after the callback has returned, so the window
    // has to keep it.
    auto& motto = window.Keep<Motto>();
    AddPresetButtons(motto.presets, window);
    AddRandomButton(motto.presets, window);
    AddPresetButtons(motto.presets, window.AddLayout<NyLayoutTop>(), window, {.withMenu = true});

    window.AddLayout<NyLayoutGrid>(2);
    auto& edit = window.Add<NyEdit>();
    edit.geometry.minClientSize.x = 360;
    // The two connections keep field and owner equal: typing updates the text that would be
    // stored, and loading a preset updates the field.
    edit.NotifyEvent.Connect(&edit, [&] { motto.text = edit.GetText(); });
    motto.presets.PresetLoadedEvent.Connect(&edit, [&] { edit.SetText(motto.text); });
    AddLabeledControl(window, Text("Motto"), edit);
});

const GalleryPage presets("Preset window", [](NyControl* owner) {
    // Lives on the stack, which is enough because ShowModal returns before it is destroyed.
    Motto motto;
    motto.presets.currentPreset = PresetPlace{7};
    PresetWindow(motto.presets, owner).ShowModal();
});

const GalleryPage submission("Preset submission",
    [](NyControl* owner) { NyNoteWindowWithAttachement("SendPreset").ShowModal(owner); });

} // namespace
