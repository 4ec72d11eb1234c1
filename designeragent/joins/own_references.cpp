/*
 * Recognizes keys that need an alias of the table they lead to, and builds the join with it.
 * refersToOwnTable tells which joins joinByAlias can take, since that one uses the table of the
 * first end for both ends and pairs their columns by index. isJoinedByAlias looks for an existing
 * join that does the same already.
 */
#include "designeragent/joins/own_references.h"

#include <algorithm>

#include "designeragent/tables/alias_name.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/loop_alias.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

bool refersToOwnTable(const JoinValues& join) {
    const auto& [one, other] = join.ends;
    // Two ends without a table both have 0 and would otherwise look like the same table.
    return one.table != 0 && one.table == other.table && !one.columns.empty() &&
           one.columns.size() == other.columns.size();
}

bool isJoinedByAlias(const Universe& universe, const JoinValues& join) {
    auto isKey = [&](const JoinEnd& end) {
        const Table* table = universe.Tables().Find(end.table);
        const TableColumn* column =
            table && end.columns.size() == 1 ? universe.FindColumn(*table, end.columns[0]) : nullptr;
        return column && column->key == ColumnKey::primary;
    };
    auto leadsToAlias = [&](const JoinEnd& from, const JoinEnd& to) {
        return std::ranges::any_of(universe.Joins(), [&](const Join* known) {
            const auto& ends = (*known)->ends;
            // The comparison serves as an index: if the first end matches, it is 1 and picks the
            // second end, otherwise it is 0 and picks the first.
            const JoinEnd& other = ends[ends[0] == from];
            const Table* table = universe.Tables().Find(other.table);
            return (ends[0] == from || ends[1] == from) && table && (*table)->aliasOf == to.table &&
                   to.table != 0 && other.columns == to.columns;
        });
    };
    const auto& [one, other] = join.ends;
    bool isOwn = refersToOwnTable(join);
    // A primary key is no starting point between different tables: that an alias of sale is joined
    // to product.id says nothing about sale.product_id. Within one table both directions count, as
    // employee.id may be joined to the manager_id of an alias.
    return ((isOwn || !isKey(one)) && leadsToAlias(one, other)) ||
           ((isOwn || !isKey(other)) && leadsToAlias(other, one));
}

JoinValues joinByAlias(Universe& universe, const JoinValues& join) {
    const ElementId id = join.ends[0].table;
    const std::string alias = aliasNameByKey(universe, join.ends[0], id);
    // The selection is kept and restored, so that adding the alias leaves it as it was.
    Selection selected = universe.Selected();
    addAliases(universe, {{id, alias}});
    universe.Select(std::move(selected));
    const TableValues &table = **universe.Tables().Find(id), &role = **universe.FindTable(alias);
    std::string text;
    for (std::size_t i = 0; i < join.ends[0].columns.size(); ++i)
        text += (i == 0 ? "" : " and ") + nameInSql(universe, table, join.ends[0].columns[i]) + '=' +
                nameInSql(universe, role, join.ends[1].columns[i]);
    return makeJoin(universe, std::move(text), join.cardinality);
}
