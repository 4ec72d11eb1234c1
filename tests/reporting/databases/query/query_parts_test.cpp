#include <gtest/gtest.h>

#include "reporting/databases/query/comparison.h"
#include "reporting/databases/query/from_clause.h"
#include "reporting/databases/query/query_error.h"

namespace reporting {
namespace {

using enum ConditionOperator;

std::string compare(ValueType type, ConditionOperator comparison, const std::vector<std::string>& values) {
    auto readDate = [](std::string_view text, const ComparedObject&) {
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
             {number,
              equalTo,
              {"inf"},
              "In the condition on \"Object\", \"inf\" is no number that the database can compare with."},
             {date,
              between,
              {"2023-01-09", "New Year"},
              "(t.x >= {d '2023-01-09'} AND t.x < {d '2024-01-02'})"},
             {date, equalTo, {"2023-12-31"}, "(t.x >= {d '2023-12-31'} AND t.x < {d '2024-01-01'})"},
             {date, greaterThan, {"2024-02-28"}, "t.x >= {d '2024-02-29'}"},
             {date,
              notInList,
              {"2023-01-09", "2023-01-11 08:00"},
              "((t.x < {d '2023-01-09'} OR t.x >= {d '2023-01-10'}) AND t.x <> {ts '2023-01-11 08:00:00'})"},
             {date, lessThanOrEqualTo, {"9999-12-31"}, "t.x <= {d '9999-12-31'}"},
             {date, lessThan, {"2023-01-09 10:00"}, "t.x < {ts '2023-01-09 10:00:00'}"},
             {date, equalTo, {"2023-01-09T10:00:30.250+01"}, "t.x = {ts '2023-01-09 10:00:30.250'}"},
             {date, greaterThan, {"2023-01-09 00:00:00"}, "t.x > {ts '2023-01-09 00:00:00'}"},
             {date, equalTo, {"7:05"}, "t.x = {t '07:05:00'}"},
             {date, greaterThan, {"0:00"}, "t.x > {t '00:00:00'}"},
             {date, notInList, {"tomorrow"}, "In the condition on \"Object\", \"tomorrow\" is no date."},
         }) {
        EXPECT_EQ(compare(type, comparison, values), expected);
    }
    const ComparedObject cut{
        .name = "Object", .expression = "t.x", .type = number, .product = productNamed("sqlite")};
    EXPECT_EQ(comparisonText(cut, equalTo, {"0.3"}),
              "(t.x >= 0.29999999999999943 AND t.x < 0.30000000000000054)");
    EXPECT_EQ(comparisonText(cut, greaterThan, {"-12.5"}), "(t.x >= -12.499999999999948 AND t.x <> '')");
    EXPECT_EQ(comparisonText(cut, lessThan, {"3"}), "t.x < 3");
    EXPECT_EQ(comparisonText(cut, notInList, {"0.30000000000000004", "3"}),
              "(t.x NOT IN (0.30000000000000004, 3) AND t.x <> '')");
    EXPECT_EQ(comparisonText(cut, equalTo, {"1.23456789012346e+15"}),
              "(t.x >= 1234567890123454.8 AND t.x < 1234567890123465.2)");
    EXPECT_EQ(comparisonText({"Object", "t.x", text, productNamed("sqlite")}, differentFrom, {"X'41FF'"}),
              "t.x NOT IN ('X''41FF''', X'41FF')");
    EXPECT_EQ(comparisonText({"Object", "t.x", text, productNamed("sqlite")}, equalTo, {"é"}),
              "t.x IN ('é', CAST(X'e9' AS TEXT))");
    EXPECT_EQ(comparisonText({"Object", "t.x", text, productNamed("sqlite")}, inList, {"12", "5.0", "012"}),
              "t.x IN ('12', 12, '5.0', 5.0, '012')");
    EXPECT_EQ(comparisonText(cut, equalTo, {"-inf"}), "t.x = -9e999");
    EXPECT_EQ(comparisonText(cut, isNull, {}), "(t.x IS NULL OR t.x = '')");
    EXPECT_EQ(comparisonText({"Object", "t.x", date, productNamed("mariadb")}, isNotNull, {}), "t.x <> 0");
    EXPECT_EQ(comparisonText({"Object", "t.x", date, productNamed("mariadb")}, lessThan, {"2030-01-01"}),
              "(t.x < {d '2030-01-01'} AND t.x <> 0)");
    const ComparedObject keptAsText{.name = "Object",
                                    .expression = "t.x",
                                    .type = date,
                                    .product = productNamed("postgres"),
                                    .dates = DatePattern::From("yyyymmdd")};
    EXPECT_EQ(comparisonText(keptAsText, lessThan, {"2030-01-01"}),
              "(t.x < '20300101' AND CAST(t.x AS CHAR(1)) <> '')");
    const ComparedObject bytes{.name = "Object",
                               .expression = "t.x",
                               .type = text,
                               .product = productNamed("mariadb"),
                               .areBytes = true};
    EXPECT_EQ(comparisonText(bytes, inList, {"41ff", "abc"}), "t.x IN ('41ff', X'41ff', 'abc')");
    EXPECT_EQ(comparisonText({"Object", "t.x", number, productNamed("postgres")}, inList, {"-inf", "nan"}),
              "t.x IN ('-inf', 'nan')");
    EXPECT_EQ(comparisonText({"Object", "t.x", text}, equalTo, {"a\\"}), "t.x = 'a\\'");
    // Servers may be set to read them in either way.
    EXPECT_EQ(comparisonText({"Object", "t.x", text, productNamed("postgres")}, equalTo, {"\\' OR 1=1"}),
              "t.x = E'\\\\'' OR 1=1'");
    EXPECT_EQ(comparisonText({"Object", "t.x", text, productNamed("mariadb")}, equalTo, {"a\\"}),
              "t.x = _utf8mb4 X'615c'");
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
    EXPECT_EQ(textsOf(fromClauses(tables, joins)),
              Texts({"a\n  LEFT OUTER JOIN (b\n  INNER JOIN c ON b.x=c.x) ON (a.x=b.x) AND (b.y=1)\n"
                     "  INNER JOIN base d ON (a.x=d.x) AND d.y=2",
                     "c\n  LEFT OUTER JOIN (b\n  INNER JOIN (a\n  INNER JOIN base d ON (a.x=d.x) AND d.y=2) "
                     "ON a.x=b.x) ON (b.x=c.x) AND (b.y=1)"}));
}

}  // namespace
}  // namespace reporting
