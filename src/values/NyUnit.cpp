/*
 * Sets up the shared units: for each the function that makes its texts, the one that reads them
 * and, where the range should not decide, the steps.
 */
#include "values/NyUnit.h"

#include "core/text/NyStringFormatter.h"
#include "core/text/NyStringUtils.h"
#include "core/text/Quantities.h"
#include "values/UnitTexts.h"

namespace {
constexpr char SignedFormat[] = "{0;+.02}";
}

const NyUnit NyUnit::Percent{FormatPercent, ParsePercent};
const NyUnit NyUnit::Frequency{FormatFrequency, ParseFrequency, NyScale::Logarithmic, 1, 100};
const NyUnit NyUnit::FrequencyLinear{FormatFrequency, ParseFrequency};
// Its numbers are logarithms already, so the scale stays linear: 1000 Hz is 3.
const NyUnit NyUnit::FrequencyLog{
    FormatFrequencyLog,
    [](const NyString& text) { return std::log10(ParseFrequency(text)); },
};
const NyUnit NyUnit::Volume{FormatVolume, ParseVolume, NyScale::Linear, 0.0004F, 0.1F};
const NyUnit NyUnit::Pan{FormatPan, ParsePan, NyScale::Linear, 0.01F, 0.1F};
// With a format given, NyValueNumber shows and reads texts by that and calls neither function.
const NyUnit NyUnit::Pitch{
    [](double number) { return FormatText(SignedFormat, number); },
    ParseNumber,
    NyScale::Linear,
    0.1F,
    1,
    SignedFormat,
};
const NyUnit NyUnit::Milliseconds{FormatMilliseconds, ParseMilliseconds};
const NyUnit NyUnit::Degrees{FormatDegrees, ParseDegrees};
// The cast drops fractions: 60.9 shows as note 60.
const NyUnit NyUnit::Note{
    [](double number) { return FormatNote(static_cast<int>(number)); },
    ParseNote,
};
const NyUnit NyUnit::SignalShape{FormatSignalGeneratorShape, ParseSignalGeneratorShape};
