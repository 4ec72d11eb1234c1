/*
 * Evaluates formulas against a few columns held in memory and compares the outcome as text. The
 * fixture fills the columns anew for each test, and Result joins the steps: it evaluates the
 * formula, lets a lookup supply the cells, and turns a value or an error message into one string.
 * The tests are therefore mostly pairs of a formula and an expected string. Row 0 is used unless a
 * test asks for another one, which is how missing values are reached.
 */
#include "reporting/documents/formula.h"

#include <gtest/gtest.h>

namespace reporting {
namespace {

class FormulaTest : public testing::Test {
protected:
    FormulaTest() {
        // The exact sum is 135000000000000.04 - 135000000000000 = 0.04. Neighbouring doubles of
        // this size lie about 0.008 apart, so plain addition would blur the cents that the
        // Sum([Amount]) case expects.
        for (const char* text : {"45000000000000.01", "45000000000000.02", "45000000000000.01",
                                 "-45000000000000.02", "-45000000000000.01", "-44999999999999.97"})
            amount.Append(text);
        // The empty text makes row 1 a missing value, which aggregates leave out: 10 + 2.5 = 12.5,
        // a count of 2 and an average of 12.5 / 2 = 6.25.
        for (const char* text : {"10", "", "2.5"}) quantity.Append(text);
        for (const char* text : {"Hamburg", "Köln", "Lyon"}) city.Append(text);
        for (const char* text : {"2019-03-01", "2022-04-04", ""}) since.Append(text);
        for (const char* text : {"2019-03-01 08:15:30.25", "2019-03-01 08:15:31"}) seen.Append(text);
        // A nan differs from a missing value: compared with 7 it is neither equal nor less, so the
        // case in row 0 gives 0 and not an empty result. Min passes over it and finds 7.
        for (const char* text : {"nan", "7"}) measured.Append(text);
        for (const char* text : {"7", "8"}) euros.Append(text), smile.Append(text);
    }
    // An L marks a result held as an integer, so 3L can't be confused with a double that happens
    // to be whole. Truth values carry no L.
    std::string Result(std::string_view formula, std::size_t row = 0) {
        auto find = [&](std::string_view provider, std::string_view name) -> std::optional<FormulaCell> {
            for (ResultColumn* column :
                 {&quantity, &city, &since, &amount, &seen, &euros, &smile, &measured}) {
                // An empty provider means that the formula gave none, as in [City]. Sales is the
                // one provider known here, so [x].[City] finds nothing and ends in an error. A new
                // column must join the list above, or formulas can't reach it.
                if (column->Name() == name && (provider.empty() || provider == "Sales"))
                    return FormulaCell{column, row};
            }
            return std::nullopt;
        };
        try {
            Value value = Formula(formula).Evaluate(find);
            const char* type = std::holds_alternative<std::int64_t>(value) ? "L" : "";
            return toText(value) + type;
        } catch (const FormulaError& error) {
            return error.what();
        }
    }

    ResultColumn quantity{"Quantity", ValueType::number}, city{"City", ValueType::text},
        since{"Since", ValueType::date}, amount{"Amount", ValueType::number}, seen{"Seen", ValueType::date},
        euros{"Revenue [EUR]", ValueType::number}, smile{":] \"x", ValueType::number},
        measured{"Measured", ValueType::number};
};

TEST_F(FormulaTest, Computes) {
    struct Case {
        const char *formula, *result;
    };
    // Truth is -1 and falsehood 0. Whole results become integers, so 1.5+1.5 gives 3L, while a sum
    // beyond the largest 64-bit integer goes on as a double. Comparisons ignore the noise of
    // binary fractions: 100.2-100.1 isn't exactly 0.1 in doubles, yet counts as equal. As & binds
    // less tightly than +, 1+1 is added before it is joined to the texts. A date is compared as
    // finely as the text states it: 08:15:30.25 equals its day and 08:15:30, but not 08:15:30.3.
    for (auto [formula, result] : {Case{"= 1 + 2 * 3 - 4 / 2", "5L"},
                                   Case{"7/2", "3.5"},
                                   Case{"-(2-5)*-2", "-6L"},
                                   Case{"10-2-3", "5L"},
                                   Case{"9223372036854775807 + 1", "9.223372036854776e+18"},
                                   Case{"1.5+1.5", "3L"},
                                   Case{"0.1+0.2", "0.3"},
                                   Case{"100.2-100.1 = 0.1", "-1"},
                                   Case{"1.1*-1.1", "-1.21"},
                                   Case{"0.3/0.1", "3L"},
                                   Case{"35501288584065.73+3080.96", "35501288587146.69"},
                                   Case{"Sum([Amount])", "0.04"},
                                   Case{"2/3", "0.6666666666666666"},
                                   Case{"0.1+1000000000000000000000", "1e+21"},
                                   Case{"0.0000001*3", "3e-07"},
                                   Case{"\"a \"\"b\"\" \" & 1+1 & [City]", "a \"b\" 2Hamburg"},
                                   Case{"[Sales].[Quantity] * 2 > 19", "-1"},
                                   Case{"1 = 2", "0"},
                                   Case{"1 = 2 and 1 OR 1 < 2", "-1"},
                                   Case{"1 And (0 Or[Quantity]=1)", "0"},
                                   Case{"\"b\" <> \"a\"", "-1"},
                                   Case{"[Since] < \"2020-01-01\"", "-1"},
                                   Case{"Sum([Quantity])", "12.5"},
                                   Case{"count([Quantity])", "2L"},
                                   Case{"Average([Quantity])", "6.25"},
                                   Case{"Min([City])", "Hamburg"},
                                   Case{"Max([Sales].[Since])", "2022-04-04"},
                                   Case{"Sum([Revenue [EUR]]) + [Sales].[Revenue [EUR]]", "22L"},
                                   Case{"Sum([\":] \"\"x\"])", "15L"},
                                   Case{".5 + 2E+1 * 1e-1", "2.5"},
                                   Case{"[Measured] = 7 Or [Measured] < 7", "0"},
                                   Case{"Min([Measured])", "7L"},
                                   Case{"[Seen] = \"2019-03-01\"", "-1"},
                                   Case{"[Seen] > \"2019-03-01\"", "0"},
                                   Case{"[Seen] = \"2019-03-01 00:00:00\"", "0"},
                                   Case{"[Seen] = \"2019-03-01 08:15:30\"", "-1"},
                                   Case{"[Seen] = \"2019-03-01 08:15:30.250\"", "-1"},
                                   Case{"[Seen] = \"2019-03-01 08:15:30.3\"", "0"}}) {
        EXPECT_EQ(Result(formula), result) << formula;
    }
    // Each term adds 1 to the leading 0, so the result is the number of terms. Code that called
    // itself once for each sign could run out of stack here.
    std::string sum = "0";
    for (int term = 0; term < 100000; ++term) sum += "+1";
    EXPECT_EQ(Result(sum), "100000L");
    // A missing operand makes sums and comparisons missing, but Or is true as soon as one side is.
    EXPECT_EQ(Result("[Quantity] + 1", 1), "");
    EXPECT_EQ(Result("[Quantity] > 1", 1), "");
    EXPECT_EQ(Result("[Quantity] > 1 Or 1", 1), "-1");
    // Comparing with an empty text asks whether the value is missing, so it does give an answer.
    // Row 0 holds 10 and gives 0, row 1 gives -1, and both joined read 0-1.
    for (const char* isMissing : {"[Quantity] = \"\"", "\"\" = [Quantity]"}) {
        EXPECT_EQ(Result(isMissing, 0) + Result(isMissing, 1), "0-1") << isMissing;
    }
    EXPECT_EQ(Result("[Since] <> \"\"", 0) + Result("[Since] <> \"\"", 2), "-10");
}

TEST_F(FormulaTest, TellsTheClock) {
    EXPECT_EQ(Result("Today() <= Now"), "-1");
    EXPECT_EQ(Result("Today > \"2023-01-01\""), "-1");
    // A time of day has 1899-12-30 as its date, so at any hour it lies before the next midnight.
    EXPECT_EQ(Result("time >= \"1899-12-30\""), "-1");
    EXPECT_EQ(Result("time < \"1899-12-31\""), "-1");
}

TEST_F(FormulaTest, SaysWhatIsWrong) {
    struct Case {
        const char *formula, *message;
    };
    // Where reading stops, the message quotes the rest of the formula. Order must stay one word
    // there, although it begins with Or.
    for (auto [formula, message] :
         {Case{"1 +", "A value is missing at the end."}, Case{"", "A value is missing at the end."},
          Case{"(1", "A ) is missing at the end."}, Case{"1 2", "Unexpected text: 2"},
          Case{"1 Order 2", "Unexpected text: Order 2"},
          Case{"Foo(1)", "Unknown name: Foo(1). Columns stand in brackets, such as [Quantity]."},
          Case{"\"a", "The text has no closing quotation mark before: \"a"},
          Case{"[Nothing]", "There is no column [Nothing]."},
          Case{"[x].[City]", "There is no column [City] of [x]."}, Case{"1 / (2-2)", "Division by zero."},
          Case{"[City] * 2", "\"Hamburg\" is no number."},
          Case{"Sum(1)", "Sum takes a column, such as [Quantity] before: 1)"}}) {
        EXPECT_EQ(Result(formula), message) << formula;
    }
    // Deep nesting is refused with a message of its own. The expected words have 20 characters, so
    // just these are compared.
    EXPECT_EQ(Result(std::string(100000, '(')).substr(0, 20), "Too many parentheses");
    // A long value is shortened in the message: 100 characters remain besides the quotation marks,
    // the three dots and the closing words.
    EXPECT_EQ(Result('"' + std::string(100000, 'x') + "\" * 2").size(),
              100 + std::string("\"...\" is no number.").size());
}

}  // namespace
}  // namespace reporting
