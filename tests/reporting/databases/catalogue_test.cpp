/*
 * Compares what the ODBC catalogue tells about tables, columns and keys with what a universe says
 * of the same database. The shop brings both, and further tables are added to its file for the
 * cases that it lacks. The later tests go on to names: how the rules of a driver enter a universe,
 * and how tables of the same name are told apart by qualifier and owner.
 */
#include "reporting/databases/catalogue.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "reporting/databases/capabilities.h"
#include "reporting/databases/database_tables.h"
#include "reporting/shop.h"
#include "reporting/universe/sql_tables.h"

namespace reporting {
namespace {

TEST(Catalogue, TellsWhatTheUniverseHas) {
    Shop shop;
    // Its name matches "order_line" in the calls of ODBC.
    ASSERT_EQ(std::system("sqlite3 shop.db 'CREATE TABLE orderXline (other INTEGER, twice INT AS (other*2)); "
                          "CREATE TABLE \"\" (x)'"),
              0);
    Connection connection(shop.Universe().Definition().connectionText, shop.folder.Path(""));
    Catalogue catalogue(connection);
    // Tables missing in the universe are skipped, so without this count the loop would also pass
    // if it compared nothing.
    std::size_t known = 0;
    for (const CatalogueTable& table : catalogue.Tables()) {
        const Table* expected = shop.Universe().FindTable(table.name);
        if (!expected) continue;
        ++known;
        std::vector<TableColumn> columns = catalogue.Columns(table);
        ASSERT_EQ(columns.size(), (*expected)->columns.size()) << table.name;
        for (std::size_t place = 0; place < columns.size(); ++place) {
            EXPECT_EQ(columns[place], (*expected)->columns[place])
                << table.name << '.' << columns[place].name;
        }
    }
    EXPECT_EQ(known, 8u);
    // The ninth is orderXline. The table with the empty name is left out.
    EXPECT_EQ(catalogue.Tables().size(), 9u);

    // A computed column must be listed too, although nobody can write to it.
    const std::vector<TableColumn> withComputed{{"other", ColumnType::number, ColumnKey::none},
                                                {"twice", ColumnType::number, ColumnKey::none}};
    EXPECT_EQ(catalogue.Columns({"", "", "orderXline"}), withComputed);

    // Many tables are read at once, with the same result.
    std::vector<CatalogueTable> tables = catalogue.Tables(), many;
    while (many.size() < 100) many.insert(many.end(), tables.begin(), tables.end());
    auto columns = catalogue.ColumnsOfEach(many);
    ASSERT_EQ(columns.size(), many.size());
    for (std::size_t i = 0; i < tables.size(); ++i) EXPECT_EQ(columns[i], catalogue.Columns(tables[i]));

    // A view that can't be read doesn't keep the others back.
    ASSERT_EQ(std::system("sqlite3 shop.db 'CREATE VIEW broken AS SELECT x FROM gone'"), 0);
    many.push_back({.qualifier = "", .owner = "", .name = "broken"});
    std::vector<std::string> faults;
    auto readable = catalogue.ColumnsOfEach(many, &faults);
    ASSERT_EQ(faults.size(), 1u);
    EXPECT_TRUE(faults[0].starts_with("broken: ")) << faults[0];
    // The unreadable view keeps its place with an empty list of columns, so results and tables
    // still match by index: 109 of each.
    columns.emplace_back();
    EXPECT_EQ(readable, columns);
}

TEST(Catalogue, KnowsPrimaryKeyAlsoInSeveralForeignOnes) {
    Shop shop;
    ASSERT_EQ(
        std::system("sqlite3 shop.db 'CREATE TABLE bonus (customer_id INTEGER REFERENCES customer, "
                    "year INTEGER, order_id INTEGER REFERENCES orders, PRIMARY KEY (customer_id, year), "
                    "FOREIGN KEY (customer_id) REFERENCES supplier (supplier_id))'"),
        0);
    Connection connection(shop.Universe().Definition().connectionText, shop.folder.Path(""));
    // customer_id is in the primary key and in two foreign ones, yet must appear once. It counts
    // as foreign, and the last value keeps that it is also primary. The year is in the primary key
    // alone, order_id in a foreign one alone.
    const std::vector<TableColumn> expected{{"customer_id", ColumnType::number, ColumnKey::foreign, true},
                                            {"year", ColumnType::number, ColumnKey::primary},
                                            {"order_id", ColumnType::number, ColumnKey::foreign, false}};
    EXPECT_EQ(Catalogue(connection).Columns({"", "", "bonus"}), expected);
}

// Its driver says that letters tell them apart.
TEST(SqlNames, OfSqliteMeanTheSameTableInAnyLetterCase) {
    Shop shop;
    Connection connection(shop.Universe().Definition().connectionText, shop.folder.Path(""));
    Universe universe;
    const ElementId known = universe.Tables().Add({.name = "order_line"}).Id();
    // The names must be set before the search, as findSameTable has nothing but the universe to go
    // by.
    useNamesOf(universe, readSqlNames(connection));
    const Table* same = findSameTable(universe, "ORDER_LINE");
    ASSERT_NE(same, nullptr);
    EXPECT_EQ(same->Id(), known);
}

TEST(DatabaseTables, TellsNamesakesApart) {
    Shop shop;
    Connection connection(shop.Universe().Definition().connectionText, shop.folder.Path(""));
    std::map<CatalogueTable, std::vector<TableColumn>> listed;
    for (const char* qualifier : {"archive", "sales"}) {
        // The index operator adds each key with no columns, which makes four tables called orders:
        // two owners in each of two qualifiers.
        for (const char* owner : {"dbo", "eve"}) listed[{qualifier, owner, "orders"}];
    }
    DatabaseTables tables(listed, connection);
    for (const auto& [table, columns] : listed) {
        const DatabaseTables::Entry* found =
            tables.Find(table.qualifier + '.' + table.owner + '.' + table.name);
        ASSERT_TRUE(found);
        EXPECT_EQ(found->first, table);
    }
    // The whole name has to match. An orders table of the same owner elsewhere is no substitute.
    EXPECT_FALSE(tables.Find("other.dbo.orders"));
}

}  // namespace
}  // namespace reporting
