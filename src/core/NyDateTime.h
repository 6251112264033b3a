#pragma once

#include "core/text/NyString.h"

#include <cstdint>

// A day of the Gregorian calendar, which is taken to have held for ever.
struct NyDate {
    std::int16_t year = 1980;
    std::int8_t month = 1;
    std::int8_t day = 1;

    NyString ToString() const; // "2024-05-07"

    bool IsInLeapYear() const;
    int DayOfYear() const; // from 0

    bool operator==(const NyDate&) const = default;
};

struct NyTimeOfDay {
    std::int8_t hour = 0;
    std::int8_t minute = 0;
    std::int8_t second = 0;
    std::int32_t microseconds = 0;

    // "09:03:00" or "09:03:00.250". What follows the '.' is a count of microseconds, not a fraction.
    NyString ToString(bool withMicroseconds) const;

    bool operator==(const NyTimeOfDay&) const = default;
};

// A time stamp without a time zone. The fields are not checked against their ranges.
struct NyDateTime {
    NyDate date;
    NyTimeOfDay time;

    static NyDateTime Now(); // to the millisecond, like NowUtc
    static NyDateTime NowUtc();
    // "2024-05-07 09:03:00". Throws when the text has no blank between date and time.
    static NyDateTime Parse(const NyString& text);
    // Fields that are missing in the text keep their start values.
    static NyDate ParseDate(const NyString& text);
    static NyTimeOfDay ParseTime(const NyString& text);
    NyString ToString() const;

    // Since the start of the year 1.
    std::int64_t ToSeconds() const;
    std::int64_t ToMicroseconds() const;

    bool operator==(const NyDateTime&) const = default;
};
