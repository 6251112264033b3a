#pragma once

// Set when the library is loaded. Tests clear it to reach the code for older processors, which gives the
// same results.
extern bool NyProcessorHasAVX2;

template <class Work>
[[gnu::target("avx2"), gnu::flatten]] auto RunWithAVX2(Work work)
{
    return work();
}

// Runs a loop that the compiler has built twice: for every x86-64 processor, and for those with AVX2.
template <class Work>
inline auto ForThisProcessor(Work work)
{
    return NyProcessorHasAVX2 ? RunWithAVX2(work) : work();
}

// Calls the body with every index below count. No call may need what another one writes: an array may be
// changed in place, but not read at another index than the one being written.
template <class Body>
inline void ForEachIndex(int count, Body body)
{
    ForThisProcessor([=] {
#pragma GCC ivdep
        for (int i = 0; i < count; ++i)
            body(i);
    });
}
