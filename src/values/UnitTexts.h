#pragma once

#include "core/text/NyIdentifiers.h"

// Numbers as people read and type them. Each Parse understands what its Format shows, and plain numbers in
// the same unit. A text that says no number gives none (NaN).

double ParseNumber(const NyString& text);

NyString FormatPercent(double fraction); // 1 is 100%
double ParsePercent(const NyString& text);

NyString FormatVolume(double gain);       // 1 is 0 dB, 0 is silence
NyString FormatVolumeNumber(double gain); // without the unit
double ParseVolume(const NyString& text);

NyString FormatFrequency(double hertz);
NyString FormatFrequencyLog(double logarithm); // decimal, of a frequency in hertz
double ParseFrequency(const NyString& text);

NyString FormatPan(double pan); // -1 left to 1 right
double ParsePan(const NyString& text);

NyString FormatDegrees(double turn); // 1 is a full turn
double ParseDegrees(const NyString& text);

double ParseMilliseconds(const NyString& text); // in seconds, as FormatMilliseconds shows them

NyString FormatNote(int note); // note 60 is C5
double ParseNote(const NyString& text);
// The nearest note and how far it is, in hundredths of a semitone. 440 Hz is A4.
NyString FormatPitch(double hertz);

// Positions between two shapes mix them: "25% Sine, 75% Harmonics".
inline constexpr std::string_view SignalShapeNames[]{"Exponencial", "Triangle", "Sine power 8",
    "Sine power 4", "Sine square", "Sine", "Harmonics", "More harmonics", "Disharmonics", "Sine square root",
    "Sine 4-root", "Rectangle", "Saw", "Full saw", "Noise", "Mess"};
NyString FormatSignalGeneratorShape(double position);
double ParseSignalGeneratorShape(const NyString& text);
