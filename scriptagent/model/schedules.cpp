/*
 * Turns the repetition settings that scripts edit into the texts that a scheduler job takes.
 * Members binds script names to the fields of a schedule, Reset puts default values into them and
 * Times writes them out as JobTimes. The fields are written as they are, without a check that they
 * make sense together. Defaults that depend on the clock are taken when Reset runs, not when the
 * job starts.
 */
#include "scriptagent/model/schedules.h"

#include <cstdio>
#include <span>
#include <utility>

namespace {

// Without its day. Nothing: there is no such hour.
FieldObject::Time timeOfDay(int hour, int minute) {
    // Lets callers add to an hour without checking the result: 23 gives a time, 24 gives none.
    if (hour > 23) return std::nullopt;
    return reporting::timeAlone(static_cast<std::uint8_t>(hour), static_cast<std::uint8_t>(minute), 0);
}

FieldObject::Time presentMinute() {
    // The seconds are dropped: 14:30:45 becomes 14:30:00.
    reporting::DateTime now = reporting::presentTime();
    return timeOfDay(now.hour, now.minute);
}

// The scheduler takes one byte of each.
std::string flagsOf(std::span<const int32_t> days) {
    std::string text;
    // Numbers are parted by single blanks, with none in front. Just the low byte counts, so 1
    // stays 1, 256 becomes 0 and -1 becomes 255.
    for (int32_t day : days) text += (text.empty() ? "" : " ") + std::to_string(day & 0xff);
    return text;
}

// Keeps the low 16 bits as a signed number: 7 stays 7, while 65537 becomes 1.
std::string shortNumber(int32_t number) {
    return std::to_string(static_cast<std::int16_t>(number));
}

}  // namespace

std::string jobTime(const FieldObject::Time& time) {
    // An unset time becomes an empty text, the same as a field that the schedule doesn't have.
    if (!time) return "";
    char text[16];
    std::snprintf(text, sizeof text, "%02d:%02d:%02d", time->hour, time->minute, time->second);
    return text;
}

std::vector<OrxRow> DailySchedule::Members() {
    std::vector<OrxRow> rows;
    // The second argument is the place in the array, so the script names must follow the order of
    // the days there.
    AddProperty<&DailySchedule::days, 0>(rows, "Monday");
    AddProperty<&DailySchedule::days, 1>(rows, "Tuesday");
    AddProperty<&DailySchedule::days, 2>(rows, "Wednesday");
    AddProperty<&DailySchedule::days, 3>(rows, "Thursday");
    AddProperty<&DailySchedule::days, 4>(rows, "Friday");
    AddProperty<&DailySchedule::days, 5>(rows, "Saturday");
    AddProperty<&DailySchedule::days, 6>(rows, "Sunday");
    AddProperty<&DailySchedule::startTime>(rows, "StartTime");
    AddProperty<&DailySchedule::weekPeriodicity>(rows, "WeekPeriodicity");
    return rows;
}

void DailySchedule::Reset() {
    days.fill(0);
    startTime = presentMinute();
    weekPeriodicity = 1;
}

JobTimes DailySchedule::Times() const {
    // With Monday and Sunday set to 1, weekDays is "1 0 0 0 0 0 1".
    return {.periodicity = std::to_string(weekPeriodicity),
            .startTime = jobTime(startTime),
            .weekDays = flagsOf(days)};
}

std::vector<OrxRow> EverySchedule::Members() {
    std::vector<OrxRow> rows;
    AddProperty<&EverySchedule::day>(rows, "Day");
    AddProperty<&EverySchedule::every>(rows, "Every");
    AddProperty<&EverySchedule::startHour>(rows, "StartHour");
    AddProperty<&EverySchedule::monthPeriodicity>(rows, "MonthPeriodicity");
    return rows;
}

void EverySchedule::Reset() {
    day = every = monthPeriodicity = 1;
    startHour = presentMinute();
}

JobTimes EverySchedule::Times() const {
    // The periodicity counts months here, whereas daily and weekly schedules put weeks into the
    // same field.
    return {.periodicity = std::to_string(monthPeriodicity),
            .startTime = jobTime(startHour),
            .every = std::to_string(every),
            .day = std::to_string(day)};
}

std::vector<OrxRow> HourlySchedule::Members() {
    std::vector<OrxRow> rows;
    AddProperty<&HourlySchedule::fromHour>(rows, "FromHour");
    AddProperty<&HourlySchedule::toHour>(rows, "ToHour");
    AddProperty<&HourlySchedule::minutesAfterHour>(rows, "MinutesAfterHour");
    return rows;
}

void HourlySchedule::Reset() {
    int hour = reporting::presentTime().hour;
    fromHour = timeOfDay(hour, 0);
    // There is no wrap past midnight: at 21 the end is 23:00, but from 22 on it is unset, and
    // Times then gives an empty toHour.
    toHour = timeOfDay(hour + 2, 0);
    minutesAfterHour = 30;
}

JobTimes HourlySchedule::Times() const {
    // The start is a bare number of minutes here, such as "30", and not a clock time as in the
    // other schedules that have one.
    return {.startTime = std::to_string(minutesAfterHour),
            .fromHour = jobTime(fromHour),
            .toHour = jobTime(toHour)};
}

std::vector<OrxRow> MonthlySchedule::Members() {
    static constexpr const char* dayNames[] = {
        "Day1",  "Day2",  "Day3",  "Day4",  "Day5",  "Day6",  "Day7",  "Day8",  "Day9",  "Day10", "Day11",
        "Day12", "Day13", "Day14", "Day15", "Day16", "Day17", "Day18", "Day19", "Day20", "Day21", "Day22",
        "Day23", "Day24", "Day25", "Day26", "Day27", "Day28", "Day29", "Day30", "Day31"};
    std::vector<OrxRow> rows;
    AddProperty<&MonthlySchedule::startTime>(rows, "StartTime");
    // The place in the array has to be a constant at compile time, which a loop variable isn't.
    // The index sequence 0 to 30 therefore expands into one AddProperty call for each name, so
    // "Day1" is bound to place 0 and "Day31" to place 30.
    [&]<std::size_t... day>(std::index_sequence<day...>) {
        (AddProperty<&MonthlySchedule::days, day>(rows, dayNames[day]), ...);
    }
    (std::make_index_sequence<std::size(dayNames)>());
    AddProperty<&MonthlySchedule::lastDayOfMonth>(rows, "LastDayOfMonth");
    return rows;
}

void MonthlySchedule::Reset() {
    startTime = presentMinute();
    days.fill(0);
    lastDayOfMonth = 0;
}

JobTimes MonthlySchedule::Times() const {
    // Gives 32 numbers in one text: the 31 days of the month and then the flag for the last day,
    // which is passed as a span of one element.
    return {.startTime = jobTime(startTime),
            .monthDays = flagsOf(days) + ' ' + flagsOf({&lastDayOfMonth, 1})};
}

std::vector<OrxRow> WeeklySchedule::Members() {
    std::vector<OrxRow> rows;
    AddProperty<&WeeklySchedule::startDay>(rows, "StartDay");
    AddProperty<&WeeklySchedule::startTime>(rows, "StartTime");
    AddProperty<&WeeklySchedule::weekPeriodicity>(rows, "WeekPeriodicity");
    return rows;
}

void WeeklySchedule::Reset() {
    startDay = weekPeriodicity = 1;
    startTime = presentMinute();
}

JobTimes WeeklySchedule::Times() const {
    return {.periodicity = std::to_string(weekPeriodicity),
            .startTime = jobTime(startTime),
            .startDay = shortNumber(startDay)};
}

std::vector<OrxRow> UserDefinedSchedule::Members() {
    std::vector<OrxRow> rows;
    AddProperty<&UserDefinedSchedule::every>(rows, "Every");
    AddProperty<&UserDefinedSchedule::unit>(rows, "Unit");
    return rows;
}

void UserDefinedSchedule::Reset() {
    every = unit = 1;
}

JobTimes UserDefinedSchedule::Times() const {
    // The unit is cut to 16 bits, the count is written in full.
    return {.periodicity = std::to_string(every), .unit = shortNumber(unit)};
}
