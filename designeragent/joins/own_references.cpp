#include "designeragent/joins/own_references.h"

#include <algorithm>

#include "designeragent/tables/alias_name.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/loop_solutions.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

bool refersToOwnTable(const JoinValues& join) {
    const auto& [one, other] = join.ends;
    return one.table != 0 && one.table == other.table && one.columns.size() == 1 && other.columns.size() == 1;
}

bool isJoinedByAlias(const Universe& universe, const JoinValues& join) {
    auto isOfTable = [&](ElementId id) {
        const Table* table = universe.Tables().Find(id);
        return table && (id == join.ends[0].table || (*table)->aliasOf == join.ends[0].table);
    };
    return std::ranges::any_of(universe.Joins(), [&](const Join* known) {
        const auto& [one, other] = (*known)->ends;
        bool hasSameColumns =
            (one.columns == join.ends[0].columns && other.columns == join.ends[1].columns) ||
            (one.columns == join.ends[1].columns && other.columns == join.ends[0].columns);
        return hasSameColumns && isOfTable(one.table) && isOfTable(other.table);
    });
}

JoinValues joinByAlias(Universe& universe, const JoinValues& join) {
    const ElementId id = join.ends[0].table;
    const std::string alias = freeAliasName(universe, id);
    Selection selected = universe.Selected();
    addAliases(universe, {{id, alias}});
    universe.Select(std::move(selected));
    universe.Tables().Modify(universe.FindTable(alias)->Id(), [](TableValues& values) {
        values.place.reset();  // it finds one beside its table
    });
    const Table& table = *universe.Tables().Find(id);
    return makeJoin(universe,
                    nameInSql(universe, *table, join.ends[0].columns[0]) + '=' +
                        nameInSql(universe, **universe.FindTable(alias), join.ends[1].columns[0]),
                    join.cardinality);
}
