/*
 * Sums up requested steps in an atomic and lets its own thread carry them out.
 */
#include "presets/PresetStepThread.h"

#include "presets/NyPresetManager.h"

PresetStepThread::PresetStepThread(NyPresetManager& presetManager)
    : manager(presetManager)
{
    Start();
}

PresetStepThread::~PresetStepThread()
{
    StopAndWait();
}

void PresetStepThread::RequestStep(int step)
{
    // Added before the wake-up, or the thread could find 0 and sleep again.
    requestedStep += step;
    isRequested.Unlock();
}

int PresetStepThread::Thread()
{
    while (!IsStopRequested()) {
        isRequested.Lock();
        if (const int step = requestedStep.exchange(0))
            GuardEntrance("PresetStepThread::Thread", [&] { manager.StepPreset(step); });
    }
    return 0;
}
