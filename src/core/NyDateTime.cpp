/*
 * Reads the clock, converts time stamps from and to text, and counts them as seconds or
 * microseconds from the start of the year 1. Parsing and printing share the same format strings,
 * so a change to one of these affects both directions. Both counts rest on DayOfYear, which starts
 * at 0, and take the fields as they are, without any time zone.
 */
#include "core/NyDateTime.h"

#include "core/NyException.h"
#include "core/text/NyStringScanner.h"

#include <algorithm>
#include <ctime>

namespace {

constexpr char DateFormat[] = "{0:04}-{1:02}-{2:02}";
constexpr char TimeFormat[] = "{0:02}:{1:02}:{2:02}";
constexpr char PreciseTimeFormat[] = "{0:02}:{1:02}:{2:02}.{3}";

constexpr std::int64_t SecondsPerDay = 86400;

void ReadField(NyStringScanner& scanner, std::int8_t& field)
{
    // The scanner gets the present value to start with, so a field that it leaves alone stays as
    // it was.
    auto value = static_cast<std::uint8_t>(field);
    scanner.Read(value);
    field = static_cast<std::int8_t>(value);
}

NyDateTime ReadClock(std::tm* (*toCalendar)(const std::time_t*, std::tm*))
{
    std::timespec now{};
    std::timespec_get(&now, TIME_UTC);
    std::tm calendar{};
    toCalendar(&now.tv_sec, &calendar);
    // The calendar of the C library counts years from 1900 and months from 0. The nanoseconds are
    // cut to whole milliseconds: 123456789 becomes 123000 microseconds.
    return {{static_cast<std::int16_t>(calendar.tm_year + 1900),
                static_cast<std::int8_t>(calendar.tm_mon + 1), static_cast<std::int8_t>(calendar.tm_mday)},
        {static_cast<std::int8_t>(calendar.tm_hour), static_cast<std::int8_t>(calendar.tm_min),
            static_cast<std::int8_t>(calendar.tm_sec),
            static_cast<std::int32_t>(now.tv_nsec / 1'000'000 * 1000)}};
}

} // namespace

NyDate NyDateTime::ParseDate(const NyString& text)
{
    NyDate date;
    NyStringScanner scanner(DateFormat, text);
    scanner.Read(date.year);
    ReadField(scanner, date.month);
    ReadField(scanner, date.day);
    return date;
}

NyString NyDate::ToString() const
{
    return FormatText(DateFormat, year, month, day);
}

bool NyDate::IsInLeapYear() const
{
    return year > 0 && year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
}

int NyDate::DayOfYear() const
{
    constexpr int DaysBefore[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334};
    // The clamp keeps the index inside the table for a month outside 1 to 12.
    const int monthIndex = std::clamp<int>(month, 1, 12) - 1;
    // The leap day counts from March on. For 2024-05-07 this is 120 + 1 + 7 - 1 = 127.
    return DaysBefore[monthIndex] + (monthIndex > 1 && IsInLeapYear()) + day - 1;
}

NyTimeOfDay NyDateTime::ParseTime(const NyString& text)
{
    NyTimeOfDay time;
    // The format with microseconds serves for both forms; without that part they stay 0.
    NyStringScanner scanner(PreciseTimeFormat, text);
    ReadField(scanner, time.hour);
    ReadField(scanner, time.minute);
    ReadField(scanner, time.second);
    scanner.Read(time.microseconds);
    return time;
}

NyString NyTimeOfDay::ToString(bool withMicroseconds) const
{
    return withMicroseconds ? FormatText(PreciseTimeFormat, hour, minute, second, microseconds)
                            : FormatText(TimeFormat, hour, minute, second);
}

NyDateTime NyDateTime::Now()
{
    return ReadClock(localtime_r);
}
NyDateTime NyDateTime::NowUtc()
{
    return ReadClock(gmtime_r);
}

NyDateTime NyDateTime::Parse(const NyString& text)
{
    NyString trimmed = text;
    // Without this, a blank at the front would be taken for the one between date and time.
    trimmed.Trim();
    const int blank = trimmed.Find(u' ');
    if (blank < 0)
        throw NyException("Invalid datetime format.");
    return {ParseDate(trimmed.Mid(0, blank)), ParseTime(trimmed.Mid(blank + 1))};
}

NyString NyDateTime::ToString() const
{
    // The microseconds are left out, so they do not survive a way through text and back.
    return date.ToString() + " " + time.ToString(false);
}

std::int64_t NyDateTime::ToSeconds() const
{
    const int years = date.year - 1;
    // Whole years before this one, with their leap days, and then the days of this year. For
    // 2024-05-07 it is 738395 + 505 - 20 + 5 + 127 = 739012.
    const std::int64_t days = 365 * years + years / 4 - years / 100 + years / 400 + date.DayOfYear();
    return days * SecondsPerDay + time.hour * 3600 + time.minute * 60 + time.second;
}

std::int64_t NyDateTime::ToMicroseconds() const
{
    // Even the year 32767 gives only about 1.03e18, which fits into 64 bits.
    return ToSeconds() * 1'000'000 + time.microseconds;
}
