/*
 * Turns the tables and key joins of one SELECT into the input of the FROM clause. fromClauses
 * gives each table its text and restrictions, and each key join its condition and optional end,
 * with joins referring to tables by their place in route.tables. This relies on both ends of each
 * join being in that list, which the constructor sees to.
 */
#include "reporting/databases/query/route.h"

#include <algorithm>

#include "reporting/universe/join_text.h"
#include "reporting/universe/restrictions.h"
#include "reporting/universe/sql_tables.h"

namespace reporting {

namespace {

std::string conditionOf(const KeyJoin& keyJoin) {
    // A comment at the end of a join's text could swallow whatever is written after it.
    if (keyJoin.joins.size() == 1) return std::string(withoutLastComment((*keyJoin.joins.front())->text));
    std::string condition;
    for (const Join* join : keyJoin.joins) {
        std::string text(withoutLastComment((*join)->text));
        // Anything beyond a plain comparison gets parentheses, so that an OR stays within its
        // join: x.id=y.id AND (x.kind=y.kind OR y.kind IS NULL).
        condition += (condition.empty() ? "" : " AND ") + (comparesColumns(text) ? text : '(' + text + ')');
    }
    return condition;
}

OptionalEnd optionalEndOf(const Route& route, const KeyJoin& keyJoin) {
    auto isOptional = [&](ElementId table) { return has(route.optional, table); };
    // The route's own list wins when it names exactly one of the two tables. With both or neither,
    // the joins decide.
    if (isOptional(keyJoin.tables[0]) != isOptional(keyJoin.tables[1]))
        return isOptional(keyJoin.tables[0]) ? OptionalEnd::left : OptionalEnd::right;
    for (const Join* join : keyJoin.joins) {
        if ((*join)->optionalEnd == 0) continue;
        // optionalEnd counts from 1, with 0 for none. A join may have its ends in the other order
        // than the key join, so the side is found by table: with optionalEnd 2 and ends[1] on
        // tables[0], it is the left.
        bool isLeft = (*join)->ends[(*join)->optionalEnd - 1].table == keyJoin.tables[0];
        return isLeft ? OptionalEnd::left : OptionalEnd::right;
    }
    return OptionalEnd::none;
}

}  // namespace

std::string textInFrom(const Universe& universe, const TableValues& table) {
    std::string name = nameInSql(universe, table);
    return table.IsAlias() ? nameInSql(universe, **universe.Tables().Find(table.aliasOf)) + ' ' + name : name;
}

Route::Route(std::vector<ElementId> asked, std::vector<KeyJoin> used)
    : tables(std::move(asked)), keyJoins(std::move(used)) {
    // Walks the member, as `used` has been moved from. Tables that only the joins need are added
    // behind the asked ones.
    for (const KeyJoin& keyJoin : keyJoins) {
        for (ElementId table : keyJoin.tables) {
            if (!has(tables, table)) tables.push_back(table);
        }
    }
}

bool repeatsRows(const Route& route, const std::vector<ElementId>& tables) {
    // Keys lead from a row to one row in each table above. If lines lead to orders and orders to
    // customers, orders reach 2 of 3 tables, so lines repeat them; lines reach all 3 and aren't
    // repeated.
    return tablesAbove(route.keyJoins, tables).size() < route.tables.size();
}

bool isOuter(const KeyJoin& keyJoin) {
    return std::ranges::any_of(keyJoin.joins, [](const Join* join) { return (*join)->optionalEnd != 0; });
}

std::vector<FromClause> fromClauses(const Universe& universe, const Route& route) {
    auto placeOf = [&](ElementId table) {
        return static_cast<std::size_t>(std::ranges::find(route.tables, table) - route.tables.begin());
    };
    std::vector<FromTable> tables;
    // Keeps the order of route.tables, on which the places in the joins are based.
    for (ElementId id : route.tables)
        tables.push_back(
            {textInFrom(universe, **universe.Tables().Find(id)), restrictionsInSql(universe, id)});
    std::vector<FromJoin> joins;
    for (const KeyJoin& keyJoin : route.keyJoins)
        joins.push_back({placeOf(keyJoin.tables[0]), placeOf(keyJoin.tables[1]), conditionOf(keyJoin),
                         optionalEndOf(route, keyJoin)});
    return fromClauses(tables, joins);
}

}  // namespace reporting
