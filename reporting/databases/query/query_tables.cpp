/*
 * Turns a list of needed tables into one FROM clause. Use gathers the table ids, and Connect then
 * picks joins that link them, adds the tables those joins pass through, and hands both to
 * fromClause, where joins refer to tables by position. Joins with a single table take no part in
 * the linking and come back as restrictions of their table. Use has to come before Connect, which
 * returns an empty clause when no table was asked for.
 */
#include "reporting/databases/query/query_tables.h"

#include <algorithm>
#include <set>
#include <unordered_map>

#include "reporting/databases/query/join_tree.h"
#include "reporting/databases/query/query_error.h"
#include "reporting/universe/sql_tables.h"

namespace mavik {

namespace {

// A join with a single table connects nothing, but always restricts it.
bool IsRestriction(const JoinValues& join) {
    // Id 0 stands for an end without a table.
    return join.ends[0].table == 0 || join.ends[1].table == 0 || join.ends[0].table == join.ends[1].table;
}

}  // namespace

std::string textInFrom(const Universe& universe, const TableValues& table) {
    std::string name = nameInSql(universe, table);
    return table.IsAlias() ? nameInSql(universe, **universe.Tables().Find(table.aliasOf)) + ' ' + name : name;
}

void QueryTables::Use(const std::vector<ElementId>& ids) {
    for (ElementId id : ids) {
        // Skips duplicates and keeps the order of first use: 3, 5, 3 leaves 3, 5.
        if (std::ranges::find(tables, id) == tables.end()) tables.push_back(id);
    }
}

FromClause QueryTables::Connect() {
    if (tables.empty()) return {};
    std::vector<FromJoin> joins;
    // The search runs once, before the first turn, so the tables added below don't change what it
    // was asked to connect.
    for (const Join* join : FewestJoins()) {
        auto& [left, right] = (*join)->ends;
        // Both ends must be in the list before PlaceOf looks for them. As Use only appends, the
        // places given to earlier joins stay right.
        Use({left.table, right.table});
        joins.push_back(
            {PlaceOf(left), PlaceOf(right), (*join)->text, static_cast<OptionalEnd>((*join)->optionalEnd)});
    }
    std::vector<FromTable> fromTables;
    for (ElementId id : tables)
        fromTables.push_back({textInFrom(universe, **universe.Tables().Find(id)), RestrictionsOf(id)});
    return fromClause(fromTables, joins);
}

// All joins come from one context, the first that reaches the tables. Joins that belong to no context help
// only when none does.
std::vector<const Join*> QueryTables::FewestJoins() const {
    std::vector<Joins> contexts;
    // Starts with all joins and loses those that a context names.
    std::set<const Join*> free(universe.Joins().begin(), universe.Joins().end());
    for (const Context* context : universe.Contexts()) {
        Joins& joins = contexts.emplace_back();
        for (ElementId id : (*context)->joins) joins.push_back(universe.Joins().Find(id));
        for (const Join* join : joins) free.erase(join);
    }
    // Noted before an empty set is added below, as the error tells the two cases apart.
    bool hasContexts = !contexts.empty();
    Ends apart;
    for (const Joins& joins : contexts) {
        if (std::optional<Joins> fewest = FewestOf(joins, apart)) return *fewest;
    }
    // Without contexts, one empty set lets the second pass try the free joins alone.
    if (!hasContexts) contexts.emplace_back();
    for (Joins& joins : contexts) {
        for (const Join* join : universe.Joins()) {
            if (free.contains(join)) joins.push_back(join);
        }
        if (std::optional<Joins> fewest = FewestOf(joins, apart)) return *fewest;
    }
    // At least one attempt has failed by now, so `apart` is set; it holds the two tables of the
    // last one.
    throw QueryError(std::string(hasContexts ? "No context" : "No join") + " leads from the table \"" +
                     (*apart.first)->name + "\" to \"" + (*apart.second)->name + "\".");
}

std::optional<QueryTables::Joins> QueryTables::FewestOf(const Joins& joins, Ends& apart) const {
    std::unordered_map<ElementId, std::size_t> places;
    // Places count from 0 in the order of universe.Tables(), so a place can later serve as an
    // index into it.
    for (const Table* table : universe.Tables()) places.emplace(table->Id(), places.size());
    Joins usable;
    std::vector<JoinEnds> ends;
    for (const Join* join : joins) {
        if (IsRestriction(**join)) continue;
        // Grows in step with `ends`, so a place in the tree counts without restrictions: with a
        // restriction first in `joins`, place 0 is the second join.
        usable.push_back(join);
        ends.push_back({places.at((*join)->ends[0].table), places.at((*join)->ends[1].table)});
    }
    std::vector<std::size_t> wanted;
    for (ElementId id : tables) wanted.push_back(places.at(id));
    JoinTree tree = connectTables(places.size(), ends, wanted);
    if (tree.apart) {
        apart = {&universe.Tables()[tree.apart->first], &universe.Tables()[tree.apart->second]};
        return std::nullopt;
    }
    Joins fewest;
    for (std::size_t place : tree.joins) fewest.push_back(usable[place]);
    return fewest;
}

std::size_t QueryTables::PlaceOf(const JoinEnd& end) const {
    return static_cast<std::size_t>(std::ranges::find(tables, end.table) - tables.begin());
}

std::vector<std::string> QueryTables::RestrictionsOf(ElementId table) const {
    std::vector<std::string> restrictions;
    for (const Join* join : universe.Joins()) {
        bool isOfTable = (*join)->ends[0].table == table || (*join)->ends[1].table == table;
        // The parentheses keep an OR within the text from reaching into conditions beside it.
        if (isOfTable && IsRestriction(**join)) restrictions.push_back('(' + (*join)->text + ')');
    }
    return restrictions;
}

}  // namespace mavik
