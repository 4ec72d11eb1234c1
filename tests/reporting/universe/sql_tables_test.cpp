/*
 * Checks which columns in a piece of SQL are reported as missing from the tables of a universe, by
 * pairs of SQL and the names expected. An empty list means that the column is known or that the
 * text leaves doubt about it.
 */
#include "reporting/universe/sql_tables.h"

#include <gtest/gtest.h>

#include <utility>

using namespace reporting;

// What is refused here can't be stored, so that a right text must never be.
TEST(SqlTables, MissingColumnsAreThoseThatNoDatabaseCouldHave) {
    Universe universe;
    auto add = [&](TableValues table) { return universe.Tables().Add(std::move(table)).Id(); };
    const ElementId region = add({.name = "region", .columns = {{.name = "id"}, {.name = "Name"}}});
    add({.name = "visit", .aliasOf = region});  // whose name is also that of a table in the database
    add({.name = "public.sale", .columns = {{.name = "day"}}});
    using Missing = std::vector<std::string>;
    // FROM decides what a name means within its query: nmae is missing from region, but total is
    // not reported where region stands for archive.region, for public.sale or for the rows of a
    // function. A reported column carries the full name of its table, as public.sale.dya does for
    // sale.dya.
    const std::pair<const char*, Missing> cases[] = {
        {"region.nmae || visit.nmae", {"region.nmae", "visit.nmae"}},
        {"region.\"Name\" || public.region.id || sale.day || count(region.*)", {}},
        {"sale.dya", {"public.sale.dya"}},
        {"region.title(1) || region.id", {}},
        {"(SELECT max(region.nmae) FROM region)", {"region.nmae"}},
        {"(SELECT max(visit.day) FROM visit WHERE visit.region=region.id)", {}},
        {"(SELECT max(region.total) FROM archive.region)", {}},
        {"(SELECT max(archive.region.total) FROM archive.region)", {}},
        {"(SELECT max(region.total) FROM public.sale region)", {}},
        {"(SELECT region.value FROM json_each(visit.name) AS region)", {}},
        {"region.rowid=1 AND region.CTID IS NOT NULL", {}},
    };
    for (const auto& [sql, missing] : cases) EXPECT_EQ(missingColumns(universe, sql), missing) << sql;
}
