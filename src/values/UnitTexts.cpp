#include "values/UnitTexts.h"

#include "core/NyStringFormatter.h"
#include "core/NyStringUtils.h"
#include "core/Rounding.h"

#include <cmath>

namespace {

constexpr double Negligible = 1e-50;
constexpr char16_t DegreeSign = 0xB0;
constexpr int NotesPerOctave = 12;

NyString NoteName(int note)
{
    static constexpr const char* names[] = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};
    return NyString::FromConstant(names[note % NotesPerOctave]);
}

bool Says(const NyString& text, const NyString& word)
{
    return text.FindNoCase(word) >= 0;
}

double ParseNumber(const NyString& text)
{
    return NyStringUtils::TextToDouble(text);
}

NyString FormatDecibels(double gain, const NyString& precise, const NyString& coarse)
{
    if (std::abs(gain) < Negligible)
        return "silence";
    const double decibels = 20 * std::log10(gain);
    return FormatText(std::abs(decibels) < 10 ? precise : coarse, decibels);
}

} // namespace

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
    return Says(text, "silence") ? 0 : std::pow(10, ParseNumber(text) * 0.05);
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
    const int percent = static_cast<int>(std::abs(pan) * 100);
    return FormatText(pan < 0 ? NyString("{0}% left") : NyString("{0}% right"), percent);
}

double ParsePan(const NyString& text)
{
    return ParseNumber(text) * (Says(text, "left") ? -0.01 : 0.01);
}

NyString FormatDegrees(double turn)
{
    const NyString sign = NyString::FromChar(DegreeSign);
    if (std::abs(turn) < Negligible)
        return FormatText("0{0} (0%)", sign);
    return FormatText("{0}{1} ({2.1}%)", static_cast<int>(RoundHalfUp(turn * 360)), sign, turn * 100);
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
    return note < 0 ? NyString() : NoteName(note) + NyString::FromInt64(note / NotesPerOctave);
}

NyString FormatPitch(double hertz)
{
    static const double reference = 440 * std::pow(2, 0.25); // note 60
    constexpr int OctavesBelow = 100; // keeps the numbers positive down to the deepest note
    const double note = NotesPerOctave * std::log2(hertz / reference) + 60 + NotesPerOctave * OctavesBelow;
    if (!(note >= -0.5 && note < 1e6))
        return {};
    const int nearest = static_cast<int>(RoundHalfUp(note));
    return FormatText("{0}{1} ({2+} cents)", NoteName(nearest), nearest / NotesPerOctave - OctavesBelow,
        static_cast<int>(RoundHalfUp((note - nearest) * 100)));
}
