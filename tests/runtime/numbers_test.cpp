/*
 * Tests the number functions directly, without an instance or builtin ids: reading and writing
 * numbers as text, the random generator, the financial formulas and the typing of input fields.
 * Where a function may throw, outcomeOf runs it and returns a value and an error number, so one
 * table can hold good and failing calls. The random test is one long sequence in which each
 * expectation depends on the calls before it.
 */
#include <gtest/gtest.h>

#include <functional>
#include <string>

#include "core/errors/error.h"
#include "core/values/random.h"
#include "fixed_clock.h"
#include "runtime/numbers/finance.h"
#include "runtime/numbers/input_field.h"
#include "runtime/numbers/radix_text.h"
#include "value.h"

namespace {

// Stands for "no value": a failing call yields it, and the rows with an error expect it.
constexpr double unknown = -12345;

// The value, or the number of the error instead.
struct Outcome {
    double value = unknown;
    int error = 0;
};

Outcome outcomeOf(const std::function<double()>& function) {
    try {
        return {function(), 0};
    } catch (const orxError& error) {
        return {unknown, error.code};
    }
}

}  // namespace

// Blanks and tabs are skipped even inside a number, and reading stops at the first character that
// does not fit. Hex and octal text of a 16-bit pattern is signed, so &HFFFF is -1, but the leading
// zero in &H0FFFF makes it 65535. Full 32-bit patterns are signed as well, and anything longer
// gives error 6.
TEST(Numbers, ValReadsWhatTheTextBeginsWith) {
    struct Case {
        const char* text;
        double value;
        int error = 0;
    };
    const Case cases[] = {
        {" 1 2 3abc", 123},
        {"\t-1.5 e 1 x", -15},
        {"1,5", 1},
        {"1D2", 100},
        {"", 0},
        {"abc", 0},
        {"inf", 0},
        {"&HFFFF", -1},
        {"&h10000", 65536},
        {"&H0FFFF", 65535},
        {"&HFFFFFFFF", -1},
        {"&H 7F FG", 0x7ff},
        {"&H", 0},
        {"&H123456789", unknown, 6},
        {"&O7", 7},
        {"&O177777", -1},
        {"&O200000", 65536},
        {"&o37777777777", -1},
        {"&O40000000000", unknown, 6},
        {"&X1", 0},
        {"&", 0},
        {"1e999", unknown, 6},
        {"11111111112222222222333333333344444444445", 1.111111111222222222233333333334444444444e39},
    };
    for (const Case& row : cases) {
        Outcome outcome = outcomeOf([&] { return valOf(row.text); });
        EXPECT_EQ(outcome.value, row.value) << row.text;
        EXPECT_EQ(outcome.error, row.error) << row.text;
    }
}

TEST(Numbers, HexAndOctShowThePattern) {
    EXPECT_STREQ(hexText(0xffffffff).Text(), "FFFFFFFF");
    EXPECT_STREQ(hexText(0).Text(), "0");
    EXPECT_STREQ(octText(0xffffffff).Text(), "37777777777");
}

TEST(Numbers, RandomNumbersFollowTheirSeed) {
    Random random;
    // Every seed is the one before times 16807, modulo 2147483647, starting from 1. Held as
    // doubles, the seeds are exact until the cast rounds them to float.
    for (double seed : {16807, 282475249, 1622650073, 984943658}) {
        EXPECT_EQ(random.Next(), static_cast<float>(seed) / 2147483648.0f);
    }
    float last = random.NextFor(0);  // the first argument ever: a new number
    EXPECT_EQ(last, 1144108930 / 2147483648.0f);
    EXPECT_EQ(random.NextFor(0), last);
    EXPECT_NE(random.NextFor(1), last);
    // A negative argument reseeds, so the same argument repeats the same number. For -1 the
    // product is -16807, which modulo 2147483647 is 2147466840.
    EXPECT_EQ(random.NextFor(-1), 2147466840 / 2147483648.0f);
    EXPECT_EQ(random.NextFor(-1), 2147466840 / 2147483648.0f);

    random.Seed(0x40a00000);  // the bits of 5.0!
    // Seeding leaves the remembered last number alone, so an argument of 0 still repeats it.
    EXPECT_EQ(random.NextFor(0), 2147466840 / 2147483648.0f);
    EXPECT_NEAR(random.Next(), 0.243169, 1e-6);
    // 2147483646 / 2147483648 would round to 1.0f, yet a random number must stay below 1.
    EXPECT_LT(random.NextFor(-1407677000), 1);  // the highest seed follows
}

TEST(Numbers, Finance) {
    constexpr double month = 0.1 / 12;
    // The 110 discounted by 10% is exactly 100, so the net value at 0.1 is zero and the internal
    // rate is 0.1.
    const double flows[] = {-100, 110};
    const double gains[] = {100, 100};
    // Without both a payment and a receipt there is no rate to find.
    const double none[] = {0, 0};
    struct Case {
        const char* call;
        std::function<double()> function;
        double value;
        int error = 0;
    };
// Fills the first two members of a Case: the source text of the call for the failure message, and
// a lambda that delays the call until outcomeOf can catch its error.
#define CALL(call) #call, [&]() -> double { return call; }
    // A rate of zero takes plain division, 100 / 10 giving -10. With a rate of 1 over 2000 periods
    // the power overflows, yet the payment still has its limit: the payment due at the start is
    // -100 / 2 = -50, while futureValue reports error 5. Interest in the first period is 0 when
    // payments are due at the start. Sum of years gives 900 * 5 / 15 = 300 for the first of five
    // years.
    const Case cases[] = {
        {CALL(periodicPayment(month, 360, 100000, 0, false)), -877.57157},
        {CALL(periodicPayment(month, 360, 100000, 0, true)), -870.31891},
        {CALL(periodicPayment(0, 10, 100, 0, false)), -10},
        {CALL(periodicPayment(0.1, 0, 100, 0, false)), unknown, 5},
        {CALL(periodicPayment(1, 2000, 100, 0, true)), -50},
        {CALL(periodicPayment(-1, 10, 100, 50, false)), -50},
        {CALL(periodicPayment(-1, 10, 100, 0, true)), unknown, 6},
        {CALL(periodicPayment(-3, 0.5, 100, 0, false)), 0},
        {CALL(interestPayment(month, 1, 36, 8000, 0, false)), -66.66667},
        {CALL(interestPayment(month, 1, 36, 8000, 0, true)), 0},
        {CALL(interestPayment(month, 0, 36, 8000, 0, false)), unknown, 5},
        {CALL(interestPayment(month, 37, 36, 8000, 0, false)), unknown, 5},
        {CALL(interestPayment(-1, 1, 36, 8000, 100, false)), unknown, 11},
        {CALL(principalPayment(month, 1, 36, 8000, 0, false)), -191.47083},
        {CALL(principalPayment(month, 36, 36, 8000, 0, false)), -256.00413},
        {CALL(principalPayment(0, 1e15, 1e15, 1e15, 0, false)), -1},
        {CALL(futureValue(0, 10, -100, 0, false)), 1000},
        {CALL(futureValue(-1, 10, -100, 5, false)), 0},
        {CALL(futureValue(0.01, 12, -100, 0, true)), 1280.93280},
        {CALL(futureValue(1, 2000, -100, 0, false)), unknown, 5},
        {CALL(presentValue(0.01, 12, -100, 0, false)), 1125.50775},
        {CALL(presentValue(1, 2000, -100, 0, true)), 200},
        {CALL(presentValue(-1, 10, -100, 0, false)), unknown, 11},
        {CALL(presentValue(0, 1e200, -1e200, 0, false)), unknown, 6},
        {CALL(netPresentValue(0.1, flows)), 0},
        {CALL(netPresentValue(0.1, gains)), 173.55372},
        {CALL(netPresentValue(-1, gains)), unknown, 5},
        {CALL(internalRate(flows, 0.5)), 0.1},
        {CALL(internalRate(flows, -1)), unknown, 5},
        {CALL(internalRate(none, 0.1)), unknown, 5},
        {CALL(internalRate({}, 0.1)), unknown, 5},
        {CALL(interestRate(360, -877.57157, 100000, 0, false, 0)), 0.00833333},
        {CALL(interestRate(360, -870.31891, 100000, 0, true, 0.01)), 0.00833333},
        {CALL(interestRate(10, -100, 0, 0, false, 0.1)), unknown, 5},
        {CALL(interestRate(1, 0, 1e-9, 1, false, 0.1)), unknown, 5},               // too flat to search
        {CALL(interestRate(286, -9754.054, 100000, 0, false, 10.4)), unknown, 5},  // too steep
        {CALL(periodCount(0, -10, 100, 15, 0)), 12},                               // 11.5
        {CALL(periodCount(0.01, -100, 1000, 0, 0)), 11},
        {CALL(periodCount(0.01, -100, 1000, 0, -1)), unknown, 5},
        {CALL(periodCount(0, -0.001, 1000, 0, 0)), unknown, 6},
        {CALL(periodCount(0, 0, 1000, 0, 0)), unknown, 11},
        {CALL(straightLine(1000, 100, 5)), 180},
        {CALL(straightLine(1000, 100, 0)), unknown, 11},
        {CALL(decliningBalance(1000, 100, 5, 1, 0)), 400},
        {CALL(decliningBalance(1000, 100, 5, 5, 0)), 29.6},  // 129.6 down to 100
        {CALL(decliningBalance(1000, 100, 5, 0, 0)), 0},
        {CALL(decliningBalance(1000, 100, 5, 6, 0)), unknown, 5},
        {CALL(sumOfYears(1000, 100, 5, 1)), 300},
        {CALL(sumOfYears(1000, 100, 0, 0)), unknown, 5},
    };
#undef CALL
    for (const Case& row : cases) {
        Outcome outcome = outcomeOf(row.function);
        // The expected values are written to about five decimals, hence the tolerance; for errors
        // both sides are the same unknown.
        EXPECT_NEAR(outcome.value, row.value, 1e-5) << row.call;
        EXPECT_EQ(outcome.error, row.error) << row.call;
    }
}

// Whole numbers become Integer, Long or Double, whichever fits first, and 15E2 counts as whole.
// With a point, up to four decimals give Currency, while more decimals, an exponent or too large a
// value give Double. A type character at the end forces its type, and if the number does not fit,
// the whole field stays a String, as "40000%" does. Between # signs, a date is recognised here
// only with the year first.
TEST(Numbers, InputFieldsBecomeTheNarrowestType) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "Empty"},
        {"#NULL#", "Null"},
        {"#1999-12-31 10:20:30#", "Date 12/31/99 10:20:30 AM"},
        {"#", "String #"},
        {"#12/31/1999#", "String #12/31/1999#"},
        {"12", "Integer 12"},
        {"-32769", "Long -32769"},
        {"3000000000", "Double 3000000000"},
        {"15E-1", "Double 1.5"},
        {"15E2", "Integer 1500"},
        {"1.25", "Currency 1.25"},
        {"-1.5", "Currency -1.5"},
        {"1.23456", "Double 1.23456"},
        {"1.5E3", "Double 1500"},
        {"99999999999999999.5", "Double 1E+17"},
        {"12%", "Integer 12"},
        {"12.5%", "String 12.5%"},
        {"40000%", "String 40000%"},
        {"12&", "Long 12"},
        {"1.5!", "Single 1.5"},
        {"1e39!", "String 1e39!"},
        {"1.5#", "Double 1.5"},
        {"1.5@", "Currency 1.5"},
        {"%", "String %"},
        {"&", "String &"},
        {"abc", "String abc"},
        {"a.b", "String a.b"},
    };
    FixedClock clock;
    International settings;
    ValueTextRules rules{settings, false, {}};
    // describe puts the type name before the value, so each comparison checks both.
    for (auto [field, value] : cases)
        EXPECT_EQ(describe(inputToVariant(field, rules), rules), value) << field;
}
