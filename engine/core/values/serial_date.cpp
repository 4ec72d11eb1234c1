/*
 * Turns a calendar day and time into one floating-point number and back. Building checks the
 * parts, counts the days from day zero to the month, then adds the day and the time. Dissecting
 * splits off the time, rounds it to seconds and derives the calendar parts from the whole day. The
 * Orx functions wrap these two: they complete short years, limit the years that can be built and
 * hand out parts through pointers that may be null.
 */
#include "core/values/serial_date.h"

#include <chrono>
#include <cmath>

#include "core/instance/instance.h"

namespace {

using std::chrono::days;
using std::chrono::sys_days;
using std::chrono::year_month_day;

constexpr sys_days dayZero = sys_days(year_month_day(std::chrono::year(1899) / 12 / 30));
// The limits are whole day numbers: -657434 here and 2958465 for the last day.
constexpr int firstDay = (sys_days(std::chrono::year(100) / 1 / 1) - dayZero).count();
constexpr int lastDay = (sys_days(std::chrono::year(9999) / 12 / 31) - dayZero).count();
constexpr int secondsInDay = 86400;

year_month_day monthStart(const DateParts& parts) {
    return std::chrono::year(parts.year) / std::chrono::month(static_cast<unsigned>(parts.month)) / 1;
}

int daysInMonth(year_month_day start) {
    return static_cast<int>(static_cast<unsigned>((start.year() / start.month() / std::chrono::last).day()));
}

void setCalendarParts(DissectedDate& parts, int day) {
    sys_days date = dayZero + days(day);
    year_month_day calendar = date;
    parts.year = static_cast<int>(calendar.year());
    parts.month = static_cast<int>(static_cast<unsigned>(calendar.month()));
    parts.day = static_cast<int>(static_cast<unsigned>(calendar.day()));
    parts.weekday = static_cast<int>(std::chrono::weekday(date).c_encoding()) + 1;

    sys_days newYear = calendar.year() / 1 / 1;
    int daysBefore = (date - newYear).count();
    int newYearWeekday = static_cast<int>(std::chrono::weekday(newYear).c_encoding()) + 1;
    parts.dayOfYear = daysBefore + 1;
    // Counts full weeks since 1 January, and one more when a Sunday has come since the last full
    // one. 1 January 2026 is a Thursday (5), so Sunday the 4th (1) has 3 / 7 + 1 + 1 = week 2.
    parts.weekOfYear = daysBefore / 7 + 1 + (parts.weekday < newYearWeekday ? 1 : 0);
}

}  // namespace

bool buildSerialDate(const DateParts& parts, ORX_DATE& date) {
    auto within = [](int value, int first, int last) { return value >= first && value <= last; };
    if (!within(parts.hour, 0, 23) || !within(parts.minute, 0, 59) || !within(parts.second, 0, 59))
        return false;
    // These are the years that std::chrono::year can hold, so this has to come before monthStart.
    if (!within(parts.year, -32767, 32767) || !within(parts.month, 1, 12)) return false;
    year_month_day month = monthStart(parts);
    // A negative day counts back from the first of the month.
    if (parts.day == 0 || parts.day > daysInMonth(month)) return false;

    int day = (sys_days(month) - dayZero).count() + parts.day - 1;
    double time = static_cast<double>(parts.hour * 3600 + parts.minute * 60 + parts.second) / secondsInDay;
    // Before day zero the time leads away from zero: day -1 at 6:00 is -1 - 0.25, not -0.75.
    date = day < 0 ? day - time : day + time;
    return true;
}

bool isInCalendar(ORX_DATE date) {
    // The time of the first day is subtracted, so that day reaches down to just above firstDay -
    // 1. NaN fails the comparisons and counts as outside.
    return date > firstDay - 1 && date < lastDay + 1;
}

DissectedDate dissectSerialDate(ORX_DATE date) {
    DissectedDate parts;
    if (!std::isfinite(date)) date = 0;
    double whole = std::trunc(date);
    int seconds = static_cast<int>(std::fabs(date - whole) * secondsInDay + 0.5);
    // 23:59:59.7 rounds to 86400 seconds, which is midnight of the next day. Adding one is right
    // for negative numbers too, since the whole part alone names the day.
    if (seconds == secondsInDay) {
        ++whole;
        seconds = 0;
    }
    parts.hour = seconds / 3600;
    parts.minute = seconds / 60 % 60;
    parts.second = seconds % 60;
    // The limits apply while the number is still a double, because converting one that doesn't fit
    // an int is undefined. The time of day is kept.
    setCalendarParts(parts, static_cast<int>(std::fmin(std::fmax(whole, firstDay), lastDay)));
    return parts;
}

int16_t OrxBuildDateEx(orxInstance* instance, int16_t year, int16_t month, int16_t day, int16_t hour,
                       int16_t minute, int16_t second, ORX_DATE* date) {
    // Without an instance, 29 means 2029 and 30 means 1930.
    int fullYear = fullYearOf(year, instance && instance->HasFlag(ORX_INSTANCE_YEARS_1900));
    ORX_DATE result;
    if (fullYear < 100 || fullYear > 9999) return 1;
    if (!buildSerialDate({fullYear, month, day, hour, minute, second}, result)) return 1;
    // With a null target the call only tells whether the date exists.
    if (date) *date = result;
    return 0;
}

int16_t OrxBuildDate(int16_t year, int16_t month, int16_t day, int16_t hour, int16_t minute, int16_t second,
                     ORX_DATE* date) {
    return OrxBuildDateEx(nullptr, year, month, day, hour, minute, second, date);
}

void OrxDissectDate(ORX_DATE date, int16_t* year, int16_t* month, int16_t* day, int16_t* weekday,
                    int16_t* dayOfYear, int16_t* weekOfYear, int16_t* hour, int16_t* minute,
                    int16_t* second) {
    DissectedDate parts = dissectSerialDate(date);
    auto give = [](int16_t* target, int part) {
        if (target) *target = static_cast<int16_t>(part);
    };
    give(year, parts.year);
    give(month, parts.month);
    give(day, parts.day);
    give(weekday, parts.weekday);
    give(dayOfYear, parts.dayOfYear);
    give(weekOfYear, parts.weekOfYear);
    give(hour, parts.hour);
    give(minute, parts.minute);
    give(second, parts.second);
}
