/*
 * Checks the arithmetic templates at the edges of their types, with tables of expressions. Each
 * row holds the text of an expression, a function that computes it and either the value or the
 * error code expected. The work is done by check, which calls the functions one by one, so a
 * raised orxError ends its own row and not the table.
 */
#include "core/values/arithmetic.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>

using namespace arithmetic;

namespace {

constexpr int16_t smallestInteger = std::numeric_limits<int16_t>::min();
constexpr int32_t smallestLong = std::numeric_limits<int32_t>::min();
constexpr int32_t largestLong = std::numeric_limits<int32_t>::max();
constexpr double infinity = std::numeric_limits<double>::infinity();
const double notANumber = std::numeric_limits<double>::quiet_NaN();

// With an error other than 0 the expected value is a mere filler, since a call that throws never
// reaches the comparison.
struct Case {
    const char* expression;
    std::function<double()> compute;
    double expected;
    int error = 0;
};

// The second expectation catches a row that should have raised an error but returned a value, even
// one equal to the filler 0.
void check(const std::vector<Case>& cases) {
    for (const Case& c : cases) {
        SCOPED_TRACE(c.expression);
        try {
            EXPECT_EQ(c.compute(), c.expected);
            EXPECT_EQ(c.error, 0);
        } catch (const orxError& error) {
            EXPECT_EQ(error.code, c.error);
        }
    }
}

}  // namespace

// Fills the first two members of a Case. The lambda captures nothing, so an expression can use
// constants of the namespace but no locals, and a comma in it has to stand inside parentheses.
#define COMPUTE(expression) #expression, [] { return double(expression); }

// 200 * 200 is 40000, beyond 32767, while 65536 * -32768 is exactly the smallest long and fits.
// Division cuts toward zero, so -7 / 2 is -3, and the remainder has the sign of the dividend. The
// smallest value has no positive counterpart: dividing it by -1 raises 6, yet its remainder is 0,
// which plain C++ leaves undefined.
TEST(Arithmetic, WholeNumbers) {
    check({
        {COMPUTE(add<int16_t>(32767, 1)), 0, 6},
        {COMPUTE(add<int32_t>(largestLong, 1)), 0, 6},
        {COMPUTE(subtract<int16_t>(smallestInteger, 1)), 0, 6},
        {COMPUTE(multiply<int16_t>(200, 200)), 0, 6},
        {COMPUTE(multiply<int32_t>(65536, -32768)), smallestLong},
        {COMPUTE(multiply<int32_t>(smallestLong, -1)), 0, 6},
        {COMPUTE(negate(smallestInteger)), 0, 6},
        {COMPUTE(divide<int32_t>(-7, 2)), -3},
        {COMPUTE(divide<int32_t>(7, 0)), 0, 11},
        {COMPUTE(divide<int16_t>(smallestInteger, -1)), 0, 6},
        {COMPUTE(divide<int32_t>(smallestLong, -1)), 0, 6},
        {COMPUTE(divide<int32_t>(smallestLong, 1)), smallestLong},
        {COMPUTE(modulo<int16_t>(7, -2)), 1},
        {COMPUTE(modulo<int16_t>(-7, 2)), -1},
        {COMPUTE(modulo<int32_t>(smallestLong, -1)), 0},
        {COMPUTE(modulo<int32_t>(7, 0)), 0, 11},
        {COMPUTE(bitImp<int16_t>(-1, 0)), 0},
        {COMPUTE(bitEqv<int16_t>(0, 0)), -1},
    });
}

// An infinity that arises from finite operands is an error, but one passed in goes through add and
// negate. Comparisons refuse both infinity and NaN. Note that 0 / 0 raises 6 and not 11, and that
// power(infinity, 0) is infinity where std::pow gives 1.
TEST(Arithmetic, FloatingPointNumbers) {
    check({
        {COMPUTE(divide<double>(1, 0)), 0, 11},
        {COMPUTE(divide<float>(-1, 0)), 0, 11},
        {COMPUTE(divide<double>(0, 0)), 0, 6},
        {COMPUTE(multiply<double>(1e308, 10)), 0, 6},
        {COMPUTE(multiply<float>(3e38f, -10)), 0, 6},
        {COMPUTE(divide<double>(1e-308, 1e20)), 0},
        {COMPUTE(add<double>(infinity, 1)), infinity},
        {COMPUTE(subtract<double>(infinity, infinity)), 0, 6},
        {COMPUTE(std::isnan(multiply<double>(notANumber, 2))), 1},
        {COMPUTE(less<double>(1, infinity)), 0, 6},
        {COMPUTE(notEqual<double>(notANumber, 1)), 0, 6},
        {COMPUTE(negate(infinity)), -infinity},
        {COMPUTE(power(0, 0)), 1},
        {COMPUTE(power(0, -1)), 0, 5},
        {COMPUTE(power(-8, 1.0 / 3)), 0, 5},
        {COMPUTE(power(-2, 3)), -8},
        {COMPUTE(power(10, 309)), 0, 6},
        {COMPUTE(power(-10, 309)), 0, 6},
        {COMPUTE(power(infinity, 0)), infinity},
    });
}

// Halves go to the even neighbour before the range is checked: 32767.5 becomes 32768 and fails,
// while -32768.5 becomes -32768 and fits. 16777217 is 2^24 + 1, which a float can't hold.
TEST(Arithmetic, Conversions) {
    check({
        {COMPUTE(roundTo<int16_t>(2.5)), 2},
        {COMPUTE(roundTo<int16_t>(3.5)), 4},
        {COMPUTE(roundTo<int16_t>(-2.5)), -2},
        {COMPUTE(roundTo<int16_t>(32767.4)), 32767},
        {COMPUTE(roundTo<int16_t>(32767.5)), 0, 6},
        {COMPUTE(roundTo<int16_t>(-32768.5)), -32768},
        {COMPUTE(roundTo<int16_t>(-32768.6)), 0, 6},
        {COMPUTE(roundTo<int32_t>(2147483647.5)), 0, 6},
        {COMPUTE(roundTo<int32_t>(notANumber)), 0, 6},
        {COMPUTE(roundTo<int32_t>(-infinity)), 0, 6},
        {COMPUTE(toInteger(40000)), 0, 6},
        {COMPUTE(widen<float>(int32_t(16777217))), 16777216},
        {COMPUTE(toSingle(1e39)), 0, 6},
        {COMPUTE(toSingle(infinity)), infinity},
    });
}
