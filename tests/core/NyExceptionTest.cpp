/*
 * Checks that error texts come from the error that was kept, and that exceptions end at
 * GuardEntrance, which then returns the given fallback.
 */
#include "core/NyException.h"

#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <stdexcept>

TEST(NyException, TheSystemsTextIsThatOfTheFailedCall)
{
    KeepSystemError(ENOENT);
    // A later call may overwrite errno; the text must still be that of ENOENT.
    errno = EACCES;
    EXPECT_EQ(NyException::WithSystemText("Could not open \"{0}\".", "a").message,
        "Could not open \"a\". No such file or directory");
    KeepSystemError(99999);
    EXPECT_EQ(GetSystemErrorText(), "No error description available.");
}

TEST(NyException, NothingPassesAnEntrance)
{
    EXPECT_EQ(GuardEntrance("Test", -1, []() -> int { throw NyException("failed"); }), -1);
    EXPECT_EQ(GuardEntrance("Test", -1, []() -> int { throw std::runtime_error("failed"); }), -1);
    EXPECT_EQ(GuardEntrance("Test", -1, [] { return 7; }), 7);
}
