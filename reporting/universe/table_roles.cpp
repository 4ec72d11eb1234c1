#include "reporting/universe/table_roles.h"

#include <algorithm>

#include "reporting/universe/key_names.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

ElementId referredTable(const Universe& universe, const TableLink& link) {
    if (link.isOne[0] != link.isOne[1]) return link.tables[link.isOne[1]];
    const JoinValues& join = **link.joins.front();
    ElementId table = tableReferredTo(universe, join);
    return table ? table : join.ends[1].table;
}

const JoinEnd& endBeside(const TableLink& link, ElementId table) {
    const auto& ends = (*link.joins.front())->ends;
    return ends[ends[0].table == table];
}

bool isNamedAfterTable(const Universe& universe, const TableLink& link) {
    ElementId table = referredTable(universe, link);
    const JoinEnd &key = endBeside(link, table), &referred = endBeside(link, key.table);
    if (key.columns.size() != 1) return false;
    const std::string &column = key.columns[0], &name = (*universe.Tables().Find(table))->name;
    return key.columns == referred.columns || isNamedAfter(column, name) || isNameOfTable(column, name);
}

ElementId sourceOfAlias(const Universe& universe, ElementId table) {
    const TableValues& values = **universe.Tables().Find(table);
    return values.IsAlias() ? values.aliasOf : table;
}

}  // namespace reporting
