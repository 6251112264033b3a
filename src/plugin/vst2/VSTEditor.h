#pragma once

#include "plugin/vst2/NyAudioPluginVSTAdapter.h"

// The editor as a VST 2.4 host sees it. Hosts call it from more than one thread.
class NyAudioPluginVSTAdapter::NyEditor final : public AEffEditor {
public:
    explicit NyEditor(NyAudioPluginVSTAdapter& ofAdapter)
        : adapter(ofAdapter)
    {
    }

    bool getRect(ERect** rect) override;
    bool open(void* window) override;
    void close() override;
    void idle() override;
    bool onKeyDown(const VstKeyCode& key) override;
    bool onKeyUp(const VstKeyCode& key) override;

private:
    bool PassKey(bool isDown, const VstKeyCode& key);

    NyAudioPluginVSTAdapter& adapter;
    ERect bounds{}; // the host may keep the pointer
};
