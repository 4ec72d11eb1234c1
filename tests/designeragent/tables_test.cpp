/*
 * Checks what is done with the tables of a universe: proposing aliases, renaming, inserting,
 * copying to another universe, and reading values and row counts from the database. Each test gets
 * a fresh Universe from the fixture and fills it through Table(). Names() then puts the names into
 * one string, so that a single comparison covers both the names and their order. The two tests
 * that read rows also share the connection below.
 */
#include <gtest/gtest.h>

#include "designeragent/catalogue/table_insertion.h"
#include "designeragent/tables/alias_name.h"
#include "designeragent/tables/database_values.h"
#include "designeragent/tables/row_counts.h"
#include "designeragent/tables/table_rename.h"
#include "reporting/universe/element_block.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/names.h"
#include "reporting/universe/paste.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

namespace {

class TablesTest : public testing::Test {
protected:
    ElementId Table(const std::string& name) { return universe.Tables().Add({.name = name}).Id(); }
    // Puts a space after each name, also after the last, which is why the expected texts end with
    // one.
    std::string Names() {
        std::string names;
        for (const auto* table : universe.Tables()) names += (*table)->name + ' ';
        return names;
    }

    Universe universe;
};

Connection shop("DRIVER=SQLite3;DATABASE=shop.db", "examples/shop");

}  // namespace

TEST_F(TablesTest, ProposesAndChecksAliases) {
    std::string longName(40, 'x');
    Table(longName);
    // The 40 letters are cut to 34 before the 2 is added, so the proposal has 35 characters.
    EXPECT_EQ(proposeAlias(universe, longName), std::string(34, 'x') + '2');

    // The point, the space and both brackets each become an underscore and the quotation marks
    // vanish. That gives SCOTT_Sales__2019_, and the 2 follows although no table has that name
    // yet.
    EXPECT_EQ(proposeValidAlias(universe, {}, "SCOTT.\"Sales (2019)\""), "SCOTT_Sales__2019_2");

    Table("emp");
    // Here unquoted names count in capitals and # is allowed besides the usual characters. So
    // emp_a# is accepted and comes back in capitals, while a space is refused, and so is EMP,
    // because emp is already a table.
    DatabaseCapabilities old{.names = {.unquoted = LetterCase::upper}, .specialCharacters = "#"};
    EXPECT_EQ(checkAlias(universe, old, "emp_a#"), "EMP_A#");
    EXPECT_THROW(checkAlias(universe, old, "emp a"), UniverseError);
    EXPECT_THROW(checkAlias(universe, old, "EMP"), UniverseError);
}

TEST_F(TablesTest, GivesAliasesTheKeysOfTheirTable) {
    const ElementId town = Table("town"), client = Table("client");
    Table("county");
    for (const char* join : {"client.town_id=town.id", "town.county_id=county.id"})
        universe.Joins().Add(makeJoin(universe, join, Cardinality::manyToOne));
    // An alias gets copies of the joins in which its table stands on the many side. The copy for
    // birthplace leads to county, but client.town_id=town.id is not repeated for it, as that key
    // belongs to client. The copy for debtor leads to town and not to the new alias.
    addAliases(universe, {{town, "birthplace"}, {client, "debtor"}});
    std::string joins;
    for (const Join* join : universe.Joins()) joins += (*join)->text + '\n';
    EXPECT_EQ(joins,
              "client.town_id=town.id\ntown.county_id=county.id\n"
              "birthplace.county_id=county.id\ndebtor.town_id=town.id\n");
}

TEST_F(TablesTest, RenamesSeveralTablesByWhatTheyShare) {
    // A braced list is evaluated from left to right, so tables[0] is A.X, which the end of the
    // test relies on.
    std::vector<ElementId> tables{Table("A.X"), Table("B.Y")};
    TableRename capitals(universe, tables);
    capitals.letterCase = LetterChange::lower;
    renameTables(universe, capitals.Names());
    EXPECT_EQ(Names(), "a.x b.y ");  // each keeps its owner

    TableRename owner(universe, tables);
    // The owners a and b differ, so the common part is empty. Left empty it changes nothing, but
    // once filled it replaces both owners.
    EXPECT_EQ(owner.parts.owner, "");
    owner.parts.owner = "C";
    renameTables(universe, owner.Names());
    EXPECT_EQ(Names(), "C.x C.y ");

    TableRename one(universe, {tables[0]});
    EXPECT_EQ(one.parts.owner, "C");
    // C.Y is refused beside C.y, as capitals make no difference here.
    one.parts.name = "Y";
    EXPECT_THROW(renameTables(universe, one.Names()), UniverseError);
    // For a single table an empty owner means none, so the C is dropped. The name has a point in
    // it and is quoted, or it would read as an owner and a name.
    one.parts = {"main", "", "order.items"};
    renameTables(universe, one.Names());
    EXPECT_EQ(Names(), "main.\"order.items\" C.y ");
}

TEST_F(TablesTest, RefusesNamesThatMakeTwoTablesOne) {
    TableRename rename(universe, {Table("A.EMP"), Table("B.EMP")});
    // Both tables would become C.EMP. No table has that name before, so the new names must be
    // compared with each other too.
    rename.parts.owner = "C";
    EXPECT_THROW(renameTables(universe, rename.Names()), UniverseError);
}

TEST_F(TablesTest, PutsInsertedTablesInRowsOfFour) {
    std::vector<TableToInsert> tables;
    for (const char* name : {"a", "b", "c", "d", "e"}) tables.push_back({.name = name});
    // Captures the list by reference, so the second call inserts the tables assigned in between.
    // Each call adds to the same universe and starts again at 2,2.
    auto places = [&] {
        std::string text;
        for (ElementId table : insertTables(universe, tables, GridPoint{2, 2})) {
            const GridPoint& place = *(*universe.Tables().Find(table))->place;
            text += std::to_string(place.x) + ',' + std::to_string(place.y) + ' ';
        }
        return text;
    };
    // Short names stand 12 apart, and the fifth table goes back to column 2, 13 lower.
    EXPECT_EQ(places(), "2,2 14,2 26,2 38,2 2,15 ");
    tables = {{.name = std::string(30, 'x')}, {.name = "y"}};  // the second begins behind the first
    EXPECT_EQ(places(), "2,2 26,2 ");
}

// "Customer" and customer are two tables where unquoted names count in small letters.
TEST_F(TablesTest, KeepsTablesApartThatDifferInCapitals) {
    universe.ModifyDefinition(
        [](UniverseDefinition& values) { values.sqlNames.unquoted = LetterCase::lower; });
    std::vector<TableToInsert> first{{.name = "Customer"}}, second{{.name = "customer"}};
    insertTables(universe, first, std::nullopt);
    // Unquoted customer means the small name, so the table "Customer" is no match for it.
    EXPECT_FALSE(findSameTable(universe, "customer"));
    // Must be written before the second insertion, while the new table "Customer" is what is
    // selected.
    std::string copied = writeBlock(universe, universe.Selected());
    insertTables(universe, second, std::nullopt);
    EXPECT_EQ(Names(), "Customer customer ");
    EXPECT_THROW(insertTables(universe, second, std::nullopt), UniverseError);
    EXPECT_EQ(tablesIn(universe, "\"Customer\".id=customer.id").size(), 2u);

    Universe other;
    other.Tables().Add({.name = "customer"});
    // The other universe still has its usual rule, by which the two names are one table. After it
    // takes over the rule for small letters nothing clashes, and pasting adds a second table.
    EXPECT_EQ(takenTables(other, copied), std::vector<std::string>{"Customer"});
    useNamesOf(other, universe.Definition().sqlNames);
    EXPECT_TRUE(takenTables(other, copied).empty());
    pasteBlock(other, copied, {});
    EXPECT_EQ(other.Tables().Count(), 2u);
}

TEST_F(TablesTest, ReadsValuesAndSortsThemAsNumbers) {
    ElementId product = Table("product");
    ElementId alias = universe.Tables().Add({.name = "goods", .aliasOf = product}).Id();
    // The database does not know the alias goods, so the query names the table behind it. An empty
    // column asks for all columns.
    EXPECT_EQ(ValuesSource::Of(universe, alias, "").Sql(false), "SELECT * FROM product");
    EXPECT_EQ((ValuesSource{"order items", "the id"}.Sql(true)),
              "SELECT DISTINCT \"order items\".\"the id\" FROM \"order items\"");

    DatabaseValues prices(shop, ValuesSource{"product", "unit_price"}.Sql(false), 1000);
    EXPECT_TRUE(prices.HasNumbers(0));  // which SQLite's driver calls texts
    prices.Sort(0, false);
    // Comparing as numbers finds an order by text, in which 10 would stand before 9.
    double last = 0;
    for (std::size_t row = 0; row < prices.RowCount(); row++) {
        double price = std::stod(prices.TextAt(row, 0));
        EXPECT_LE(last, price);
        last = price;
    }
    EXPECT_FALSE(prices.HasMore());
    // The limit of 3 cuts the rows off, and HasMore tells that there are others.
    const DatabaseValues first(shop, "SELECT * FROM order_line", 3);
    EXPECT_EQ(first.RowCount(), 3u);
    EXPECT_TRUE(first.HasMore());

    // The 5000 zero bytes give 10,000 hexadecimal digits, and each becomes an é of two bytes. The
    // value is thus cut by characters and not by bytes. Spaces at the end are dropped, and NULL
    // reads as an empty text.
    std::string select = "SELECT 'a  ', replace(hex(zeroblob(5000)), '0', 'é'), NULL";
    DatabaseValues texts(shop, select, 1);
    EXPECT_EQ(texts.TextAt(0, 0), "a");
    EXPECT_EQ(countCharacters(texts.TextAt(0, 1)), DatabaseValues::longestValue);
    EXPECT_EQ(texts.TextAt(0, 2), "");
}

TEST_F(TablesTest, CountsRows) {
    ElementId region = Table("region");
    ElementId alias = universe.Tables().Add({.name = "region2", .aliasOf = region}).Id();
    EXPECT_FALSE(rowCountOf(**universe.Tables().Find(region)));
    std::vector<std::string> faults;
    // The database has no table gone. That makes one fault, and the other two are counted all the
    // same.
    storeRowCounts(universe, countRows(universe, shop, {Table("gone"), region, alias}, &faults));
    EXPECT_EQ(faults.size(), 1u);
    EXPECT_EQ(rowCountOf(**universe.Tables().Find(alias)), 3);
    storeRowCounts(universe, {{region, 0}});
    // An empty table has the count 0, which differs from having no count, as at the start of the
    // test.
    EXPECT_EQ(rowCountOf(**universe.Tables().Find(region)), 0);
}
