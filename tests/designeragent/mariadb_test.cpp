/*
 * Checks tables, structure, joins and values against a real MariaDB server, which each test fills
 * with its own statements. Tables go from the catalogue into a universe or a draft, and then joins
 * are searched for between them. The cases turn on what differs here: several databases behind one
 * connection, names that differ only in capitals, and dates with zero parts. Where the server
 * doesn't run, a test is skipped before it connects.
 */
#include "mariadb_server.h"

#include <gtest/gtest.h>

#include "designeragent/catalogue/database_contents.h"
#include "designeragent/catalogue/structure_refresh.h"
#include "designeragent/catalogue/table_insertion.h"
#include "designeragent/joins/join_detection.h"
#include "designeragent/wizard/universe_draft.h"
#include "reporting/connections/named_connection.h"
#include "reporting/databases/capabilities.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

// Its databases stand where others have owners.
TEST(MariaDb, KnowsTablesOfItsOtherDatabases) {
    MariaDbServer server(
        "CREATE DATABASE archive;\n"
        "CREATE TABLE archive.region (id INT PRIMARY KEY, land TEXT) ENGINE=InnoDB;\n"
        "CREATE TABLE region (id INT PRIMARY KEY, town TEXT) ENGINE=InnoDB;\n"
        "CREATE TABLE country (id INT PRIMARY KEY, region INT, FOREIGN KEY (region) "
        "REFERENCES archive.region(id)) ENGINE=InnoDB;\n");
    if (!server.IsRunning()) GTEST_SKIP() << "MariaDB isn't installed";
    Connection connection(server.ConnectionText(), "");
    // The two are region and country of the connection's own database, without the region of
    // archive.
    EXPECT_TRUE(testConnection(connection).ends_with(", 2 tables"));
    std::string text = server.ConnectionText();
    // The 14 is the length of the part that names the database. The text must contain it, since
    // erase throws if find gives no position.
    Connection toAllDatabases(text.erase(text.find("DATABASE=shop;"), 14), "");
    EXPECT_TRUE(testConnection(toAllDatabases).ends_with(" tables"));

    Universe universe;
    DatabaseContents contents(universe, connection);
    // More than the three tables created above are listed, so the loop below picks them by name.
    // It takes region twice, once from each database.
    ASSERT_GT(contents.tables.size(), 3u);
    EXPECT_EQ(contents.NameOf(contents.tables[0]), "country");  // the database of the connection comes first
    EXPECT_EQ(contents.NameOf(contents.tables[1]), "region");

    std::vector<TableToInsert> tables;
    for (const CatalogueTable& table : contents.tables) {
        if (table.name == "region" || table.name == "country")
            tables.push_back(
                {.name = contents.NameOf(table), .columns = Catalogue(connection).Columns(table)});
    }
    useNamesOf(universe, readSqlNames(connection));
    std::vector<ElementId> ids = insertTables(universe, tables, std::nullopt);
    ASSERT_EQ(ids.size(), 3u);
    // Nothing has changed since the columns were read, so a difference here would mean that a
    // table was looked up in the wrong database.
    StructureDifferences differences = compareStructure(universe, connection, ids);
    EXPECT_TRUE(differences.missing.empty());
    EXPECT_TRUE(differences.changed.empty());
    // Both databases have a region with the key id. The declared reference has to win over the
    // nearer table of the same name.
    std::vector<JoinValues> joins = detectJoins(universe, connection, ids);
    ASSERT_EQ(joins.size(), 1u);
    EXPECT_EQ(joins[0].text, "country.region=archive.region.id");
    EXPECT_EQ(joins[0].cardinality, Cardinality::manyToOne);
}

// As the names of files do.
TEST(MariaDb, TellsTablesApartByTheLettersOfTheirNames) {
    // The two tables named play differ just in the first letter and in one column, and the foreign
    // key refers to the small one.
    MariaDbServer server(
        "CREATE TABLE play (id INT PRIMARY KEY, title TEXT) ENGINE=InnoDB;\n"
        "CREATE TABLE Play (id INT PRIMARY KEY, team TEXT) ENGINE=InnoDB;\n"
        "CREATE TABLE performance (id INT PRIMARY KEY, play_id INT, FOREIGN KEY (play_id) "
        "REFERENCES play(id)) ENGINE=InnoDB;\n");
    if (!server.IsRunning()) GTEST_SKIP() << "MariaDB isn't installed";
    Connection connection(server.ConnectionText(), "");
    UniverseDraft draft;
    draft.Document().databaseCan = readCapabilities(connection);
    std::vector<DraftTable> tables;
    // Play comes before play, so a search that ignores capitals would meet the wrong table first.
    for (const char* name : {"Play", "performance", "play"})
        tables.push_back({.name = name, .columns = Catalogue(connection).Columns({"shop", "", name})});
    // All three are added, so play isn't taken for a second Play.
    EXPECT_EQ(draft.AddTables(tables).size(), 3u);
    draft.Finish(UniverseDraft::FindJoins(draft.Universe(), connection));
    ASSERT_EQ(draft.Universe().Joins().Count(), 1u);
    EXPECT_EQ((**draft.Universe().Joins().begin())->text, "performance.play_id=play.id");
}

TEST(MariaDb, ShowsDurationsAndPartsOfDatesAsTexts) {
    // A duration of 838 hours is no time of day, and a month or day of 00 is no date in the
    // calendar. Such values can be shown as texts but not turned into dates.
    MariaDbServer server(
        "SET sql_mode='';\n"
        "CREATE TABLE work (lasted TIME, started DATE, ended DATETIME) ENGINE=InnoDB;\n"
        "INSERT INTO work VALUES ('838:59:59', '2024-02-00', '2024-00-00 10:00:00');\n");
    if (!server.IsRunning()) GTEST_SKIP() << "MariaDB isn't installed";
    Connection connection(server.ConnectionText(), "");
    // Returns the value as text or else the message of the error, so that both outcomes can be
    // compared in the same way.
    auto read = [&](const std::string& column, ValueType type) -> std::string {
        try {
            ResultSet rows = connection.Read("SELECT " + column + " FROM work", {}, {{"Value", type}});
            return toText(rows.columns[0].At(0));
        } catch (const DatabaseError& error) {
            return error.what();
        }
    };
    for (auto [column, value] : {std::pair("lasted", "838:59:59"), std::pair("started", "2024-02-00"),
                                 std::pair("ended", "2024-00-00 10:00:00")}) {
        EXPECT_EQ(read(column, ValueType::text), value);
        // The same value read as a date has to fail, with a message that ends by telling the user
        // to change the type in the universe.
        const std::string asDate = read(column, ValueType::date);
        EXPECT_TRUE(asDate.ends_with("to text in the universe.")) << asDate;
    }
}
