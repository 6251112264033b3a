/*
 * Follows the host's song from block to block and tells starts, stops and jumps from the last
 * position while playing.
 */
#include "plugin/HostTransport.h"

#include <algorithm>
#include <cmath>

void HostTransport::SetSong(const NyTransport& reported)
{
    isReported = true;
    song = reported;
    const double notesPerQuarter = std::max(song.denominator / 4, 1);
    // A denominator of 8 counts 2 notes per quarter, so 3.6 becomes 3.5.
    song.barStart = std::floor(song.barStart * notesPerQuarter + 0.5) / notesPerQuarter;
}

void HostTransport::SetCycle(double start, double end)
{
    const bool hasCycle = end > start;
    cycleStart = hasCycle ? start : -1;
    cycleEnd = hasCycle ? end : -1;
}

void HostTransport::SetPlaying(bool nowPlaying)
{
    constexpr double LongestStep = 2; // quarter notes from one block to the next
    const bool wasPlaying = isPlaying;
    hasJumped = nowPlaying && std::abs(song.position - lastPosition) > LongestStep;
    // A jump leaves the state as it was: a start far from the last position counts from the next
    // block.
    if (!hasJumped)
        isPlaying = nowPlaying;
    if (nowPlaying)
        lastPosition = song.position;
    hasStartedOrStopped = isPlaying != wasPlaying;
}

NyTransport HostTransport::ForEffect() const
{
    return isReported ? song : NyTransport{.tempo = song.tempo};
}
