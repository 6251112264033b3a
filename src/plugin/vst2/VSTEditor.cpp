/*
 * Passes the host's window and key calls to the plug-in's editor, each inside GuardEntrance. close
 * and idle also empty the adapter's outbox, since these are calls in which the host accepts news
 * of changed values and state.
 */
#include "plugin/vst2/VSTEditor.h"

using VSTEditor = NyAudioPluginVSTAdapter::NyEditor;

bool VSTEditor::getRect(ERect** rect)
{
    return GuardEntrance("NyAudioPluginVSTAdapter::NyEditor::getRect", false, [&] {
        const std::optional<NyEditorSize> size = adapter.plugin->editor.GetSize();
        if (!size)
            return false;
        // The order is top, left, bottom, right, so height comes first: 800 wide and 600 high
        // gives {0, 0, 600, 800}.
        bounds = {0, 0, static_cast<std::int16_t>(size->height), static_cast<std::int16_t>(size->width)};
        *rect = &bounds;
        return true;
    });
}

bool VSTEditor::open(void* window)
{
    return GuardEntrance("NyAudioPluginVSTAdapter::NyEditor::open", false,
        [&] { return adapter.plugin->editor.Open(reinterpret_cast<std::uintptr_t>(window)); });
}

void VSTEditor::close()
{
    GuardEntrance("NyAudioPluginVSTAdapter::NyEditor::close", [&] {
        adapter.plugin->editor.Close();
        // No idle call can be counted on after this, so values must leave with the blocks again.
        adapter.isIdling = false;
        adapter.EmptyOutbox();
        adapter.SendChange();
    });
}

void VSTEditor::idle()
{
    GuardEntrance("NyAudioPluginVSTAdapter::NyEditor::idle", [&] {
        // Set anew on each call, as the editor may have gone without close.
        adapter.isIdling = adapter.plugin->IsEditorOpen();
        adapter.EmptyOutbox();
        adapter.SendChange();
        if (const auto size = adapter.plugin->editor.TakeWantedSize())
            adapter.sizeWindow(size->width, size->height);
    });
}

bool VSTEditor::onKeyDown(const VstKeyCode& key)
{
    return GuardEntrance(
        "NyAudioPluginVSTAdapter::NyEditor::onKeyDown", false, [&] { return PassKey(true, key); });
}

bool VSTEditor::onKeyUp(const VstKeyCode& key)
{
    return GuardEntrance(
        "NyAudioPluginVSTAdapter::NyEditor::onKeyUp", false, [&] { return PassKey(false, key); });
}

bool VSTEditor::PassKey(bool isDown, const VstKeyCode& key)
{
    return adapter.plugin->editor.PassKey({isDown, key.virt, static_cast<char16_t>(key.character)});
}
