#include "reporting/universe/loop_solutions.h"

#include <algorithm>
#include <map>
#include <unordered_map>
#include <unordered_set>

#include "reporting/universe/join_text.h"
#include "reporting/universe/names.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/table_links.h"

namespace reporting {

namespace {

bool isOne(const JoinValues& join, std::size_t end) {
    return join.cardinality == Cardinality::oneToOne ||
           join.cardinality == (end == 0 ? Cardinality::oneToMany : Cardinality::manyToOne);
}

// The joins that lead from each table to a single row of another one.
class WaysToOne {
public:
    struct Way {
        const Join* join;
        ElementId from, to;
    };

    explicit WaysToOne(const Universe& universe) {
        for (const Join* join : universe.Joins()) {
            const auto& ends = (*join)->ends;
            if (ends[0].table == 0 || ends[1].table == 0 || ends[0].table == ends[1].table) continue;
            for (std::size_t end : {0, 1}) {
                if (isOne(**join, end))
                    ways[ends[1 - end].table].push_back({join, ends[1 - end].table, ends[end].table});
            }
        }
    }

    std::vector<Way> AllFrom(ElementId start) const {
        std::vector<Way> found;
        std::vector<ElementId> reached{start};
        std::unordered_set<ElementId> known{start};
        for (std::size_t next = 0; next < reached.size(); next++) {
            auto leading = ways.find(reached[next]);
            if (leading == ways.end()) continue;
            for (const Way& way : leading->second) {
                found.push_back(way);
                if (known.insert(way.to).second) reached.push_back(way.to);
            }
        }
        return found;
    }

private:
    std::unordered_map<ElementId, std::vector<Way>> ways;
};

// It has no place yet: the drawing finds one beside the tables that it is joined with.
ElementId addAlias(Universe& universe, ElementId table, const std::string& name) {
    const TableValues& original = **universe.Tables().Find(table);
    return universe.Tables()
        .Add({.name = name.empty() ? freeAliasName(universe, table) : name,
              .aliasOf = original.IsAlias() ? original.aliasOf : table})
        .Id();
}

std::string textWithAliases(const Universe& universe, const JoinValues& join,
                            const std::map<ElementId, ElementId>& aliases) {
    std::map<ElementId, std::string> names;
    for (const JoinEnd& end : join.ends) {
        if (auto alias = aliases.find(end.table); alias != aliases.end())
            names[end.table] = (*universe.Tables().Find(alias->second))->name;
    }
    return replaceTables(universe, join.text, names);
}

// Those between the same two tables that only part together.
std::vector<ElementId> joinsBeside(const Universe& universe, ElementId id) {
    for (const TableLink& link : linksOf(universe)) {
        for (const TableLink& role : splitByRole(universe, link)) {
            std::vector<ElementId> joins;
            for (const Join* join : role.joins) joins.push_back(join->Id());
            if (std::ranges::find(joins, id) != joins.end()) return joins;
        }
    }
    return {id};
}

// The table at whose columns both joins of a loop of two end.
ElementId sharedEndOf(const JoinValues& join, const JoinValues& other) {
    for (const JoinEnd& end : join.ends) {
        if (std::ranges::find(other.ends, end) != other.ends.end()) return end.table;
    }
    return 0;
}

// The joins of the loop by the tables that they lead to as the "one" side.
std::map<ElementId, std::vector<ElementId>> joinsByTarget(const Universe& universe, const JoinLoop& loop) {
    std::map<ElementId, std::vector<ElementId>> leadingTo;
    for (ElementId id : loop) {
        const JoinValues& join = **universe.Joins().Find(id);
        for (std::size_t end : {0, 1}) {
            if (isOne(join, end)) leadingTo[join.ends[end].table].push_back(id);
        }
    }
    // Two roles of a table are known without all cardinalities.
    bool isClear =
        std::ranges::any_of(leadingTo, [](const auto& target) { return target.second.size() > 1; });
    if (!isClear && loop.size() == 2) {
        ElementId table = sharedEndOf(**universe.Joins().Find(loop[0]), **universe.Joins().Find(loop[1]));
        if (table != 0) leadingTo = {{table, loop}};
    }
    return leadingTo;
}

std::optional<LoopAlias> aliasFor(const Universe& universe, const JoinLoop& loop, const WaysToOne& ways) {
    std::map<ElementId, std::vector<ElementId>> leadingTo = joinsByTarget(universe, loop);
    std::optional<LoopAlias> found;
    for (const auto& [table, joins] : leadingTo) {
        if (joins.size() < 2) continue;
        if (found) return std::nullopt;
        found = LoopAlias{table, joins.back(), {}};
    }
    if (!found) return std::nullopt;
    // What leads to the table in the loop stays as it is, also when both have one row for each other.
    std::unordered_set<ElementId> known{found->table}, doubled{found->table};
    for (ElementId id : leadingTo[found->table]) {
        for (const JoinEnd& end : (*universe.Joins().Find(id))->ends) known.insert(end.table);
    }
    for (const WaysToOne::Way& way : ways.AllFrom(found->table)) {
        if (!doubled.contains(way.from) || !known.insert(way.to).second) continue;
        doubled.insert(way.to);
        found->entailed.push_back({way.join->Id(), way.from, way.to});
    }
    return found;
}

}  // namespace

std::string freeAliasName(const Universe& universe, ElementId table,
                          const std::function<bool(const std::string&)>& isTaken) {
    std::string name = splitTableName((*universe.Tables().Find(table))->name).back();
    for (int number = 2;; number++) {
        std::string digits = std::to_string(number);
        std::string alias = std::string(firstCharacters(name, longestName - digits.size())) + digits;
        if (!universe.FindTable(alias) && !(isTaken && isTaken(alias))) return alias;
    }
}

std::vector<std::optional<LoopAlias>> findLoopAliases(const Universe& universe,
                                                      const std::vector<JoinLoop>& loops) {
    WaysToOne ways(universe);
    std::vector<std::optional<LoopAlias>> found;
    for (const JoinLoop& loop : loops) found.push_back(aliasFor(universe, loop, ways));
    return found;
}

std::vector<ElementId> addLoopAlias(Universe& universe, const LoopAlias& alias) {
    std::map<ElementId, ElementId> aliases{{alias.table, addAlias(universe, alias.table, alias.name)}};
    std::vector<ElementId> added{aliases[alias.table]};
    for (ElementId id : joinsBeside(universe, alias.join)) {
        universe.Joins().Modify(id, [&](JoinValues& join) {
            join.text = textWithAliases(universe, join, aliases);
            for (JoinEnd& end : join.ends) {
                if (end.table == alias.table) end.table = added[0];
            }
        });
    }
    for (const LoopAlias::Entailed& entailed : alias.entailed) {
        ElementId further = addAlias(universe, entailed.table, entailed.name);
        added.push_back(aliases[entailed.table] = further);
        std::map<ElementId, ElementId> ends{{entailed.from, aliases[entailed.from]},
                                            {entailed.table, added.back()}};
        for (ElementId id : joinsBeside(universe, entailed.join)) {
            const JoinValues& original = **universe.Joins().Find(id);
            JoinValues copy =
                makeJoin(universe, textWithAliases(universe, original, ends), original.cardinality);
            copy.optionalEnd = original.optionalEnd;
            universe.Joins().Add(std::move(copy));
        }
    }
    return added;
}

bool lacksCardinality(const Universe& universe, const JoinLoop& loop) {
    return std::ranges::any_of(loop, [&](ElementId join) {
        return (*universe.Joins().Find(join))->cardinality == Cardinality::unknown;
    });
}

std::vector<ContextValues> proposeContexts(const Universe& universe) {
    auto aliases = findLoopAliases(universe, JoinGraph(universe).Loops());
    if (std::ranges::all_of(aliases, [](const auto& alias) { return alias.has_value(); })) return {};
    std::unordered_set<ElementId> ones;
    for (const Join* join : universe.Joins()) {
        for (std::size_t end : {0, 1}) {
            if (isOne(**join, end)) ones.insert((*join)->ends[end].table);
        }
    }
    WaysToOne ways(universe);
    std::vector<ContextValues> contexts;
    for (const Table* table : universe.Tables()) {
        if (ones.contains(table->Id())) continue;
        ContextValues context;
        for (const WaysToOne::Way& way : ways.AllFrom(table->Id())) context.joins.push_back(way.join->Id());
        if (context.joins.empty()) continue;
        context.name =
            freeNameLike(firstCharacters((*table)->name, longestName), [&](const std::string& name) {
                return universe.Contexts().FindIgnoringCase(name) ||
                       std::ranges::find(contexts, name, &ContextValues::name) != contexts.end();
            });
        contexts.push_back(std::move(context));
    }
    return contexts;
}

}  // namespace reporting
