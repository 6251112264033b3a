#include "plugin/vst2/VSTEditor.h"

using NyEditor = NyAudioPluginVSTAdapter::NyEditor;

bool NyEditor::getRect(ERect** rect)
{
    return GuardEntrance("NyAudioPluginVSTAdapter::NyEditor::getRect", false, [&] {
        const std::optional<NyEditorSize> size = adapter.plugin->editor.GetSize();
        if (!size)
            return false;
        bounds = {0, 0, static_cast<std::int16_t>(size->height), static_cast<std::int16_t>(size->width)};
        *rect = &bounds;
        return true;
    });
}

bool NyEditor::open(void* window)
{
    return GuardEntrance("NyAudioPluginVSTAdapter::NyEditor::open", false,
        [&] { return adapter.plugin->editor.Open(reinterpret_cast<std::uintptr_t>(window)); });
}

void NyEditor::close()
{
    GuardEntrance("NyAudioPluginVSTAdapter::NyEditor::close", [&] {
        adapter.plugin->editor.Close();
        adapter.isIdling = false;
        adapter.EmptyOutbox();
    });
}

void NyEditor::idle()
{
    GuardEntrance("NyAudioPluginVSTAdapter::NyEditor::idle", [&] {
        adapter.isIdling = adapter.plugin->IsEditorOpen();
        adapter.EmptyOutbox();
        if (const auto size = adapter.plugin->editor.TakeWantedSize())
            adapter.sizeWindow(size->width, size->height);
    });
}

bool NyEditor::onKeyDown(const VstKeyCode& key)
{
    return GuardEntrance(
        "NyAudioPluginVSTAdapter::NyEditor::onKeyDown", false, [&] { return PassKey(true, key); });
}

bool NyEditor::onKeyUp(const VstKeyCode& key)
{
    return GuardEntrance(
        "NyAudioPluginVSTAdapter::NyEditor::onKeyUp", false, [&] { return PassKey(false, key); });
}

bool NyEditor::PassKey(bool isDown, const VstKeyCode& key)
{
    return adapter.plugin->editor.PassKey({isDown, key.virt, static_cast<char16_t>(key.character)});
}
