#pragma once

#include "core/text/NyString.h"
#include "core/threads/NyRelaxed.h"

#include <memory>
#include <variant>

class NyADSR;
class NyAutomationAdapter;
class NyCurveEditorLink;
class NyEnvelope;
class NySignalGenerator;
class NySignalGeneratorEditorLink;

// An object of an effect that hosts see as a whole block of parameters. The effect owns and stores the
// object. It names the editor while there is one, on the GUI thread.
struct NyPluginSpecialParameter {
    struct SignalGenerator {
        NySignalGenerator* generator;
        bool hasHarmonics = false; // hosts see those too
        int randomDivisor = 1;     // a random preset is mixed in at one in so many full randomisations
        NyRelaxed<NySignalGeneratorEditorLink*> editor = nullptr;
    };
    struct ADSR {
        NyADSR* adsr;
        NyRelaxed<NyCurveEditorLink*> editor = nullptr;
    };
    // Its own or that of a graph. The effect's lock guards it.
    struct Envelope {
        NyEnvelope* envelope;
        NyRelaxed<NyCurveEditorLink*> editor = nullptr;
    };
    using ReadyMade = std::shared_ptr<NyAutomationAdapter>;

    NyString name;
    std::variant<std::monostate, SignalGenerator, ADSR, Envelope, ReadyMade> object;
    NyString categorySuffix = {};
    NyString categoryPrefix = {};
    int compatibilityOrder = 0;
};
