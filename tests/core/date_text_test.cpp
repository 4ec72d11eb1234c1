/*
 * Checks the reading and writing of dates against settings that each test changes as it needs. The
 * fixture joins the two directions: Read parses a text and writes the result in one fixed form, so
 * cases compare plain strings. Later tests write with the format "c" under many settings and read
 * the text back, which ties the writer's choices to what the parser accepts. A date is a number of
 * days whose fraction is the time, with day 0 on 1899-12-30.
 */
#include "core/values/date_text.h"

#include <gtest/gtest.h>

#include <string>

#include "core/errors/error.h"
#include "core/errors/messages.h"
#include "core/values/date_parser.h"
#include "core/values/serial_date.h"
#include "fixed_clock.h"

namespace {

class DateText : public testing::Test {
protected:
    std::string Write(ORX_DATE date, std::string_view format) {
        TextBuffer text;
        appendDate(text, date, format, rules);
        return std::string(text.Text());
    }

    // What was read, written in one form; empty when the text is no date.
    std::string Read(std::string_view text, DateOrder order = DateOrder::Settings) {
        ORX_DATE date;
        // The separators are escaped so that those of the settings don't replace them, and nn is
        // used for minutes because mm can also mean the month.
        return parseDate(text, rules, order, date) ? Write(date, "yyyy\\-mm\\-dd hh\\:nn\\:ss") : "";
    }

    // Keeps the current year at 2026 for texts that name none; otherwise the expected dates would
    // depend on the day of the run.
    FixedClock clock;
    International settings;
    // Declared after the settings it is built from. It has to see their later changes, as the
    // tests alter settings and then read or write with the same rules.
    ValueTextRules rules{settings, false, messageText};
};

ORX_DATE date(int year, int month, int day, int hour = 0, int minute = 0, int second = 0) {
    ORX_DATE date = 0;
    // A date that can't exist fails the test here, not in the comparison that uses it.
    EXPECT_TRUE(buildSerialDate({year, month, day, hour, minute, second}, date));
    return date;
}

}  // namespace

// Both separators of a date have to match, and spaces may follow one but not precede it. In 31/12
// the 31 can't be a month, so the pair is read as year and month, 1931-12-01. The short year 29
// means 2029. A month's name needs at least three letters and no wrong ones. The year 4294969295
// is 2^32 + 1999, which would pass as 1999 if it wrapped around in 32 bits.
TEST_F(DateText, ReadsInTheOrderOfTheSettings) {
    const std::pair<const char*, const char*> cases[] = {
        {"12/31/1999", "1999-12-31 00:00:00"},
        {"12-31-1999", "1999-12-31 00:00:00"},
        {"12 31 1999", "1999-12-31 00:00:00"},
        {"12/ 31/1999", "1999-12-31 00:00:00"},
        {"Dec 31, 1999", "1999-12-31 00:00:00"},
        {"DECEMB 31 99", "1999-12-31 00:00:00"},
        {"12/31-1999", ""},
        {"12 /31/1999", ""},
        {"31/12/1999", ""},
        {"12/31", "2026-12-31 00:00:00"},
        {"1999/12", "1999-12-01 00:00:00"},
        {"31/12", "1931-12-01 00:00:00"},
        {"1/1/29", "2029-01-01 00:00:00"},
        {"5 Jan 1999", "1999-01-05 00:00:00"},
        {"1999 Jan 5", "1999-01-05 00:00:00"},
        {"5-Jan-99", "1999-01-05 00:00:00"},
        {"5jan", "2026-01-05 00:00:00"},
        {"Jan-5-99", "1999-01-05 00:00:00"},
        {"January 1999", ""},
        {"Ja 5 1999", ""},
        {"Januaryy 5 1999", ""},
        {"1:30 pm", "1899-12-30 13:30:00"},
        {"1:30P", "1899-12-30 13:30:00"},
        {"12:00 am", "1899-12-30 00:00:00"},
        {"12:00 pm", "1899-12-30 12:00:00"},
        {"13:00 pm", ""},
        {"24:00", ""},
        {"5.25", "1899-12-30 05:25:00"},
        {"10:20:30", "1899-12-30 10:20:30"},
        {"12 :30", ""},
        {"2pm", ""},
        {"10 am", ""},
        {"12/31/1999 13:00", "1999-12-31 13:00:00"},
        {"13:00 12/31/1999", "1999-12-31 13:00:00"},
        {"12/31/", ""},
        {"12", ""},
        {"", ""},
        {"   ", ""},
        {"12/31/1999 x", ""},
        {"12/31/1999 +", ""},
        {"2/29/1999", ""},
        {"1/1/10000", ""},
        {"1/1/4294969295", ""},
    };
    for (auto [text, read] : cases) EXPECT_EQ(Read(text), read) << text;

    settings.SetShortDate("d.M.yy");
    settings.dateSeparator = '.';
    EXPECT_EQ(Read("31.12.99"), "1999-12-31 00:00:00");
    EXPECT_EQ(Read("5.1.99 10:15"), "1999-01-05 10:15:00");
    // A year of four digits in front overrides the day-first order of the settings. In 2026-31-12
    // the 31 can't be a month, so day and month change places.
    EXPECT_EQ(Read("2026-03-04"), "2026-03-04 00:00:00");
    EXPECT_EQ(Read("2026-31-12"), "2026-12-31 00:00:00");
    settings.SetShortDate("yyyy-MM-dd");
    EXPECT_EQ(Read("99-12-31"), "1999-12-31 00:00:00");
    EXPECT_EQ(Read("5 Jan"), "2026-01-05 00:00:00");
    // Moves 29 from 2029 to 1929.
    rules.shortYearsAre19xx = true;
    EXPECT_EQ(Read("29-12-31"), "1929-12-31 00:00:00");
}

// An order that is passed in wins over the settings, so 1/2/1999 is 1 February by d/M/yy but 2
// January by MonthDayYear. YearMonthDay is stricter: it refuses a year at the end and a time
// before the date.
TEST_F(DateText, ReadsInGivenOrders) {
    settings.SetShortDate("d/M/yy");
    EXPECT_EQ(Read("1/2/1999"), "1999-02-01 00:00:00");
    EXPECT_EQ(Read("1/2/1999", DateOrder::MonthDayYear), "1999-01-02 00:00:00");
    const std::pair<const char*, const char*> inFiles[] = {
        {"1999-12-31 10:20:30", "1999-12-31 10:20:30"},
        {"10:20:30", "1899-12-30 10:20:30"},
        {"12-31", "2026-12-31 00:00:00"},
        {"1999 Dec", "1999-12-01 00:00:00"},
        {"12/31/1999", ""},
        {"Dec 31 1999", ""},
        {"13:00 1999-12-31", ""},
    };
    for (auto [text, read] : inFiles) EXPECT_EQ(Read(text, DateOrder::YearMonthDay), read) << text;
}

// After an hour, mm means minutes, even in "hh:mm mmm", where mmm splits into 05 and 5; a date in
// between ends that, so "hh ddddd mm" gives the month 01. A marker such as AM/PM switches to 12
// hours wherever it stands. The format "c" leaves out a time of midnight and a date of day 0.
// Surplus letters start a new item: yyy is 95 and then 2, the day of the year. Single quotes are
// plain characters, and a semicolon ends the format.
TEST_F(DateText, Writes) {
    ORX_DATE day = date(1995, 1, 2);
    ORX_DATE afternoon = date(1995, 1, 2, 13, 5, 9);
    struct Case {
        ORX_DATE date;
        const char* format;
        const char* text;
    };
    const Case cases[] = {
        {afternoon, "c", "1/2/95 1:05:09 PM"},
        {day, "c", "1/2/95"},
        {0.5, "c", "12:00:00 PM"},
        {0, "c", "12:00:00 AM"},
        {date(2005, 3, 4), "ddddd", "3/4/2005"},
        {date(2005, 3, 4), "M/d/yy", "3/4/05"},
        {date(805, 3, 4), "yyyy", "805"},
        {day, "dddddd", "Monday, January 02, 1995"},
        {day, "dddd d mmmm yyyy", "Monday 2 January 1995"},
        {day, "dd-mmm-yy", "02-Jan-95"},
        {day, "ddd", "Mon"},
        {afternoon, "ttttt", "1:05:09 PM"},
        {afternoon, "h:mm AM/PM", "1:05 PM"},
        {afternoon, "h:mm am/pm", "1:05 pm"},
        {afternoon, "h:mm a/p", "1:05 p"},
        {afternoon, "h:mm AMPM", "1:05 PM"},
        {afternoon, "AM/PM hh:mm:ss", "PM 01:05:09"},  // before the rest
        {afternoon, "hh:mm mmm", "13:05 055"},
        {afternoon, "hh ddddd mm", "13 1/2/95 01"},
        {day, "hh AM/PM", "12 AM"},
        {day, "q", "1"},
        {date(1995, 12, 31), "w ww y", "1 53 365"},
        {day, "dd/mm", "02/01"},
        {day, "yyy", "952"},
        {day, "\"d\" \\d 'd' xd;yy", "d d '2' x2"},
        {day, "dd\\", "02"},
    };
    for (const Case& row : cases) EXPECT_EQ(Write(row.date, row.format), row.text) << row.format;
    // Fewer than five t in a row and a quote left open are errors, not literal text.
    for (const char* format : {"t", "tttt", "d \"x", "h a/p \"x"}) {
        EXPECT_THROW(Write(day, format), orxError) << format;
    }
}

TEST_F(DateText, ReadsWhatItWrites) {
    for (const char* format : {"M/d/yy", "d/M/yy", "dd.MM.yyyy", "d.M.yy", "yyyy-MM-dd"}) {
        settings.SetShortDate(format);
        // The years lie on both sides of the limit for short years. 2031 has to be written in full
        // even by yy, as 31 alone would read as 1931.
        for (int year : {1930, 1999, 2000, 2031}) {
            std::string text = Write(date(year, 2, 3, 14, 5, 6), "c");
            EXPECT_EQ(Read(text), std::to_string(year) + "-02-03 14:05:06") << text << " by " << format;
        }
    }
    settings.SetShortDate("dd.MM.yyyy");
    // A period can also part a time when the short date uses it, and slashes still part a date.
    EXPECT_EQ(Read("5.25"), "1899-12-30 05:25:00");
    EXPECT_EQ(Read("3/2/2024"), "2024-02-03 00:00:00");
    EXPECT_EQ(Read("8.15.30 AM"), "1899-12-30 08:15:30");
    EXPECT_EQ(Read("2024-02-03 8.15.30"), "2024-02-03 08:15:30");
    EXPECT_EQ(Read("24. 12. 2026"), "2026-12-24 00:00:00");
    // With a space after each period the same shape is a date, not a time.
    EXPECT_EQ(Read("12. 11. 26"), "2026-11-12 00:00:00");
}

// When dates and times share a separator, the parser has to decide by the numbers and their
// places. The first moment is midnight, which "c" writes as a date alone; the second has both
// parts.
TEST_F(DateText, TellsDatesFromTimesWithTheSameSeparator) {
    settings.hours24 = true;
    for (char separator : {'.', '-'}) {
        settings.dateSeparator = settings.timeSeparator = separator;
        for (const char* format : {"d/M/yyyy", "yyyy/MM/dd", "yyyy/MM/dd/", "d/M/yy"}) {
            settings.SetShortDate(format);
            for (ORX_DATE moment : {date(2026, 12, 24), date(2026, 2, 3, 8, 15, 30)}) {
                std::string text = Write(moment, "c");
                EXPECT_EQ(Read(text), Write(moment, "yyyy\\-mm\\-dd hh\\:nn\\:ss"))
                    << text << " by " << format;
            }
        }
    }
    settings.dateSeparator = settings.timeSeparator = '.';
    settings.SetShortDate("d.M.yyyy");
    // Three short numbers that could be a time are taken as one. 24.12.26 can't be, since hours
    // end at 23, and in 12.11.26 8.15 the time that follows leaves the first group to be the date.
    EXPECT_EQ(Read("8.10.30"), "1899-12-30 08:10:30");
    EXPECT_EQ(Read("8.10.30 24.12.2026"), "2026-12-24 08:10:30");
    EXPECT_EQ(Read("1.2.2026", DateOrder::MonthDayYear), "2026-01-02 00:00:00");
    EXPECT_EQ(Read("24.12.26"), "2026-12-24 00:00:00") << "no time has so many hours";
    EXPECT_EQ(Read("12.11.26"), "1899-12-30 12:11:26") << "as a time is written";
    EXPECT_EQ(Read("12.11.26 8.15"), "2026-11-12 08:15:00");
}

TEST_F(DateText, WritesByTheSettings) {
    ORX_DATE morning = date(2005, 1, 2, 9, 5, 7);
    settings.hours24 = true;
    settings.timeSeparator = '.';
    EXPECT_EQ(Write(morning, "c"), "1/2/2005 9.05.07");
    settings.leadingZero = true;
    settings.dateSeparator = '-';
    // Set directly, with characters that have a meaning in other formats. Text in single quotes is
    // copied without them, the slash becomes the date separator, and the double quote, h,
    // semicolon and backslash come out as they are.
    settings.shortDate = "yyyy/M 'day' dd \"h;\\";
    EXPECT_EQ(Write(morning, "c"), "2005-1 day 02 \"h;\\ 09.05.07");
    // Names are fetched by message number, so the numbers show which were asked for: 601 and 609
    // for Sunday, 617 and 630 for January.
    rules.message = [](int number) { return "<" + std::to_string(number) + ">"; };
    EXPECT_EQ(Write(morning, "ddd dddd mmm mmmm"), "<601> <609> <617> <630>");
}
