/*
 * Runs two signals at once through a chain of second-order sections, one signal in each half of a
 * vector. FilterThroughSections cuts the chain into batches of four, two or one, and Run takes the
 * whole block through each. From the second batch on, the signals are read from their targets.
 */
#include "platform/vector/FilterSections.h"

namespace {

// One number of each of the two signals.
using Pair = double __attribute__((vector_size(16)));

// Runs all sections side by side: while one waits for its last output, the others have work.
template <int Sections>
void Run(const NyFilterTaps* taps, const NyFilteredSignal& first, const NyFilteredSignal& second, int count)
{
    Pair next[Sections];
    Pair afterNext[Sections];
    for (int s = 0; s < Sections; ++s) {
        next[s] = Pair{first.memory[s].next, second.memory[s].next};
        afterNext[s] = Pair{first.memory[s].afterNext, second.memory[s].afterNext};
    }
    for (int i = 0; i < count; ++i) {
        Pair value{first.source[i], second.source[i]};
        for (int s = 0; s < Sections; ++s) {
            const Pair output = taps[s].b0 * value + next[s];
            // Must come before afterNext is replaced, since it uses the share left by the previous
            // sample.
            next[s] = (taps[s].b1 * value + afterNext[s]) + taps[s].a1 * output;
            afterNext[s] = taps[s].b2 * value + taps[s].a2 * output;
            value = output + static_cast<double>(NyTinyOffset);
        }
        first.target[i] = static_cast<float>(value[0]);
        second.target[i] = static_cast<float>(value[1]);
    }
    for (int s = 0; s < Sections; ++s) {
        // Cleaned once per block, not per sample, which keeps the test out of the loop.
        first.memory[s] = {WithoutTraces(next[s][0]), WithoutTraces(afterNext[s][0])};
        second.memory[s] = {WithoutTraces(next[s][1]), WithoutTraces(afterNext[s][1])};
    }
}

NyFilteredSignal BehindSections(int sections, const NyFilteredSignal& signal)
{
    return {signal.memory + sections, signal.target, signal.target};
}

} // namespace

void FilterThroughSections(const NyFilterTaps* taps, int sections, const NyFilteredSignal& signal, int count)
{
    // One signal fills both halves, which compute and store the same values.
    FilterThroughSections(taps, sections, signal, signal, count);
}

void FilterThroughSections(const NyFilterTaps* taps, int sections, const NyFilteredSignal& first,
    const NyFilteredSignal& second, int count)
{
    if (sections <= 0)
        return;
    // Seven sections run as 4, 2 and 1.
    const int step = sections >= 4 ? 4 : sections >= 2 ? 2 : 1;
    const auto run = step == 4 ? Run<4> : step == 2 ? Run<2> : Run<1>;
    run(taps, first, second, count);
    FilterThroughSections(
        taps + step, sections - step, BehindSections(step, first), BehindSections(step, second), count);
}
