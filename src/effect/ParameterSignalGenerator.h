#pragma once

#include "effect/ParameterSpecialBase.h"

// One of the blocks as which hosts see a signal generator. Setting a value computes nothing: the editor does
// that when it shows the change, and the effect when it needs the output.
class ParameterSignalGenerator final : public ParameterSpecialBase {
public:
    enum class Block { Main, StepValues, StepTypes, Transformations, ShapeHarmonics, Harmonics };

    ParameterSignalGenerator(
        NyPlugin& owningEffect, const NyPluginSpecialParameter::SignalGenerator& shown, Block part);

    // What follows the generator's name in the identifiers of a block.
    static NyString GetSuffix(Block part);

    bool IsSmoothed(int) const override { return true; }
    void Randomize(double amount) override;
    void EditorCreated() override;
    void UpdateEditor() override;

private:
    static std::vector<Field> ListFields(NySignalGenerator& generator, Block part);
    static std::vector<Field> ListHarmonicsFields(NySignalGenerator& generator);
    void RandomizeLayers(double amount);
    NySynchronizer* GetObjectLock() const override;
    bool HasEditor() const override { return record.editor != nullptr; }

    const NyPluginSpecialParameter::SignalGenerator& record;
    Block block;
};
