/*
 * Checks the SQL text written for two parts of a query, without a database: the comparison of an
 * object with given values, and the FROM clauses that join its tables. Comparisons are tried first
 * without a product and then for products with rules of their own. Joins refer to their tables by
 * index, so a change to the order of the tables changes what the joins mean. Expected texts are
 * compared whole, down to spaces and line breaks.
 */
#include <gtest/gtest.h>

#include "reporting/databases/query/comparison.h"
#include "reporting/databases/query/from_clause.h"
#include "reporting/databases/query/query_error.h"

namespace reporting {
namespace {

using enum ConditionOperator;

// Gives the SQL or, if the comparison is refused, the message, so that one table of cases can hold
// both.
std::string compare(ValueType type, ConditionOperator comparison, const std::vector<std::string>& values) {
    auto readDate = [](std::string_view text) {
        // Only this phrase is known here. Dates such as 2023-01-09 are read without it, and
        // "tomorrow" is refused as neither way can read it.
        return text == "New Year" ? std::optional(DateTime{2024, 1, 1}) : std::nullopt;
    };
    try {
        return comparisonText({"Object", "t.x", type}, comparison, values, {readDate});
    } catch (const QueryError& error) {
        return error.what();
    }
}

TEST(Comparison, WritesValuesByTheTypeOfTheObject) {
    struct Case {
        ValueType type;
        ConditionOperator comparison;
        std::vector<std::string> values;
        const char* text;
    };
    using enum ValueType;
    // A date without a time stands for its whole day, and one given to the minute or second for a
    // whole second. So "between" with New Year as its end runs to before 2024-01-02, and "greater
    // than" 2024-02-28 starts at 2024-02-29, a leap day. 9999-12-31 is compared with itself, as
    // the day after it would need a fifth digit for the year.
    for (auto& [type, comparison, values, expected] : std::vector<Case>{
             {text, equalTo, {"x' OR 'a'='a"}, "t.x = 'x'' OR ''a''=''a'"},
             {text, equalTo, {"a", "b"}, "t.x IN ('a', 'b')"},
             {text, differentFrom, {"a", "b"}, "t.x NOT IN ('a', 'b')"},
             {text, matchesPattern, {"a%"}, "t.x LIKE 'a%'"},
             {text, null, {}, "t.x IS NULL"},
             {text, greaterThan, {}, "The condition on \"Object\" needs a value."},
             {text,
              lessThan,
              {"a", "b"},
              "The condition on \"Object\" needs a single value. \";\", \"|\" and tabs stand between values; "
              "\"matches pattern\" finds one that has them, with _ in their places."},
             {text, none, {"a"}, "The condition on \"Object\" has no operator."},
             {number, greaterThanOrEqualTo, {" 1.50"}, "t.x >= 1.5"},
             {number, equalTo, {"12345678901234567890.12"}, "t.x = 12345678901234567890.12"},
             {number, equalTo, {"1 OR 1=1"}, "In the condition on \"Object\", \"1 OR 1=1\" is no number."},
             {number, equalTo, {"inf"}, "In the condition on \"Object\", \"inf\" is no number."},
             {date,
              between,
              {"2023-01-09", "New Year"},
              "(t.x >= {d '2023-01-09'} AND t.x < {d '2024-01-02'})"},
             {date, equalTo, {"2023-12-31"}, "(t.x >= {d '2023-12-31'} AND t.x < {d '2024-01-01'})"},
             {date, greaterThan, {"2024-02-28"}, "t.x >= {d '2024-02-29'}"},
             {date,
              notInList,
              {"2023-01-09", "2023-01-11 08:00"},
              "((t.x < {d '2023-01-09'} OR t.x >= {d '2023-01-10'}) AND "
              "(t.x < {ts '2023-01-11 08:00:00'} OR t.x >= {ts '2023-01-11 08:00:01'}))"},
             {date, lessThanOrEqualTo, {"9999-12-31"}, "t.x <= {d '9999-12-31'}"},
             {date, lessThan, {"2023-01-09 10:00"}, "t.x < {ts '2023-01-09 10:00:00'}"},
             {date, equalTo, {"2023-01-09T10:00:30.250"}, "t.x = {ts '2023-01-09 10:00:30.250'}"},
             {date, equalTo, {"2023-01-09 10:00+01"}, "t.x = '2023-01-09 10:00+01'"},
             {date, greaterThan, {"2023-01-09 00:00:00"}, "t.x >= {ts '2023-01-09 00:00:01'}"},
             {date, equalTo, {"7:05"}, "t.x = {t '07:05:00'}"},
             {date, greaterThan, {"0:00"}, "t.x > {t '00:00:00'}"},
             {date, notInList, {"tomorrow"}, "In the condition on \"Object\", \"tomorrow\" is no date."},
         }) {
        EXPECT_EQ(compare(type, comparison, values), expected);
    }
    // Its tables may have empty texts among numbers and dates, and dates in several forms.
    auto inSqlite = [](ValueType type, ConditionOperator comparison, const std::string& value) {
        return comparisonText({"Object", "t.x", type, productNamed("sqlite")}, comparison, {value});
    };
    // SQLite casts an empty text to 0, which is greater than -12.5. NULLIF makes it null, so such
    // a row drops out.
    EXPECT_EQ(inSqlite(number, greaterThan, "-12.5"), "CAST(NULLIF(t.x, '') AS NUMERIC) > -12.5");
    const ComparedObject ofNumbers{.name = "Object",
                                   .expression = "t.x",
                                   .type = number,
                                   .product = productNamed("sqlite"),
                                   .column = ColumnType::number};
    EXPECT_EQ(comparisonText(ofNumbers, equalTo, {"5"}), "t.x = 5") << "so that an index can find it";
    // SQLite ranks any text above any number, so an empty text would pass "> 5" without the test
    // of its type.
    EXPECT_EQ(comparisonText(ofNumbers, greaterThan, {"5"}), "(t.x > 5 AND typeof(t.x) <> 'text')");
    // date() brings the different forms into one. A value with a time needs datetime() on both
    // sides, as date() would cut the time off.
    EXPECT_EQ(inSqlite(date, equalTo, "2024-03-02"), "date(t.x) = date('2024-03-02')");
    EXPECT_EQ(inSqlite(date, lessThan, "2024-03-02 08:30"), "datetime(t.x) < datetime('2024-03-02 08:30')");
    // Its columns without a type may hold texts and numbers. 007 is no number, as 7 is another text.
    EXPECT_EQ(inSqlite(text, equalTo, "12"), "t.x IN ('12', 12)");
    EXPECT_EQ(inSqlite(text, equalTo, "007"), "t.x = '007'");
    // SQLite sorts numbers before texts, so the value takes the type of each row: '12' beside a
    // text, 12 beside a number.
    EXPECT_EQ(inSqlite(text, lessThan, "12"), "t.x < CASE typeof(t.x) WHEN 'text' THEN '12' ELSE 12 END");
    // Texts of the form yyyymmdd sort in the order of their dates, so the value is written in that
    // pattern and the column needs no conversion.
    const ComparedObject keptAsText{.name = "Object",
                                    .expression = "t.x",
                                    .type = date,
                                    .product = productNamed("postgres"),
                                    .dates = DatePattern::From("yyyymmdd")};
    EXPECT_EQ(comparisonText(keptAsText, lessThan, {"2030-01-01"}), "t.x < '20300101'");
    EXPECT_EQ(comparisonText({"Object", "t.x", text}, equalTo, {"a\\"}), "t.x = 'a\\'");
    // Servers may be set to read them in either way.
    EXPECT_EQ(comparisonText({"Object", "t.x", text, productNamed("postgres")}, equalTo, {"\\' OR 1=1"}),
              "t.x = E'\\\\'' OR 1=1'");
    // 61 and 5c are the bytes of the letter and the backslash. Written in hex, they mean the same
    // however the server treats backslashes.
    EXPECT_EQ(comparisonText({"Object", "t.x", text, productNamed("mariadb")}, equalTo, {"a\\"}),
              "t.x = _utf8mb4 X'615c'");
    // The length of 3 keeps the text from ending at its zero byte, which comes out as 00.
    EXPECT_EQ(comparisonText({"Object", "t.x", text, productNamed("mariadb")}, equalTo, {{"a\0b", 3}}),
              "t.x = _utf8mb4 X'610062'");
}

std::vector<std::string> textsOf(const std::vector<FromClause>& clauses) {
    std::vector<std::string> texts;
    for (const FromClause& clause : clauses) texts.push_back(clause.text);
    return texts;
}

TEST(FromClause, KeepsTheRowsThatJoinsKeep) {
    using Texts = std::vector<std::string>;
    std::vector<FromTable> tables = {{"a"}, {"b", {"(b.y=1)"}}, {"c"}, {"base d", {"d.y=2"}}};
    // b may be missing for a row of a, and with it what is reached through b.
    std::vector<FromJoin> joins = {
        {0, 1, "a.x=b.x", OptionalEnd::right}, {2, 1, "c.x=b.x"}, {0, 3, "a.x=d.x"}};
    std::vector<FromClause> from = fromClauses(tables, joins);
    // The condition on b stands in ON, as in WHERE it would drop the rows of a that have no b. The
    // join to c becomes an outer one for the same reason, since c is reached through b. Table d is
    // joined to a by an inner join, so its condition can go to where.
    EXPECT_EQ(textsOf(from), Texts({"a\n  LEFT OUTER JOIN b ON (a.x=b.x) AND (b.y=1)\n"
                                    "  INNER JOIN base d ON a.x=d.x\n  LEFT OUTER JOIN c ON c.x=b.x"}));
    EXPECT_EQ(from[0].where, Texts({"d.y=2"}));

    // The clause starts where no former table can become optional.
    joins = {{0, 1, "a.x=b.x", OptionalEnd::left}, {1, 2, "b.x=c.x"}, {2, 3, "c.x=d.x", OptionalEnd::none}};
    EXPECT_EQ(textsOf(fromClauses(tables, joins)),
              Texts({"b\n  LEFT OUTER JOIN a ON a.x=b.x\n  INNER JOIN c ON b.x=c.x\n"
                     "  INNER JOIN base d ON c.x=d.x"}));

    // Where that can't be, each table that keeps its rows has a clause.
    joins = {{0, 1, "a.x=b.x", OptionalEnd::right}, {1, 2, "b.x=c.x", OptionalEnd::left}, {0, 3, "a.x=d.x"}};
    // Both a and c keep all their rows here. The brackets join b with c first, so that a b without
    // a c counts as missing and doesn't cost the row of a. With two clauses, d.y=2 stands in ON,
    // even for an inner join.
    EXPECT_EQ(textsOf(fromClauses(tables, joins)),
              Texts({"a\n  LEFT OUTER JOIN (b\n  INNER JOIN c ON b.x=c.x) ON (a.x=b.x) AND (b.y=1)\n"
                     "  INNER JOIN base d ON (a.x=d.x) AND d.y=2",
                     "c\n  LEFT OUTER JOIN (b\n  INNER JOIN (a\n  INNER JOIN base d ON (a.x=d.x) AND d.y=2) "
                     "ON a.x=b.x) ON (b.x=c.x) AND (b.y=1)"}));
}

}  // namespace
}  // namespace reporting
