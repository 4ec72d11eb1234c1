/*
 * Checks how the detector tells which side of a join can have several rows for one of the other.
 * It asks the keys of a table first and counts rows where there are none, as in views. Conditions
 * of other joins in the universe count too, since together they may cover a key that one alone
 * covers by half. The tables are made with the sqlite3 program and described again in a universe,
 * partly in other letters.
 */
#include "reporting/databases/cardinality_detector.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "reporting/universe/join_text.h"
#include "temporary_folder.h"

namespace reporting {
namespace {

TEST(CardinalityDetector, AsksKeysFirstAndRowsOnlyWithoutAny) {
    TemporaryFolder folder;
    // Two of the indexes are traps: "mixed" contains an expression and "some rows" covers part of
    // the table, so neither makes "other" or "b" unique. The loose rows have no key, so their
    // values decide: "no" has 1 and 2 once and its NULLs don't count, while "again" has 5 and 6
    // twice.
    ASSERT_EQ(std::system(
                  "sqlite3 data.db 'CREATE TABLE keyed (id INTEGER PRIMARY KEY, other, a, b, UNIQUE (a, b));"
                  " CREATE UNIQUE INDEX mixed ON keyed (other, abs(a));"
                  " CREATE UNIQUE INDEX \"some rows\" ON keyed (b) WHERE a > 1;"
                  " INSERT INTO keyed VALUES (1, 1, 1, 1), (2, 2, 2, 2);"
                  " CREATE TABLE \"loose rows\" (\"no\" INTEGER, again INTEGER);"
                  " INSERT INTO \"loose rows\" VALUES (1, 5), (2, 5), (NULL, 6), (NULL, 7);"
                  " CREATE VIEW broken AS SELECT x FROM gone'"),
              0);
    Universe universe;
    universe.Tables().Add({.name = "KEYED", .columns = {{"ID"}, {"other"}, {"a"}, {"b"}}});
    universe.Tables().Add({.name = "loose rows", .columns = {{"no"}, {"again"}}});
    // The database has no such table, and the view after it can't be read. Both must end as
    // unknown, not as an error.
    universe.Tables().Add({.name = "lost", .columns = {{"x"}}});
    universe.Tables().Add({.name = "broken", .columns = {{"x"}}});
    Connection connection("DRIVER=SQLite3;DATABASE=data.db", folder.Path(""));
    CardinalityDetector detector(universe, connection);
    const std::pair<const char*, Cardinality> cases[] = {
        {"KEYED.ID=\"loose rows\".\"no\"", Cardinality::oneToOne},
        {"KEYED.ID=\"loose rows\".again", Cardinality::oneToMany},
        {"KEYED.other=\"loose rows\".\"no\"", Cardinality::manyToOne},  // although its rows differ
        {"KEYED.a=\"loose rows\".again", Cardinality::manyToMany},      // half a key
        {"KEYED.b=\"loose rows\".again", Cardinality::manyToMany},      // unique for some rows only
        {"KEYED.a=\"loose rows\".again and KEYED.b=\"loose rows\".\"no\"", Cardinality::oneToOne},
        {"KEYED.ID>\"loose rows\".\"no\"", Cardinality::unknown},
        {"KEYED.ID=lost.x", Cardinality::unknown},
        {"KEYED.ID=broken.x", Cardinality::unknown},
    };
    for (auto [text, expected] : cases)
        EXPECT_EQ(detector.Detect(makeJoin(universe, text)), expected) << text;

    // This join is stored with its sides the other way round, which must not matter when it is
    // combined with the next.
    ElementId half = universe.Joins().Add(makeJoin(universe, "\"loose rows\".again=KEYED.a")).Id();
    JoinValues otherHalf = makeJoin(universe, "KEYED.b=\"loose rows\".\"no\"");
    EXPECT_EQ(detector.DetectWithJoinsBeside(otherHalf), Cardinality::oneToOne);
    // The second argument leaves out a stored join, as when that one is being replaced. Then
    // KEYED.b stands alone and is half a key, so its side becomes many.
    EXPECT_EQ(detector.DetectWithJoinsBeside(otherHalf, half), Cardinality::manyToOne);
    // Both joins now use "again", once for a and once for b. Combined they would cover the key (a,
    // b) and give oneToMany, so they must be taken one by one.
    JoinValues otherRole = makeJoin(universe, "KEYED.b=\"loose rows\".again");
    EXPECT_EQ(detector.DetectWithJoinsBeside(otherRole), Cardinality::manyToMany);
}

// One table for all codes has several keys in one.
TEST(CardinalityDetector, KnowsWhatLimitsTables) {
    TemporaryFolder folder;
    ASSERT_EQ(std::system("sqlite3 data.db 'CREATE TABLE code (kind, code, text, PRIMARY KEY (kind, code));"
                          " CREATE VIEW code_view AS SELECT * FROM code;"
                          " INSERT INTO code VALUES (1, 5, 1), (2, 5, 2), (3, 5, 3), (3, 6, 3);"
                          " CREATE TABLE patient (id INTEGER PRIMARY KEY, sex)'"),
              0);
    Universe universe;
    const std::vector<TableColumn> columns{{"kind"}, {"code"}, {"text"}};
    for (const char* name : {"code", "code_view"}) {
        const ElementId table = universe.Tables().Add({.name = name, .columns = columns}).Id();
        // The alias gives no columns and takes those of its table.
        universe.Tables().Add({.name = std::string(name) + " of sex", .aliasOf = table});
    }
    universe.Tables().Add({.name = "patient", .columns = {{"id"}, {"sex"}}});
    Connection connection("DRIVER=SQLite3;DATABASE=data.db", folder.Path(""));
    CardinalityDetector detector(universe, connection);
    auto detect = [&](const std::string& text) { return detector.Detect(makeJoin(universe, text)); };
    const std::string toCode = "patient.sex=\"code of sex\".code",
                      toView = "patient.sex=\"code_view of sex\".code";
    // Code 5 occurs with the kinds 1, 2 and 3, so it names no single row until the kind is fixed.
    EXPECT_EQ(detect(toCode), Cardinality::manyToMany);
    EXPECT_EQ(detect(toView), Cardinality::manyToMany);
    EXPECT_EQ(detect(toCode + " and \"code of sex\".kind=1"), Cardinality::manyToOne);

    universe.Joins().Add(makeJoin(universe, "\"code of sex\".kind=1"));
    // The view has no key, so its rows are counted under this condition: kind<2 leaves only (1,
    // 5). The comment at its end must not swallow the SQL that follows.
    universe.Joins().Add(makeJoin(universe, "\"code_view of sex\".kind<2 -- all others are old"));
    EXPECT_EQ(detect(toCode), Cardinality::manyToOne);
    EXPECT_EQ(detect(toView), Cardinality::manyToOne);
    // The stored conditions are those of the aliases, so the table itself is still unlimited.
    EXPECT_EQ(detect("patient.sex=code.code"), Cardinality::manyToMany);
}

}  // namespace
}  // namespace reporting
