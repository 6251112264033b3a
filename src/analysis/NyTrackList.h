#pragma once

#include "analysis/NyAnalyzedTrack.h"
#include "core/events/NyEvent.h"
#include "effect/NyPluginParameter.h"

// The tracks of all live instances of the process, in the order of their coming, and what these have in
// common. Its lock guards the list itself only: who looks at the tracks takes a copy of it.
class NyTrackList final : public NyObject {
public:
    using Tracks = NyList<std::shared_ptr<NyAnalyzedTrack>>;
    enum class Change {
        Looks, // other colours and lines
        Tracks // other tracks or names too
    };

    static NyTrackList& Global();

    // The new track gets the lowest name index that is free, and looks to go with it. Its instance starts
    // with the averaging of the others, and gets theirs whenever they share it.
    void Add(std::shared_ptr<NyAnalyzedTrack> track, NyPluginParameter& parameter);
    void Remove(const NyAnalyzedTrack& track);
    Tracks GetTracks() const;
    bool AreInUse() const; // any of them
    // For a track that loads its state. A name index that another track has for good is not given twice while
    // any is free; who has it for the time being gives way.
    void LoadNameIndex(NyAnalyzedTrack& track, int nameIndex);
    void ShareAveraging(const NyPluginParameter& parameter);

    // Editors connect to this; they hear of it on the GUI thread. Whoever changes a track reports it.
    NyEvent<NyOnItemParams<Change>> changedEvent;
    void Report(Change change);

    NyRelaxed<double> averaging = 0.0;
    NyRelaxed<bool> paused = false;
    NyRelaxed<bool> superResolution = false;
    NyRelaxed<bool> disabled = false; // nothing is analysed

private:
    struct Member {
        std::shared_ptr<NyAnalyzedTrack> track;
        NyPluginParameter* averaging;
    };
    int FindFreeNameIndex(int first, int step) const;
    void MoveToFreeNameIndex(NyAnalyzedTrack& track);

    mutable NyAudioLock lock;
    NyList<Member> members;
    int lastId = 0;
};
