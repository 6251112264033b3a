#include "presets/PresetStepThread.h"

#include "presets/NyPresetManager.h"

PresetStepThread::PresetStepThread(NyPresetManager& presetManager)
    : manager(presetManager)
{
    Start();
}

PresetStepThread::~PresetStepThread()
{
    RequestStop();
    isRequested.Unlock();
    StopAndWait();
}

void PresetStepThread::RequestStep(int step)
{
    requestedStep += step;
    isRequested.Unlock();
}

int PresetStepThread::Thread()
{
    constexpr int LongestSleep = 1000; // milliseconds, when the library ends all threads by itself
    while (!IsStopRequested()) {
        isRequested.Lock(LongestSleep);
        if (const int step = requestedStep.exchange(0))
            GuardEntrance("PresetStepThread::Thread", [&] { manager.StepPreset(step); });
    }
    return 0;
}
