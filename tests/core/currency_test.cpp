/*
 * Checks currency arithmetic on 64-bit integers that count ten-thousandths, so 12345 stands for
 * 1.2345. Results are compared as raw integers, which shows the last digit exactly. Failures
 * arrive as orxError, and errorOf turns them into codes for the overflow table.
 */
#include "core/values/currency.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>

#include "core/errors/error.h"

namespace {

constexpr ORX_CURRENCY largest = std::numeric_limits<ORX_CURRENCY>::max();
constexpr ORX_CURRENCY smallest = std::numeric_limits<ORX_CURRENCY>::min();

// Gives 0 when nothing was raised; an exception of another type passes through and fails the test.
int errorOf(const std::function<void()>& operation) {
    try {
        operation();
    } catch (const orxError& error) {
        return error.code;
    }
    return 0;
}

}  // namespace

// 25000 is 2.5 and becomes 2, 35000 is 3.5 and becomes 4, but -2.5001 is past the half and becomes
// -3. Products round likewise: 15000 times 1 is 1.5 units, hence 2.
TEST(Currency, RoundsHalvesToTheEvenNeighbour) {
    EXPECT_EQ(currencyToInteger(25000), 2);
    EXPECT_EQ(currencyToInteger(35000), 4);
    EXPECT_EQ(currencyToLong(-25000), -2);
    EXPECT_EQ(currencyToLong(-25001), -3);
    EXPECT_EQ(doubleToCurrency(0.03125), 312);
    EXPECT_EQ(doubleToCurrency(1e-5), 0);
    EXPECT_EQ(currencyMultiply(15000, 1), 2);
    EXPECT_EQ(currencyMultiply(25000, 1), 2);
    EXPECT_EQ(currencyMultiply(-25001, 1), -3);
}

TEST(Currency, KeepsEveryDigit) {
    // 10000 is the amount one. The raw product doesn't fit 64 bits before it is scaled back, so
    // the multiplication needs a wider intermediate.
    EXPECT_EQ(currencyMultiply(largest, 10000), largest);
    EXPECT_EQ(currencyMultiply(smallest, 10000), smallest);
    EXPECT_EQ(currencyAdd(smallest, largest), -1);
    EXPECT_EQ(currencyToDouble(12345), 1.2345);
    EXPECT_EQ(currencyToSingle(-2500), -0.25f);
}

// Int goes down and Fix toward zero. They part at the smallest amount, -922337203685477.5808: Fix
// finds a whole amount in range, Int would need one below it.
TEST(Currency, FindsWholeAmounts) {
    EXPECT_EQ(currencyInt(25000), 20000);
    EXPECT_EQ(currencyInt(-25000), -30000);
    EXPECT_EQ(currencyInt(-20000), -20000);
    EXPECT_EQ(currencyFix(-25000), -20000);
    EXPECT_EQ(currencyFix(smallest), -9223372036854770000);
    EXPECT_EQ(currencyInt(-9223372036854770000), -9223372036854770000);
}

// The conversions fail only after rounding: 327675000 is 32767.5, which goes to 32768. For 1e15
// the scaled value 1e19 is beyond the 64-bit range.
TEST(Currency, RaisesOverflow) {
    const std::function<void()> operations[] = {
        [] { currencyMultiply(largest, 20000); },  // by two
        [] { currencyAdd(largest, 1); },
        [] { currencySubtract(smallest, 1); },
        [] { currencyNegate(smallest); },
        [] { currencyInt(smallest); },
        [] { currencyToInteger(327675000); },
        [] { currencyToLong(21474836475000); },
        [] { doubleToCurrency(1e15); },
        [] { doubleToCurrency(std::numeric_limits<double>::quiet_NaN()); },
    };
    for (const auto& operation : operations) EXPECT_EQ(errorOf(operation), 6);
}
