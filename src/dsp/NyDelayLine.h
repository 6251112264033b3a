#pragma once

#include <vector>

// Gives back a signal some samples later.
class NyDelayLine {
public:
    int Length() const { return static_cast<int>(ring.size()); }

    // At least 1. What is under way is stretched or squeezed to the new length. Returns whether that changed.
    bool SetLength(int length);
    // What is under way keeps its pace: silence follows it, or its oldest part is lost. 0 ends the delay.
    void FitLength(int length);

    // The target may be the source. Without a length, the signal passes at once.
    void Process(const float* source, float* target, int count);

private:
    std::vector<float> ring;
    int position = 0; // of the oldest sample
};
