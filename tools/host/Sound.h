#pragma once

#include <string>
#include <vector>

// Some seconds of audio: a signal for each channel, all of the same length.
struct Sound {
    int Length() const { return channels.empty() ? 0 : static_cast<int>(channels.front().size()); }

    int sampleRate = 48000;
    std::vector<std::vector<float>> channels;
};

// Another sine on each of two channels.
Sound MakeTestSignal();

Sound ReadSound(const std::string& path); // WAV, AIFF, FLAC or MPEG
// With 32-bit floating point numbers.
void WriteWave(const std::string& path, const Sound& sound);

double MeasureLoudness(const Sound& sound, int channel);        // in LUFS
double FindStrongestFrequency(const Sound& sound, int channel); // in Hz
