#include "reporting/universe/loop_solutions.h"

#include <algorithm>
#include <map>
#include <unordered_map>
#include <unordered_set>

#include "reporting/universe/join_text.h"
#include "reporting/universe/key_names.h"
#include "reporting/universe/names.h"
#include "reporting/universe/open_loops.h"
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
        bool IsOneToOne() const { return (*join)->cardinality == Cardinality::oneToOne; }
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

    const std::vector<Way>& From(ElementId table) const {
        static const std::vector<Way> none;
        auto found = ways.find(table);
        return found == ways.end() ? none : found->second;
    }

    // One to each table that is reached, the nearest first.
    std::vector<Way> AllFrom(ElementId start, ElementId withoutJoin = 0) const {
        std::vector<Way> found;
        std::vector<ElementId> reached{start};
        std::unordered_set<ElementId> known{start};
        for (std::size_t next = 0; next < reached.size(); next++) {
            for (const Way& way : From(reached[next])) {
                if (way.join->Id() == withoutJoin || !known.insert(way.to).second) continue;
                found.push_back(way);
                reached.push_back(way.to);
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

// The table whose key the join compares. Where nothing tells, it is the one that stands last.
ElementId referencedTable(const Universe& universe, const JoinValues& join) {
    ElementId table = tableReferredTo(universe, join);
    return table ? table : join.ends[1].table;
}

const JoinEnd& referringEnd(const Universe& universe, const JoinValues& join) {
    return join.ends[join.ends[0].table == referencedTable(universe, join)];
}

// Whether the key is named after its table, or after the column that it leads to.
bool tellsItsTable(const Universe& universe, const JoinValues& join) {
    const JoinEnd &key = referringEnd(universe, join), &referenced = join.ends[&key == join.ends.data()];
    return key.columns.size() == 1 &&
           (key.columns == referenced.columns ||
            isNamedAfter(key.columns[0], (*universe.Tables().Find(referenced.table))->name));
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
    return leadingTo;
}

// Of two joins in opposite directions: the second, unless only that one's key is named after its table.
const Join& joinOfSpecialRole(const Universe& universe, const Join& one, const Join& other) {
    return tellsItsTable(universe, *other) && !tellsItsTable(universe, *one) ? one : other;
}

// Two joins between the same tables are known to stand for two roles without all cardinalities.
std::map<ElementId, std::vector<ElementId>> joinsOfRoles(const Universe& universe, const JoinLoop& loop) {
    const Join &one = *universe.Joins().Find(loop[0]), &other = *universe.Joins().Find(loop[1]);
    if (ElementId table = sharedEndOf(*one, *other)) return {{table, loop}};
    const Join& special = joinOfSpecialRole(universe, one, other);
    bool isFirst = &special == &one;
    return {{referencedTable(universe, *special), {loop[isFirst], loop[!isFirst]}}};
}

// Of the joins that lead to the table, one whose rows reach it by no other way, if there is one: questions
// for them name the alias then. Others would find other values without a word, as a customer's country would
// become that of his region.
ElementId joinToMove(const Universe& universe, const WaysToOne& ways, ElementId table,
                     const std::vector<ElementId>& joins) {
    auto losesItsWay = [&](ElementId id) {
        const auto& ends = (*universe.Joins().Find(id))->ends;
        return std::ranges::none_of(ways.AllFrom(ends[ends[0].table == table].table, id),
                                    [&](const WaysToOne::Way& way) { return way.to == table; });
    };
    auto found = std::ranges::find_if(joins.rbegin(), joins.rend(), losesItsWay);
    return found == joins.rend() ? joins.back() : *found;
}

// Employees have a team, teams a department, and departments a head, who is an employee: the head gets the
// alias, as only his key isn't named after its table.
std::optional<LoopAlias> aliasInRing(const Universe& universe, const JoinLoop& loop,
                                     const std::map<ElementId, std::vector<ElementId>>& leadingTo) {
    auto isSingle = [](const auto& target) { return target.second.size() == 1; };
    if (loop.size() < 3 || leadingTo.size() != loop.size() || !std::ranges::all_of(leadingTo, isSingle))
        return std::nullopt;
    std::optional<LoopAlias> special;
    for (const auto& [table, joins] : leadingTo) {
        if (tellsItsTable(universe, **universe.Joins().Find(joins[0]))) continue;
        if (special) return std::nullopt;
        special = LoopAlias{table, joins[0], {}};
    }
    return special;
}

std::optional<LoopAlias> aliasFor(const Universe& universe, const JoinLoop& loop, const WaysToOne& ways) {
    std::map<ElementId, std::vector<ElementId>> leadingTo = joinsByTarget(universe, loop);
    auto isTarget = [](const auto& target) { return target.second.size() > 1; };
    if (loop.size() == 2 && std::ranges::count_if(leadingTo, isTarget) != 1)
        leadingTo = joinsOfRoles(universe, loop);
    if (std::optional<LoopAlias> alias = aliasInRing(universe, loop, leadingTo)) return alias;
    std::optional<LoopAlias> found;
    for (auto& [table, joins] : leadingTo) {
        if (joins.size() < 2) continue;
        if (found) return std::nullopt;
        // The key of the table's own name keeps it: "lessons by teacher" doesn't become that of substitutes.
        std::ranges::stable_partition(
            joins, [&](ElementId id) { return tellsItsTable(universe, **universe.Joins().Find(id)); });
        found =
            LoopAlias{table, loop.size() == 2 ? joins.back() : joinToMove(universe, ways, table, joins), {}};
    }
    if (!found) return std::nullopt;
    // What leads to the table in the loop stays as it is, also when both have one row for each other. So does
    // what the rows that get the alias refer to themselves.
    std::unordered_set<ElementId> known{found->table}, doubled{found->table};
    for (ElementId id : leadingTo[found->table]) {
        for (const JoinEnd& end : (*universe.Joins().Find(id))->ends) known.insert(end.table);
    }
    for (const JoinEnd& end : (*universe.Joins().Find(found->join))->ends) {
        if (end.table == found->table) continue;
        for (const WaysToOne::Way& way : ways.From(end.table)) known.insert(way.to);
    }
    for (const WaysToOne::Way& way : ways.AllFrom(found->table)) {
        if (way.IsOneToOne() || !doubled.contains(way.from) || !known.insert(way.to).second) continue;
        doubled.insert(way.to);
        found->entailed.push_back({way.join->Id(), way.from, way.to});
    }
    return found;
}

std::string singularOf(std::string name) {
    bool isPlural = name.size() > 3 && name.ends_with('s') && !name.ends_with("ss") && !name.ends_with("us");
    if (isPlural && name.ends_with("ies")) return name.substr(0, name.size() - 3) + 'y';
    if (isPlural) name.pop_back();
    return name;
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

std::string aliasNameByKey(const Universe& universe, const JoinEnd& key, ElementId table,
                           const std::function<bool(const std::string&)>& isTaken) {
    std::string meaning = key.columns.size() == 1 ? meaningOfKey(key.columns[0]) : "";
    auto nameOf = [&](ElementId id) { return splitTableName((*universe.Tables().Find(id))->name).back(); };
    std::string longer = singularOf(nameOf(key.table)) + '_' + meaning;
    std::vector<std::string> wishes{meaning, longer};
    if (isNamedAfter(key.columns.empty() ? "" : key.columns[0], nameOf(table))) wishes = {longer};
    for (const std::string& wish : wishes) {
        bool isPlain = std::ranges::all_of(wish, [](unsigned char c) { return std::isalnum(c) || c == '_'; });
        if (!meaning.empty() && isPlain && wish.size() <= longestName && !universe.FindTable(wish) &&
            !(isTaken && isTaken(wish)))
            return wish;
    }
    return freeAliasName(universe, table, isTaken);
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
    auto addCopy = [&](ElementId id, const std::map<ElementId, ElementId>& ends) {
        const JoinValues& original = **universe.Joins().Find(id);
        JoinValues copy = makeJoin(universe, textWithAliases(universe, original, ends), original.cardinality);
        copy.optionalEnd = original.optionalEnd;
        universe.Joins().Add(std::move(copy));
    };
    const TableLink link = linkWith(universe, alias.join);
    for (const Join* moved : link.joins) {
        if (link.IsShared(moved)) {
            addCopy(moved->Id(), aliases);
            continue;
        }
        universe.Joins().Modify(moved->Id(), [&](JoinValues& join) {
            join.text = textWithAliases(universe, join, aliases);
            for (JoinEnd& end : join.ends) {
                if (end.table == alias.table) end.table = added[0];
            }
        });
    }
    for (const LoopAlias::Entailed& entailed : alias.entailed) {
        added.push_back(aliases[entailed.table] = addAlias(universe, entailed.table, entailed.name));
        std::map<ElementId, ElementId> ends{{entailed.from, aliases[entailed.from]},
                                            {entailed.table, added.back()}};
        for (const Join* join : linkWith(universe, entailed.join).joins) addCopy(join->Id(), ends);
    }
    return added;
}

bool lacksCardinality(const Universe& universe, const JoinLoop& loop) {
    return std::ranges::any_of(loop, [&](ElementId join) {
        return (*universe.Joins().Find(join))->cardinality == Cardinality::unknown;
    });
}

std::optional<LoopAlias> findAliasForOppositeKeys(const Universe& universe,
                                                  const std::set<ElementId>& joins) {
    std::vector<TableLink> links = linksOf(universe);
    for (const TableLink& link : links) {
        if (!joins.contains(link.joins.front()->Id())) continue;
        for (const TableLink& other : links) {
            const Join *one = link.joins.front(), *beside = other.joins.front();
            if (one == beside || !link.HasSameTables(other) || sharedEndOf(**one, **beside)) continue;
            const Join& special = joinOfSpecialRole(universe, *one, *beside);
            const Join& moved = joins.contains(special.Id()) ? special : *one;
            ElementId table = referencedTable(universe, *moved);
            return LoopAlias{
                table, moved.Id(), {}, aliasNameByKey(universe, referringEnd(universe, *moved), table)};
        }
    }
    return std::nullopt;
}

namespace {

// Finds contexts without open loops until each join that leads to one row is in one of them.
class ContextSearch {
public:
    explicit ContextSearch(const Universe& usedUniverse)
        : universe(usedUniverse), ways(usedUniverse), links(linksOf(usedUniverse)) {}

    std::vector<ContextValues> All() {
        std::unordered_set<ElementId> below, twins;
        for (const Table* table : universe.Tables()) {
            for (const WaysToOne::Way& way : ways.From(table->Id()))
                (way.IsOneToOne() ? twins : below).insert(way.to);
        }
        // What begins at a table that nothing leads to has most of the others in it.
        AddFrom([&](ElementId table) { return !below.contains(table) && !twins.contains(table); });
        AddFrom([&](ElementId table) { return !below.contains(table); });
        AddFrom([](ElementId) { return true; });
        return std::move(contexts);
    }

private:
    template <class Condition>
    void AddFrom(Condition isWanted) {
        for (const Table* table : universe.Tables()) {
            while (isWanted(table->Id()) && AddWhatIsMissing(*table)) {
            }
        }
    }

    bool AddWhatIsMissing(const Table& start) {
        auto isMissing = [&](const WaysToOne::Way& way) { return !covered.contains(way.join->Id()); };
        if (std::ranges::none_of(ways.From(start.Id()), isMissing)) return false;
        std::vector<WaysToOne::Way> used = ways.From(start.Id());
        for (const WaysToOne::Way& way : ways.AllFrom(start.Id()))
            std::ranges::copy(ways.From(way.to), std::back_inserter(used));
        ContextValues context{.name = NameFor(start), .joins = JoinsOf(used)};
        // Where no alias ends a loop, the nearest ways remain. Tables on them have contexts of their own.
        if (!findUndecidedLoops(universe, context.joins).empty())
            context.joins = JoinsOf(ways.AllFrom(start.Id()));
        std::size_t before = covered.size();
        covered.insert(context.joins.begin(), context.joins.end());
        if (covered.size() == before) return false;
        contexts.push_back(std::move(context));
        return true;
    }

    // In the universe's order, with those that hold together with them.
    std::vector<ElementId> JoinsOf(const std::vector<WaysToOne::Way>& used) const {
        std::unordered_set<const Join*> joins;
        for (const WaysToOne::Way& way : used) {
            auto hasJoin = [&](const TableLink& link) {
                return std::ranges::find(link.joins, way.join) != link.joins.end();
            };
            const TableLink& link = *std::ranges::find_if(links, hasJoin);
            joins.insert(link.joins.begin(), link.joins.end());
        }
        std::vector<ElementId> inOrder;
        for (const Join* join : universe.Joins()) {
            if (joins.contains(join)) inOrder.push_back(join->Id());
        }
        return inOrder;
    }

    std::string NameFor(const Table& start) const {
        return freeNameLike(firstCharacters(start->name, longestName), [&](const std::string& name) {
            return universe.Contexts().FindIgnoringCase(name) ||
                   std::ranges::find(contexts, name, &ContextValues::name) != contexts.end();
        });
    }

    const Universe& universe;
    const WaysToOne ways;
    const std::vector<TableLink> links;
    std::unordered_set<ElementId> covered;
    std::vector<ContextValues> contexts;
};

}  // namespace

std::vector<ContextValues> proposeContexts(const Universe& universe) {
    if (findUndecidedLoops(universe).empty()) return {};
    auto isAlias = [](const std::optional<LoopAlias>& alias) { return alias.has_value(); };
    if (std::ranges::any_of(findLoopAliases(universe, findOpenLoops(universe)), isAlias)) return {};
    return ContextSearch(universe).All();
}

}  // namespace reporting
