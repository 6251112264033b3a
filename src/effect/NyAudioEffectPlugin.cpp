#include "effect/NyAudioEffectPlugin.h"

std::intptr_t NyAudioEffectPlugin::Dispatch(int opcode, const NyCallbackArguments& arguments)
{
    switch (opcode) {
    case OpSetupProcessing:
        PrepareProcessing(static_cast<int>(arguments.GetNumber(0)), *arguments.GetPointer<const double>(1));
        return 0;
    case OpProcess:
        Process(*arguments.GetPointer<const NyTransport>(0), arguments.GetPointer<float* const>(1),
            arguments.GetPointer<float* const>(2), static_cast<int>(arguments.GetNumber(3)));
        return 0;
    case OpIsReady:
        return IsReady();
    case OpSetOption:
        SetOption(arguments.GetNumber(0));
        return 0;
    case OpGetLatency:
        return GetLatency();
    case OpGetTail:
        return GetTail();
    case OpProcessUpdate:
        ProcessUpdate();
        return 0;
    case OpInitGUI:
        InitGUI();
        return 0;
    default:
        return NyPlugin::Dispatch(opcode, arguments);
    }
}

void NyAudioEffectPlugin::SetupProcessing(int channels, double rate)
{
    channelCount = channels;
    sampleRate = rate;
}

void NyAudioEffectPlugin::PrepareProcessing(int channels, double rate)
{
    SetupProcessing(channels, rate);
    ParametersChanged();
    SyncPreviousValues();
}
