/*
 * Feeds a group of analyser plugins with synthetic music that is the same in each run. The
 * constructor prepares one plugin per track and renders a two-second bar for each of the first
 * six. Play then sends the bars through the plugins in blocks of 10 ms. All tracks share one
 * position, so they stay in step and a further call goes on where the last one stopped.
 */
#pragma once

#include "analysis/QuellmereAudioEffectPlugin.h"

#include <cmath>
#include <numbers>
#include <random>
#include <vector>

// Instances of the analyser, each with an instrument that plays a bar over and over.
class MadeUpBand {
public:
    static constexpr int SampleRate = 48000;

    explicit MadeUpBand(int trackCount)
    {
        static constexpr Instrument instruments[] = {{220, 30, 1.2, 1, 0.003}, {55, 2, 2, 14, 0.5},
            {41.2, 8, 1.6, 3, 0}, {164.8, 24, 0.8, 4, 0.01}, {330, 20, 1, 0.5, 0.01}, {5000, 3, 1, 22, 0.25}};
        for (int i = 0; i < trackCount; ++i) {
            effects.push_back(std::make_unique<QuellmereAudioEffectPlugin>());
            effects.back()->PrepareProcessing(1, SampleRate);
            if (i < std::ssize(instruments))
                bars.push_back(MakeBar(instruments[i]));
        }
    }

    QuellmereAudioEffectPlugin& operator[](int track) { return *effects[track]; }

    void Play(int milliseconds)
    {
        constexpr int BlockLength = SampleRate / 100;
        // A rest below 10 ms is dropped: 25 ms plays two blocks.
        for (int block = 0; block < milliseconds / 10; ++block, position += BlockLength) {
            for (std::size_t i = 0; i < effects.size(); ++i) {
                // Whole division: tracks 0 to 5 get no delay, tracks 6 to 11 play the same bars
                // 3360 samples, or 70 ms, later.
                const std::size_t delay =
                    i / bars.size() * 7 * BlockLength; // of a second player of the instrument
                // Position, delay and bar length are multiples of 480, so a block never runs past
                // the end of the bar. Input and output are the same memory: whatever an effect
                // writes is heard in the next round.
                float* const samples = &bars[i % bars.size()][(position + delay) % BarLength];
                effects[i]->Process({}, &samples, &samples, BlockLength);
            }
        }
    }

private:
    static constexpr int BarLength = 2 * SampleRate;

    struct Instrument {
        double pitch;
        int harmonics;
        double dullness; // how fast they get weaker
        double decay;    // of a note, per second
        double noise;
    };

    static std::vector<float> MakeBar(const Instrument& instrument)
    {
        constexpr double Melody[] = {1, 1.5, 1.25, 2};
        constexpr int NoteLength = BarLength / std::size(Melody);
        // The default seed gives the same noise each time.
        std::minstd_rand random;
        std::uniform_real_distribution<double> noise(-instrument.noise, instrument.noise);
        std::vector<double> levels;
        // With a dullness of 2, the second harmonic gets 0.2 / 4 = 0.05.
        for (int harmonic = 1; harmonic <= instrument.harmonics; ++harmonic)
            levels.push_back(0.2 * std::pow(harmonic, -instrument.dullness));

        std::vector<float> bar;
        for (int i = 0; i < BarLength; ++i) {
            // Starts again at each note, every 24000 samples, and the decay with it.
            const double time = static_cast<double>(i % NoteLength) / SampleRate;
            const double pitch = instrument.pitch * Melody[i / NoteLength];
            double sample = noise(random);
            // Harmonics from 24000 Hz up would fold back as false tones. At a pitch of 10000 Hz
            // the third one is left out.
            for (int harmonic = 1; harmonic <= instrument.harmonics && harmonic * pitch < SampleRate / 2;
                 ++harmonic)
                sample += levels[harmonic - 1] * std::sin(2 * std::numbers::pi * pitch * harmonic * time);
            bar.push_back(static_cast<float>(sample * std::exp(-instrument.decay * time)));
        }
        return bar;
    }

    std::vector<std::unique_ptr<QuellmereAudioEffectPlugin>> effects;
    std::vector<std::vector<float>> bars;
    std::size_t position = 0;
};
