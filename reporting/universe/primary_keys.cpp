#include "reporting/universe/primary_keys.h"

#include <algorithm>

namespace reporting {

namespace {

bool isPrimary(const TableColumn& column) {
    return column.key == ColumnKey::primary || column.isPrimaryToo.value_or(false);
}

bool isUntold(const TableColumn& column) {
    return column.key == ColumnKey::foreign && !column.isPrimaryToo;
}

}  // namespace

std::optional<bool> havePrimaryKey(const Universe& universe, ElementId table,
                                   const std::vector<std::string>& columns) {
    const std::vector<TableColumn>& all = universe.ColumnsOf(*universe.Tables().Find(table));
    auto isAmongThem = [&](const TableColumn& column) {
        return std::ranges::any_of(
            columns, [&](const std::string& name) { return universe.IsSameName(name, column.name); });
    };
    const auto endOfKey = std::find_if(all.rbegin(), all.rend(), isPrimary).base();
    if (endOfKey != all.begin()) {
        return std::all_of(all.begin(), endOfKey, [&](const TableColumn& column) {
            return isAmongThem(column) || !(isPrimary(column) || isUntold(column));
        });
    }
    const auto endOfUntold = std::ranges::find_if_not(all, isUntold);
    const bool mayBeKey = std::any_of(all.begin(), endOfUntold, isAmongThem) &&
                          std::none_of(endOfUntold, all.end(), isAmongThem);
    return mayBeKey ? std::nullopt : std::optional(false);
}

}  // namespace reporting
