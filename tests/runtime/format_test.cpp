/*
 * Runs tables of values and formats through Formatter and compares the text it makes. A row passes
 * from a Case array through Check to TextOf, which turns a thrown orxError into the text "error
 * n", so failures and results share one column. The formatter reads its separators from the
 * fixture's settings, which one test changes before its table runs. The last test reaches the same
 * formatting through the builtins and the C function instead.
 */
#include <gtest/gtest.h>

#include <limits>
#include <string>

#include "builtin_caller.h"
#include "core/errors/error.h"
#include "core/errors/messages.h"
#include "core/values/serial_date.h"
#include "runtime/format/formatter.h"

namespace {

// Both inputs are Value, so a row can hold a plain literal, Null or the empty {}. The C++ type of
// the literal matters: 0.1 and 0.1f are different cases.
struct Case {
    Value value;
    Value format;
    const char* text;  // or "error n"
};

class Format : public testing::Test {
protected:
    // Each call builds its own Formatter, so nothing carries over between rows, and the text is
    // copied before that formatter goes away.
    std::string TextOf(const Value& value, const Value& format) {
        try {
            Formatter formatter(rules);
            formatter.Format(value, format);
            return std::string(formatter.Text());
        } catch (const orxError& error) {
            return "error " + std::to_string(error.code);
        }
    }

    template <std::size_t count>
    void Check(const Case (&cases)[count]) {
        for (std::size_t row = 0; row < count; ++row) {
            // The failure message reads asString only after checking the type, because a format
            // may also be Null or empty.
            const ORX_VARIANT& format = cases[row].format;
            EXPECT_EQ(TextOf(cases[row].value, cases[row].format), cases[row].text)
                << "row " << row << ", format "
                << (format.type == ORX_VT_STRING ? textOf(format.asString) : "none");
        }
    }

    // Must be declared before rules, which is built from it. FollowsTheSettings changes it after
    // that and expects new output, so rules has to see this object and not a copy.
    International settings;
    ValueTextRules rules{settings, false, messageText};
};

// Serial days count from 30 December 1899, so that date with a time gives a pure time of day, and
// 2 is 1 January 1900.
Value day(int year, int month, int day, int hour = 0, int minute = 0, int second = 0) {
    ORX_DATE date = 0;
    buildSerialDate({year, month, day, hour, minute, second}, date);
    return Value::Date(date);
}

}  // namespace

// Semicolons part the sections for positive, negative, zero and Null. An empty second section
// falls back to the first with a minus, so -5 under "0;" gives "-5". The sign of a value that
// rounds to zero depends on the sections: -0.001 is "-0.00" under "0.00", but "0.00" once a
// negative section exists.
TEST_F(Format, Numbers) {
    const Case cases[] = {
        {1234.5, "#,##0.00", "1,234.50"},
        {1234567.891, "#,##0.00", "1,234,567.89"},
        {1234.5, "Standard", "1,234.50"},
        {0.5, "Standard", ".50"},
        {0.5, "Currency", "$.50"},
        {-1234.5, "Currency", "($1,234.50)"},
        {3.14159, "Fixed", "3.14"},
        {0.5, "Percent", "50.00%"},
        {1234.5, "Scientific", "1.23E+03"},
        {12345, "0.00E-00", "1.23E04"},
        {0.00012345, "0.00E-00", "1.23E-04"},
        {5, "0E+#", "5E+0"},
        {2.5, "0", "3"},
        {9.999, "0.00", "10.00"},
        {0.05, "0.0", "0.1"},
        {0, "#.##", "."},
        {0, "0.00", "0.00"},
        {-0.001, "0.00", "-0.00"},
        {-0.001, "0.00;(0.00)", "0.00"},
        {0, "0;(0);\\z\\e\\r\\o", "zero"},
        {-5, "0;(0)", "(5)"},
        {-5, "0;", "-5"},
        {1234567L, "0,", "1235"},
        {1234567L, "#,##0,", "1,235"},
        {0.256, "0%", "26%"},
        {1e20, "0", "100000000000000000000"},
        {Value::Null(), "0.00", ""},
        {Value::Null(), "0;0;0;\\N\\u\\l\\l", "Null"},
        {{}, "0.00", "error 5"},
        {"12.5", "0.00", "12.50"},
        {"abc", "0.00", "abc"},
        {-32768, "0", "-32768"},
        {1, "Yes/No", "Yes"},
        {0, "On/Off", "Off"},
        {"x", "True/False", "x"},
        {5, "\\#", "#"},
        {-5, "+", "-+"},
        {5, "x\\", "x"},
        {5, "currency", "$5.00"},
        {5, "Fixed;", "Fixe4"},  // no name any more: the "d" makes it a date
        {5, "0.0E", "error 5"},
        {5, "0 \"x", "error 5"},
        {5551234L, "###-####", "555-1234"},
        {5, Value::Null(), "error 94"},
    };
    Check(cases);
}

// A comma behind the last place before the point divides by a thousand: 1234567 under "#,##0.0,"
// becomes 1234.567 and then "1,234.6". Rounding can carry into the exponent, as 99.96 is 9.996E+1
// and shows as "1.00E+2". Currency counts ten-thousandths, so -500 is -0.05, and its extreme
// values have more digits than a double can keep. Text is formatted as a number or date only if it
// reads as one: "1/2/1900" is serial day 3, while "5E" comes back unchanged.
TEST_F(Format, NumbersInUnusualSections) {
    const Case cases[] = {
        {1234.5, "0,0.0,0", "1,234.50"},  // a comma between places behind the point is nothing
        {1234567L, "#,##0.0,", "1,234.6"},
        {1234567L, "#,##0,\" T\"", "1,235 T"},
        {-1234567L, "#,##0,;(#,##0,)", "(1,235)"},
        {1234567890.0, "0,,.00", "1234.57"},
        {1234567L, "#,", "1235"},
        {12.3, ".00", "12.30"},  // no place before the point
        {0.00123, "#,###.#####", ".00123"},
        {7, "000,000", "000,007"},
        {7, "#,000", "007"},
        {1.5, "0.0#0", "1.500"},
        {1.5, "0.###", "1.5"},
        {-1e-7, "0;n0;z", "z"},
        {12345.678, "##0.0E+00", "123.5E+02"},
        {99.96, "0.00E+0", "1.00E+2"},
        {1e-100, "0E+0", "1E-100"},
        {0.5, "0E+#0", "5E-01"},
        {0, "0.0E+00", "0.0E+00"},
        {0, "0%", "0%"},
        {8.5, "0 \"o'clock\" *-\\0", "9 o'clock 0"},
        {1, "0;0;0;0;0 \"", "1"},  // nothing is read after the fourth section
        {-2147483647L - 1, "0", "-2147483648"},
        {Value::Currency(std::numeric_limits<ORX_CURRENCY>::max()), "#,##0.0000", "922,337,203,685,477.5807"},
        {Value::Currency(std::numeric_limits<ORX_CURRENCY>::min()), "0.0000", "-922337203685477.5808"},
        {Value::Currency(-500), "0.0", "-0.1"},
        {0.1f, "0.0000000", "0.1000000"},
        {0.19f, "#,###,##0.0", "0.2"},
        {1234567.9f, "0.00E+00", "1.23E+06"},
        {0.1, "0.00000000000000000", "0.10000000000000000"},
        {"1/2/1900", "0", "3"},
        {" -1.5e1 ", "0", "-15"},
        {"5.", "0", "5"},
        {"E5", "0", "0"},
        {".", "0", "."},
        {"5E", "0", "5E"},
        {"1,234", "0", "1,234"},
        {"1e999", "0", "error 6"},
        {"31 Dec", "@", "31 Dec"},
    };
    Check(cases);
}

// An "m" behind an hour means minutes, elsewhere the month: "h:mm" gives 1:05 or 13:05, "dd/mm"
// gives 02/01. An AM/PM marker switches to the twelve-hour clock even when it stands before the
// hour. "c" leaves out a time of midnight and the date of day zero, but 0 itself still shows
// "12:00:00 AM". 2 January 1995 is a Monday, hence "w" gives 2, counting from Sunday.
TEST_F(Format, Dates) {
    const Case cases[] = {
        {day(1995, 1, 2, 13, 5, 9), "c", "1/2/95 1:05:09 PM"},
        {day(1995, 1, 2), "c", "1/2/95"},
        {0.5, "c", "12:00:00 PM"},
        {0, "c", "12:00:00 AM"},
        {day(2005, 3, 4), "ddddd", "3/4/2005"},
        {day(2005, 3, 4), "Short Date", "3/4/05"},
        {day(1995, 1, 2), "Long Date", "Monday, January 02, 1995"},
        {day(1995, 1, 2), "Medium Date", "02-Jan-95"},
        {day(1995, 1, 2), "dddd d mmmm yyyy", "Monday 2 January 1995"},
        {day(1995, 1, 2), "General Date", "1/2/95"},
        {day(1899, 12, 30, 13, 5, 9), "Medium Time", "01:05 PM"},
        {day(1899, 12, 30, 13, 5, 9), "Short Time", "13:05"},
        {day(1899, 12, 30, 13, 5, 9), "Long Time", "1:05:09 PM"},
        {day(1899, 12, 30, 13, 5), "h:mm AM/PM", "1:05 PM"},
        {day(1899, 12, 30, 13, 5), "h:mm am/pm", "1:05 pm"},
        {day(1899, 12, 30, 13, 5), "h:mm a/p", "1:05 p"},
        {day(1899, 12, 30, 13, 5), "h:mm AMPM", "1:05 PM"},
        {day(1899, 12, 30, 13, 5), "A/P h:mm", "P 1:05"},
        {day(1995, 1, 2), "q", "1"},
        {day(1995, 1, 2), "w", "2"},
        {day(1995, 1, 2), "y", "2"},
        {day(1995, 1, 2), "dd/mm", "02/01"},
        {day(1995, 1, 2), "hh:mm", "00:00"},
        {"1995-01-02", "dd mmm", "02 Jan"},
        {"xyz", "dd", "xyz"},
        {Value::Null(), "dd", ""},
        {{}, "dd", ""},
        {day(1995, 1, 2), "t", "error 5"},
        {Value::Currency(20000), "d/m/yyyy", "1/1/1900"},
        {"2", "d/m/yyyy", "1/1/1900"},
    };
    Check(cases);
}

// Places fill from the right, so "abcdef" under "(@@@)" puts the surplus first: "abc(def)". A
// leading "!" fills from the left and gives "(abc)def". An unfilled "@" leaves a blank, an
// unfilled "&" nothing. Case conversion touches the value but not the literals of the format, and
// the second section serves both Null and the empty string.
TEST_F(Format, Texts) {
    const Case cases[] = {
        {"abc", "@@@@@", "  abc"},
        {"abc", "!@@@@@", "abc  "},
        {"abc", "&&&&&", "abc"},
        {"abcdef", "(@@@)", "abc(def)"},
        {"abcdef", "!(@@@)", "(abc)def"},
        {"Hello", ">", "HELLO"},
        {"Hello", "<>", "Hello"},
        {"H\xe4", ">\"h\"\\h", "H\xc4hh"},
        {123, "@@@@@", "  123"},
        {-5, "@@@", " -5"},
        {1e7f, "&", "1E+07"},
        {Value::Null(), "@;(none)", "(none)"},
        {Value::Null(), "@", ""},
        {"", "@;@-&", " -"},
        {"abc", "@ \"", "error 5"},
        {5, {}, "5"},
        {5, "", "5"},
        {{}, {}, ""},
        {day(1995, 1, 2), {}, "1/2/95"},
        {day(1995, 1, 2), "General Number", "1/2/95"},
        {std::numeric_limits<double>::infinity(), "0.00", "INF"},
        {"abc", "xx", "abc"},
        {"-12", "\"x\"x*x", "-xx*x"},
        {{}, "xx", ""},
        {"1", "Yes/No", "Yes"},
        {"", "Yes/No", ""},
        {Value::Null(), "Yes/No", ""},
    };
    Check(cases);
}

// The format itself is still written with "," and "." in their usual roles; only the output
// follows the settings. Thus 12 under "0/0:0" fills three places with 0, 1, 2 and gives "0-1.2".
TEST_F(Format, FollowsTheSettings) {
    settings.decimalSeparator = ',';
    settings.thousandsSeparator = '.';
    settings.dateSeparator = '-';
    settings.timeSeparator = '.';
    settings.currencySymbol = 'F';
    settings.currencyFormat = 3;
    settings.negativeCurrencyFormat = 8;
    const Case cases[] = {
        {1234.5, "#,##0.00", "1.234,50"},
        {1234.5, "Currency", "1.234,50 F"},
        {-1234.5, "currency", "-1.234,50 F"},
        {"1,5", "0.0", "1,5"},
        {"1.5", "0.0", "1,5"},
        {12, "0/0:0", "0-1.2"},
        {0.5, "Short Time", "12.00"},
        {1.5, {}, "1,5"},
    };
    Check(cases);
}

TEST_F(Format, RefusesTextThatNoStringHolds) {
    // One digit plus 32766 literals makes 32767 characters, the longest text allowed; the extra
    // "x" in the second call makes 32768 and raises error 14.
    std::string longest(32766, 'x');
    EXPECT_EQ(TextOf(5, ("0" + longest).c_str()), "5" + longest);
    EXPECT_EQ(TextOf(5, ("0x" + longest).c_str()), "error 14");
}

TEST_F(BuiltinCaller, FormatIsForMacrosAndHosts) {
    using Id = BuiltinId;
    EXPECT_EQ(TextOf(Id::Format, Value(1234.5), Value("Currency")), "$1,234.50");
    EXPECT_EQ(TextOf(Id::Format, Value(-5), Value::Missing()), "-5");
    EXPECT_EQ(Outcome(Id::FormatVariant, Value("abc"), Value(">")), "String ABC");
    EXPECT_EQ(Outcome(Id::FormatVariant, Value(5), Value("0\"")), "error 5");

    ORX_VARIANT result{};
    auto format = [&](const ORX_VARIANT& value, const ORX_VARIANT& by) {
        // The C function reports the error number as its return value, where the builtins above
        // are checked through Outcome.
        return OrxFormat(instance, &value, &by, &result);
    };
    EXPECT_EQ(format(Value(5), Value("0.0")), 0);
    EXPECT_EQ(describe(result, ValueTextRules::Of(*instance)), "String 5.0");
    EXPECT_EQ(format(Value(5), Value("0\"")), 5);
    // The call before had left "5.0" in result, so a failing call must empty it instead of leaving
    // the old string.
    EXPECT_EQ(result.type, ORX_VT_EMPTY);
}
