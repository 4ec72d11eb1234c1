/*
 * Calls the date and time routines against a fixed clock and compares the type and text of their
 * results, or the number of the error they raise. The clock stands at 9:05:07 on 22 December 2026
 * until a test sets it through the routines themselves. Some tests first change the international
 * settings or flags of the instance, which belong to that test alone because the fixture makes a
 * new instance each time.
 */
#include "builtin_caller.h"
#include "core/values/international.h"
#include "fixed_clock.h"

namespace {

using Id = BuiltinId;

class DateBuiltins : public BuiltinCaller {
protected:
    std::string Serial(int year, int month, int day) {
        // The casts matter, because each argument is pushed with its own C++ type and the routine
        // expects 16-bit cells.
        return Outcome(Id::DateSerial, int16_t(year), int16_t(month), int16_t(day));
    }

    FixedClock clock;
};

}  // namespace

TEST_F(DateBuiltins, ReadTheClock) {
    EXPECT_EQ(Outcome(Id::Now), "Date 12/22/2026 9:05:07 AM");
    EXPECT_EQ(Outcome(Id::DateVariant), "Date 12/22/2026");
    EXPECT_EQ(Outcome(Id::TimeVariant), "Date 9:05:07 AM");
    EXPECT_EQ(TextOf(Id::Date), "12-22-2026");
    EXPECT_EQ(TextOf(Id::Time), "09:05:07");
    // 9 * 3600 + 5 * 60 + 7 gives 32707 seconds since midnight, and the clock adds a quarter,
    // which a float holds exactly.
    EXPECT_EQ(Call<float>(Id::Timer), 32707.25f);
}

TEST_F(DateBuiltins, BuildDates) {
    EXPECT_EQ(Serial(1999, 13, 1), "error 5");
    // Short years fall into a window: 99 is 1999, but 29 is 2029 until the flag below moves it to
    // 1929. The text shows years of the 1900s with two digits, so "29" there means 1929.
    EXPECT_EQ(Serial(99, 1, 2), "Date 1/2/99");
    EXPECT_EQ(Serial(29, 1, 2), "Date 1/2/2029");
    EXPECT_EQ(Serial(9999, 12, 31), "Date 12/31/9999");
    EXPECT_EQ(Serial(10000, 1, 1), "error 5");
    EXPECT_EQ(Serial(-1, 1, 1), "error 5");
    instance->flags |= ORX_INSTANCE_YEARS_1900;
    EXPECT_EQ(Serial(29, 1, 2), "Date 1/2/29");

    auto time = Call<ORX_VARIANT>(Id::TimeSerial, int16_t{25}, int16_t{0}, int16_t{0});
    // Hours past 24 are not wrapped: the serial is a little more than one day.
    EXPECT_EQ(time.asDate, 25 / 24.0);
}

TEST_F(DateBuiltins, TakeForADayWhatIsATimeElsewhere) {
    International& settings = *instance->international;
    settings.dateSeparator = settings.timeSeparator = '.';
    settings.SetShortDate("d.M.yyyy");
    EXPECT_EQ(Outcome(Id::DateValue, "12.11.26"), "Date 12.11.2026");
    EXPECT_EQ(Outcome(Id::DateValue, "24.12.2026 8.15"), "Date 24.12.2026");
}

TEST_F(DateBuiltins, ReadDatesAndTakeThemApart) {
    EXPECT_EQ(Outcome(Id::DateValue, "12/31/1999 18:00"), "Date 12/31/99");
    // This moment lies before day 0, which is 12/30/1899, and its serial is -1.75. Dropping the
    // fraction gives -1, the right day, where rounding down would give 12/28.
    EXPECT_EQ(Outcome(Id::DateValue, "12/29/1899 18:00"), "Date 12/29/1899");
    for (const char* text : {"x", "", " ", "10:"}) EXPECT_EQ(Outcome(Id::DateValue, text), "error 5") << text;
    EXPECT_EQ(Outcome(Id::DateValue, "18:00"), "Date 12:00:00 AM");
    EXPECT_EQ(Outcome(Id::TimeValue, "1:30 pm"), "Date 1:30:00 PM");
    EXPECT_EQ(Outcome(Id::TimeValue, "12/29/1899 18:00"), "Date 6:00:00 PM");

    struct Case {
        Id id;
        Value date;
        const char* outcome;
    };
    // Serials count days from 12/30/1899, a Saturday, so 0 is weekday 7 and an Empty value is day
    // 30 of 1899. Currency is scaled by 10000: 15000 is 1.5, whose whole part is 12/31/1899.
    // Serial 61 is March 1, as 1900 has no February 29.
    const Case cases[] = {
        {Id::Weekday, 0, "Integer 7"},
        {Id::Weekday, 1, "Integer 1"},
        {Id::Day, Value::Null(), "Null"},
        {Id::Day, {}, "Integer 30"},
        {Id::Year, {}, "Integer 1899"},
        {Id::Year, "36526", "Integer 2000"},
        {Id::Year, "12/31/1999", "Integer 1999"},
        {Id::Year, "x", "error 13"},
        {Id::Day, Value::Currency(15000), "Integer 31"},
        {Id::Month, Value::Date(61), "Integer 3"},
        {Id::Hour, 0.75, "Integer 18"},
        {Id::Minute, 0.75f, "Integer 0"},
        {Id::Second, Value::Date(-1.5), "Integer 0"},
    };
    for (const Case& row : cases) {
        const ORX_VARIANT& date = row.date;
        EXPECT_EQ(Outcome(row.id, date), row.outcome) << builtinRow(row.id).name << " type " << date.type;
    }
}

TEST_F(DateBuiltins, SetTheClock) {
    Call<void>(Id::SetDate, "12-31-05");
    // Unlike DateSerial, SetDate puts a short year such as 05 in the 1900s.
    EXPECT_EQ(TextOf(Id::Date), "12-31-1905");
    Call<void>(Id::SetDate, "11/30/2005");
    EXPECT_EQ(TextOf(Id::Date), "11-30-2005");
    Call<void>(Id::SetTime, "12:30");
    EXPECT_EQ(TextOf(Id::Time), "12:30:00");
    Call<void>(Id::SetTimeVariant, Value("1:02:03 pm"));
    // Serial 2 is 1/1/1900. Setting the date after the time shows that the time of day survives
    // it.
    Call<void>(Id::SetDateVariant, Value::Date(2));
    EXPECT_EQ(Outcome(Id::Now), "Date 1/1/00 1:02:03 PM");

    for (const char* date : {"12.31.2005", "13-01-2005", "1-1-2005", "12-32-05", ""}) {
        EXPECT_EQ(ErrorOf([&] { Call<void>(Id::SetDate, date); }), 5) << date;
    }
    for (const char* time : {"1230", "25", "12:61", "12-30"}) {
        EXPECT_EQ(ErrorOf([&] { Call<void>(Id::SetTime, time); }), 5) << time;
    }
    EXPECT_EQ(ErrorOf([&] { Call<void>(Id::SetDateVariant, Value("x")); }), 13);
    EXPECT_EQ(ErrorOf([&] { Call<void>(Id::SetDateVariant, Value(5)); }), 13);
    // From here the clock itself refuses, and its answer decides between errors 70 and 5.
    clock.answer = platform::ClockAnswer::notPermitted;
    EXPECT_EQ(ErrorOf([&] { Call<void>(Id::SetTime, "12"); }), 70);
    clock.answer = platform::ClockAnswer::noSuchTime;
    EXPECT_EQ(ErrorOf([&] { Call<void>(Id::SetTime, "24"); }), 5);
}
