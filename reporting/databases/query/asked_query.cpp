/*
 * Works out what a query needs from the universe before SQL is made of it: the columns to show,
 * the measures, the tables, and which conditions belong to WHERE or HAVING. Conditions are sorted
 * first, because ReadResults has to know whether any compares totals. Results are read next, then
 * the tables and measures of the conditions. The check of each measure group comes last, as it
 * needs all of these.
 */
#include "reporting/databases/query/asked_query.h"

#include <algorithm>

#include "reporting/databases/query/query_error.h"
#include "reporting/universe/incompatibilities.h"

namespace reporting {

namespace {

std::string ofCondition(const std::string& name) {
    return "the condition \"" + name + '"';
}

}  // namespace

AskedQuery::AskedQuery(const Universe& usedUniverse, const Query& usedQuery)
    : universe(usedUniverse), query(usedQuery), measures(usedUniverse) {
    if (query.results.empty()) throw QueryError("The query \"" + query.name + "\" has no results.");
    bool hasConditions = query.conditions.Count() > 0;
    if (hasConditions) SortConditions(query.conditions.Root());
    ReadResults();
    if (hasConditions) ReadConditions(query.conditions.Root());
    for (const MeasureGroup& group : measures.Groups()) RequireComputable(group);
}

// Sorts conditions that must all hold into those on totals, for HAVING, and those on rows, for WHERE.
void AskedQuery::SortConditions(const ConditionNode& node) {
    // Only conditions joined by "all" can be parted. Any other node stays whole, so an "any" of a
    // row condition and a total goes to HAVING with both.
    if (node.kind == ConditionNode::Kind::all) {
        for (const ConditionNode& child : node.children) SortConditions(child);
    } else {
        (ComparesTotals(node) ? onGroups : onRows).push_back(&node);
    }
}

// One total anywhere below a node is enough, since WHERE can't hold it.
bool AskedQuery::ComparesTotals(const ConditionNode& node) const {
    if (node.kind != ConditionNode::Kind::condition)
        return std::ranges::any_of(node.children,
                                   [&](const ConditionNode& child) { return ComparesTotals(child); });
    return comparesTotals(universe, query.conditions.At(node.condition));
}

void AskedQuery::ReadResults() {
    std::vector<QueriedObject> objects;
    for (ElementId id : query.results) objects.push_back(queriedObject(universe, id));
    // Has to be known before the loop, as a total further on changes how an earlier object is
    // treated.
    hasTotals = !onGroups.empty() || std::ranges::any_of(objects, &QueriedObject::isTotal);
    for (std::size_t index = 0; index < objects.size(); ++index) {
        const QueriedObject& object = objects[index];
        Use(object.sql.tables, '"' + object.name + '"', object.isTotal);
        if (object.isTotal) {
            // results gets one entry for each of the query's results, in their order, so both
            // share an index. An entry without a place in shown is a measure.
            results.push_back({{}, measures.Add(query.results[index], object)});
            continue;
        }
        RowConditions conditions{{}, object.sql.tables};
        if (!object.sql.where.empty()) conditions.texts.push_back('(' + object.sql.where + ')');
        shownConditions.Add(conditions);
        // An object for each row becomes a measure only if the query has no totals at all; beside
        // a total it is shown like other objects.
        if (object.isEachRow && !hasTotals && !object.sql.tables.empty()) {
            results.push_back({{}, measures.AddEachRow(object)});
            continue;
        }
        // The place is taken before the object is added, so the first one shown gets 0. isConstant
        // runs parallel to shown.
        results.push_back({shown.size()});
        shown.push_back(object.sql.select);
        isConstant.push_back(object.sql.tables.empty());
    }
}

void AskedQuery::ReadConditions(const ConditionNode& node) {
    // Unlike SortConditions, this goes down to each single condition, as each brings tables of its
    // own.
    for (const ConditionNode& child : node.children) ReadConditions(child);
    if (node.kind != ConditionNode::Kind::condition) return;
    const QueryCondition& condition = query.conditions.At(node.condition);
    if (condition.isPredefined) {
        ItemSql predefined = queriedCondition(universe, condition.element);
        const std::string& name = (*universe.Conditions().Find(condition.element))->name;
        Use(predefined.tables, ofCondition(name), ComparesTotals(node));
        // The key is the condition's index in the query, by which RequireComputable later leaves
        // out conditions on totals.
        if (ComparesTotals(node)) comparedTotals[node.condition] = measures.AddCondition(name, predefined);
    } else {
        QueriedObject object = queriedObject(universe, condition.element);
        Use(object.sql.tables, ofCondition(object.name), object.isTotal);
        if (object.isTotal) comparedTotals[node.condition] = measures.Add(condition.element, object);
    }
}

// Notes the tables that an object or condition needs. Each measure has a SELECT of its own, so errors name
// the object without totals that needs a table, if there is one.
void AskedQuery::Use(const std::vector<ElementId>& usedTables, const std::string& name, bool isTotal) {
    for (ElementId table : usedTables) {
        // emplace keeps the name that a known table already has, so tables lists each one once, in
        // the order of first use.
        auto [known, isNew] = namedBy.emplace(table, name);
        if (isNew) tables.push_back(table);
        // If the total "Revenue" named a table first and "Day" needs it too, the name becomes
        // "Day". The erase succeeds once, so a later "Store" changes nothing.
        if (!isTotal && namedByTotals.erase(table)) known->second = name;
        if (isTotal && isNew) namedByTotals.insert(table);
    }
}

// Refuses objects and conditions that aggregate navigation declares incompatible with a counted table. A
// measure is allowed if the joins alone make it incompatible, as its totals come from its own rows.
void AskedQuery::RequireComputable(const MeasureGroup& group) const {
    // What the measures are combined with: results that are shown and conditions on rows. Measures
    // themselves are judged further down.
    std::vector<ElementId> objects, conditions;
    for (std::size_t index = 0; index < query.results.size(); ++index) {
        if (results[index].shown) objects.push_back(query.results[index]);
    }
    for (std::size_t index = 0; index < query.conditions.Count(); ++index) {
        const QueryCondition& condition = query.conditions.At(index);
        if (!comparedTotals.contains(index))
            (condition.isPredefined ? conditions : objects).push_back(condition.element);
    }
    for (ElementId id : group.counted) {
        const TableValues& table = **universe.Tables().Find(id);
        auto require = [&](const auto& elements, const std::vector<ElementId>& used,
                           const std::vector<ElementId>& incompatible) {
            auto refused = std::ranges::find_if(used, [&](ElementId one) { return has(incompatible, one); });
            if (refused == used.end()) return;
            throw QueryError('"' + (*elements.Find(*refused))->name +
                             "\" can't be computed from the table \"" + table.name +
                             "\", which a measure of this query counts. The universe says so under " +
                             "Aggregate Navigation.");
        };
        require(universe.Objects(), objects, table.incompatibleObjects);
        require(universe.Conditions(), conditions, table.incompatibleConditions);
        std::vector<ElementId> measured = group.objects;
        // The detector is asked only if a measure of the group is listed as incompatible at all.
        if (std::ranges::any_of(measured,
                                [&](ElementId one) { return has(table.incompatibleObjects, one); })) {
            std::vector<ElementId> apart = IncompatibilityDetector(universe).DetectFor(id).objects;
            // Takes out the measures that the joins already set apart. Those left were declared
            // incompatible by the universe itself, and are refused.
            std::erase_if(measured, [&](ElementId one) { return has(apart, one); });
            require(universe.Objects(), measured, table.incompatibleObjects);
        }
    }
}

}  // namespace reporting
