/*
 * Checks the conversions between numbers and text in both directions, mostly by tables of edge
 * cases. Writing takes the number of significant digits and the decimal character; reading returns
 * an error code and hands the value back through a reference. The last test covers the separate
 * question of whether a text is a whole number.
 */
#include "core/values/number_text.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <string>

TEST(NumberText, WritesNumbers) {
    struct Case {
        double value;
        int digits;
        const char* text;
    };
    constexpr double infinity = std::numeric_limits<double>::infinity();
    // Plain notation is used while the digits fit: 1e14 has 15 digits and is written out, 1e15
    // would need 16 and gets an exponent. Small numbers count their decimals likewise, so 1e-15 is
    // plain and 1.5e-16 is not. Rounding comes first: 9999999.6 at 7 digits becomes 10000000,
    // which is too long.
    const Case cases[] = {
        {0, 15, "0"},
        {-0.0, 15, "0"},
        {0.5, 15, ".5"},
        {-0.5, 15, "-.5"},
        {0.05, 15, ".05"},
        {0.1, 15, ".1"},
        {100, 15, "100"},
        {-32768, 7, "-32768"},
        {1234.5678, 15, "1234.5678"},
        {1e14, 15, "100000000000000"},
        {1e15, 15, "1E+15"},
        {1e20, 15, "1E+20"},
        {1.23456789012345678e17, 15, "1.23456789012346E+17"},
        {1.2345678901234e-5, 15, "1.2345678901234E-5"},
        {1.5e-16, 15, "1.5E-16"},
        {1e-15, 15, ".000000000000001"},
        {1e7f, 7, "1E+7"},
        {16807 / 2147483648.0f, 7, "7.826369E-6"},
        {0.1f, 7, ".1"},
        {9999999.6, 7, "1E+7"},
        {1234567890123445, 15, "1.23456789012345E+15"},  // an exact half goes up
        {std::numeric_limits<double>::max(), 15, "1.79769313486232E+308"},
        {-std::numeric_limits<double>::denorm_min(), 15, "-4.94065645841247E-324"},
        {infinity, 15, "INF"},
        {-infinity, 15, "-INF"},
    };
    for (const Case& row : cases) {
        EXPECT_EQ(std::string(doubleToText(row.value, row.digits, '.')), row.text);
    }
    EXPECT_STREQ(doubleToText(-1.5, 15, ',').Text(), "-1,5");
    // A space takes the place of the plus sign; a negative number gets no space.
    EXPECT_STREQ(signedNumberText(1.5, 15, ',').Text(), " 1,5");
    EXPECT_STREQ(signedNumberText(-1.5, 15, '.').Text(), "-1.5");
}

TEST(NumberText, ReadsNumbers) {
    struct Case {
        const char* text;
        int error;
        double value;
    };
    // Error 13 means malformed and 6 too large, while too small quietly gives 0. The exponent is
    // judged together with the digits: 0.0001e320 is 1e316 and overflows. An empty text is zero,
    // but one of blanks is an error.
    const Case cases[] = {
        {"", 0, 0},
        {"  -12.5e+3  ", 0, -12500},
        {"1D2", 0, 100},
        {"1d-2", 0, 0.01},
        {".", 0, 0},
        {"5.", 0, 5},
        {"+.5", 0, 0.5},
        {"5. ", 13, 0},
        {"5.e3", 13, 0},
        {"  ", 13, 0},
        {"1.2.3", 13, 0},
        {"--1", 13, 0},
        {"1e", 13, 0},
        {"e5", 13, 0},
        {"1,5", 13, 0},
        {"12abc", 13, 0},
        {"inf", 13, 0},
        {"0x10", 13, 0},
        {"4.9406564584124654e-324", 0, std::numeric_limits<double>::denorm_min()},
        {"1e-99999999999999999999", 0, 0},
        {"0.000001e-320", 0, 0},
        {"1e309", 6, 0},
        {"-1D99999999999999999999", 6, 0},
        {"0.0001e320", 6, 0},
    };
    for (const Case& row : cases) {
        double value = 0;
        EXPECT_EQ(textToDouble(row.text, value), row.error) << row.text;
        EXPECT_EQ(value, row.value) << row.text;
    }

    double value = 0;
    // Returns the count of characters used. An exponent without digits is left unread, so just
    // "-1.5" counts.
    EXPECT_EQ(readDecimal("-1.5e+x", value), 4u);
    EXPECT_EQ(value, -1.5);
    EXPECT_EQ(readDecimal("-x", value), 0u);
    // Replaces the -1.5 left by the previous call, so a failed read does set the value.
    EXPECT_EQ(value, 0);
}

TEST(NumberText, TellsWholeNumbers) {
    for (const char* text : {" -12 ", "+7", "", " "}) EXPECT_TRUE(isIntegerText(text)) << text;
    // A fraction, an inner blank, a second sign or an exponent rules a text out, even where the
    // value is whole, as in 1e3.
    for (const char* text : {"1.5", "1 2", "+-1", "1e3"}) EXPECT_FALSE(isIntegerText(text)) << text;
}
