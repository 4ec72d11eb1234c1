/*
 * Works out which columns make up a table's primary key, and whether given columns contain it.
 */
#include "reporting/universe/primary_keys.h"

#include <algorithm>

namespace reporting {

// Only a missing isPrimaryToo counts, since a stored false is an answer.
static bool isUntold(const TableColumn& column) {
    return column.key == ColumnKey::foreign && !column.isPrimaryToo;
}

bool isPrimary(const TableColumn& column) {
    return column.key == ColumnKey::primary || column.isPrimaryToo.value_or(false);
}

std::vector<std::string> primaryKeyOf(const Universe& universe, ElementId table) {
    const std::vector<TableColumn>& all = universe.ColumnsOf(*universe.Tables().Find(table));
    // Points just past the last certain column: of a (untold), b (primary) and c (untold), the key
    // is a and b.
    const auto endOfKey = std::find_if(all.rbegin(), all.rend(), isPrimary).base();
    std::vector<std::string> key;
    for (auto column = all.begin(); column != endOfKey; ++column) {
        if (isPrimary(*column) || isUntold(*column)) key.push_back(column->name);
    }
    return key;
}

bool havePrimaryKey(const Universe& universe, ElementId table, const std::vector<std::string>& columns) {
    const std::vector<std::string> key = primaryKeyOf(universe, table);
    // Without this check, an unknown key would count as contained in any columns.
    return !key.empty() && std::ranges::all_of(key, [&](const std::string& column) {
        return std::ranges::any_of(
            columns, [&](const std::string& name) { return universe.IsSameName(name, column); });
    });
}

}  // namespace reporting
