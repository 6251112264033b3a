#pragma once

#include "core/NyIdentifiers.h"

#include <cstdint>

// Quantities as people read them.

NyString FormatMilliseconds(double seconds);   // "0.50 ms", "250 ms"
NyString FormatDuration(std::int64_t seconds); // "1 hours, 1 min"
inline constexpr std::string_view NoteNames[]{
    "C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};
// In semitones from C0. 440 Hz is 57: A4.
double FrequencyToNote(double frequency);
NyString FormatNoteName(double frequency); // in Hz: "A4". Empty when no note is near.
