/*
 * Proposes joins between the tables of a universe and adds accepted ones. detectJoins takes the
 * strategy from the definition, collects candidates, drops those that don't concern the given
 * tables or are known, and then finds the cardinality of the rest. It leaves the universe
 * unchanged. addJoins is the step that changes it, and gives a table that is joined to itself a
 * new alias.
 */
#include "designeragent/joins/join_detection.h"

#include <algorithm>
#include <iterator>
#include <set>

#include "designeragent/joins/join_expression.h"
#include "designeragent/joins/key_references.h"
#include "reporting/strategies/strategy_runner.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/loop_alias.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/table_roles.h"

using namespace reporting;

// The definition of a universe holds the strategy by its name here. After a change of such a name,
// universes that hold the old one would be taken to use an external strategy.
const std::array<JoinStrategyText, 5> joinStrategies = {{
    {JoinStrategy::keys, "Same names",
     "Joins columns to the keys that they refer to: by the foreign keys of the database, or else by names."},
    {JoinStrategy::foreignKeys, "Foreign keys", "Joins each foreign key to the column that it refers to."},
    {JoinStrategy::namesAlone, "Same names without keys", "Joins columns of the same name, keys or not."},
    {JoinStrategy::numbersAlone, "Same names of numbers",
     "Joins columns of the same name, but no texts and dates."},
    {JoinStrategy::none, "None", "Finds no joins."},
}};

// The name has to match exactly. An empty one means the default, keys, and an unknown one is a
// strategy of the user, which StrategyRunner gets by that name.
JoinStrategy joinStrategyOf(const UniverseDefinition& definition) {
    auto found = std::ranges::find_if(
        joinStrategies, [&](const JoinStrategyText& text) { return text.name == definition.joinStrategy; });
    if (found != joinStrategies.end()) return found->strategy;
    return definition.joinStrategy.empty() ? JoinStrategy::keys : JoinStrategy::external;
}

// ---- By keys

static std::vector<JoinValues> joinsByKeys(const Universe& universe, Connection& connection,
                                           CardinalityDetector& detector, bool goesByNames) {
    const KeyReferences references(universe, connection, detector, goesByNames);
    std::vector<JoinValues> joins;
    for (const Table* table : universe.Tables())
        std::ranges::move(references.JoinsOf(*table), std::back_inserter(joins));
    return joins;
}

// ---- By names alone

static std::vector<const TableColumn*> commonColumns(const Universe& universe, const Table& table,
                                                     const Table& other, bool isOfNumbers) {
    std::vector<const TableColumn*> common;
    for (const TableColumn& column : universe.ColumnsOf(table)) {
        if (isOfNumbers && (column.type == ColumnType::text || column.type == ColumnType::date)) continue;
        // The type has to agree as well, so a number called code doesn't pair with a text called
        // code.
        auto isSame = [&](const TableColumn& own) {
            return own.name == column.name && own.type == column.type;
        };
        if (std::ranges::any_of(universe.ColumnsOf(other), isSame)) common.push_back(&column);
    }
    return common;
}

// The search for a table ends at the first other table with which it has several columns in common.
static std::vector<JoinValues> joinsByNames(const Universe& universe, const std::vector<ElementId>& tables,
                                            bool isOfNumbers) {
    std::vector<JoinValues> joins;
    for (ElementId id : tables) {
        const Table& table = *universe.Tables().Find(id);
        for (const Table* other : universe.Tables()) {
            // A table shares its columns with its own aliases, which says nothing about a relation
            // between them.
            if (sourceOfAlias(universe, id) == sourceOfAlias(universe, other->Id())) continue;
            const auto common = commonColumns(universe, table, *other, isOfNumbers);
            // Joins found before this point stay. If a table shares one column with the first
            // other table and two with the second, it keeps the first join, and later tables
            // aren't looked at.
            if (common.size() > 1) break;
            if (common.size() == 1)
                joins.push_back(joinOfEqualColumns(
                    universe, {JoinEnd{id, {common[0]->name}}, JoinEnd{other->Id(), {common[0]->name}}}));
        }
    }
    return joins;
}

// ---- By a strategy of the user

// Strategies give names as the catalogue has them. Quotes the names that SQL needs quoted, as in
// "order".user_id=customer.id. Other texts stay as they are.
static std::string withQuotedNames(const Universe& universe, const std::string& text) {
    auto columnInSql = [&](std::string name) -> std::string {
        name.erase(0, name.find_first_not_of(' '));
        name.erase(name.find_last_not_of(' ') + 1);
        // The last dot separates the column, so a table name may contain dots itself:
        // sales.order.user_id is user_id in sales.order.
        std::size_t dot = name.rfind('.');
        const Table* table = dot == name.npos ? nullptr : universe.FindTable(name.substr(0, dot));
        const TableColumn* column = table ? universe.FindColumn(*table, name.substr(dot + 1)) : nullptr;
        return column ? nameInSql(universe, **table, column->name) : "";
    };
    std::size_t equals = text.find('=');
    if (equals == text.npos) return text;
    // Both sides must be known columns. In a.x>=b.y the left side is "a.x>", which is none, so the
    // text stays as it is.
    std::string one = columnInSql(text.substr(0, equals)), other = columnInSql(text.substr(equals + 1));
    return one.empty() || other.empty() ? text : one + '=' + other;
}

static std::vector<JoinValues> joinsByStrategy(const Universe& universe, Connection& connection) {
    std::vector<JoinValues> joins;
    for (const std::string& found : StrategyRunner().Joins(universe.Definition().joinStrategy, connection)) {
        // Quoting comes first, since the checks below read the text as SQL.
        std::string text = withQuotedNames(universe, found);
        if (!missingColumns(universe, text).empty()) continue;
        try {
            joins.push_back(makeJoin(universe, std::move(text)));
        } catch (const UniverseError&) {
            continue;  // it is about a table that the universe lacks
        }
    }
    return joins;
}

// ---- All of them

static std::vector<JoinValues> findJoins(const Universe& universe, Connection& connection,
                                         CardinalityDetector& detector, const std::vector<ElementId>& tables,
                                         JoinStrategy strategy) {
    // Only the search by names is limited to the given tables. The others go through the whole
    // universe or take what the strategy finds.
    switch (strategy) {
        case JoinStrategy::keys:
        case JoinStrategy::foreignKeys:
            return joinsByKeys(universe, connection, detector, strategy == JoinStrategy::keys);
        case JoinStrategy::namesAlone:
        case JoinStrategy::numbersAlone:
            return joinsByNames(universe, tables, strategy == JoinStrategy::numbersAlone);
        case JoinStrategy::external: return joinsByStrategy(universe, connection);
        case JoinStrategy::none: break;
    }
    return {};
}

std::vector<JoinValues> detectJoins(const Universe& universe, Connection& connection,
                                    const std::vector<ElementId>& tables) {
    const JoinStrategy strategy = joinStrategyOf(universe.Definition());
    // Without a strategy or tables the connection isn't used at all.
    if (strategy == JoinStrategy::none || tables.empty()) return {};
    CardinalityDetector detector(universe, connection);
    std::vector<JoinValues> joins = findJoins(universe, connection, detector, tables, strategy);
    // One end in the given tables is enough, so that a new table gets its joins to older ones.
    std::erase_if(joins, [&](const JoinValues& join) {
        return std::ranges::none_of(
            join.ends, [&](const JoinEnd& end) { return std::ranges::count(tables, end.table) > 0; });
    });
    // Known joins go before the loop, so that no cardinality is detected for joins that nobody
    // will see.
    leaveOutKnownJoins(universe, joins);
    for (JoinValues& join : joins) join.cardinality = detector.Detect(join);
    return joins;
}

// Where 2 rows of one table match the same 3 rows of the other, the join has 6 rows, and the
// values of both sides repeat.
bool repeatsRows(const JoinValues& join) {
    return join.cardinality == Cardinality::manyToMany;
}

// Whether the universe has joined all these columns already. Older universes have a join for each column of a
// key.
static bool isJoinedAlready(const Universe& universe, const JoinValues& join) {
    const auto& [from, to] = join.ends;
    auto leadsThere = [&, &from = from, &to = to](const Join& known, const std::string& column) {
        // A known join may name its tables in either order, so both of its ends are tried as the
        // starting one.
        for (std::size_t end : {0, 1}) {
            const JoinEnd &one = known->ends[end], &other = known->ends[1 - end];
            // The far end is compared by the table behind an alias. With
            // employee.manager_id=manager.id in the universe, where manager is an alias of
            // employee, a detected employee.manager_id=employee.id counts as known. Otherwise each
            // detection would propose it again.
            if (one.table == from.table && other.table != 0 && std::ranges::count(one.columns, column) > 0 &&
                sourceOfAlias(universe, other.table) == sourceOfAlias(universe, to.table))
                return true;
        }
        return false;
    };
    // all_of is true for an empty list, so without this condition a join with no known columns
    // would pass as joined already. The columns may be covered by different joins, one for each.
    return to.table != 0 && !from.columns.empty() &&
           std::ranges::all_of(from.columns, [&](const std::string& column) {
               return std::ranges::any_of(universe.Joins(),
                                          [&](const Join* known) { return leadsThere(*known, column); });
           });
}

void leaveOutKnownJoins(const Universe& universe, std::vector<JoinValues>& joins) {
    std::set<std::string> known;
    for (const Join* join : universe.Joins()) known.insert(joinKey(universe, (*join)->text));
    auto isGone = [&](const JoinEnd& end) { return end.table != 0 && !universe.Tables().Find(end.table); };
    // The keys start with those of the universe, and a candidate that stays adds its own, so of
    // several equal candidates the first one remains. An end whose table is 0 doesn't count as
    // gone.
    std::erase_if(joins, [&](const JoinValues& join) {
        return std::ranges::any_of(join.ends, isGone) || isJoinedAlready(universe, join) ||
               !known.insert(joinKey(universe, join.text)).second;
    });
}

// ---- Bringing them into the universe

bool refersToOwnTable(const JoinValues& join) {
    // The equal number of columns matters to joinWithAlias, which pairs them one by one.
    const auto& [one, other] = join.ends;
    return one.table != 0 && one.table == other.table && !one.columns.empty() &&
           one.columns.size() == other.columns.size();
}

// Joins with a new alias: employee.manager_id=manager.id in place of employee.manager_id=employee.id.
static JoinValues joinWithAlias(Universe& universe, const JoinValues& join) {
    const ElementId table = join.ends[0].table;
    // The alias is added before the join is made, because the join needs its id. It stands for the
    // table behind an alias, so that no alias of an alias arises.
    const ElementId alias = universe.Tables()
                                .Add({.name = aliasNameByKey(universe, join.ends[0], table),
                                      .aliasOf = sourceOfAlias(universe, table)})
                                .Id();
    JoinValues added = joinOfEqualColumns(universe, {join.ends[0], JoinEnd{alias, join.ends[1].columns}});
    added.cardinality = join.cardinality;
    return added;
}

Selection addJoins(Universe& universe, const std::vector<JoinValues>& detected) {
    Selection added;
    for (const JoinValues& join : detected) {
        // The ends are read from the text anew, against the universe as it is now, while the
        // detected cardinality is kept.
        JoinValues present = makeJoin(universe, join.text, join.cardinality);
        // Each join of a table to itself gets an alias of its own, even when several are added
        // together.
        if (refersToOwnTable(present)) present = joinWithAlias(universe, present);
        added.insert({ElementKind::join, universe.Joins().Add(std::move(present)).Id()});
    }
    return added;
}
