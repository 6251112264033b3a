#pragma once

#include "core/text/NyIdentifiers.h"

#include <cstdint>

// Quantities as people read them.

NyString FormatMilliseconds(double seconds);   // "0.50 ms", "250 ms"
NyString FormatDuration(std::int64_t seconds); // "1 hours, 1 min"
inline constexpr std::string_view NoteNames[]{
    "C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};
inline constexpr double FrequencyOfNote60 = 523.2511306011972; // in Hz: C5, so that A4 has 440
// In semitones from C0. 440 Hz is 57: A4.
double FrequencyToNote(double frequency);
NyString FormatNoteName(double frequency); // in Hz: "A4". Empty when no note is near.
