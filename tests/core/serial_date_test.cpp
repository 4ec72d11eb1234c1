/*
 * Checks the conversion between calendar parts and serial dates, in which whole days count from 30
 * December 1899 and the fraction is the time of day. Tables of cases run both ways through the
 * internal functions, then the calls for hosts are tried with short years and null outputs.
 * Refused dates must leave the caller's variable as it was.
 */
#include "core/values/serial_date.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

std::string textOf(const DateParts& parts) {
    std::ostringstream text;
    text << parts.year << '-' << parts.month << '-' << parts.day << ' ' << parts.hour << ':' << parts.minute
         << ':' << parts.second;
    return text.str();
}

}  // namespace

TEST(SerialDate, BuildsAndDissects) {
    struct Case {
        DateParts parts;
        double date;
        int weekday;
        int dayOfYear;
        int weekOfYear;
    };
    // Weeks start on Sunday and week 1 holds 1 January. In 2000 that was a Saturday, so week 1 has
    // one day, weeks 2 to 53 reach day 365, and day 366 falls in week 54. Before day 0 the
    // fraction still counts forward: -1.25 is day -1 at 6:00.
    const Case cases[] = {
        {{1899, 12, 30}, 0, 7, 364, 52},
        {{1900, 1, 1}, 2, 2, 1, 1},
        {{1900, 3, 1}, 61, 5, 60, 9},
        {{2000, 1, 1}, 36526, 7, 1, 1},
        {{2000, 1, 2}, 36527, 1, 2, 2},
        {{2000, 2, 29}, 36585, 3, 60, 10},
        {{2000, 12, 31, 23, 59, 59}, 36891 + 86399 / 86400.0, 1, 366, 54},
        {{1899, 12, 29, 6}, -1.25, 6, 363, 52},
        {{100, 1, 1}, -657434, 6, 1, 1},
        {{9999, 12, 31}, 2958465, 6, 365, 53},
    };
    for (const Case& row : cases) {
        // Starts at a value no row expects, so a call that stores nothing is noticed.
        ORX_DATE date = 0.5;
        EXPECT_TRUE(buildSerialDate(row.parts, date));
        EXPECT_EQ(date, row.date) << textOf(row.parts);
        DissectedDate parts = dissectSerialDate(row.date);
        EXPECT_EQ(textOf(parts), textOf(row.parts));
        EXPECT_EQ(parts.weekday, row.weekday) << textOf(row.parts);
        EXPECT_EQ(parts.dayOfYear, row.dayOfYear) << textOf(row.parts);
        EXPECT_EQ(parts.weekOfYear, row.weekOfYear) << textOf(row.parts);
    }
}

TEST(SerialDate, RefusesWhatIsNoDate) {
    const DateParts cases[] = {
        {1900, 2, 29},    {1999, 0, 1},        {1999, 13, 1},          {1999, 1, 0},     {1999, 1, 32},
        {1999, 1, 1, 24}, {1999, 1, 1, 0, 60}, {1999, 1, 1, 0, 0, 60}, {1999, 1, 1, -1},
    };
    for (const DateParts& parts : cases) {
        ORX_DATE date = 7;
        EXPECT_FALSE(buildSerialDate(parts, date)) << textOf(parts);
        EXPECT_EQ(date, 7);
    }
}

TEST(SerialDate, RoundsSecondsAndKeepsToTheRange) {
    // 0.99999 of a day is 86399.1 seconds and rounds down; 0.999999 is 86399.9, rounds to 86400
    // and carries into the next day.
    EXPECT_EQ(textOf(dissectSerialDate(0.99999)), "1899-12-30 23:59:59");
    EXPECT_EQ(textOf(dissectSerialDate(0.999999)), "1899-12-31 0:0:0");
    EXPECT_EQ(textOf(dissectSerialDate(-1.999999)), "1899-12-30 0:0:0");
    EXPECT_EQ(textOf(dissectSerialDate(-1e300)), "100-1-1 0:0:0");
    // The day is held at the last one, 2958465, while the half day stays.
    EXPECT_EQ(textOf(dissectSerialDate(2958466.5)), "9999-12-31 12:0:0");
}

TEST(SerialDate, ShortYears) {
    EXPECT_EQ(fullYearOf(29, false), 2029);
    EXPECT_EQ(fullYearOf(30, false), 1930);
    EXPECT_EQ(fullYearOf(29, true), 1929);
    EXPECT_EQ(fullYearOf(100, true), 100);
}

TEST(SerialDate, HostsGiveAndTakeParts) {
    ORX_DATE date = 7;
    EXPECT_EQ(OrxBuildDate(29, 12, 31, 18, 0, 0, &date), 0);
    // Year 29 is read as 2029, and 18:00 is the .75.
    EXPECT_EQ(date, 47483.75);
    EXPECT_EQ(OrxBuildDate(10000, 1, 1, 0, 0, 0, &date), 1);
    EXPECT_EQ(OrxBuildDate(2000, 2, 30, 0, 0, 0, &date), 1);
    EXPECT_EQ(date, 47483.75) << "a refused date was stored";
    EXPECT_EQ(OrxBuildDate(2000, 2, 29, 0, 0, 0, nullptr), 0);

    int16_t year = 0, weekday = 0, hour = 0;
    OrxDissectDate(date, &year, nullptr, nullptr, &weekday, nullptr, nullptr, &hour, nullptr, nullptr);
    EXPECT_EQ(year, 2029);
    EXPECT_EQ(weekday, 2);
    EXPECT_EQ(hour, 18);
}
