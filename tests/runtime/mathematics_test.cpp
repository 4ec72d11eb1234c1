/*
 * Calls the mathematical, financial and random builtins by id through the BuiltinCaller fixture
 * and checks their values and error numbers. The template argument of Call names the result type,
 * and arguments are spelled with the exact type the builtin takes, such as int16_t{0} or 360.0.
 * ErrorOf runs a lambda and gives the error number, 0 for success. The random test depends on the
 * order of its calls, because they share the generator of the thread.
 */
#include <cmath>
#include <limits>

#include "builtin_caller.h"
#include "core/values/array.h"
#include "fixed_clock.h"

namespace {

using Id = BuiltinId;
using Mathematics = BuiltinCaller;

constexpr double infinity = std::numeric_limits<double>::infinity();

}  // namespace

TEST_F(Mathematics, Functions) {
    struct Case {
        Id id;
        double number;
        double value;
        int error = 0;
    };
    // An infinite argument to Sin or Log comes back unchanged. Exp refuses 709.782712893, which
    // lies just below the logarithm of the largest double.
    const Case cases[] = {
        {Id::Sin, 1, std::sin(1)},
        {Id::Cos, 1, std::cos(1)},
        {Id::Tan, 1, std::tan(1)},
        {Id::Atn, 1, std::atan(1)},
        {Id::Sin, infinity, infinity},
        {Id::Log, 1, 0},
        {Id::Log, 0, 0, 5},
        {Id::Log, infinity, infinity},
        {Id::Sqr, 2.25, 1.5},
        {Id::Sqr, -0.0001, 0, 5},
        {Id::Exp, 0, 1},
        {Id::Exp, -1000, 0},
        {Id::Exp, 709.782712893, 0, 5},
        {Id::Int, -2.5, -3},
        {Id::Fix, -2.5, -2},
        {Id::Fix, 2.5, 2},
        {Id::AbsDouble, -2.5, 2.5},
    };
    for (const Case& row : cases) {
        // Stays 0 when the call throws, which is why error rows expect the value 0.
        double value = 0;
        int error = ErrorOf([&] { value = Call<double>(row.id, row.number); });
        EXPECT_EQ(value, row.value) << builtinRow(row.id).name << " " << row.number;
        EXPECT_EQ(error, row.error) << builtinRow(row.id).name << " " << row.number;
    }
    EXPECT_EQ(Call<int16_t>(Id::Sgn, -infinity), -1);
    // Sgn compares with zero exactly: negative zero counts as zero, and even 1e-300 is positive.
    EXPECT_EQ(Call<int16_t>(Id::Sgn, -0.0), 0);
    EXPECT_EQ(Call<int16_t>(Id::Sgn, 1e-300), 1);
}

TEST_F(Mathematics, AbsOfTheSmallestNumberOverflows) {
    EXPECT_EQ(Call<int16_t>(Id::AbsInteger, int16_t{-32767}), 32767);
    EXPECT_EQ(Call<int32_t>(Id::AbsLong, int32_t{-7}), 7);
    EXPECT_EQ(Call<float>(Id::AbsSingle, -1.5f), 1.5f);
    EXPECT_EQ(Call<ORX_CURRENCY>(Id::AbsCurrency, ORX_CURRENCY{-12345}), 12345);
    // The smallest two's complement number has no positive counterpart: 32768 does not fit an
    // int16_t, so this is error 6.
    EXPECT_EQ(ErrorOf([&] { Call<int16_t>(Id::AbsInteger, int16_t{-32768}); }), 6);
    EXPECT_EQ(ErrorOf([&] { Call<int32_t>(Id::AbsLong, std::numeric_limits<int32_t>::min()); }), 6);
    EXPECT_EQ(ErrorOf([&] { Call<ORX_CURRENCY>(Id::AbsCurrency, std::numeric_limits<ORX_CURRENCY>::min()); }),
              6);
}

// Unequal arguments make a swapped pair show up: DDB takes cost 1000, salvage 100, life 5 and
// period 1, and gives 1000 * 2 / 5 = 400.
TEST_F(Mathematics, FinanceArgumentsArriveInOrder) {
    EXPECT_NEAR(Call<double>(Id::Pmt, 0.1 / 12, 360.0, 100000.0, 0.0, 1.0), -870.31891, 1e-5);
    EXPECT_NEAR(Call<double>(Id::IPmt, 0.1 / 12, 1.0, 36.0, 8000.0, 0.0, 0.0), -66.66667, 1e-5);
    EXPECT_EQ(Call<double>(Id::DDB, 1000.0, 100.0, int32_t{5}, int32_t{1}, 0.0), 400);
    EXPECT_EQ(Call<int16_t>(Id::NPer, 0.0, -10.0, 100.0, 15.0, int16_t{0}), 12);
    EXPECT_EQ(ErrorOf([&] { Call<int16_t>(Id::NPer, 0.0, -10.0, 100.0, 15.0, int16_t{-1}); }), 5);

    // The array starts at index 5, so the functions must go by its elements and not by an index of
    // 0. At a rate of 0.1, the 110 is worth 100 one period earlier and cancels the -100.
    const ORX_BOUNDS bounds{5, 6};
    const ORX_ARRAY_BLOCK shape{ORX_NO_MODULE, sizeof(double), 0, 1, ORX_DATATYPE_DOUBLE};
    ORX_DESCR values = newArray(*OrxGetInstanceHeap(instance), shape, {&bounds, 1}, true);
    writeAt<double>(arrayBlock(values)->Elements(), -100);
    writeAt<double>(arrayBlock(values)->Elements() + sizeof(double), 110);
    EXPECT_NEAR(Call<double>(Id::NPV, 0.1, values), 0, 1e-9);
    EXPECT_NEAR(Call<double>(Id::IRR, values, 0.5), 0.1, 1e-9);
}

TEST_F(Mathematics, RandomNumbersBelongToTheThread) {
    const Value missing = Value::Missing();
    // Expects a generator that nothing has used yet, so this has to be the first call.
    EXPECT_EQ(Call<float>(Id::Rnd, missing), 16807 / 2147483648.0f);
    Call<void>(Id::Randomize, Value(5));
    EXPECT_NEAR(Call<float>(Id::Rnd, missing), 0.243169, 1e-6);
    float last = Call<float>(Id::Rnd, Value("1"));
    EXPECT_EQ(Call<float>(Id::Rnd, Value(0)), last);
    EXPECT_EQ(ErrorOf([&] { Call<float>(Id::Rnd, Value("abc")); }), 13);

    FixedClock clock;
    Call<void>(Id::Randomize, missing);
    float first = Call<float>(Id::Rnd, missing);
    // Randomize without an argument must seed with the seconds since midnight; for 9:05:07 that is
    // 32707.
    thread->random.Seed(9 * 3600 + 5 * 60 + 7);
    EXPECT_EQ(Call<float>(Id::Rnd, missing), first);
}
