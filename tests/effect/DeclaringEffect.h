#pragma once

#include "effect/NyPlugin.h"

#include <vector>

// An effect that has the given parameters, and remembers what it was told.
class DeclaringEffect final : public NyPlugin {
public:
    explicit DeclaringEffect(std::vector<NyPluginParameter> declared)
        : parameters(std::move(declared))
    {
        description.parameters = parameters;
    }
    void ParameterChanged(int index) override { changed = index; }
    void ParametersChanged() override { ++preparations; }

    std::vector<NyPluginParameter> parameters;
    int changed = -1;
    int preparations = 0;
};
