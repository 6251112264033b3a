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

// WAV files with whole numbers of 16, 24 or 32 bits, or with 32-bit floating point numbers. Written are the
// latter.
Sound ReadWave(const std::string& path);
void WriteWave(const std::string& path, const Sound& sound);

double MeasureLoudness(const Sound& sound, int channel);        // in LUFS
double FindStrongestFrequency(const Sound& sound, int channel); // in Hz
