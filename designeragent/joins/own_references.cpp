#include "designeragent/joins/own_references.h"

#include <algorithm>
#include <optional>
#include <set>

#include "designeragent/joins/lost_keys.h"
#include "designeragent/tables/alias_name.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/loop_alias.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/table_roles.h"

using namespace reporting;

bool refersToOwnTable(const JoinValues& join) {
    const auto& [one, other] = join.ends;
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
            const JoinEnd& other = ends[ends[0] == from];
            const Table* table = universe.Tables().Find(other.table);
            return (ends[0] == from || ends[1] == from) && table && (*table)->aliasOf == to.table &&
                   to.table != 0 && other.columns == to.columns;
        });
    };
    const auto& [one, other] = join.ends;
    bool isOwn = refersToOwnTable(join);
    bool hasAlias = ((isOwn || !isKey(one)) && leadsToAlias(one, other)) ||
                    ((isOwn || !isKey(other)) && leadsToAlias(other, one));
    auto isMissing = [&](const LostKey& key) {
        return joinKey(universe, key.missingJoin) == joinKey(universe, join.text);
    };
    return hasAlias && std::ranges::none_of(findLostKeys(universe), isMissing);
}

JoinValues joinByAlias(Universe& universe, const JoinValues& join) {
    const ElementId id = join.ends[0].table;
    const std::string alias = aliasNameByKey(universe, join.ends[0], id);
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

// Of two keys in opposite directions the special one, or else the one that was added.
static std::optional<LoopAlias> aliasForOppositeKeys(const Universe& universe,
                                                     const std::set<ElementId>& added) {
    auto isAdded = [&](const TableLink& link) { return added.contains(link.joins.front()->Id()); };
    const std::vector<TableLink> links = linksOf(universe);
    for (const TableLink& link : links) {
        for (const TableLink& other : links) {
            if (!isAdded(link) || !link.HasSameTables(other) ||
                referredTable(universe, link) == referredTable(universe, other))
                continue;
            const TableLink& special = specialRole(universe, link, other);
            const TableLink& moved = isAdded(special) ? special : link;
            LoopAlias alias{.table = referredTable(universe, moved), .join = moved.joins.front()->Id()};
            alias.name = aliasNameByKey(universe, keyOf(universe, alias), alias.table);
            return alias;
        }
    }
    return std::nullopt;
}

void partOppositeKeys(Universe& universe, const Selection& added) {
    std::set<ElementId> joins;
    for (ElementReference element : added) joins.insert(element.id);
    while (std::optional<LoopAlias> alias = aliasForOppositeKeys(universe, joins))
        addLoopAlias(universe, *alias);
}
