/*
 * Checks the conversion of dates and times to seconds, microseconds and text, and the reading of
 * the clock. Seconds are counted from the first day of year 1, so a comparison with the system's
 * clock needs the distance to 1970.
 */
#include "core/NyDateTime.h"

#include "core/NyException.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

#include <chrono>
#include <ctime>

namespace {

NyDateTime StartOf(int year, int month, int day)
{
    return {{static_cast<std::int16_t>(year), static_cast<std::int8_t>(month), static_cast<std::int8_t>(day)},
        {}};
}

} // namespace

TEST(NyDateTime, SecondsFollowTheCalendar)
{
    using namespace std::chrono;
    const sys_days first = year(1) / 1 / 1;
    // Compares every day of the years 1 to 9999 with the calendar of the standard library, leap
    // years included.
    for (sys_days day = first; day < sys_days(year(10000) / 1 / 1); day += days(1)) {
        const year_month_day date = day;
        const NyDateTime start =
            StartOf(static_cast<int>(date.year()), static_cast<int>(static_cast<unsigned>(date.month())),
                static_cast<int>(static_cast<unsigned>(date.day())));
        ASSERT_EQ(start.ToSeconds(), seconds(day - first).count()) << start.ToString().ToUTF8String();
    }
    // This is 722,814 days, so a default date is 1 January 1980.
    EXPECT_EQ(NyDateTime().ToSeconds(), 62451129600);
    // One day, one second and 5 microseconds after the start. A month of 13 counts like 12.
    EXPECT_EQ((NyDateTime{{1, 1, 2}, {0, 0, 1, 5}}.ToMicroseconds()), 86'401'000'005);
    EXPECT_EQ(StartOf(2024, 13, 1).ToSeconds(), StartOf(2024, 12, 1).ToSeconds());
}

TEST(NyDateTime, TextsAreWrittenAndReadBack)
{
    const NyDateTime stamp{{2024, 5, 7}, {9, 3, 0, 0}};
    EXPECT_EQ(stamp.ToString(), "2024-05-07 09:03:00");
    EXPECT_EQ(NyDateTime::Parse(" 2024-05-07 09:03:00 "), stamp);
    EXPECT_THROW(NyDateTime::Parse("2024-05-07"), NyException);

    EXPECT_EQ((NyTimeOfDay{1, 2, 3, 50}.ToString(true)), "01:02:03.50");
    EXPECT_EQ(NyDateTime::ParseTime("01:02:03.000050"), (NyTimeOfDay{1, 2, 3, 50}));
    EXPECT_EQ(NyDateTime::ParseTime("12:x:7"), (NyTimeOfDay{12, 0, 0, 0}))
        << "reading ends at the first fault";
    // Missing parts of a date become 1, whereas a full stamp without its time is refused above.
    EXPECT_EQ(NyDateTime::ParseDate("2024"), (NyDate{2024, 1, 1}));
}

TEST(NyDateTime, TheClockIsReadInUniversalTime)
{
    const std::int64_t epoch = StartOf(1970, 1, 1).ToSeconds();
    const std::int64_t before = std::time(nullptr);
    // Local time would differ by the offset of the time zone.
    const std::int64_t read = NyDateTime::NowUtc().ToSeconds() - epoch;
    EXPECT_GE(read, before);
    EXPECT_LE(read, before + 5);
}
