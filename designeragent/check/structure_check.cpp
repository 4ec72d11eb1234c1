#include <algorithm>
#include <iterator>
#include <unordered_map>
#include <unordered_set>

#include "designeragent/check/check_run.h"
#include "platform/unicode_case.h"
#include "reporting/databases/database_tables.h"
#include "reporting/databases/sql_check.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/key_joins.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

namespace {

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
        inDatabase.erase(found);
    }
    for (const TableColumn& column : inDatabase)
        findings.push_back({.text = column.name + ": not in the universe"});
    return findings;
}

// Tables with at least one join. A join of columns that the universe lacks counts if the database accepts it.
std::unordered_set<ElementId> joinedTables(const Universe& universe, Connection& connection) {
    std::unordered_set<ElementId> joined;
    for (const Join* join : universe.Joins()) {
        auto isWhole = [&](const JoinEnd& end) { return hasJoinedColumns(universe, end); };
        if (!std::ranges::all_of((*join)->ends, isWhole) && !faultOf(universe, connection, **join).empty())
            continue;
        for (const JoinEnd& end : (*join)->ends) joined.insert(end.table);
    }
    return joined;
}

// Aliases that have a single join, and that no object or condition uses. If this join ended at the original
// table before, queries over both tables now return other rows, or none. An alias that is joined to its own
// table is left out.
std::vector<const Table*> uselessAliases(const Universe& universe) {
    std::unordered_set<ElementId> used;
    auto use = [&](const std::string& text) {
        for (ElementId table : tablesIn(universe, text)) used.insert(table);
    };
    for (const Object* object : universe.Objects()) use((*object)->select + ' ' + (*object)->where);
    for (const PredefinedCondition* condition : universe.Conditions()) use((*condition)->where);
    std::unordered_map<ElementId, int> neighbours;
    for (const KeyJoin& keyJoin : keyJoinsOf(universe)) {
        for (ElementId table : keyJoin.tables) {
            const Table &here = *universe.Tables().Find(table),
                        &other = *universe.Tables().Find(keyJoin.Beside(table));
            bool isOfSameTable =
                here->aliasOf == other.Id() || (here->IsAlias() && here->aliasOf == other->aliasOf);
            neighbours[table] += isOfSameTable ? 2 : 1;
        }
    }
    std::vector<const Table*> useless;
    std::ranges::copy_if(universe.Tables(), std::back_inserter(useless), [&](const Table* table) {
        return (*table)->IsAlias() && neighbours[table->Id()] == 1 && !used.contains(table->Id());
    });
    return useless;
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
    if (universe.Tables().Count() < 2) return group.children.size();
    for (const Table* alias : uselessAliases(universe)) {
        group.children.push_back({.text = (*alias)->name + ": an alias that no object uses",
                                  .element = {ElementKind::table, alias->Id()}});
    }
    std::unordered_set<ElementId> joined = joinedTables(universe, run.connection);
    for (const Table* table : universe.Tables()) {
        if (joined.contains(table->Id())) continue;
        group.children.push_back(
            {.text = (*table)->name + ": no joins", .element = {ElementKind::table, table->Id()}});
    }
    return group.children.size();
}
