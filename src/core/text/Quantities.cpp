/*
 * Turns times and frequencies into short texts for display. The size of a time decides its
 * decimals or units, and a frequency becomes a rounded semitone number that yields note name and
 * octave.
 */
#include "core/text/Quantities.h"

#include "core/Negligible.h"
#include "core/NyException.h"
#include "core/Rounding.h"

#include <cmath>

NyString FormatMilliseconds(double seconds)
{
    const double size = std::fabs(seconds);
    if (size < Negligible)
        return "0 ms";
    const double milliseconds = seconds * 1000;
    if (size >= 0.01)
        return NyString::FromDouble(RoundHalfUp(milliseconds), 0) + " ms";
    // Smaller values get more decimals: 0.0042 s gives "4.2 ms".
    const int decimals = size < 0.0001 ? 3 : size < 0.001 ? 2 : 1;
    return NyString::FromDouble(milliseconds, decimals) + " ms";
}

NyString FormatDuration(std::int64_t seconds)
{
    const std::int64_t days = seconds / 86400;
    const std::int64_t hours = seconds / 3600 % 24;
    const std::int64_t minutes = seconds / 60 % 60;
    // Smaller units are cut off, not rounded: 90061 seconds count as 1 day and 1 hour.
    if (days > 0)
        return FormatText(Translate("{0} days, {1} hours"), days, hours);
    if (hours > 0)
        return FormatText(Translate("{0} hours, {1} min"), hours, minutes);
    return FormatText(Translate("{0} min, {1} sec"), minutes, seconds % 60);
}

double FrequencyToNote(double frequency)
{
    return 12 * std::log2(frequency / FrequencyOfNote60) + 60;
}

NyString FormatNoteName(double frequency)
{
    constexpr int HundredOctaves = 1200; // keeps the division away from negative notes
    const double note = RoundHalfUp(FrequencyToNote(frequency)) + HundredOctaves;
    // A frequency of 0 gives minus infinity and a negative one NaN; neither may be cast to int.
    if (!std::isfinite(note) || note < 0)
        return {};
    // For 440 Hz this is 57 + 1200 = 1257: remainder 9 is "A", and 104 - 100 is octave 4.
    const int index = static_cast<int>(note);
    return GetIdentifier(NoteNames, index % 12) + NyString::FromInt64(index / 12 - 100);
}
