#pragma once

#include "analysis/NyTrackList.h"

#include <span>
#include <vector>

using NyTrackPointer = std::shared_ptr<NyAnalyzedTrack>;

// Keeps one part for each track; new ones come last. The part of a track that stays, stays too: with its
// history, its measurement, or the dialog that is open over it.
template <class Part, class Make>
void FollowTracks(
    std::vector<std::unique_ptr<Part>>& parts, std::span<const NyTrackPointer> tracks, Make make)
{
    std::erase_if(parts, [&](const auto& part) { return std::ranges::count(tracks, part->track) == 0; });
    for (const NyTrackPointer& track : tracks) {
        if (std::ranges::none_of(parts, [&](const auto& part) { return part->track == track; }))
            parts.push_back(make(track));
    }
}

// A track whose name was erased goes by its first one.
inline NyString GetShownName(const NyAnalyzedTrack& track)
{
    const NyString name = track.GetLooks().name;
    return name.IsEmpty() ? NyTrackLooks::Default(track.nameIndex).name : name;
}
