#pragma once

#include <vector>

// The mean of the latest values, or of their squares. Before a whole length has come, the missing ones count
// as 0.
class NyRunningAverage {
public:
    NyRunningAverage() { SetLength(1); }

    void SetLength(double length); // rounded down, at least 1; starts anew
    void Reset();

    void Add(const float* values, int count);
    void AddSquares(const float* values, int count);

    double Mean() const { return sum / static_cast<double>(buffer.size()); }

private:
    template <class Store>
    void AddInRuns(const float* values, int count, Store store);

    std::vector<float> buffer;
    int position = 0;
    double sum = 0;
    // Of what has come since position 0. There it replaces the sum, and the rounding errors go.
    double sumOfRound = 0;
};
