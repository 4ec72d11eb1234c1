/*
 * Checks the builtins that take a variant and whose result type depends on it, then the text that
 * Str makes of numbers. Each row goes through Outcome, which yields the type name and the value or
 * "error n", so a result of the wrong type fails even if its number is right. The Str test finally
 * changes the decimal separator of the instance, after the rows that expect a point.
 */
#include <limits>

#include "builtin_caller.h"
#include "core/values/international.h"

namespace {

using Id = BuiltinId;
using NumberBuiltins = BuiltinCaller;

constexpr long smallestLong = std::numeric_limits<int32_t>::min();
constexpr ORX_CURRENCY smallestAmount = std::numeric_limits<ORX_CURRENCY>::min();

}  // namespace

// Abs widens when the type is too small: -32768 becomes Long 32768, and the smallest Long becomes
// a Double. Currency has nothing wider and gives error 6. Int rounds down and Fix towards zero, so
// -2.5 gives -3 and -2. Hex shows the width of the type, FFFF for an Integer -1 and FFFFFFFF for a
// Long, and rounds first: 255.5 becomes 256, hex 100.
TEST_F(NumberBuiltins, OfVariants) {
    struct Case {
        Id id;
        Value number;
        const char* outcome;
    };
    const Case cases[] = {
        {Id::AbsVariant, {}, "Long 0"},
        {Id::AbsVariant, Value::Null(), "Null"},
        {Id::AbsVariant, -5, "Integer 5"},
        {Id::AbsVariant, -32768, "Long 32768"},
        {Id::AbsVariant, smallestLong, "Double 2147483648"},
        {Id::AbsVariant, -1.5f, "Single 1.5"},
        {Id::AbsVariant, -1.5, "Double 1.5"},
        {Id::AbsVariant, Value::Currency(-5000), "Currency .5"},
        {Id::AbsVariant, Value::Currency(smallestAmount), "error 6"},
        {Id::AbsVariant, "-2", "Double 2"},
        {Id::AbsVariant, "x", "error 13"},
        {Id::IntVariant, {}, "Long 0"},
        {Id::IntVariant, -7, "Integer -7"},
        {Id::IntVariant, -2.5, "Double -3"},
        {Id::FixVariant, -2.5, "Double -2"},
        {Id::FixVariant, -2.5f, "Single -2"},
        {Id::FixVariant, Value::Date(-2.5), "Date 12/27/1899"},
        {Id::FixVariant, "-2.5", "Double -2"},
        {Id::IntVariant, Value::Currency(-25000), "Currency -3"},
        {Id::FixVariant, Value::Currency(-25000), "Currency -2"},
        {Id::IntVariant, Value::Currency(smallestAmount), "error 6"},
        {Id::HexVariant, {}, "String 0"},
        {Id::HexVariant, -1, "String FFFF"},
        {Id::HexVariant, -1L, "String FFFFFFFF"},
        {Id::HexVariant, 255.5, "String 100"},
        {Id::HexVariant, 3e9, "error 6"},
        {Id::HexVariant, std::numeric_limits<double>::infinity(), "error 6"},
        {Id::HexVariant, "x", "error 13"},
        {Id::HexVariant, Value::Null(), "error 94"},
        {Id::OctVariant, 8, "String 10"},
    };
    for (const Case& row : cases) {
        const ORX_VARIANT& number = row.number;
        EXPECT_EQ(Outcome(row.id, number), row.outcome) << builtinRow(row.id).name << " type " << number.type;
    }
}

// The blank in the sign's place is only for Integer, Long, Single, Double and empty values; text,
// Currency and dates come without it. A Double is cut to 15 significant digits.
TEST_F(NumberBuiltins, StrBeginsWithTheSign) {
    struct Case {
        Value number;
        const char* text;
    };
    const Case cases[] = {
        {{}, " 0"},
        {5, " 5"},
        {-5, "-5"},
        {-7L, "-7"},
        {0.5, " .5"},
        {-0.5, "-.5"},
        {1e20, " 1E+20"},
        {1e7f, " 1E+07"},
        {1.5e-20f, " 1.5E-20"},
        {100, " 100"},
        {123456789012345678.0, " 1.23456789012346E+17"},
        {"x", "x"},
        {Value::Currency(15000), "1.5"},
        {Value::Date(0.5), "12:00:00 PM"},
    };
    for (const Case& row : cases) EXPECT_EQ(TextOf(Id::Str, row.number), row.text);
    EXPECT_EQ(Outcome(Id::StrVariant, Value(1.2345678901234e-5)), "String 1.2345678901234E-5");
    EXPECT_EQ(Outcome(Id::StrVariant, Value::Null()), "error 94");

    // Str follows the separator of the instance but Val does not: it accepts only the point and
    // stops at the comma, giving 1.
    instance->international->decimalSeparator = ',';
    EXPECT_EQ(TextOf(Id::Str, Value(1.5)), " 1,5");
    EXPECT_EQ(Call<double>(Id::Val, " 1,5"), 1);
}
