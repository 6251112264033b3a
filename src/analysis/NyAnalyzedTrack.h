#pragma once

#include "analysis/NyChannelMeter.h"
#include "analysis/NySpectralAnalyzer.h"
#include "bitmaps/NyColor.h"

// How a track looks in every editor.
struct NyTrackLooks {
    // The names that new instances get, by their index.
    static constexpr int IndexCount = 42;
    static const char* const names[IndexCount];
    static NyTrackLooks Default(int nameIndex);

    NyString name;
    NyColor color;
    bool showArea = false; // the curve is filled
    bool thickLine = false;

    bool operator==(const NyTrackLooks&) const = default;
};

// The side of an instance that all editors of the process may show: who it is, and what its audio is like. It
// stays as long as somebody shows it, even when the instance has gone.
class NyAnalyzedTrack {
public:
    static constexpr int MaxChannels = NyChannelMeter::MaxChannels; // that are analysed

    int id = 0;                   // of this track alone
    NyRelaxed<int> nameIndex = 0; // below NyTrackLooks::IndexCount
    // The name index under which the states of its session know it. They know no new ones, nor copies.
    static constexpr int Unknown = -1;
    NyRelaxed<int> loadedIndex = Unknown;
    // It has played, or the user has chosen among the tracks: its session is no longer being opened.
    NyRelaxed<bool> isInUse = false;

    NyTrackLooks GetLooks() const;
    void SetLooks(const NyTrackLooks& newLooks);

    // Meters measure this track from the next block on, at the rate that it has.
    void Attach(NyChannelMeter& meter);
    void Detach(NyChannelMeter& meter);

    NyRelaxed<int> frontChannels = 3; // from the next Setup on: surrounds follow them
    void Setup(int channels, double sampleRate, const NySpectralAnalyzer::Settings& expected);
    // For the audio thread.
    void AddBlock(const float* const* channels, int count, bool withSpectrum);

    NySpectralAnalyzer spectrum;

private:
    void AddMix(const float* const* channels, int count);

    mutable NyLock lock; // of looks and format
    NyTrackLooks looks;
    double rate = 0;
    int channelCount = 0;

    NyAudioLock audioLock; // of the list of meters, which the audio thread walks
    NyList<NyChannelMeter*> meters;
    NyRelaxed<bool> isMetered = false; // whether there are any: a paused track takes no lock to know
};
