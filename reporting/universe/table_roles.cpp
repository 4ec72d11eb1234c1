/*
 * Works out which table a foreign key points to and whether its name fits that table, judging by
 * the key's first join. referredTable settles the direction; isNamedAfterTable builds on it and on
 * endBeside.
 */
#include "reporting/universe/table_roles.h"

#include <algorithm>

#include "reporting/universe/key_names.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

ElementId referredTable(const Universe& universe, const KeyJoin& keyJoin) {
    // If just one side is known to have one row, isOne[1] doubles as the index: {false, true}
    // gives tables[1].
    if (keyJoin.isOne[0] != keyJoin.isOne[1]) return keyJoin.tables[keyJoin.isOne[1]];
    const JoinValues& join = **keyJoin.joins.front();
    ElementId table = tableReferredTo(universe, join);
    return table ? table : join.ends[1].table;
}

const JoinEnd& endBeside(const KeyJoin& keyJoin, ElementId table) {
    const auto& ends = (*keyJoin.joins.front())->ends;
    // True counts as 1, so a table at the first end gives the second end, and otherwise the first.
    return ends[ends[0].table == table];
}

bool isNamedAfterTable(const Universe& universe, const KeyJoin& keyJoin) {
    ElementId table = referredTable(universe, keyJoin);
    const JoinEnd &key = endBeside(keyJoin, table), &referred = endBeside(keyJoin, key.table);
    if (key.columns.size() != 1) return false;
    const std::string &column = key.columns[0], &name = (*universe.Tables().Find(table))->name;
    return key.columns == referred.columns || isNamedAfter(column, name) || isNameOfTable(column, name);
}

ElementId sourceOfAlias(const Universe& universe, ElementId table) {
    const TableValues& values = **universe.Tables().Find(table);
    return values.IsAlias() ? values.aliasOf : table;
}

}  // namespace reporting
