/*
 * Computes a loop of four bars, one track at a time, with nothing read from outside. Each track
 * starts as a mono Recording, to which the part functions add strokes as sums of sines, falling
 * thumps or filtered noise. These three sources pass a function for the bare wave to Add, which
 * shapes it with an envelope and mixes it into a ring of samples. Finish comes last and makes a
 * stereo Track of the ring.
 */
#include "tools/host/Song.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <random>
#include <utility>

namespace {

constexpr int Rate = 48000;
constexpr double Beat = 0.5; // seconds
constexpr int Bars = 4;
// In samples: 4 bars of 4 beats of 0.5 seconds are 8 seconds, or 384000 samples.
constexpr int Length = static_cast<int>(Bars * 4 * Beat * Rate);
constexpr double Turn = 2 * std::numbers::pi;

// As MIDI notes: A minor, F, C, G.
constexpr int Roots[Bars] = {33, 29, 36, 31};
// Inverted so that no note moves by more than two semitones from bar to bar, nor from the last bar
// back to the first.
constexpr std::array<int, 3> Chords[Bars] = {{57, 60, 64}, {57, 60, 65}, {55, 60, 64}, {55, 59, 62}};

// Where a sound begins, how long it is held (both in beats), and how strong it is.
struct Stroke {
    double start;
    double beats;
    double level;
};

struct Instrument {
    // Called with the partial's number, from 1, and its frequency in Hz, so that a resonance can
    // stay in place while the note changes.
    double (*partial)(int number, double frequency); // its strength
    double attack;                                   // seconds
    // Partial n falls to 1/e in decay / sqrt(n) seconds: with 0.9, the fourth takes 0.45.
    double decay;                                    // seconds to a third; higher partials are quicker
    double vibrato = 0;                              // semitones
};

// A bump of this width in octaves.
double Resonance(double frequency, double middle, double width)
{
    // This is 1 in the middle and a half at one width to either side. For 750 Hz and 0.6 octaves,
    // 1500 Hz gives 1 / (1 + 2.78), about 0.26.
    return 1 / (1 + std::pow(std::log2(frequency / middle) / width, 2));
}

// The decay of 30 seconds keeps a held note nearly level: in one second its first partial loses
// about 3 percent.
constexpr Instrument Voice{
    [](int number, double frequency) {
        return (Resonance(frequency, 750, 0.6) + 1.5 * Resonance(frequency, 2900, 0.25)) / number;
    },
    0.06, 30, 0.3};
constexpr Instrument Bass{[](int number, double) { return std::pow(number, -1.8); }, 0.008, 0.9};
constexpr Instrument Guitar{
    [](int number, double frequency) { return (0.3 + Resonance(frequency, 2200, 0.7)) / number; }, 0.003,
    1.2};
// Even partials are weaker than their odd neighbours suggest: the second has 0.22 instead of 0.31.
constexpr Instrument Keyboard{
    [](int number, double) { return std::pow(number, number % 2 ? -1.7 : -2.2); }, 0.005, 1.5};
// A chord of four beats fades for another 0.5 seconds, just while the chord of the next bar rises.
constexpr Instrument Pad{
    [](int number, double frequency) { return Resonance(frequency, 500, 1.2) / number; }, 0.5, 30, 0.08};

// One track. What sounds past the end goes on at the start.
class Recording {
public:
    void Play(const Instrument& instrument, int note, Stroke stroke)
    {
        constexpr double HighestPartial = 12000;
        constexpr int MostPartials = 28;
        // Note 69 is 440 Hz, and 12 notes more double it: 57 gives 220 Hz.
        const double frequency = 440 * std::exp2((note - 69) / 12.0);
        std::vector<Partial> partials;
        // Partials end far below half the sample rate, 24000 Hz, beyond which they would fold back
        // as wrong tones.
        for (int number = 1; number <= MostPartials && number * frequency < HighestPartial; ++number) {
            const double fading = std::exp(-std::sqrt(number) / (instrument.decay * Rate));
            partials.push_back({instrument.partial(number, number * frequency), fading});
        }
        double phase = 0;
        Add(stroke, instrument.attack, [&](double time) {
            // The phase is summed up because the frequency sways; frequency times time would make
            // it jump. A semitone is a ratio of about 1 + 1/17, so a vibrato of 0.3 sways by 1.8
            // percent, 5.5 times a second.
            phase += Turn * frequency / Rate * (1 + instrument.vibrato / 17 * std::sin(Turn * 5.5 * time));
            return NextSample(partials, phase);
        });
    }

    // A skin whose pitch falls to this frequency.
    void Thump(double frequency, double decay, Stroke stroke)
    {
        // The slope of the bracket is 1 + 2 * exp(-time / 0.02), so the pitch starts at three
        // times the frequency: 156 Hz for 52.
        Add(stroke, 0.001, [&](double time) {
            return std::exp(-time / decay)
                * std::sin(Turn * frequency * (time + 0.04 * (1 - std::exp(-time / 0.02))));
        });
    }

    // Noise around a frequency.
    void Hiss(double frequency, double decay, Stroke stroke)
    {
        // The share of the way that a one-pole low-pass filter goes with each sample; about 0.41
        // for 4000 Hz.
        const double speed = 1 - std::exp(-Turn * frequency / Rate);
        std::array<double, 3> smooth{};
        Add(stroke, 0.001, [&](double time) {
            smooth[0] += speed * (std::uniform_real_distribution(-1.0, 1.0)(random) - smooth[0]);
            smooth[1] += speed * (smooth[0] - smooth[1]);
            smooth[2] += speed * (smooth[1] - smooth[2]);
            // The last two filters pass low tones alike and both weaken high ones, so their
            // difference keeps what lies between.
            return std::exp(-time / decay) * 4 * (smooth[1] - smooth[2]);
        });
    }

    // The place goes from -1 on the left to 1 on the right.
    Track Finish(std::string name, double place) const
    {
        Track track{std::move(name), {Rate, {samples, samples}}};
        for (const int side : {0, 1}) {
            // The squares of both gains add up to 2, which keeps the power the same at any place.
            // At -0.6 they are 1.26 and 0.63. A place beyond -1 or 1 would take the root of a
            // negative number.
            const double gain = std::sqrt(1 + (side == 0 ? -place : place));
            for (float& sample : track.sound.channels[side])
                sample = static_cast<float>(sample * gain);
        }
        return track;
    }

private:
    struct Partial {
        double strength;
        double fading; // with each sample
    };

    // Each sine comes from the two below it.
    static double NextSample(std::vector<Partial>& partials, double phase)
    {
        // Uses sin((n + 1)x) = 2 cos(x) sin(nx) - sin((n - 1)x), which saves a call of sin for
        // each partial. It starts with sin(0) = 0 below the first, so the partials must be in
        // order from number 1 without a gap.
        const double step = 2 * std::cos(phase);
        double sine = std::sin(phase);
        double below = 0;
        double sum = 0;
        for (Partial& partial : partials) {
            // The strength is changed in place: the list carries the decay from one sample to the
            // next.
            sum += sine * (partial.strength *= partial.fading);
            below = std::exchange(sine, step * sine - below);
        }
        return sum;
    }

    // Calls the wave exactly once for each sample and in order, which the waves rely on, since
    // they advance phases, strengths and filters of their own.
    template <class Wave>
    void Add(Stroke stroke, double attack, Wave wave)
    {
        // At least 40 ms, so that sounds with a quick attack don't end with a click.
        const double release = std::max(attack, 0.04);
        const double end = stroke.beats * Beat + release;
        const int first = static_cast<int>(stroke.start * Beat * Rate);
        for (int i = 0; i < end * Rate; ++i) {
            const double time = static_cast<double>(i) / Rate;
            // The lowest of a rising line, 1 and a falling line that reaches 0 at the end. The
            // attack must be above 0.
            const double envelope = std::min({time / attack, 1.0, (end - time) / release});
            // The last sung note is held until 7.975 seconds and fades for 0.06 more, so its last
            // 0.035 seconds land at the start of the loop.
            samples[(first + i) % Length] += static_cast<float>(stroke.level * envelope * wave(time));
        }
    }

    std::vector<float> samples = std::vector<float>(Length);
    // Has the default seed, so the noise is the same in each run.
    std::minstd_rand random;
};

Track Sing()
{
    // The beats add up to 16, which fills the four bars.
    constexpr std::pair<int, double> Melody[] = {{69, 1.5}, {67, 0.5}, {64, 2}, {65, 1}, {69, 1}, {72, 2},
        {72, 1}, {71, 0.5}, {69, 0.5}, {67, 2}, {62, 1}, {67, 1}, {71, 2}}; // notes and beats
    Recording voice;
    double start = 0;
    for (const auto& [note, beats] : Melody) {
        voice.Play(Voice, note, {start, beats - 0.05, 0.16});
        voice.Hiss(4000, 0.3, {start, beats, 0.01});
        start += beats;
    }
    return voice.Finish("Lead vocal", 0);
}

Track Drum()
{
    Recording drums;
    for (int eighth = 0; eighth < Bars * 8; ++eighth) {
        const double start = eighth / 2.0;
        drums.Hiss(9000, 0.07, {start, 1, eighth % 2 ? 0.07 : 0.12});
        // Falls on the first and third beat of a bar and on the eighth after the third.
        if (eighth % 4 == 0 || eighth % 8 == 5)
            drums.Thump(52, 0.16, {start, 1.5, 0.5});
        if (eighth % 4 == 2) {
            drums.Thump(185, 0.07, {start, 1, 0.2});
            drums.Hiss(2500, 0.12, {start, 1.5, 0.35});
        }
    }
    return drums.Finish("Drumset", 0);
}

Track PlayBass()
{
    Recording bass;
    // The last eighth of a bar jumps up an octave.
    for (int eighth = 0; eighth < Bars * 8; ++eighth)
        bass.Play(Bass, Roots[eighth / 8] + (eighth % 8 == 7 ? 12 : 0), {eighth / 2.0, 0.45, 0.25});
    return bass.Finish("Bass", 0);
}

// Each chord at these beats of its bar, its notes so many beats apart.
Recording PlayChords(
    const Instrument& instrument, int octave, std::initializer_list<Stroke> strokes, double spread)
{
    Recording recording;
    for (int bar = 0; bar < Bars; ++bar) {
        for (Stroke stroke : strokes) {
            // The stroke is a copy, so moving it leaves the list as it was for the next bar. With
            // a spread of 0.5 the notes of a stroke at beat 2 start at 2, 2.5 and 3; with 0.03
            // they follow each other by 15 ms.
            stroke.start += 4 * bar;
            for (const int note : Chords[bar]) {
                recording.Play(instrument, note + 12 * octave, stroke);
                stroke.start += spread;
            }
        }
    }
    return recording;
}

} // namespace

std::vector<Track> MakeSong()
{
    return {
        Sing(),
        Drum(),
        PlayBass(),
        PlayChords(Guitar, -1, {{0, 1.5, 0.1}, {1.5, 1, 0.08}, {2.5, 1.5, 0.09}}, 0.03)
            .Finish("Guitar", -0.6),
        PlayChords(Keyboard, 1, {{0, 1, 0.07}, {2, 1, 0.06}}, 0.5).Finish("Keyboard", 0.5),
        PlayChords(Pad, 0, {{0, 4, 0.04}}, 0).Finish("Pad", 0.1),
    };
}
