/*
 * Runs catalogue reading, table insertion, join detection, checks and value lists against a real
 * PostgreSQL server instead of the example database. Apart from the test of a server that doesn't
 * answer, each test hands its tables to a server of its own as SQL statements, opens a connection
 * and is skipped where the server isn't running. A universe is then filled from the catalogue or
 * by hand, and its joins, objects or counts are compared with what the server must make of them.
 * Nothing is shared between tests, so ids and row counts follow from the statements at the top of
 * each.
 */
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <regex>

#include "designeragent/catalogue/database_contents.h"
#include "designeragent/catalogue/structure_refresh.h"
#include "designeragent/catalogue/table_insertion.h"
#include "designeragent/check/integrity_check.h"
#include "designeragent/items/date_periods.h"
#include "designeragent/items/object_edit.h"
#include "designeragent/joins/join_detection.h"
#include "designeragent/joins/join_formula.h"
#include "designeragent/tables/database_values.h"
#include "designeragent/tables/row_counts.h"
#include "postgres_server.h"
#include "reporting/connections/named_connection.h"
#include "reporting/databases/capabilities.h"
#include "reporting/databases/installed_drivers.h"
#include "reporting/databases/sql_check.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

// A server has what the example database lacks: owners, two tables of one name, and strict types.
TEST(Postgres, GivesTablesOfSeveralOwners) {
    // The partial unique index is a trap: it covers values above 1 only, so country may hold 1
    // twice. Code that took it for a real unique index would call the join one to one.
    // archive.region repeats a table name and a column name but has no key.
    PostgresServer server(
        "CREATE TABLE region (region_id INT PRIMARY KEY)\n"
        "CREATE TABLE country (region_id INT REFERENCES region)\n"
        "CREATE UNIQUE INDEX ON country (region_id) WHERE region_id > 1\n"
        "INSERT INTO region VALUES (1)\n"
        "INSERT INTO country VALUES (1), (1)\n"
        "CREATE SCHEMA archive\n"
        "CREATE TABLE archive.region (region_id NUMERIC(9,2))\n"
        "CREATE TABLE archive.old (x INT)\n"
        "INSERT INTO archive.region VALUES (10), (9.5)\n"
        "CREATE TYPE print_kind AS ENUM ('shop')\n"
        "CREATE TABLE \"Sales (2019)\" (\"order\" INT, place print_kind, sizes INT[])\n");
    // GTEST_SKIP leaves the test at once, so it has to stand before the first use of the
    // connection.
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    Connection connection(server.ConnectionText(), "");
    EXPECT_TRUE(testConnection(connection) == "PostgreSQL, 5 tables") << testConnection(connection);

    Universe universe;
    DatabaseContents contents(universe, connection);
    std::vector<TableToInsert> tables;
    std::string names;
    for (const CatalogueTable& table : contents.tables) {
        tables.push_back({.name = contents.NameOf(table), .columns = Catalogue(connection).Columns(table)});
        names += tables.back().name + ", ";
    }
    // Tables of the public schema come first and without an owner, the others follow with theirs.
    // The ids further down rest on this order: ids[4] is archive.region.
    EXPECT_EQ(names, "Sales (2019), country, region, archive.old, archive.region, ");

    // An enum and an array have no column type of their own here and count as text.
    EXPECT_EQ(tables[0].columns[1].type, ColumnType::text);
    EXPECT_EQ(tables[0].columns[2].type, ColumnType::text);

    std::vector<ElementId> ids = insertTables(universe, tables, std::nullopt);
    // The tables were read a moment ago, so any difference would come from the comparison itself,
    // such as a type that is read in two ways.
    EXPECT_TRUE(compareStructure(universe, connection, ids).changed.empty());
    // The strategy is read by detectJoins, so it must be set first. With foreign keys just one
    // join may result, although archive.region has a region_id as well.
    universe.ModifyDefinition(
        [](UniverseDefinition& definition) { definition.joinStrategy = "Foreign keys"; });
    std::vector<JoinValues> joins = detectJoins(universe, connection, ids);
    ASSERT_EQ(joins.size(), 1u);
    EXPECT_EQ(joins[0].text, "country.region_id=region.region_id");
    EXPECT_EQ(joins[0].cardinality, Cardinality::manyToOne);
    EXPECT_EQ(faultOf(universe, connection, joins[0]), "");
    // region has no column town, so the same join must now be refused.
    joins[0].text = "country.region_id=region.town";
    EXPECT_NE(faultOf(universe, connection, joins[0]), "");

    // In an E string the backslash escapes the quote, so the text ends before the bracket and DROP
    // is a second statement. Read by the plain rules, '' is a quote inside a text that goes on to
    // the last quote, and all looks like one SELECT. The row count of country below also shows
    // that the table is still there.
    EXPECT_THROW(connection.Read(R"(SELECT length(E'\''); DROP TABLE country; --')"), DatabaseError);

    DatabaseValues values(connection, ValuesSource::Of(universe, ids[4], "region_id").Sql(true), 10);
    values.Sort(0, false);
    // The order is that of numbers: as texts, "10" would come before "9.5".
    EXPECT_EQ(values.TextAt(0, 0), "9.5");
    EXPECT_EQ(countRows(universe, connection, ids), (RowCounts{{1, 0}, {2, 2}, {3, 1}, {4, 0}, {5, 2}}));
}

// This needs the driver but no server. The system completes a TCP connection for a listening
// socket even if nobody accepts it, so the driver gets through and then waits for an answer that
// doesn't come.
TEST(Postgres, IsGivenUpWhenItDoesNotAnswer) {
    std::vector<std::string> drivers = installedDrivers();
    if (std::ranges::find(drivers, "PostgreSQL Unicode") == drivers.end()) GTEST_SKIP() << "no driver";
    int mute = socket(AF_INET, SOCK_STREAM, 0);  // takes calls and says nothing
    // The port stays 0, which lets the system pick a free one. getsockname writes it back into the
    // address, from where the connection text takes it.
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    auto* place = reinterpret_cast<sockaddr*>(&address);
    ASSERT_EQ(bind(mute, place, size) | listen(mute, 1) | getsockname(mute, place, &size), 0);
    Connection connection("DRIVER=PostgreSQL Unicode;SERVER=127.0.0.1;DATABASE=a;UID=b;PORT=" +
                              std::to_string(ntohs(address.sin_port)),
                          "");
    // The steady clock isn't moved when the system time is set, so the measured wait can't jump.
    auto start = std::chrono::steady_clock::now();
    EXPECT_THROW(connection.Open(2), DatabaseError);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(15));
    close(mute);
}

// Unquoted names count in small letters there.
TEST(Postgres, TakesNamesWithCapitalsAsTheyAre) {
    PostgresServer server(
        "CREATE TABLE \"Customer\" (\"Id\" INT PRIMARY KEY, town TEXT)\n"
        "CREATE TABLE orders (\"Id\" INT REFERENCES \"Customer\")\n"
        "INSERT INTO \"Customer\" VALUES (1, 'Ulm')\n"
        "INSERT INTO orders VALUES (1), (1)\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    Connection connection(server.ConnectionText(), "");
    Universe universe;
    DatabaseContents contents(universe, connection);
    std::vector<TableToInsert> tables;
    for (const CatalogueTable& table : contents.tables)
        tables.push_back({.name = contents.NameOf(table), .columns = Catalogue(connection).Columns(table)});
    // The server's rules for names are handed over before tables and joins are made. By them
    // "Customer" and "Id" need quotes in a join and orders doesn't, as the expected text below
    // shows.
    useNamesOf(universe, readSqlNames(connection));
    std::vector<ElementId> ids = insertTables(universe, tables, std::nullopt);
    // An alias of Customer is a second possible partner for orders. The real table still has to
    // come first in the joins found, and joins with the alias, if there are some, must be valid
    // too.
    universe.Tables().Add({.name = "Buyer", .aliasOf = universe.FindTable("Customer")->Id()});

    for (const char* strategy : {"Foreign keys", "Same names without keys"}) {
        universe.ModifyDefinition(
            [&](UniverseDefinition& definition) { definition.joinStrategy = strategy; });
        std::vector<JoinValues> joins = detectJoins(universe, connection, {ids[1]});
        ASSERT_FALSE(joins.empty());
        EXPECT_EQ(joins[0].text, "orders.\"Id\"=\"Customer\".\"Id\"");
        EXPECT_EQ(joins[0].cardinality, Cardinality::manyToOne);
        for (const JoinValues& join : joins) EXPECT_EQ(faultOf(universe, connection, join), "") << join.text;
    }
    EXPECT_EQ(countRows(universe, connection, ids), (RowCounts{{ids[0], 1}, {ids[1], 2}}));
    EXPECT_EQ(DatabaseValues(connection, ValuesSource::Of(universe, ids[0], "Id").Sql(true), 10).TextAt(0, 0),
              "1");
    EXPECT_TRUE(compareStructure(universe, connection, ids).changed.empty());

    // Unquoted, customer means a table in small letters, and the database has only "Customer". A
    // comparison that ignored case would find that one and report changed columns instead of a
    // missing table.
    ElementId dropped = universe.Tables().Add({.name = "customer", .columns = {{"x"}}}).Id();
    StructureDifferences differences = compareStructure(universe, connection, {ids[0], dropped});
    EXPECT_TRUE(differences.changed.empty());
    EXPECT_EQ(differences.missing, std::vector{dropped});  // it isn't the one with a capital
}

TEST(Postgres, HasFunctionsThatAreWrittenLikeColumns) {
    PostgresServer server(
        "CREATE TABLE customer (first TEXT, last TEXT)\n"
        "CREATE TABLE letter (addressee TEXT)\n"
        "CREATE FUNCTION full_name(customer) RETURNS TEXT LANGUAGE SQL AS 'SELECT $1.first || $1.last'\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    Connection connection(server.ConnectionText(), "");
    Universe universe;
    universe.Tables().Add({.name = "customer", .columns = {{"first"}, {"last"}}});
    universe.Tables().Add({.name = "letter", .columns = {{"addressee"}}});
    // PostgreSQL reads customer.full_name as full_name(customer) if there is no such column. The
    // universe knows only first and last, so the check mustn't conclude from its own columns that
    // this join is void and letter has no joins.
    universe.Joins().Add(makeJoin(universe, "letter.addressee=customer.full_name"));
    const std::string findings = textOf(checkIntegrity(universe, connection, {}));
    EXPECT_EQ(findings.find("no joins"), findings.npos) << findings;
}

// Queries list different values, which some of its types don't know.
TEST(Postgres, SaysWhichValuesNeedACast) {
    PostgresServer server(
        "CREATE TABLE product (details JSON, place POINT)\n"
        "INSERT INTO product VALUES ('{}', '(1,2)')\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    Connection connection(server.ConnectionText(), "");
    Universe universe;
    insertTables(universe,
                 {{.name = "product", .columns = Catalogue(connection).Columns({"", "public", "product"})}},
                 std::nullopt);
    // Gives the fault of an object with this select, or an empty text if the server takes it.
    auto faultOfSelect = [&](const char* select) {
        return faultOf(universe, connection, ObjectValues{.name = "Object", .select = select});
    };
    // JSON and POINT have no equality that DISTINCT could use. A cast to text has one, and count
    // gives a plain number, so both pass.
    for (const char* text : {"CAST(product.details AS TEXT)", "count(product.details)"})
        EXPECT_EQ(faultOfSelect(text), "") << text;
    EXPECT_NE(faultOfSelect("product.detail"), "");
    // The hint shows the same example in both cases, also for place.
    for (const char* text : {"product.details", "product.place"})
        EXPECT_NE(faultOfSelect(text).find("CAST(product.details AS TEXT)"), std::string::npos) << text;
}

TEST(Postgres, SaysHowAmountsOfMoneyBecomeNumbers) {
    PostgresServer server(
        "CREATE TABLE product (price MONEY)\n"
        "INSERT INTO product VALUES (1234.5)\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    Connection connection(server.ConnectionText(), "");
    // Asks for the column as a number, which is what makes the amount a problem; the last check
    // reads it without a type.
    auto readPrice = [&](const std::string& select) {
        return toText(
            connection.Read("SELECT " + select + " FROM product", {}, {{"Price", ValueType::number}})
                .columns[0]
                .At(0));
    };
    // The message matters here, not just that something is thrown, so EXPECT_THROW wouldn't do.
    try {
        readPrice("price");
        ADD_FAILURE() << "an amount with a currency was taken as a number";
    } catch (const DatabaseError& error) {
        EXPECT_NE(std::string(error.what()).find("CAST(... AS NUMERIC)"), std::string::npos) << error.what();
    }
    EXPECT_EQ(readPrice("CAST(price AS NUMERIC)"), "1234.5");
    // Currency sign and separators depend on the server's locale. "234" has no separator inside
    // it, whether the amount is written 1,234.50 or 1.234,50.
    EXPECT_NE(toText(connection.Read("SELECT price FROM product").columns[0].At(0)).find("234"),
              std::string::npos);
}

TEST(Postgres, KnowsTheYearsOfDatesKeptAsTexts) {
    PostgresServer server(
        "CREATE TABLE visit (day TEXT, exact DATE)\n"
        "INSERT INTO visit VALUES ('2019-08-31 10:15', '2019-08-31'), ('', NULL)\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    Connection connection(server.ConnectionText(), "");
    Universe universe;
    universe.ModifyDefinition(
        [&](UniverseDefinition& definition) { definition.connectionText = server.ConnectionText(); });
    const ElementId visits = universe.AddClass({.name = "Visits"}).Id();
    for (const char* column : {"day", "exact"}) {
        ObjectValues date{.name = column, .select = std::string("visit.") + column, .type = ColumnType::date};
        date.databaseFormat = "yyyy-mm-dd";
        const ElementId id = universe.AddObject(date, visits).Id();
        const std::string year = sqlOf(universe, {.select = periodText(universe, Period::year, id)}).select;
        // The empty text sorts last when descending, so row 0 has the date and row 1 has none, for
        // both columns.
        const ResultSet years = connection.Read("SELECT " + year + " FROM visit ORDER BY day DESC");
        // The text goes on with a time after the part that the format describes, and must give its
        // year all the same.
        EXPECT_EQ(toText(years.columns[0].At(0)), "2019") << year;
        // An empty text is no date. It has to become a missing value, where a plain conversion
        // would make the server fail the whole query.
        EXPECT_TRUE(isMissing(years.columns[0].At(1))) << "the object's own value is missing, too";
    }
}
