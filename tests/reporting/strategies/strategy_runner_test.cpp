/*
 * Runs strategies, which are SQL files whose first comment names their kind, against a copy of the
 * shop database and checks the tables, joins and candidate objects that come out. Each test starts
 * from the strategies of the shop in a folder of its own, adds others with Write, and then asks
 * the runner for one by name. A strategy that can't be used ends in a DatabaseError, and its text
 * is part of what is checked.
 */
#include "reporting/strategies/strategy_runner.h"

#include <gtest/gtest.h>

#include <array>

#include "reporting/shop_strategies.h"

namespace reporting {
namespace {

class Strategies : public testing::Test {
protected:
    ShopStrategies shop;
    // Refers into shop, so it has to stay declared after it.
    Connection& connection = shop.connection;
};

TEST_F(Strategies, AreFilesThatSayWhatTheyAreFor) {
    // Neither file is listed, as one names no kind and the other a kind that doesn't exist. The
    // count stays at the three strategies that come with the shop.
    shop.Write("Notes", "SELECT 1");
    shop.Write("Other", "-- views: no such kind\nSELECT 1");
    std::vector<Strategy> strategies = readStrategies();
    ASSERT_EQ(strategies.size(), 3u);
    EXPECT_EQ(strategies[0].name, "Shop classes");
    EXPECT_EQ(strategies[0].kind, StrategyKind::objects);
    EXPECT_EQ(strategies[1].kind, StrategyKind::joins);
    EXPECT_EQ(strategies[2].description, "The tables that have a key of their own");
}

TEST_F(Strategies, NameTablesWithTheirColumns) {
    std::vector<StrategyTable> tables = StrategyRunner().Tables("Shop tables", connection);
    ASSERT_EQ(tables.size(), 8u);
    EXPECT_EQ(tables[0].table.name, "country");
    std::vector<TableColumn> columns = Catalogue(connection).Columns(tables[0].table);
    for (TableColumn& column : columns) column.isPrimaryToo.reset();  // which no strategy tells
    EXPECT_EQ(tables[0].columns, columns);

    // The text before the parentheses becomes the label and the one within them the table, so
    // 'Staff (employee)' gives "Staff" and "employee". The mixed case of Column_Name shows that
    // column titles are matched in any letter case.
    shop.Write("Named", "-- tables:\nSELECT 'Staff (employee)' AS TABLE_NAME, 'salary' AS Column_Name");
    StrategyTable named = StrategyRunner().Tables("Named", connection).at(0);
    EXPECT_EQ(named.label, "Staff");
    EXPECT_EQ(named.table.name, "employee");
}

TEST_F(Strategies, NameJoins) {
    std::vector<std::string> joins = StrategyRunner().Joins("Shop references", connection);
    EXPECT_EQ(joins.size(), 8u);
    EXPECT_EQ(std::ranges::count(joins, "country.region_id=region.region_id"), 1);
}

TEST_F(Strategies, ProposeObjectsInClasses) {
    std::vector<Candidate> candidates = StrategyRunner().Candidates("Shop classes", connection);
    ASSERT_EQ(candidates.size(), 5u);
    EXPECT_EQ(candidates[0].classes, (std::vector<std::string>{"Trade", "Customers"}));
    EXPECT_EQ(candidates[0].values.select, "customer.customer_name");
    EXPECT_EQ(candidates[0].values.type, ColumnType::other);
    EXPECT_EQ(candidates[1].values.qualification, Qualification::detail);
    EXPECT_TRUE(candidates[2].isCondition);
    EXPECT_EQ(candidates[4].values.type, ColumnType::number);
}

TEST_F(Strategies, TakeTotalsForMeasures) {
    // There is no object_kind column, so the qualification has to come from the select text. An
    // aggregate within a larger expression, here a sum divided by 2, is enough for a measure.
    shop.Write("Totals",
               "-- Objects:\nSELECT 'Sales' AS class_name, 'Sold' AS object_name, 'order_line' AS "
               "table_name, 'sum(order_line.quantity)/2' AS select_text");
    EXPECT_EQ(StrategyRunner().Candidates("Totals", connection)[0].values.qualification,
              Qualification::measure);
}

TEST_F(Strategies, KnowKindsInAnyLetterCaseAndRefuseRowsWithoutTheirTexts) {
    const std::string given = "The strategy Row gives ";
    // Kind, select text, where text and the refusal, which is empty where the row is accepted. An
    // empty text counts as missing, but only if the kind needs it: a dimension needs select_text,
    // a condition where_text.
    const std::array<std::string, 4> cases[] = {
        {"DETAIL", "customer.city", "", ""},
        {"Condition", "", "customer.city IS NULL", ""},
        {"dimension", "", "customer.city IS NULL", given + "no select_text in row 1."},
        {"condition", "customer.city", "", given + "no where_text in row 1."},
        {"mesure", "customer.city", "",
         given + "an object_kind other than dimension, detail, measure and condition in row 1."},
    };
    for (const auto& [kind, select, where, refusal] : cases) {
        // Replaces the file of the case before, and the new runner below reads it afresh.
        shop.Write("Row",
                   "-- objects:\nSELECT 'Trade' AS class_name, 'City' AS object_name, 'customer' AS "
                   "table_name, '" +
                       kind + "' AS object_kind, '" + select + "' AS select_text, '" + where +
                       "' AS where_text");
        try {
            const Candidate candidate = StrategyRunner().Candidates("Row", connection).at(0);
            // Reached only if nothing was thrown, so a case that should have been refused fails
            // here. One that is refused by mistake fails in the handler, where its empty refusal
            // is compared with the message.
            EXPECT_EQ(refusal, "");
            EXPECT_EQ(candidate.isCondition, kind == "Condition");
            EXPECT_EQ(candidate.values.qualification == Qualification::detail, kind == "DETAIL");
        } catch (const DatabaseError& error) {
            EXPECT_EQ(error.what(), refusal);
        }
    }
}

TEST_F(Strategies, TellWhatIsMissing) {
    shop.Write("Half", "-- tables:\nSELECT name AS table_name FROM sqlite_master");
    auto messageOf = [&](const std::string& strategy) -> std::string {
        try {
            StrategyRunner().Tables(strategy, connection);
        } catch (const DatabaseError& error) {
            return error.what();
        }
        // No message means that the strategy ran.
        return "";
    };
    EXPECT_EQ(messageOf("Half"), "The strategy Half gives no column named column_name.");
    EXPECT_NE(messageOf("Shop classes").find("which isn't here"), std::string::npos);  // it is for objects
    // SQLite can't run left(name, 3). The rest of the message is the database's own wording, so
    // only the beginning is compared.
    shop.Write("Foreign", "-- tables:\nSELECT left(name, 3) AS table_name FROM sqlite_master");
    EXPECT_TRUE(messageOf("Foreign").starts_with("This database can't run the strategy Foreign: "));
}

}  // namespace
}  // namespace reporting
