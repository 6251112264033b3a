#pragma once

#include "modulation/NySignalGenerator.h"

// The generator that a control shows: one of its own, or a shared one, which must outlive it.
class NySignalGeneratorBinding {
public:
    // Without a shared one it has its own, with the default settings.
    NySignalGeneratorBinding(NySignalGenerator* shared = nullptr)
        : own(shared ? nullptr : std::make_unique<NySignalGenerator>())
        , target(shared ? shared : own.get())
    {
    }
    static NySignalGeneratorBinding CopyOf(const NySignalGenerator& source)
    {
        NySignalGeneratorBinding binding;
        binding->CopyFrom(source);
        return binding;
    }

    NySignalGenerator& operator*() const { return *target; }
    NySignalGenerator* operator->() const { return target; }

private:
    std::unique_ptr<NySignalGenerator> own;
    NySignalGenerator* target;
};
