/*
 * Checks when global objects are made and destroyed, by the letters they print to the error stream
 * of a process that exits.
 */
#include "core/NyGlobal.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <thread>

namespace {
// Prints its letter when made and the same with a minus when destroyed.
template <char Name>
struct Noisy {
    Noisy() { std::fprintf(stderr, "%c", Name); }
    ~Noisy() { std::fprintf(stderr, "-%c", Name); }
};

constinit NyGlobal<Noisy<'b'>> inner;
constinit NyGlobal<Noisy<'c'>> last;

struct Outer : Noisy<'a'> {
    Outer() { *inner; }
    ~Outer() { *last; } // has gone already and comes back
};
constinit NyGlobal<Outer> outer;

[[noreturn]] void UseAndExit()
{
    std::thread other([] { *outer; });
    *outer;
    other.join();
    *last;
    std::exit(0);
}
} // namespace

TEST(NyGlobalDeathTest, ObjectsAreMadeOnceAndGoInReverseOrder)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // Outer prints a, then makes b, which is finished first and so goes last. At the exit c goes,
    // ~Outer brings it back, and then follow -a, -c and -b.
    EXPECT_EXIT(UseAndExit(), testing::ExitedWithCode(0), "^abc-cc-a-c-b$");
}

TEST(NyGlobalDeathTest, ObjectsStayWhileAPlugInLives)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto leavePlugInBehind = [] {
        // This is not deleted, so the objects are still there when the process ends.
        [[maybe_unused]] static const auto* plugIn = new NyGlobalsInUse();
        UseAndExit();
    };
    EXPECT_EXIT(leavePlugInBehind(), testing::ExitedWithCode(0), "^abc$");
}
