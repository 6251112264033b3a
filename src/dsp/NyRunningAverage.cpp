/*
 * Keeps the latest values in a ring together with their sum, so the mean needs no pass over the
 * whole ring. Add and AddSquares differ just in what they store; AddInRuns does the rest and
 * corrects the sum at the end of each round.
 */
#include "dsp/NyRunningAverage.h"

#include "platform/vector/VectorArithmetic.h"

#include <algorithm>

void NyRunningAverage::SetLength(double length)
{
    buffer.resize(static_cast<std::size_t>(std::max(length, 1.0)));
    Reset();
}

void NyRunningAverage::Reset()
{
    std::fill(buffer.begin(), buffer.end(), 0.0f);
    position = 0;
    sum = sumOfRound = 0;
}

void NyRunningAverage::Add(const float* values, int count)
{
    AddInRuns(
        values, count, [](float* target, const float* source, int n) { std::copy_n(source, n, target); });
}

void NyRunningAverage::AddSquares(const float* values, int count)
{
    AddInRuns(values, count,
        [](float* target, const float* source, int n) { VectorMultiply(target, source, source, n); });
}

template <class Store>
void NyRunningAverage::AddInRuns(const float* values, int count, Store store)
{
    const int length = static_cast<int>(buffer.size());
    // Values that would be overwritten at once are skipped. The rest fills the ring from index 0
    // and makes a full round, so the old sum drops out.
    if (count >= length) {
        values += count - length;
        count = length;
        position = 0;
        sumOfRound = 0;
    }
    while (count > 0) {
        const int run = std::min(count, length - position);
        float* const place = buffer.data() + position;
        // Must be summed before `store` overwrites these values.
        const double leaving = VectorSum(place, run);
        store(place, values, run);
        const double coming = VectorSum(place, run);
        sum += coming - leaving;
        sumOfRound += coming;

        values += run;
        count -= run;
        position += run;
        if (position == length) {
            position = 0;
            // The round has now covered the whole ring, so its sum is that of the contents,
            // without the errors from adding and subtracting.
            sum = sumOfRound;
            sumOfRound = 0;
        }
    }
}
