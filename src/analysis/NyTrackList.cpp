/*
 * Keeps the process-wide list of tracks, hands out their name indexes and spreads the shared
 * averaging to the parameter of each instance. The public methods that touch the members take the
 * lock; the two private helpers expect their caller to hold it. Add and Remove report the change
 * once they have released the lock, while LoadNameIndex and ShareAveraging leave a report to their
 * caller.
 */
#include "analysis/NyTrackList.h"

#include "core/NyGlobal.h"

#include <algorithm>

NyTrackList& NyTrackList::Global()
{
    static constinit NyGlobal<NyTrackList> list;
    return *list;
}

void NyTrackList::Add(std::shared_ptr<NyAnalyzedTrack> track, NyPluginParameter& parameter)
{
    {
        const NyLockGuard guard(lock);
        auto& own = parameter.As<NyPluginParameter::Float>().value;
        // The first instance sets the shared values, the averaging from its own parameter. A later
        // one has its parameter overwritten with them.
        if (members.IsEmpty()) {
            paused = superResolution = disabled = false;
            averaging = own;
        }
        own = averaging;
        // When all indexes are taken, the new track shares index 0.
        const int nameIndex = std::max(FindFreeNameIndex(0, 1), 0);
        track->id = ++lastId;
        track->nameIndex = nameIndex;
        track->SetLooks(NyTrackLooks::Default(nameIndex));
        members.Append({std::move(track), &parameter});
    }
    Report(Change::Tracks);
}

// -1 when all are taken.
int NyTrackList::FindFreeNameIndex(int first, int step) const
{
    for (int index = first; index >= 0 && index < NyTrackLooks::IndexCount; index += step) {
        if (std::none_of(members.begin(), members.end(),
                [index](const Member& member) { return member.track->nameIndex == index; }))
            return index;
    }
    return -1;
}

void NyTrackList::LoadNameIndex(NyAnalyzedTrack& track, int nameIndex)
{
    const NyLockGuard guard(lock);
    const auto holdsIt = [&](const Member& member) {
        return member.track.get() != &track && member.track->nameIndex == nameIndex;
    };
    // An index is held for good by a track that is in use or has loaded this very index. One that
    // merely got it from Add is no owner and moves away below.
    const Member* const owner = std::find_if(members.begin(), members.end(), [&](const Member& member) {
        return holdsIt(member) && (member.track->isInUse || member.track->loadedIndex == nameIndex);
    });
    if (owner == members.end()) {
        track.nameIndex = track.loadedIndex = nameIndex;
        for (const Member& member : members) {
            if (holdsIt(member))
                MoveToFreeNameIndex(*member.track);
        }
    } else if (!track.isInUse) { // else it has one of its own
        // Set before the move, so that an erased name becomes the default one of the loaded index,
        // not of the index that Add gave.
        track.nameIndex = nameIndex;
        track.loadedIndex = owner->track->isInUse ? NyAnalyzedTrack::Unknown : nameIndex; // a copy is new
        MoveToFreeNameIndex(track);
    }
}

// From the top, since the tracks that are still to be loaded have the low ones. An erased name was shown as
// that of the index, and stays.
void NyTrackList::MoveToFreeNameIndex(NyAnalyzedTrack& track)
{
    const int free = FindFreeNameIndex(NyTrackLooks::IndexCount - 1, -1);
    // With none free, the track goes back to the index it loaded, or to 0 if that is negative, and
    // may then share it.
    const int nameIndex = free >= 0 ? free : std::max<int>(track.loadedIndex, 0);
    NyTrackLooks looks = track.GetLooks();
    if (looks.name.IsEmpty()) {
        looks.name = NyTrackLooks::Default(track.nameIndex).name;
        track.SetLooks(looks);
    }
    track.nameIndex = nameIndex;
}

void NyTrackList::Remove(const NyAnalyzedTrack& track)
{
    {
        const NyLockGuard guard(lock);
        const Member* const member = std::find_if(
            members.begin(), members.end(), [&](const Member& other) { return other.track.get() == &track; });
        // Expects a track that Add has put in, as the position comes straight from the search.
        members.RemoveAt(static_cast<int>(member - members.begin()));
    }
    Report(Change::Tracks);
}

NyTrackList::Tracks NyTrackList::GetTracks() const
{
    const NyLockGuard guard(lock);
    Tracks tracks;
    // The copies share ownership, so a track outlives its removal for as long as somebody still
    // looks at it.
    for (const Member& member : members)
        tracks.Append(member.track);
    return tracks;
}

bool NyTrackList::AreInUse() const
{
    const NyLockGuard guard(lock);
    return std::any_of(
        members.begin(), members.end(), [](const Member& member) { return member.track->isInUse; });
}

void NyTrackList::ShareAveraging(const NyPluginParameter& parameter)
{
    // Members hold bare pointers to parameters. Remove takes the same lock, so no instance can
    // withdraw its parameter in the middle of the loop.
    const NyLockGuard guard(lock);
    averaging = parameter.As<NyPluginParameter::Float>().value;
    for (const Member& member : members)
        member.averaging->As<NyPluginParameter::Float>().value = averaging;
}

void NyTrackList::Report(Change change)
{
    // A change of looks cancels nothing, since a waiting report of tracks says more than it does.
    if (change == Change::Tracks)
        changedEvent.CancelQueued(); // this one covers all that wait
    changedEvent.Post(this, change);
}
