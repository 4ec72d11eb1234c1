#include "scriptagent/model/zu_schedules.h"

#include <utility>

std::vector<OrxRow> ZuDaily::Members() {
    std::vector<OrxRow> rows;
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

std::vector<OrxRow> ZuEvery::Members() {
    std::vector<OrxRow> rows;
    AddProperty<&ZuEvery::day>(rows, "Day");
    AddProperty<&ZuEvery::every>(rows, "Every");
    AddProperty<&ZuEvery::startHour>(rows, "StartHour");
    AddProperty<&ZuEvery::monthPeriodicity>(rows, "MonthPeriodicity");
    return rows;
}

std::vector<OrxRow> ZuHourly::Members() {
    std::vector<OrxRow> rows;
    AddProperty<&ZuHourly::fromHour>(rows, "FromHour");
    AddProperty<&ZuHourly::toHour>(rows, "ToHour");
    AddProperty<&ZuHourly::minutesAfterHour>(rows, "MinutesAfterHour");
    return rows;
}

std::vector<OrxRow> ZuMonthly::Members() {
    static constexpr const char* dayNames[] = {
        "Day1",  "Day2",  "Day3",  "Day4",  "Day5",  "Day6",  "Day7",  "Day8",  "Day9",  "Day10", "Day11",
        "Day12", "Day13", "Day14", "Day15", "Day16", "Day17", "Day18", "Day19", "Day20", "Day21", "Day22",
        "Day23", "Day24", "Day25", "Day26", "Day27", "Day28", "Day29", "Day30", "Day31"};
    std::vector<OrxRow> rows;
    AddProperty<&ZuMonthly::startTime>(rows, "StartTime");
    [&]<std::size_t... day>(std::index_sequence<day...>) {
        (AddProperty<&ZuMonthly::days, day>(rows, dayNames[day]), ...);
    }
    (std::make_index_sequence<std::size(dayNames)>());
    AddProperty<&ZuMonthly::lastDayOfMonth>(rows, "LastDayOfMonth");
    return rows;
}

std::vector<OrxRow> ZuWeekly::Members() {
    std::vector<OrxRow> rows;
    AddProperty<&ZuWeekly::startDay>(rows, "StartDay");
    AddProperty<&ZuWeekly::startTime>(rows, "StartTime");
    AddProperty<&ZuWeekly::weekPeriodicity>(rows, "WeekPeriodicity");
    return rows;
}

std::vector<OrxRow> ZuUserDefined::Members() {
    std::vector<OrxRow> rows;
    AddProperty<&ZuUserDefined::every>(rows, "Every");
    AddProperty<&ZuUserDefined::unit>(rows, "Unit");
    return rows;
}
