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
        if (members.IsEmpty()) {
            paused = superResolution = disabled = false;
            averaging = own;
        }
        own = averaging;
        const int nameIndex = FindFreeNameIndex();
        track->id = ++lastId;
        track->nameIndex = nameIndex;
        track->SetLooks(NyTrackLooks::Default(nameIndex));
        members.Append({std::move(track), &parameter});
    }
    Report(Change::Tracks);
}

// When all are taken, the first one is used again.
int NyTrackList::FindFreeNameIndex() const
{
    for (int index = 0; index < NyTrackLooks::IndexCount; ++index) {
        if (std::none_of(members.begin(), members.end(),
                [index](const Member& member) { return member.track->nameIndex == index; }))
            return index;
    }
    return 0;
}

void NyTrackList::Remove(const NyAnalyzedTrack& track)
{
    {
        const NyLockGuard guard(lock);
        const Member* const member = std::find_if(
            members.begin(), members.end(), [&](const Member& other) { return other.track.get() == &track; });
        members.RemoveAt(static_cast<int>(member - members.begin()));
        lastIdsAtLeaving[track.nameIndex] = lastId;
    }
    Report(Change::Tracks);
}

NyTrackList::Tracks NyTrackList::GetTracks() const
{
    const NyLockGuard guard(lock);
    Tracks tracks;
    for (const Member& member : members)
        tracks.Append(member.track);
    return tracks;
}

bool NyTrackList::HasGoneSince(const NyAnalyzedTrack& track, int nameIndex) const
{
    const NyLockGuard guard(lock);
    return lastIdsAtLeaving[nameIndex] >= track.id;
}

bool NyTrackList::AreInUse() const
{
    const NyLockGuard guard(lock);
    return std::any_of(
        members.begin(), members.end(), [](const Member& member) { return member.track->isInUse; });
}

void NyTrackList::ShareAveraging(const NyPluginParameter& parameter)
{
    const NyLockGuard guard(lock);
    averaging = parameter.As<NyPluginParameter::Float>().value;
    for (const Member& member : members)
        member.averaging->As<NyPluginParameter::Float>().value = averaging;
}

void NyTrackList::Report(Change change)
{
    if (change == Change::Tracks)
        changedEvent.CancelQueued(); // this one covers all that wait
    changedEvent.Post(this, change);
}
