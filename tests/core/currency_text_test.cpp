/*
 * Checks how currency amounts are written as text and read back by four readers of differing
 * strictness. The readers return 0 or an error code and store the amount through their last
 * argument. parseCurrency goes by the currency formats of the settings, textToCurrency takes signs
 * and grouping commas, parseCurrencyField stops at a comma, and shownTextToCurrency goes by the
 * separators of the settings.
 */
#include "core/values/currency_text.h"

#include <gtest/gtest.h>

#include <limits>

#include "core/values/international.h"

namespace {

constexpr ORX_CURRENCY largest = std::numeric_limits<ORX_CURRENCY>::max();
constexpr ORX_CURRENCY smallest = std::numeric_limits<ORX_CURRENCY>::min();

}  // namespace

// Zeros at the end are dropped, and so is a zero before the decimal sign: 1 is .0001 and 10050 is
// 1.005.
TEST(CurrencyText, WritesAmounts) {
    struct Case {
        ORX_CURRENCY value;
        const char* text;
    };
    const Case cases[] = {
        {0, "0"},
        {15000, "1.5"},
        {1, ".0001"},
        {-2500, "-.25"},
        {1000000, "100"},
        {10050, "1.005"},
        {smallest, "-922337203685477.5808"},
        {largest, "922337203685477.5807"},
    };
    for (const Case& row : cases) EXPECT_STREQ(currencyToText(row.value, '.').Text(), row.text);
    EXPECT_STREQ(currencyToText(15000, ',').Text(), "1,5");
}

TEST(CurrencyText, ReadsAmounts) {
    struct Case {
        const char* text;
        int format;
        int negativeFormat;
        int error;
        ORX_CURRENCY value;
    };
    const Case cases[] = {
        {"", 0, 0, 0, 0},
        {"12.34565", 0, 0, 0, 123457},
        {"12.34564", 0, 0, 0, 123456},
        {"  $12.5  ", 0, 0, 0, 125000},
        {"12.5 $", 0, 0, -2000, 0},
        {"12.5 $", 3, 0, 0, 125000},
        {"(12.5)", 0, 0, 0, -125000},
        {"($12.5)", 0, 0, 0, -125000},
        {"(12.5", 0, 0, -2000, 0},
        {"12.5-", 0, 3, 0, -125000},
        {"$-12.5", 2, 12, 0, -125000},
        {"-$12.5", 0, 1, 0, -125000},
        {"-12.5", 0, 0, -2000, 0},
        {"1,234", 0, 0, 0, 10000},
        {"12x", 0, 0, -2000, 0},
        {"99999999999999999999", 0, 0, 6, 0},
        {"922337203685477.5807", 0, 0, 0, largest},
        {"922337203685477.5808", 0, 0, 6, 0},
        {"922337203685477.58075", 0, 0, 6, 0},
        {"(922337203685477.5808)", 0, 0, 0, smallest},
    };
    for (const Case& row : cases) {
        International settings;
        settings.currencyFormat = row.format;
        settings.negativeCurrencyFormat = row.negativeFormat;
        // Starts at 7 so that rows with an error prove that a failed read stores 0.
        ORX_CURRENCY value = 7;
        EXPECT_EQ(parseCurrency(row.text, settings, value), row.error) << row.text;
        EXPECT_EQ(value, row.value) << row.text;
    }
}

// Here commas group digits, so 1,234 is the amount 1234. One sign is allowed, either a plus or
// minus in front or a pair of parentheses, hence -(5) and +(5) both fail.
TEST(CurrencyText, ConversionsKnowSignsAndGrouping) {
    struct Case {
        const char* text;
        int error;
        ORX_CURRENCY value;
    };
    const Case cases[] = {
        {"1,234", 0, 12340000}, {" -1,234,567.5 ", 0, -12345675000},
        {"-$12.5", 0, -125000}, {"-922337203685477.5808", 0, smallest},
        {"1.5,7", -2000, 0},    {"1,", -2000, 0},
        {"--5", -2000, 0},      {"-(5)", -2000, 0},
        {"five", -2000, 0},     {"+250.25", 0, 2502500},
        {"+$5", 0, 50000},      {"+-5", -2000, 0},
        {"+(5)", -2000, 0},     {"+", -2000, 0},
    };
    International settings;
    for (const Case& row : cases) {
        ORX_CURRENCY value = 7;
        EXPECT_EQ(textToCurrency(row.text, settings, value), row.error) << row.text;
        EXPECT_EQ(value, row.value) << row.text;
    }

    ORX_CURRENCY value = 0;
    // The comma ends the field without an error, unlike in textToCurrency, which refuses 1.5,7.
    EXPECT_EQ(parseCurrencyField("-12.5,7", settings, value), 0);
    EXPECT_EQ(value, -125000);

    // These separators have no effect on textToCurrency: 1.234 is still 12340 units, and 1,5 is
    // still refused.
    settings.thousandsSeparator = '.';
    settings.decimalSeparator = ',';
    EXPECT_EQ(textToCurrency("1.234", settings, value), 0);
    EXPECT_EQ(value, 12340);
    EXPECT_EQ(textToCurrency("1,5", settings, value), -2000);

    // The symbol itself has a period, which must not be taken for a separator.
    settings.currencySymbol = "kr.";
    // A period followed by a single digit can't be grouping, so 1.5 passes as a decimal number,
    // while 1.234,5 is 1234.5.
    const std::pair<const char*, ORX_CURRENCY> shown[] = {{"1,5", 15000},
                                                          {"1.5", 15000},
                                                          {"1.234,5", 12345000},
                                                          {"(kr.1.234.567,25)", -12345672500},
                                                          {"-kr. 1.234.567", -12345670000}};
    for (auto [text, amount] : shown) {
        EXPECT_EQ(shownTextToCurrency(text, settings, value), 0) << text;
        EXPECT_EQ(value, amount) << text;
    }
    // Refused for a second decimal sign, a grouping sign after the decimals, groups that aren't
    // three digits long, or a separator in front. The date fails because 03 is too short for a
    // group.
    for (const char* text : {"1,5,5", "1,234.5", "1.,5x", "14.03.2026", "1.234.5", ".123.456"})
        EXPECT_NE(shownTextToCurrency(text, settings, value), 0) << text;
}
