/*
 * Checks which joins are proposed between the tables of a universe, by equal names, by foreign
 * keys and where no keys are declared. A test puts tables into the universe, either by hand or by
 * creating them in an SQLite file and reading their columns back through the catalogue. It may
 * then choose a strategy, and it compares what detectJoins finds as text with one join per line,
 * so the order of the joins counts too. Tables and strategy stay in the fixture's universe between
 * searches, and the joins of the last search stay there for closer checks.
 */
#include "designeragent/joins/join_detection.h"

#include <gtest/gtest.h>

#include <regex>

#include "reporting/databases/catalogue.h"
#include "reporting/shop.h"
#include "reporting/universe/join_text.h"

using namespace reporting;

namespace {

class JoinDetection : public testing::Test {
protected:
    // Puts a table into the universe without creating it in the database, with the columns just as
    // the test gives them.
    ElementId Add(const char* name, const std::vector<TableColumn>& columns) {
        return universe.Tables().Add({.name = name, .columns = columns}).Id();
    }

    // Each table gets into the database and the universe.
    void Create(const std::string& tables) {
        // The shell gets the statements between double quotes, so texts in the SQL need single
        // quotes. A failed assertion leaves this helper but not the test that called it.
        ASSERT_EQ(std::system(("sqlite3 shop.db \"" + tables + '"').c_str()), 0);
        // Finds names of plain letters, digits and underscores after CREATE in capitals. The
        // tables enter the universe in the order of their statements, which is the order that
        // Found goes through later.
        const std::regex created("CREATE (TABLE|VIEW) (\\w+)");
        for (std::sregex_iterator next(tables.begin(), tables.end(), created), end; next != end; ++next)
            AddFromDatabase({next->str(2)});
    }
    void AddFromDatabase(const std::vector<std::string>& tables) {
        for (const std::string& name : tables)
            Add(name.c_str(), Catalogue(connection).Columns({"", "", name}));
    }

    void Choose(const char* strategy) {
        universe.ModifyDefinition(
            [&](UniverseDefinition& definition) { definition.joinStrategy = strategy; });
    }

    // Without tables it searches for all that the universe has, aliases included. The text marks a
    // join that can repeat rows, and the values stay in found.
    std::string Found(std::vector<ElementId> tables = {}) {
        if (tables.empty()) {
            for (const Table* table : universe.Tables()) tables.push_back(table->Id());
        }
        found = detectJoins(universe, connection, tables);
        std::string texts;
        for (const JoinValues& join : found) texts += join.text + (repeatsRows(join) ? " repeats\n" : "\n");
        return texts;
    }

    Shop shop;
    Universe universe;
    // Takes its text and folder from shop, so it has to be declared after it.
    Connection connection{shop.Universe().Definition().connectionText, shop.folder.Path("")};
    std::vector<JoinValues> found;
};

}  // namespace

// T3 shares the column a with T1 and T2, while its c has no partner yet. The join that T1 and T2
// already have and the alias T4 add nothing to the result.
TEST_F(JoinDetection, GoesByNamesAlone) {
    Add("T1", {{"a"}, {"b"}});
    Add("T2", {{"a"}, {"b"}});
    ElementId third = Add("T3", {{"a"}, {"c", ColumnType::number}});
    universe.Tables().Add({.name = "T4", .aliasOf = third});
    universe.Joins().Add(makeJoin(universe, "T1.a=T2.a"));
    Choose("Same names without keys");
    EXPECT_EQ(Found({third}), "T3.a=T1.a\nT3.a=T2.a\n");
    Choose("None");
    EXPECT_EQ(Found({third}), "");

    // Now c has a partner of the same type. The joins on a, which were found before, drop out
    // because a isn't declared as a number.
    Add("T5", {{"c", ColumnType::number}});
    Choose("Same names of numbers");
    EXPECT_EQ(Found({third}), "T3.c=T5.c\n");
}

// A vet_id is just one part of the key of skill and no key of visit. A vet with 2 skills and 3
// visits would give 6 rows, so neither side keeps the rows single.
TEST_F(JoinDetection, TellsWhichJoinsRepeatRows) {
    Create(
        "CREATE TABLE skill (vet_id INT, name TEXT, PRIMARY KEY (vet_id, name));"
        "CREATE TABLE visit (id INT PRIMARY KEY, vet_id INT);");
    Choose("Same names without keys");
    EXPECT_EQ(Found(), "skill.vet_id=visit.vet_id repeats\n");
}

// A reference without a column, such as land to COUNTY, means the primary key. Equal names alone
// don't suffice: copy.title stays without a join because title is no key of film. The line of
// invoice_line belongs to its own key, so it doesn't lead to the key of stop, while delay has both
// columns and does. In the last case playerID has a different value in each row of people but
// repeats in salaries, which gives the direction of the join.
TEST_F(JoinDetection, LeadsColumnsToTheKeysThatTheyMean) {
    const struct {
        const char *tables, *joins;
    } cases[] = {
        // Foreign keys, also with other names and letters.
        {"CREATE TABLE County (Id INTEGER PRIMARY KEY);"
         "CREATE TABLE town (id INTEGER PRIMARY KEY, area INT REFERENCES county(ID), land INT REFERENCES "
         "COUNTY)",
         "town.land=County.Id\ntown.area=County.Id\n"},
        {"CREATE TABLE bill (firm INT, no INT, PRIMARY KEY (firm, no));"
         "CREATE TABLE entry (id INT PRIMARY KEY, firm INT, bill_no INT,"
         " FOREIGN KEY (firm, bill_no) REFERENCES bill(firm, no))",
         "entry.firm=bill.firm and entry.bill_no=bill.no\n"},
        // Names, where several tables have the key of a film.
        {"CREATE TABLE film (film_id INT PRIMARY KEY, title TEXT);"
         "CREATE TABLE film_text (film_id INT PRIMARY KEY, story TEXT);"
         "CREATE TABLE copy (id INT PRIMARY KEY, film_id INT, title TEXT)",
         "film_text.film_id=film.film_id\ncopy.film_id=film.film_id\n"},
        {"CREATE TABLE client (id INT PRIMARY KEY);"
         "CREATE TABLE label (id INT PRIMARY KEY, code TEXT);"
         "CREATE TABLE sale (id INT PRIMARY KEY, client_id INT, seller_id INT REFERENCES client, code TEXT)",
         "sale.seller_id=client.id\nsale.client_id=client.id\n"},
        // A view may have a row for each book, but books have the key.
        {"CREATE TABLE book (isbn TEXT PRIMARY KEY);"
         "CREATE TABLE volume (id INT PRIMARY KEY, isbn TEXT);"
         "CREATE VIEW stock AS SELECT isbn, count(*) AS volumes FROM volume GROUP BY isbn",
         "volume.isbn=book.isbn\nstock.isbn=book.isbn\n"},
        // Keys of several columns, but not where one of them numbers the rows of the table itself.
        {"CREATE TABLE trip (trip_id INT PRIMARY KEY);"
         "CREATE TABLE stop (trip_id INT REFERENCES trip, line INT, PRIMARY KEY (trip_id, line));"
         "CREATE TABLE invoice_line (invoice INT, line INT, trip_id INT, PRIMARY KEY (invoice, line));"
         "CREATE VIEW delay AS SELECT trip_id, line, 1 AS minutes FROM stop",
         "stop.trip_id=trip.trip_id\ninvoice_line.trip_id=trip.trip_id\ndelay.trip_id=trip.trip_id\n"
         "delay.trip_id=stop.trip_id and delay.line=stop.line\n"},
        // No declared keys.
        {"CREATE TABLE people (ID INT, playerID TEXT, born INT);"
         "CREATE TABLE teams (year INT, league TEXT, team_id TEXT, wins INT);"
         "CREATE TABLE salaries (year INT, team_id TEXT, league TEXT, playerID TEXT, salary INT);"
         "INSERT INTO people VALUES (1, 'ann', 1990), (2, 'bob', 1990);"
         "INSERT INTO teams VALUES (2001, 'A', 'x', 5), (2001, 'A', 'y', 5), (2002, 'A', 'x', 5);"
         "INSERT INTO salaries VALUES (2001, 'x', 'A', 'ann', 1), (2002, 'x', 'A', 'ann', 1),"
         " (2001, 'x', 'A', 'bob', 1), (2001, 'y', 'A', 'bob', 1)",
         "salaries.playerID=people.playerID\n"},
    };
    for (const auto& test : cases) {
        // Empties the universe, but the database keeps the tables of earlier cases, so no two
        // cases may create a table of the same name.
        universe.Restore(Universe().TakeSnapshot());
        Create(test.tables);
        EXPECT_EQ(Found(), test.joins);
    }
}

// Just orders is searched for, yet the reference from order_line to it has to come up as well as
// its own to customer. The first join found is the one to customer, with many orders for one
// customer.
TEST_F(JoinDetection, JoinsATableInBothDirections) {
    AddFromDatabase({"customer", "orders", "order_line"});
    const std::vector<ElementId> orders{universe.FindTable("orders")->Id()};
    for (const char* strategy : {"", "Foreign keys"}) {
        Choose(strategy);
        EXPECT_EQ(Found(orders),
                  "orders.customer_id=customer.customer_id\norder_line.order_id=orders.order_id\n");
        EXPECT_EQ(found[0].cardinality, Cardinality::manyToOne);
    }
}

// The alias origin gets the reference to region that its table country has. The supplier is
// already joined to origin, so no second join to country is expected for the same column.
TEST_F(JoinDetection, LetsAliasesReferButNotBeReferredTo) {
    AddFromDatabase({"region", "country", "supplier"});
    universe.Tables().Add({.name = "origin", .aliasOf = universe.FindTable("country")->Id()});
    universe.Joins().Add(makeJoin(universe, "supplier.country_code=origin.country_code"));
    EXPECT_EQ(Found(), "country.region_id=region.region_id\norigin.region_id=region.region_id\n");
}

// Here team and worker refer to each other, which two joins between the same two tables can
// express. But part refers to itself, so the whole needs a table of its own, part2, while part
// keeps the referring columns.
TEST_F(JoinDetection, GivesAliasesOnlyToTablesThatReferToThemselves) {
    Create(
        "CREATE TABLE team (id INTEGER PRIMARY KEY, manager_id INT REFERENCES worker(id));"
        "CREATE TABLE worker (id INTEGER PRIMARY KEY, team_id INT REFERENCES team(id));"
        "CREATE TABLE part (firm INT, no INT, whole_no INT, PRIMARY KEY (firm, no),"
        " FOREIGN KEY (firm, whole_no) REFERENCES part(firm, no))");
    Found();
    addJoins(universe, found);
    std::string texts;
    for (const Join* join : universe.Joins())
        texts += (*join)->text + ' ' + std::to_string(int((*join)->cardinality)) + '\n';
    EXPECT_EQ(texts,
              "team.manager_id=worker.id 3\nworker.team_id=team.id 3\n"
              "part.firm=part2.firm and part.whole_no=part2.no 3\n");
    // With the joins stored, a second search finds nothing, not even a reference from the new
    // alias part2 to yet another one.
    EXPECT_EQ(Found(), "");
    leaveOutKnownJoins(universe, found);
    EXPECT_TRUE(found.empty());
}
