#pragma once

#include "core/orx.h"

// Serial dates count days from 30 December 1899. The fraction is the time of day, before that day too: -1.25
// is 29 December, 6:00. The calendar is the Gregorian one throughout.

struct DateParts {
    int year = 1899;
    int month = 12;
    int day = 30;
    int hour = 0;
    int minute = 0;
    int second = 0;
};

struct DissectedDate : DateParts {
    int weekday;  // 1: Sunday
    int dayOfYear;
    int weekOfYear;  // weeks begin on Sunday, the first one holds 1 January

    bool HasDate() const { return year != 1899 || month != 12 || day != 30; }
    bool HasTime() const { return hour != 0 || minute != 0 || second != 0; }
};

// The year that one below 100 stands for: 2000 to 2029, else 19xx; with alwaysTwentieth 19xx only.
constexpr int fullYearOf(int year, bool alwaysTwentieth) {
    if (year >= 100) return year;
    return year + (year <= 29 && !alwaysTwentieth ? 2000 : 1900);
}

// False when there is no such day or time. The year is taken as it stands.
bool buildSerialDate(const DateParts& parts, ORX_DATE& date);

bool isInCalendar(ORX_DATE date);  // within the years 100 to 9999

// Seconds are rounded to the nearest. Dates outside the years 100 to 9999 give the nearest day inside.
DissectedDate dissectSerialDate(ORX_DATE date);
