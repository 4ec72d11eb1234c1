/*
 * Inserts tables and aliases into a universe, laid out in rows, and predicts the joins they would
 * bring. insertTables changes the universe it is given, whereas joinsOfInserted calls it on a copy
 * and looks for joins there.
 */
#include "designeragent/catalogue/table_insertion.h"

#include <algorithm>

#include "designeragent/joins/join_detection.h"
#include "reporting/databases/capabilities.h"
#include "reporting/universe/names.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

namespace {

constexpr int tablesInRow = 4, usualWidth = 12, usualRows = 8, titleRows = 5;

// The approximate width of its drawing, in grid units.
std::int32_t widthOf(const TableToInsert& table) {
    // The longest name decides, be it the table's or a column's. Up to 13 characters give the
    // usual width of 12; 30 characters give 30 * 2 / 3 + 4 = 24.
    std::size_t longest = countCharacters(table.name);
    for (const TableColumn& column : table.columns) longest = std::max(longest, countCharacters(column.name));
    return std::max(usualWidth, int(longest) * 2 / 3 + 4);
}

TableValues valuesOf(const Universe& universe, const TableToInsert& table) {
    if (table.alias.empty()) return {.name = table.name, .columns = table.columns};
    // An alias of an alias is stored as an alias of the table behind it, so aliases made here
    // don't form chains.
    const Table* present = findSameTable(universe, table.name);
    if (!present) throw UniverseError("The universe has no table " + table.name + " any more.");
    return {.name = table.alias, .aliasOf = (*present)->IsAlias() ? (*present)->aliasOf : present->Id()};
}

}  // namespace

std::vector<ElementId> insertTables(Universe& universe, const std::vector<TableToInsert>& tables,
                                    std::optional<GridPoint> place) {
    std::vector<ElementId> added;
    std::int32_t firstX = place ? place->x : 0;
    for (const TableToInsert& table : tables) {
        TableValues values = valuesOf(universe, table);
        // Tested after the tables before it were added, so a name that occurs twice in the list is
        // refused as well.
        if (findSameTable(universe, values.name))
            throw UniverseError("The universe has a table " + values.name + " already.");
        values.place = place;
        added.push_back(universe.Tables().Add(std::move(values)).Id());
        if (!place) continue;
        bool endsRow = added.size() % tablesInRow == 0;
        // After every fourth table the next one returns to the first x, 8 + 5 = 13 units lower.
        // Otherwise it moves right by the width of the table just added.
        place = endsRow ? GridPoint{firstX, place->y + usualRows + titleRows}
                        : GridPoint{place->x + widthOf(table), place->y};
    }
    Selection selection;
    for (ElementId table : added) selection.insert({ElementKind::table, table});
    universe.Select(std::move(selection));
    return added;
}

std::vector<JoinValues> joinsOfInserted(const Universe& universe, Connection& connection,
                                        const std::vector<TableToInsert>& tables) {
    if (tables.empty()) return {};
    Universe later;
    // The tables are inserted into this copy, so the caller's universe stays as it is.
    later.Restore(universe.TakeSnapshot());
    useNamesOf(later, readSqlNames(connection));
    std::vector<JoinValues> joins = detectJoins(later, connection, insertTables(later, tables, {}));
    std::erase_if(joins, repeatsRows);
    return joins;
}
