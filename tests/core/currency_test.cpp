#include "core/values/currency.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>

#include "core/errors/error.h"

namespace {

constexpr ORX_CURRENCY largest = std::numeric_limits<ORX_CURRENCY>::max();
constexpr ORX_CURRENCY smallest = std::numeric_limits<ORX_CURRENCY>::min();

int ErrorOf(const std::function<void()>& operation) {
    try {
        operation();
    } catch (const orxError& error) {
        return error.code;
    }
    return 0;
}

}  // namespace

TEST(Currency, RoundsHalvesToTheEvenNeighbour) {
    EXPECT_EQ(orxCurrencyToInteger(25000), 2);
    EXPECT_EQ(orxCurrencyToInteger(35000), 4);
    EXPECT_EQ(orxCurrencyToLong(-25000), -2);
    EXPECT_EQ(orxCurrencyToLong(-25001), -3);
    EXPECT_EQ(orxDoubleToCurrency(0.03125), 312);
    EXPECT_EQ(orxDoubleToCurrency(1e-5), 0);
    EXPECT_EQ(orxCurrencyMultiply(15000, 1), 2);
    EXPECT_EQ(orxCurrencyMultiply(25000, 1), 2);
    EXPECT_EQ(orxCurrencyMultiply(-25001, 1), -3);
}

TEST(Currency, KeepsEveryDigit) {
    EXPECT_EQ(orxCurrencyMultiply(largest, 10000), largest);
    EXPECT_EQ(orxCurrencyMultiply(smallest, 10000), smallest);
    EXPECT_EQ(orxCurrencyAdd(smallest, largest), -1);
    EXPECT_EQ(orxCurrencyToDouble(12345), 1.2345);
    EXPECT_EQ(orxCurrencyToSingle(-2500), -0.25f);
}

TEST(Currency, FindsWholeAmounts) {
    EXPECT_EQ(orxCurrencyInt(25000), 20000);
    EXPECT_EQ(orxCurrencyInt(-25000), -30000);
    EXPECT_EQ(orxCurrencyInt(-20000), -20000);
    EXPECT_EQ(orxCurrencyFix(-25000), -20000);
    EXPECT_EQ(orxCurrencyFix(smallest), -9223372036854770000);
    EXPECT_EQ(orxCurrencyInt(-9223372036854770000), -9223372036854770000);
}

TEST(Currency, RaisesOverflow) {
    const std::function<void()> operations[] = {
        [] { orxCurrencyMultiply(largest, 20000); },  // by two
        [] { orxCurrencyAdd(largest, 1); },
        [] { orxCurrencySubtract(smallest, 1); },
        [] { orxCurrencyNegate(smallest); },
        [] { orxCurrencyInt(smallest); },
        [] { orxCurrencyToInteger(327675000); },
        [] { orxCurrencyToLong(21474836475000); },
        [] { orxDoubleToCurrency(1e15); },
        [] { orxDoubleToCurrency(std::numeric_limits<double>::quiet_NaN()); },
    };
    for (const auto& operation : operations) EXPECT_EQ(ErrorOf(operation), 6);
}
