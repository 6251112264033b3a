/*
 * Opens the settings windows of a plug-in without a host. Each page makes a Plugin on the stack,
 * passes it to one window by reference and destroys it when the modal call has returned, so no
 * page sees the object of another.
 */
#include "analysis/QuellmereAudioEffectPlugin.h"
#include "editor/shell/ControllerEditor.h"
#include "editor/shell/SettingsWindow.h"
#include "editor/shell/SurroundSettingsWindow.h"
#include "tools/gallery/GalleryPage.h"

namespace {

struct Plugin : NyAudioEffectPluginToAudioPluginAdapter {
    Plugin()
        : NyAudioEffectPluginToAudioPluginAdapter("Gallery", "Veltrane", QuellmereAudioEffectPluginInterface)
    {
    }
};

const GalleryPage midi("MIDI settings", [](NyControl* owner) {
    Plugin plugin;
    NyControllers& controllers = plugin.controllers;
    controllers.controllersEnabled = true;
    // Records 0, 1 and 2 get the targets 0, 1 and 2. The first two are enabled and the third is
    // not, so both states can be seen in the editor.
    for (int i = 0; i < 3; ++i) {
        controllers.SetTarget(controllers.records[i], i);
        controllers.SetValue(controllers.records[i].enabled, i < 2);
    }
    ControllerEditor(plugin, 1, true).ShowModal(owner);
});

const GalleryPage settings("Settings", [](NyControl* owner) {
    Plugin plugin;
    SettingsWindow(plugin).ShowModal(owner);
});

const GalleryPage surround("Surround settings", [](NyControl* owner) {
    Plugin plugin;
    SurroundSettingsWindow(plugin).ShowModal(owner);
});

} // namespace
