#pragma once

#include "core/threads/NyThread.h"

class NyPresetManager;

// Takes the steps through the presets that the audio thread asks for, since that may neither read a file nor
// wait for the owner's settings.
class PresetStepThread final : public NyThread {
public:
    explicit PresetStepThread(NyPresetManager& presetManager);
    ~PresetStepThread() override;

    // Never waits and allocates nothing. Steps that come together are taken as one.
    void RequestStep(int step);

protected:
    int Thread() override;
    void WakeForStop() override { isRequested.Unlock(); }

private:
    NyPresetManager& manager;
    std::atomic<int> requestedStep{0};
    NySemaphore isRequested;
};
