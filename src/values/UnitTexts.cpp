/*
 * Turns gains, frequencies, pans, angles, notes and signal shapes into short texts and reads such
 * texts back. Formatting picks unit and precision by the size of the value. Reading mostly goes
 * through ParseNumber: a word such as "kHz" or "left" is looked for in the whole text, and the
 * number is scaled by what was found. A text without a number becomes NaN there, and the
 * arithmetic carries it on to the caller without further checks. Nothing is kept between calls.
 */
#include "values/UnitTexts.h"

#include "core/Negligible.h"
#include "core/Rounding.h"
#include "core/text/NyStringFormatter.h"
#include "core/text/NyStringUtils.h"
#include "core/text/Quantities.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr double NoNumber = std::numeric_limits<double>::quiet_NaN();
constexpr char16_t DegreeSign = 0xB0;
constexpr int NotesPerOctave = 12;

bool Says(const NyString& text, const NyString& word)
{
    return text.FindNoCase(word) >= 0;
}

bool StartsWith(const NyString& text, const NyString& word)
{
    return NyStringUtils::CompareNoCase(text, 0, word, 0, word.Length()) == 0;
}

NyString FormatDecibels(double gain, const NyString& precise, const NyString& coarse)
{
    if (std::abs(gain) < Negligible)
        return "silence";
    const double decibels = 20 * std::log10(gain);
    // A gain of 1.0005 is 0.004 dB, which two decimals can't tell from zero.
    if (std::abs(decibels) < 0.005)
        return FormatText(precise, 0.0); // a sign would say nothing
    return FormatText(std::abs(decibels) < 10 ? precise : coarse, decibels);
}

} // namespace

double ParseNumber(const NyString& text)
{
    return NyStringUtils::TextToDouble(text, NoNumber);
}

NyString FormatPercent(double fraction)
{
    return FormatText(std::abs(fraction) < 0.01 ? NyString("{0.2}%") : NyString("{0.1}%"), fraction * 100);
}

double ParsePercent(const NyString& text)
{
    return ParseNumber(text) * 0.01;
}

NyString FormatVolume(double gain)
{
    return FormatDecibels(gain, "{0;.2} dB", "{0;.1} dB");
}
NyString FormatVolumeNumber(double gain)
{
    return FormatDecibels(gain, "{0;.2}", "{0;.1}");
}

double ParseVolume(const NyString& text)
{
    constexpr double Loudest = std::numeric_limits<double>::max(); // a number still, and limited like others
    // The order of the arguments matters: std::min returns the first when a comparison with NaN
    // fails, so a text without a number stays NaN instead of becoming Loudest. 7000 dB would be
    // 10^350, which overflows to infinity and is cut to Loudest.
    return Says(text, "silence") ? 0 : std::min(std::pow(10, ParseNumber(text) * 0.05), Loudest);
}

NyString FormatFrequency(double hertz)
{
    const double size = std::abs(hertz);
    if (size < 0.00001)
        return "0 Hz";
    if (size < 1)
        return FormatText("{0;.4} Hz", hertz);
    if (size < 10)
        return FormatText("{0;.2} Hz", hertz);
    if (size < 100)
        return FormatText("{0;.1} Hz", hertz);
    // The limit is checked before rounding, so 9999.7 shows as 10000 Hz, not in kHz. It also keeps
    // the value well within int.
    if (size < 10000)
        return FormatText("{0} Hz", static_cast<int>(RoundHalfUp(hertz)));
    return FormatText("{0;.1} kHz", hertz * 0.001);
}

NyString FormatFrequencyLog(double logarithm)
{
    return FormatFrequency(std::pow(10, logarithm));
}

double ParseFrequency(const NyString& text)
{
    return ParseNumber(text) * (Says(text, "kHz") ? 1000 : 1);
}

NyString FormatPan(double pan)
{
    if (std::abs(pan) < Negligible)
        return "center";
    constexpr double Slack = 1e-5; // so that 29% stay 29%, and steps of 1% count as such
    // In binary, 0.29 * 100 comes out just below 29, and floor alone would make it 28.
    const double percent = std::floor(std::abs(pan) * 100 + Slack);
    return FormatText(pan < 0 ? NyString("{0;.0}% left") : NyString("{0;.0}% right"), percent);
}

double ParsePan(const NyString& text)
{
    // A number without a side counts as right, so a plain -30 gives -0.3, the same as "30% left".
    return Says(text, "center") ? 0 : ParseNumber(text) * (Says(text, "left") ? -0.01 : 0.01);
}

NyString FormatDegrees(double turn)
{
    const NyString sign = NyString::FromChar(DegreeSign);
    if (std::abs(turn) < Negligible)
        return FormatText("0{0} (0%)", sign);
    return FormatText("{0;.0}{1} ({2.1}%)", RoundHalfUp(turn * 360), sign, turn * 100);
}

double ParseDegrees(const NyString& text)
{
    return ParseNumber(text) / 360;
}

double ParseMilliseconds(const NyString& text)
{
    return ParseNumber(text) * 0.001;
}

NyString FormatNote(int note)
{
    if (note < 0)
        return {};
    return GetIdentifier(NoteNames, note % NotesPerOctave) + NyString::FromInt64(note / NotesPerOctave);
}

double ParseNote(const NyString& text)
{
    int note = NotesPerOctave - 1; // "C#" is looked for before "C"
    while (note >= 0 && !StartsWith(text, GetIdentifier(NoteNames, note)))
        --note;
    // Without a matching name note is -1. This counts on GetIdentifier giving an empty text for
    // it, so that the whole text is read as a number.
    const NyString number = text.Mid(GetIdentifier(NoteNames, note).Length()); // of the octave or the note
    int digits = 0;
    const auto value = static_cast<double>(NyStringUtils::TextToInt64(number, 10, &digits));
    if (digits == 0)
        return NoNumber;
    // "C5" gives 0 + 12 * 5 = 60, and a plain "60" gives the same.
    return note < 0 ? value : note + NotesPerOctave * value;
}

NyString FormatPitch(double hertz)
{
    const NyString name = FormatNoteName(hertz);
    if (name.IsEmpty())
        return {};
    const double note = FrequencyToNote(hertz);
    // Measured from the nearest note, so 69.7 is 30 cents below 70, not 70 above 69.
    const double cents = RoundHalfUp((note - RoundHalfUp(note)) * 100);
    return FormatText("{0} ({1+} cents)", name, static_cast<int>(cents));
}

NyString FormatSignalGeneratorShape(double position)
{
    const double limited = std::clamp(position, 0.0, 15.0);
    const int shape = static_cast<int>(limited);
    // Position 4.75 is 25% of shape 4 and 75% of shape 5. At 4.996 the share rounds to 100, and
    // the next name stands alone.
    const int share = static_cast<int>(RoundHalfUp((limited - shape) * 100)); // of the next one
    const NyString name = GetIdentifier(SignalShapeNames, shape);
    const NyString nextName = GetIdentifier(SignalShapeNames, shape + 1);
    if (share == 0 || share == 100)
        return share == 0 ? name : nextName;
    return FormatText("{0}% {1}, {2}% {3}", 100 - share, name, share, nextName);
}

double ParseSignalGeneratorShape(const NyString& text)
{
    if (const int shape = FindIdentifier(SignalShapeNames, text); shape >= 0)
        return shape;
    // In "25% Sine, 75% Harmonics" the name runs from 4 to the comma at 8. Sine is shape 5, so the
    // result is 5 + 1 - 0.25 = 5.75. The second half isn't read, as it follows from the first.
    const int start = text.Find(u' ') + 1;
    const int comma = text.Find(u',');
    if (comma > start) {
        const int shape = FindIdentifier(SignalShapeNames, text.Mid(start, comma - start));
        if (shape >= 0)
            return shape + 1 - ParseNumber(text) / 100;
    }
    return ParseNumber(text);
}
