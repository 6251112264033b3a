#pragma once

#include <vector>

// Samples that come out in the order in which they went in. Grows when it must and never shrinks.
class NyArrayQueue {
public:
    int Count() const { return stored; }
    void Clear() { stored = first = 0; }

    void Write(const float* samples, int count);
    void WriteCopies(float value, int count);

    // Both throw when fewer samples are stored, and take none then.
    void Read(float* target, int count);
    void Skip(int count);

private:
    void MakeRoom(int count);
    template <class Part>
    void ForParts(int start, int count, Part part);

    std::vector<float> ring; // its size is a power of two
    int first = 0;
    int stored = 0;
};
