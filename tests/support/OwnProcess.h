#pragma once

#include <gtest/gtest.h>

// Starting a program confuses the thread sanitiser for the rest of a process.
template <class Test>
void RunInAProcessOfItsOwn(Test test)
{
    const auto run = [&] {
        test();
        std::exit(testing::Test::HasFailure());
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}
