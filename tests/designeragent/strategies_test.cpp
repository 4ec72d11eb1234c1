/*
 * Checks that tables, joins and classes can come from the queries of a named strategy instead of
 * the database's own catalogue. A choice is stored in the definition of the universe, and the code
 * that lists tables, compares structures or detects joins is then handed that universe and the
 * connection of the shop. Proposed classes take another way: a runner yields candidates, the
 * tables they need are inserted, and then they are imported. Each test starts with a new shop and
 * an empty universe.
 */
#include <gtest/gtest.h>

#include "designeragent/catalogue/database_contents.h"
#include "designeragent/catalogue/structure_refresh.h"
#include "designeragent/joins/join_detection.h"
#include "designeragent/strategies/candidate_import.h"
#include "designeragent/strategies/strategy_choices.h"
#include "reporting/shop_strategies.h"

using namespace reporting;

namespace {

class StrategiesTest : public testing::Test {
protected:
    void Choose(StrategyKind kind, const std::string& name) {
        universe.ModifyDefinition(
            [&](UniverseDefinition& definition) { chooseStrategy(kind, name, definition); });
    }
    // The number says how many levels of classes come along with each candidate: 2 brings
    // Customers and Trade above it, 1 just Customers, 0 the objects alone.
    std::vector<ChosenCandidate> Candidates(std::size_t classes) {
        std::vector<ChosenCandidate> chosen;
        for (Candidate& candidate : StrategyRunner().Candidates("Shop classes", shop.connection))
            chosen.push_back({std::move(candidate), classes});
        return chosen;
    }
    ImportedCandidates Import(const std::vector<ChosenCandidate>& chosen, ElementId intoClass = 0) {
        // Missing tables go in first, so that the imported objects find the tables they refer to.
        insertTables(universe, missingTablesOf(chosen, universe, shop.connection), {});
        return importCandidates(universe, chosen, intoClass);
    }

    ShopStrategies shop;
    Universe universe;
};

}  // namespace

TEST_F(StrategiesTest, AreChosenByName) {
    EXPECT_EQ(strategyChoices(StrategyKind::tables, universe.Definition()).size(), 2u);
    EXPECT_EQ(strategyChoices(StrategyKind::joins, universe.Definition()).back().name, "Shop references");
    Choose(StrategyKind::tables, "Shop tables");
    EXPECT_EQ(universe.Definition().tableStrategy, "Shop tables");
    // The defaults are stored just as a new definition holds them, so going back to "None" and
    // choosing "Same names" leaves no trace.
    Choose(StrategyKind::tables, "None");
    Choose(StrategyKind::joins, "Same names");
    EXPECT_EQ(universe.Definition(), UniverseDefinition());
    // The universe comes from elsewhere. A list that lacked its strategy would choose another one for it.
    Choose(StrategyKind::objects, "Of a colleague");
    EXPECT_EQ(strategyChoices(StrategyKind::objects, universe.Definition()).back().name, "Of a colleague");
}

TEST_F(StrategiesTest, TellTablesInPlaceOfTheDatabase) {
    // The first line of the text tells the kind of strategy. Each row of its result then gives a
    // table, a column and the type of that column.
    shop.Write("Two",
               "-- tables:\nSELECT 'Lands (country)' AS table_name, 'land' AS column_name, 'CHAR(2)' AS "
               "column_type UNION ALL SELECT 'region', 'region_id', 'INTEGER'");
    Choose(StrategyKind::tables, "Two");
    DatabaseContents contents(universe, shop.connection);
    ASSERT_EQ(contents.tables.size(), 2u);
    // The whole text is the label, and the name is the part in brackets.
    EXPECT_EQ(contents.LabelOf(contents.tables[0]), "Lands (country)");
    EXPECT_EQ(contents.NameOf(contents.tables[0]), "country");
    EXPECT_EQ(contents.ColumnsOf(contents.tables[0], shop.connection).at(0).name, "land");

    // The universe knows country with the column code, but the strategy tells land, so the table
    // has changed. The strategy tells no customer at all, which makes that table missing.
    ElementId country = universe.Tables().Add({.name = "country", .columns = {{"code"}}}).Id();
    ElementId customer = universe.Tables().Add({.name = "customer"}).Id();
    StructureDifferences differences = compareStructure(universe, shop.connection, {country, customer});
    EXPECT_EQ(differences.changed.at(country).at(0).name, "land");
    EXPECT_EQ(differences.missing, std::vector{customer});
}

TEST_F(StrategiesTest, FindJoins) {
    Choose(StrategyKind::joins, "Shop references");
    std::vector<ElementId> tables;
    // All three tables get the same two columns, so the names alone cannot tell which pairs belong
    // together.
    for (const char* name : {"region", "country", "supplier"})
        tables.push_back(
            universe.Tables().Add({.name = name, .columns = {{"region_id"}, {"country_code"}}}).Id());
    std::vector<JoinValues> joins = detectJoins(universe, shop.connection, tables);
    ASSERT_EQ(joins.size(), 2u);  // the others lead to tables that the universe lacks
    EXPECT_EQ(joins[0].text, "country.region_id=region.region_id");
}

TEST_F(StrategiesTest, FindJoinsOfTablesWhoseNamesNeedMarks) {
    shop.Write("Plain names",
               "-- joins:\nSELECT 'order.user_id=user.id' AS join_text UNION ALL "
               "SELECT 'order item.order_id = order.id' UNION ALL SELECT '\"order\".id = user.id'");
    Choose(StrategyKind::joins, "Plain names");
    std::vector<ElementId> tables;
    for (const char* name : {"user", "order", "order item"})
        tables.push_back(
            universe.Tables().Add({.name = name, .columns = {{"id"}, {"user_id"}, {"order_id"}}}).Id());
    std::string texts;
    for (const JoinValues& join : detectJoins(universe, shop.connection, tables)) texts += join.text + '\n';
    // The first two texts are plain, so they get marks where a name needs them and lose the spaces
    // around the sign. The third has a mark already and is taken as it was written, with its
    // spaces and the bare user.
    EXPECT_EQ(texts, R"("order".user_id="user".id
"order item".order_id="order".id
"order".id = user.id
)");
}

TEST_F(StrategiesTest, ProposeClassesWithTheirTables) {
    ImportedCandidates imported = Import(Candidates(2));
    EXPECT_EQ(universe.Tables().Count(), 2u);
    ASSERT_EQ(universe.Classes().Count(), 3u);
    const Class& customers = *universe.Classes().FindByName("Customers");
    EXPECT_EQ((*universe.Classes().Find(customers->parent))->name, "Trade");
    EXPECT_EQ(customers->description, "Who buys");
    EXPECT_EQ(customers->conditions.size(), 1u);
    const Object& city = *universe.FindObject("Customers", "City");
    EXPECT_EQ(city->detailOf, universe.FindObject("Customers", "Customer")->Id());
    EXPECT_EQ(imported.added.size(), 1u);  // the rest stands in it

    // A second import reports the classes it meets again and adds no objects, so there are still
    // four.
    EXPECT_EQ(Import(Candidates(1)).knownClasses, (std::vector<std::string>{"Customers", "Goods"}));
    EXPECT_EQ(universe.Objects().Count(), 4u);
}

TEST_F(StrategiesTest, ProposeSingleObjects) {
    ElementId mine = universe.AddClass({.name = "Mine"}).Id();
    Import(Candidates(0), mine);
    Import(Candidates(0), mine);
    EXPECT_EQ((*universe.Classes().Find(mine))->objects.size(), 4u);
    // Without a class to go into, an object lands in the class it was proposed for, even if no
    // levels were asked for.
    Import(Candidates(0));
    EXPECT_TRUE(universe.FindObject("Goods", "Average price"));

    // A candidate whose table cannot be found stops the search for missing tables with an
    // exception, before anything is inserted.
    std::vector<ChosenCandidate> lost = Candidates(0);
    lost[0].candidate.table = "clients";
    EXPECT_THROW(missingTablesOf(lost, universe, shop.connection), DatabaseError);
}
