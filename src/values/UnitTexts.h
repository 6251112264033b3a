#pragma once

#include "core/NyString.h"

// Numbers as people read and type them. Each Parse understands what its Format shows, and plain numbers in
// the same unit.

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
// The nearest note and how far it is, in hundredths of a semitone. 440 Hz is A4.
NyString FormatPitch(double hertz);
