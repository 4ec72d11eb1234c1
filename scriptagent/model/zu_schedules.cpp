/*
 * Holds the settings for each kind of timing a job can have and turns them into texts. Members
 * ties script names to fields, Reset fills in the starting values from the present time, and Times
 * gives the JobTimes. Each kind fills just the parts of JobTimes it needs, and the others keep
 * their defaults. The initializers have to follow the order in which JobTimes declares its fields.
 */
#include "scriptagent/model/zu_schedules.h"

#include <cstdio>
#include <span>
#include <utility>

namespace {

// Without its day. Nothing: there is no such hour.
FieldObject::Time TimeOfDay(int hour, int minute) {
    // Just the upper end is checked, which ZuHourly::Reset relies on when it adds hours.
    if (hour > 23) return std::nullopt;
    return mavik::DateTime{1899, 12, 30, static_cast<std::uint8_t>(hour), static_cast<std::uint8_t>(minute)};
}

// Keeps the hour and minute of the present time and leaves out the seconds.
FieldObject::Time PresentMinute() {
    mavik::DateTime now = mavik::presentTime();
    return TimeOfDay(now.hour, now.minute);
}

// The scheduler takes one byte of each.
std::string FlagsOf(std::span<const int32_t> days) {
    std::string text;
    // Numbers are cut to their lowest byte and parted by single spaces: 1, 0 and 256 give "1 0 0",
    // and -1 gives 255.
    for (int32_t day : days) text += (text.empty() ? "" : " ") + std::to_string(day & 0xff);
    return text;
}

// Keeps the lower 16 bits as a signed number, so 65537 becomes "1" and 40000 becomes "-25536".
std::string ShortNumber(int32_t number) {
    return std::to_string(static_cast<std::int16_t>(number));
}

}  // namespace

// Five past nine gives "09:05:00". No time gives an empty text, which is how an hour that does not
// exist reaches the job.
std::string jobTime(const FieldObject::Time& time) {
    if (!time) return "";
    char text[16];
    std::snprintf(text, sizeof text, "%02d:%02d:%02d", time->hour, time->minute, time->second);
    return text;
}

std::vector<OrxRow> ZuDaily::Members() {
    std::vector<OrxRow> rows;
    // Position 0 is Monday, and Times writes the flags in this order, so the names and positions
    // must stay paired.
    AddProperty<&ZuDaily::days, 0>(rows, "Monday");
    AddProperty<&ZuDaily::days, 1>(rows, "Tuesday");
    AddProperty<&ZuDaily::days, 2>(rows, "Wednesday");
    AddProperty<&ZuDaily::days, 3>(rows, "Thursday");
    AddProperty<&ZuDaily::days, 4>(rows, "Friday");
    AddProperty<&ZuDaily::days, 5>(rows, "Saturday");
    AddProperty<&ZuDaily::days, 6>(rows, "Sunday");
    AddProperty<&ZuDaily::startTime>(rows, "StartTime");
    AddProperty<&ZuDaily::weekPeriodicity>(rows, "WeekPeriodicity");
    return rows;
}

// No day is chosen at first. The start time is that of the reset, not of the later sending.
void ZuDaily::Reset() {
    days.fill(0);
    startTime = PresentMinute();
    weekPeriodicity = 1;
}

JobTimes ZuDaily::Times() const {
    return {.periodicity = std::to_string(weekPeriodicity),
            .startTime = jobTime(startTime),
            .weekDays = FlagsOf(days)};
}

std::vector<OrxRow> ZuEvery::Members() {
    std::vector<OrxRow> rows;
    AddProperty<&ZuEvery::day>(rows, "Day");
    AddProperty<&ZuEvery::every>(rows, "Every");
    AddProperty<&ZuEvery::startHour>(rows, "StartHour");
    AddProperty<&ZuEvery::monthPeriodicity>(rows, "MonthPeriodicity");
    return rows;
}

void ZuEvery::Reset() {
    day = every = monthPeriodicity = 1;
    startHour = PresentMinute();
}

// The periodicity counts months here, while it counts weeks in ZuDaily and ZuWeekly.
JobTimes ZuEvery::Times() const {
    return {.periodicity = std::to_string(monthPeriodicity),
            .startTime = jobTime(startHour),
            .every = std::to_string(every),
            .day = std::to_string(day)};
}

std::vector<OrxRow> ZuHourly::Members() {
    std::vector<OrxRow> rows;
    AddProperty<&ZuHourly::fromHour>(rows, "FromHour");
    AddProperty<&ZuHourly::toHour>(rows, "ToHour");
    AddProperty<&ZuHourly::minutesAfterHour>(rows, "MinutesAfterHour");
    return rows;
}

void ZuHourly::Reset() {
    int hour = mavik::presentTime().hour;
    fromHour = TimeOfDay(hour, 0);
    // Reset at 14:20, the span runs from 14:00 to 16:00. From 22:00 on, the sum is 24 or more, so
    // there is no end time and its text is empty.
    toHour = TimeOfDay(hour + 2, 0);
    minutesAfterHour = 30;
}

JobTimes ZuHourly::Times() const {
    // The start time carries a bare number of minutes here, "30" after a reset, and not a clock
    // time as in the other kinds.
    return {.startTime = std::to_string(minutesAfterHour),
            .fromHour = jobTime(fromHour),
            .toHour = jobTime(toHour)};
}

std::vector<OrxRow> ZuMonthly::Members() {
    static constexpr const char* dayNames[] = {
        "Day1",  "Day2",  "Day3",  "Day4",  "Day5",  "Day6",  "Day7",  "Day8",  "Day9",  "Day10", "Day11",
        "Day12", "Day13", "Day14", "Day15", "Day16", "Day17", "Day18", "Day19", "Day20", "Day21", "Day22",
        "Day23", "Day24", "Day25", "Day26", "Day27", "Day28", "Day29", "Day30", "Day31"};
    std::vector<OrxRow> rows;
    AddProperty<&ZuMonthly::startTime>(rows, "StartTime");
    // AddProperty needs the position at compile time, so the sequence unfolds into one call per
    // name. Positions start at 0: days[0] is Day1 and days[30] is Day31.
    [&]<std::size_t... day>(std::index_sequence<day...>) {
        (AddProperty<&ZuMonthly::days, day>(rows, dayNames[day]), ...);
    }
    (std::make_index_sequence<std::size(dayNames)>());
    AddProperty<&ZuMonthly::lastDayOfMonth>(rows, "LastDayOfMonth");
    return rows;
}

void ZuMonthly::Reset() {
    startTime = PresentMinute();
    days.fill(0);
    lastDayOfMonth = 0;
}

JobTimes ZuMonthly::Times() const {
    return {.startTime = jobTime(startTime),
            .monthDays = FlagsOf(days) + ' ' + FlagsOf({&lastDayOfMonth, 1})};
}

std::vector<OrxRow> ZuWeekly::Members() {
    std::vector<OrxRow> rows;
    AddProperty<&ZuWeekly::startDay>(rows, "StartDay");
    AddProperty<&ZuWeekly::startTime>(rows, "StartTime");
    AddProperty<&ZuWeekly::weekPeriodicity>(rows, "WeekPeriodicity");
    return rows;
}

// Starts with day 1, every week, at the present hour and minute.
void ZuWeekly::Reset() {
    startDay = weekPeriodicity = 1;
    startTime = PresentMinute();
}

JobTimes ZuWeekly::Times() const {
    return {.periodicity = std::to_string(weekPeriodicity),
            .startTime = jobTime(startTime),
            .startDay = ShortNumber(startDay)};
}

std::vector<OrxRow> ZuUserDefined::Members() {
    std::vector<OrxRow> rows;
    AddProperty<&ZuUserDefined::every>(rows, "Every");
    AddProperty<&ZuUserDefined::unit>(rows, "Unit");
    return rows;
}

void ZuUserDefined::Reset() {
    every = unit = 1;
}

// The number of units goes out as the periodicity; the unit itself is cut to 16 bits, the count is
// not.
JobTimes ZuUserDefined::Times() const {
    return {.periodicity = std::to_string(every), .unit = ShortNumber(unit)};
}
