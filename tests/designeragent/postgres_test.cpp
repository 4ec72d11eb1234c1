#include <gtest/gtest.h>

#include "designeragent/catalogue/database_contents.h"
#include "designeragent/catalogue/table_insertion.h"
#include "designeragent/joins/join_detection.h"
#include "designeragent/tables/database_values.h"
#include "designeragent/tables/row_counts.h"
#include "outside/mavik/data/sql_check.h"
#include "postgres_server.h"

using namespace mavik;

// A server has what the example database lacks: owners, two tables of one name, and strict types.
TEST(Postgres, GivesTablesOfSeveralOwners) {
    PostgresServer server(
        "CREATE TABLE region (region_id INT PRIMARY KEY)\n"
        "CREATE TABLE country (region_id INT REFERENCES region)\n"
        "INSERT INTO region VALUES (1)\n"
        "INSERT INTO country VALUES (1), (1)\n"
        "CREATE SCHEMA archive\n"
        "CREATE TABLE archive.region (region_id NUMERIC(9,2))\n"
        "CREATE TABLE archive.old (x INT)\n"
        "INSERT INTO archive.region VALUES (10), (9.5)\n"
        "CREATE TABLE \"Sales (2019)\" (\"order\" INT)\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    Connection connection(server.ConnectionText(), "");

    Universe universe;
    DatabaseContents contents(universe, connection);
    std::vector<TableToInsert> tables;
    std::string names;
    for (const CatalogueTable& table : contents.tables) {
        tables.push_back({.name = contents.NameOf(table), .columns = Catalogue(connection).Columns(table)});
        names += tables.back().name + ", ";
    }
    EXPECT_EQ(names, "archive.old, archive.region, Sales (2019), country, region, ");

    std::vector<ElementId> ids = insertTables(universe, tables, std::nullopt);
    std::vector<JoinValues> joins = detectJoins(universe, connection, {ids, JoinStrategy::foreignKeys, true});
    ASSERT_EQ(joins.size(), 1u);
    EXPECT_EQ(joins[0].text, "country.region_id=region.region_id");
    EXPECT_EQ(joins[0].cardinality, Cardinality::manyToOne);
    EXPECT_EQ(faultOf(universe, connection, joins[0]), "");
    joins[0].text = "country.region_id=region.town";
    EXPECT_NE(faultOf(universe, connection, joins[0]), "");

    DatabaseValues values(connection, ValuesSource::Of(universe, ids[1], "region_id").Sql(true), 10);
    values.Sort(0, false);
    EXPECT_EQ(values.TextAt(0, 0), "9.5");
    EXPECT_EQ(countRows(universe, connection, ids), (RowCounts{{1, 0}, {2, 2}, {3, 0}, {4, 2}, {5, 1}}));
}
