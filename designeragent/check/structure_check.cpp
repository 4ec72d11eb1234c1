/*
 * Compares the tables of a universe with those of its database and adds what differs to the given
 * group. checkStructure makes two passes: the first looks up each table in the database and has
 * compareColumns list the column differences, the second reports tables that stand in no join.
 * Findings about columns become children of one item for their table, so a table with five
 * differences adds one item to the group.
 */
#include <algorithm>
#include <unordered_set>

#include "designeragent/check/check_run.h"
#include "platform/unicode_case.h"
#include "reporting/databases/database_tables.h"

using namespace reporting;

namespace {

// An exact match wins over one that differs in case: with columns id and ID in the list, the name
// ID finds its own column, not the first of the two.
std::vector<TableColumn>::iterator findColumn(std::vector<TableColumn>& columns, const std::string& name) {
    auto same = std::ranges::find(columns, name, &TableColumn::name);
    if (same != columns.end()) return same;
    std::string lower = platform::toLowerUnicode(name);
    return std::ranges::find_if(
        columns, [&](const TableColumn& column) { return platform::toLowerUnicode(column.name) == lower; });
}

std::vector<IntegrityResultItem> compareColumns(const std::vector<TableColumn>& known,
                                                std::vector<TableColumn> inDatabase) {
    std::vector<IntegrityResultItem> findings;
    for (const TableColumn& column : known) {
        auto found = findColumn(inDatabase, column.name);
        if (found == inDatabase.end()) {
            findings.push_back({.text = column.name + ": not in the database"});
            continue;
        }
        if (found->type != column.type) findings.push_back({.text = column.name + ": other type"});
        // A matched column leaves the copy, so what remains after the loop is unknown to the
        // universe. With A and B known and a and C in the database, a is matched, B is missing and
        // C remains. The type is compared first, since erase invalidates found.
        inDatabase.erase(found);
    }
    for (const TableColumn& column : inDatabase)
        findings.push_back({.text = column.name + ": not in the universe"});
    return findings;
}

std::unordered_set<ElementId> joinedTables(const Universe& universe) {
    std::unordered_set<ElementId> joined;
    for (const Join* join : universe.Joins()) {
        for (const JoinEnd& end : (*join)->ends) joined.insert(end.table);
    }
    return joined;
}

}  // namespace

std::size_t checkStructure(const CheckRun& run, IntegrityResultItem& group) {
    const Universe& universe = run.universe;
    run.Begin("Reading the tables of the database");
    DatabaseTables database(run.connection);
    for (const Table* table : universe.Tables()) {
        run.Begin("Checking " + (*table)->name);
        ElementReference element{ElementKind::table, table->Id()};
        const DatabaseTables::Entry* known = database.Find(universe, *table);
        if (!known) {
            group.children.push_back({.text = (*table)->name + ": not in the database", .element = element});
            continue;
        }
        std::vector<IntegrityResultItem> differences =
            compareColumns(universe.ColumnsOf(*table), known->second);
        if (differences.empty()) continue;
        group.children.push_back(
            {.text = (*table)->name, .element = element, .children = std::move(differences)});
    }
    // A single table has nothing to be joined to.
    if (universe.Tables().Count() < 2) return group.children.size();
    const std::unordered_set<ElementId> joined = joinedTables(universe);
    for (const Table* table : universe.Tables()) {
        if (joined.contains(table->Id())) continue;
        group.children.push_back(
            {.text = (*table)->name + ": no joins", .element = {ElementKind::table, table->Id()}});
    }
    return group.children.size();
}
