/*
 * Chooses the joins that connect the tables of a question and turns the chosen route into the
 * parts of a FROM clause. Between is the strict entry: Find collects the ways of each context,
 * Within builds them as shortest trees from the likely start tables and drops implied ones, and
 * Chosen settles what is left by the context variable. Where no way or no single way remains, a
 * QueryError explains it, with an alias as the preferred reason. Only runs the same search without
 * explaining. Routes hold pointers to the joins of the universe and compare them by address, so
 * the universe must outlive them.
 */
#include "reporting/databases/query/routes.h"

#include <algorithm>
#include <set>

#include "platform/unicode_case.h"
#include "reporting/databases/query/join_tree.h"
#include "reporting/databases/query/query_error.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/sql_tables.h"

namespace reporting {

namespace {

// Used both to look up the choice and to word the error, so the user reads the very name that is
// looked up.
constexpr const char* contextVariable = "Context";

// A join that doesn't connect two tables restricts one. Its brackets keep an OR inside from mixing
// with other conditions, and a comment at its end has to go, as it could swallow the closing
// bracket.
std::vector<std::string> restrictionsOf(const Universe& universe, ElementId table) {
    std::vector<std::string> restrictions;
    for (const Join* join : universe.Joins()) {
        bool isOfTable = (*join)->ends[0].table == table || (*join)->ends[1].table == table;
        if (isOfTable && !connectsTables(**join))
            restrictions.push_back('(' + std::string(withoutLastComment((*join)->text)) + ')');
    }
    return restrictions;
}

std::string conditionOf(const TableLink& link) {
    if (link.joins.size() == 1) return std::string(withoutLastComment((*link.joins.front())->text));
    std::string condition;
    for (const Join* join : link.joins) {
        std::string text(withoutLastComment((*join)->text));
        // Brackets go around whatever isn't a plain comparison of columns: a.x = b.x and a.y = b.y
        // OR a.z = 1 give a.x = b.x AND (a.y = b.y OR a.z = 1).
        condition += (condition.empty() ? "" : " AND ") + (comparesColumns(text) ? text : '(' + text + ')');
    }
    return condition;
}

OptionalEnd optionalEndOf(const Route& route, const TableLink& link) {
    auto isOptional = [&](ElementId table) {
        return std::ranges::find(route.optional, table) != route.optional.end();
    };
    // If the route makes just one of the two tables optional, that overrides the joins. If it
    // makes both or neither so, the first join with an optional end decides.
    if (isOptional(link.tables[0]) != isOptional(link.tables[1]))
        return isOptional(link.tables[0]) ? OptionalEnd::left : OptionalEnd::right;
    for (const Join* join : link.joins) {
        if ((*join)->optionalEnd == 0) continue;
        // optionalEnd counts from 1, and a join may name its tables in the other order than the
        // link. For a link of a and b, a join from b to a with optionalEnd 1 means b, so the right
        // end.
        bool isLeft = (*join)->ends[(*join)->optionalEnd - 1].table == link.tables[0];
        return isLeft ? OptionalEnd::left : OptionalEnd::right;
    }
    return OptionalEnd::none;
}

// As a set, so that routes with the same joins are equal whatever the order of their links.
std::set<const Join*> joinsIn(const Route& route) {
    std::set<const Join*> joins;
    for (const TableLink& link : route.links) joins.insert(link.joins.begin(), link.joins.end());
    return joins;
}

// The asked tables keep their places at the front, and tables in between follow as the links bring
// them in. For lesson and town joined over coach, the tables become lesson, town, coach. `tree`
// holds places in `links`.
Route routeOver(const std::vector<ElementId>& tables, const std::vector<TableLink>& links,
                const std::vector<std::size_t>& tree) {
    Route route{tables, {}};
    for (std::size_t place : tree) {
        for (ElementId table : links[place].tables) {
            if (std::ranges::find(route.tables, table) == route.tables.end()) route.tables.push_back(table);
        }
        route.links.push_back(links[place]);
    }
    return route;
}

// Each route must have a link whose first join the other route lacks, since the results of both
// searches are used unchecked.
[[noreturn]] void failAtLoop(const Universe& universe, const Route& one, const Route& other) {
    auto findOnlyIn = [](const Route& route, const std::set<const Join*>& known) {
        return std::ranges::find_if(
            route.links, [&](const TableLink& used) { return !known.contains(used.joins.front()); });
    };
    auto link = findOnlyIn(one, joinsIn(other)), otherLink = findOnlyIn(other, joinsIn(one));
    const std::string &text = (*link->joins.front())->text, &otherText = (*otherLink->joins.front())->text;
    // Two links between the same tables are two roles, such as a coach and a player who are both
    // persons. Contexts aren't offered as a remedy here, but an alias is.
    if (link->HasSameTables(*otherLink)) {
        auto nameOf = [&](ElementId table) { return (*universe.Tables().Find(table))->name; };
        throw QueryError("Two joins connect \"" + nameOf(link->tables[0]) + "\" and \"" +
                         nameOf(link->tables[1]) + "\" in different roles: " + text + " and " + otherText +
                         ". In the universe, one of them needs an alias of its table.");
    }
    throw QueryError("Two ways lead between the tables of this query, and they find other rows: one by " +
                     text + ", the other by " + otherText +
                     ". In the universe, an alias or contexts end this loop.");
}

// Where a question may begin, and the tables of which each row there has one at most.
struct Start {
    ElementId table;
    std::set<ElementId> above{};  // empty: nothing tells where
};

// Where the counted rows are, or else at the table that has most of the others above it. Tables that refer to
// each other are above each other, so each of them may be meant.
std::vector<Start> startsOf(const Universe& universe, const std::vector<TableLink>& links,
                            const std::vector<ElementId>& tables, const std::vector<ElementId>& counted) {
    // Scores each candidate by how many asked tables it has above it. With keys from lesson to
    // coach to town, lesson has both others above it, coach one and town none, so lesson is the
    // start. `tables` mustn't be empty.
    std::vector<Start> best;
    std::ptrdiff_t most = 0;
    for (ElementId table : counted.empty() ? tables : counted) {
        std::vector<ElementId> all = tablesAbove(universe, links, {table});
        Start start{table, {all.begin(), all.end()}};
        std::ptrdiff_t count =
            std::ranges::count_if(tables, [&](ElementId other) { return start.above.contains(other); });
        if (count > most) best.clear();
        if (count >= most) best.push_back(std::move(start));
        most = std::max(most, count);
    }
    auto isAbove = [&](const Start& start) { return best.front().above.contains(start.table); };
    // Several best tables are kept just if the first leads to all of them. For coach and player
    // without keys between them, neither is above the other, so the first asked table is taken
    // with an empty `above`, which leaves the start open.
    if (best.empty() || !std::ranges::all_of(best, isAbove)) return {{tables.front()}};
    return best;
}

using Trees = std::vector<std::vector<std::size_t>>;

// All that are as short as the shortest, but for some where there are many; none: they leave two tables
// apart.
Trees shortestTrees(std::size_t tableCount, const std::vector<JoinEnds>& joins,
                    const std::vector<std::size_t>& tables, TreeOrder order) {
    JoinTree first = connectTables(tableCount, joins, tables, order);
    if (first.apart) return {};
    // Bounds the work as well as the result, because each tree found is itself searched for
    // variations.
    constexpr std::size_t most = 8;
    Trees trees{first.joins};
    for (std::size_t i = 0; i < trees.size(); ++i) {
        // Iterates over a copy, as push_back may move the trees while their joins are being read.
        for (std::size_t join : std::vector(trees[i])) {
            std::vector<JoinEnds> others = joins;
            // Another shortest tree must lack some join of this one, so each is taken out in turn.
            // Blanking it instead of erasing keeps the places of the rest. In a square a-b-d and
            // a-c-d, the first tree goes over b; without a-b, the one over c turns up.
            others[join] = {};  // leads nowhere
            JoinTree other = connectTables(tableCount, others, tables, order);
            bool isAsShort = !other.apart && other.joins.size() == first.joins.size() &&
                             (order == TreeOrder::fewestJoins || other.distance == first.distance);
            bool isNew = isAsShort && std::ranges::find(trees, other.joins) == trees.end();
            if (isNew && trees.size() < most) trees.push_back(other.joins);
        }
    }
    return trees;
}

Trees treesFrom(const Universe& universe, const std::vector<TableLink>& links, const Start& start,
                const std::vector<ElementId>& tables) {
    auto placeOf = [&](ElementId table) { return universe.Tables().PlaceOf(table); };
    // A table above the start has one row for each starting row, and must be entered so that this
    // stays true: from another table above, by a join that leads to one row. Other tables may be
    // entered by any link. With an open start `above` is empty, so no link is barred.
    auto mayLeadTo = [&](const TableLink& link, ElementId table) {
        return !start.above.contains(table) ||
               (start.above.contains(link.Beside(table)) && leadsToOne(universe, link, table));
    };
    std::vector<JoinEnds> ends;
    // `ends` must run parallel to `links`, since the trees hold places that routeOver looks up in
    // `links`.
    for (const TableLink& link : links) {
        auto [left, right] = link.tables;
        ends.push_back({placeOf(left), placeOf(right), mayLeadTo(link, left), mayLeadTo(link, right)});
    }
    std::vector<std::size_t> wanted{placeOf(start.table)};
    for (ElementId table : tables) wanted.push_back(placeOf(table));
    // Where it begins is known, the same column means the same, whatever is asked beside it.
    TreeOrder order = start.above.empty() ? TreeOrder::fewestJoins : TreeOrder::nearestTables;
    return shortestTrees(universe.Tables().Count(), ends, wanted, order);
}

// The alias that the keys of some rows lead to in place of this table. 0: there is none.
ElementId aliasInPlaceOf(const Universe& universe, const std::vector<ElementId>& rows, ElementId table) {
    // Uses the links of the whole universe, whatever the context. If the keys reach the table
    // itself, an alias beside it is no substitute, hence 0.
    std::vector<ElementId> above = tablesAbove(universe, linksOf(universe), rows);
    if (std::ranges::find(above, table) != above.end()) return 0;
    auto sourceOf = [&](ElementId id) {
        const TableValues& values = **universe.Tables().Find(id);
        return values.IsAlias() ? values.aliasOf : id;
    };
    auto isMeant = [&](ElementId other) {
        // Compares sources, so it also works where the asked table is itself an alias: coach_town
        // asked, while the keys lead to player_town.
        return std::ranges::find(rows, other) == rows.end() && sourceOf(other) == sourceOf(table);
    };
    auto alias = std::ranges::find_if(above, isMeant);
    return alias == above.end() ? 0 : *alias;
}

void requireNoAlias(const Universe& universe, const std::vector<ElementId>& rows, ElementId table) {
    ElementId alias = aliasInPlaceOf(universe, rows, table);
    if (alias == 0) return;
    auto nameOf = [&](ElementId id) { return '"' + (*universe.Tables().Find(id))->name + '"'; };
    throw QueryError("The rows of " + nameOf(rows.front()) + " don't lead to " + nameOf(table) + ", but to " +
                     nameOf(alias) + ", which is the same table in another role. Ask for objects of " +
                     nameOf(alias) + " in their place.");
}

// The keys of the rows lead to this table, but by joins that stand in no context together.
void requireKeysInContext(const Universe& universe, const std::vector<ElementId>& rows, ElementId table) {
    // Meant for a table that the links of the route don't reach by keys. If the links of the whole
    // universe do, the missing joins lie outside the context that was used.
    std::vector<ElementId> above = tablesAbove(universe, linksOf(universe), rows);
    if (std::ranges::find(above, table) == above.end()) return;
    auto nameOf = [&](ElementId id) { return '"' + (*universe.Tables().Find(id))->name + '"'; };
    throw QueryError("No context has all joins that lead from " + nameOf(rows.front()) + " to " +
                     nameOf(table) + ". In the universe, put them into one.");
}

// A way over another table that both belong to finds nothing that is meant, where keys lead to the table
// itself or to an alias of it.
void requireNoKeysBeside(const Universe& universe, const Route& route, const std::vector<ElementId>& tables,
                         const std::vector<ElementId>& counted) {
    // Without counted rows, or where the route doesn't repeat them, a way over a shared table does
    // no harm.
    if (counted.empty() || !repeatsRows(universe, route, counted)) return;
    std::vector<ElementId> above = tablesAbove(universe, route.links, counted);
    auto has = [](const std::vector<ElementId>& ids, ElementId id) {
        return std::ranges::find(ids, id) != ids.end();
    };
    for (const TableLink& link : route.links) {
        for (ElementId table : link.tables) {
            ElementId shared = link.Beside(table);
            // Shared is a neighbour that isn't counted and that another link leads to as one row.
            // If lessons are counted and the route goes from lesson over club to player, club is
            // shared: it would pair each lesson with all players of the club.
            bool isShared =
                !has(counted, shared) && std::ranges::any_of(route.links, [&](const TableLink& other) {
                    return !other.HasSameTables(link) && leadsToOne(universe, other, shared);
                });
            if (!has(tables, table) || has(above, table) || !isShared) continue;
            requireKeysInContext(universe, counted, table);
            requireNoAlias(universe, counted, table);
            // The reverse case: the keys of the asked table lead to an alias of the counted rows.
            for (ElementId rows : counted) requireNoAlias(universe, {table}, rows);
        }
    }
}

std::string listed(const std::vector<std::string>& names) {
    std::string list;
    for (const std::string& name : names) list += (list.empty() ? "\"" : ", \"") + name + '"';
    return list;
}

}  // namespace

std::string textInFrom(const Universe& universe, const TableValues& table) {
    std::string name = nameInSql(universe, table);
    return table.IsAlias() ? nameInSql(universe, **universe.Tables().Find(table.aliasOf)) + ' ' + name : name;
}

// If the links lead by keys from these tables to fewer tables than the route has, some table may
// hold several rows for one of theirs. For lesson joined to coach, lesson reaches both and doesn't
// repeat; coach doesn't reach lesson, so its rows may repeat.
bool repeatsRows(const Universe& universe, const Route& route, const std::vector<ElementId>& tables) {
    return tablesAbove(universe, route.links, tables).size() < route.tables.size();
}

// Looks at the joins alone. Tables that are optional through the route, which optionalEndOf also
// heeds, don't count here.
bool isOuter(const TableLink& link) {
    return std::ranges::any_of(link.joins, [](const Join* join) { return (*join)->optionalEnd != 0; });
}

std::vector<FromClause> fromClauses(const Universe& universe, const Route& route) {
    auto placeOf = [&](ElementId table) {
        // Places refer to the order of route.tables, in which `tables` is filled below, so the
        // route must list the tables of all its links.
        return static_cast<std::size_t>(std::ranges::find(route.tables, table) - route.tables.begin());
    };
    std::vector<FromTable> tables;
    for (ElementId id : route.tables)
        tables.push_back({textInFrom(universe, **universe.Tables().Find(id)), restrictionsOf(universe, id)});
    std::vector<FromJoin> joins;
    for (const TableLink& link : route.links)
        joins.push_back({placeOf(link.tables[0]), placeOf(link.tables[1]), conditionOf(link),
                         optionalEndOf(route, link)});
    return fromClauses(tables, joins);
}

Route Routes::Between(const std::vector<ElementId>& tables, const std::vector<ElementId>& counted) const {
    if (tables.empty()) return {};
    std::vector<InContext> found = Find(tables, counted);
    auto requireNoAliases = [&] {
        for (ElementId table : tables) {
            for (ElementId rows : counted.empty() ? tables : counted) requireNoAlias(universe, {rows}, table);
        }
    };
    // The alias is checked first, as it tells the user what to ask instead. FailApart throws in
    // any case, so at least one way exists below.
    if (found.empty()) {
        requireNoAliases();
        FailApart(tables);
    }
    // Without a measure, it is enough that the rows of one table come once.
    auto isRepeating = [&](const InContext& way) {
        if (!counted.empty()) return repeatsRows(universe, way.route, counted);
        return std::ranges::all_of(
            tables, [&](ElementId table) { return repeatsRows(universe, way.route, {table}); });
    };
    // Ways that repeat rows go just if a better one remains; otherwise all are left for Chosen to
    // decide or refuse.
    if (found.size() > 1 && !std::ranges::all_of(found, isRepeating)) std::erase_if(found, isRepeating);
    if (found.size() == 1) {
        requireNoKeysBeside(universe, found.front().route, tables, counted);
        return found.front().route;
    }
    try {
        Route route = Chosen(found);
        requireNoKeysBeside(universe, route, tables, counted);
        return route;
    } catch (const QueryError&) {
        requireNoAliases();  // an alias is the better reason
        throw;
    }
}

// What a context may use: its own joins, and where that isn't enough, those that belong to none.
std::vector<Routes::InContext> Routes::Find(const std::vector<ElementId>& tables,
                                            const std::vector<ElementId>& counted) const {
    std::vector<InContext> found;
    auto add = [&](const Joins& joins, const std::string& context) {
        for (const Route& route : Within(joins, tables, counted)) {
            // Contexts that yield the same joins share one entry, so nobody has to choose between
            // contexts that make no difference. The iterator is taken anew from insert, which may
            // move the entries.
            auto same = std::ranges::find_if(
                found, [&](const InContext& way) { return joinsIn(way.route) == joinsIn(route); });
            if (same == found.end()) same = found.insert(same, {route, {}});
            same->contexts.push_back(context);
        }
    };
    // Without contexts, all joins act as a single one with an empty name, which Chosen takes
    // without asking.
    if (universe.Contexts().Count() == 0) add({universe.Joins().begin(), universe.Joins().end()}, "");
    // Joins that belong to no context come in just when no context can answer by its own. The
    // second pass then runs for all contexts.
    for (bool areFreeUsed : {false, true}) {
        for (const Context* context : universe.Contexts())
            add(JoinsOf(**context, areFreeUsed), (*context)->name);
        if (!found.empty()) break;
    }
    return found;
}

std::optional<Route> Routes::Only(const std::vector<ElementId>& tables,
                                  const std::vector<ElementId>& counted) const {
    if (tables.empty()) return Route();
    std::vector<InContext> found = Find(tables, counted);
    // Doesn't drop repeating ways or consult the context variable as Between does, so nothing is
    // also the answer where Between could still decide.
    return found.size() == 1 ? std::optional(found.front().route) : std::nullopt;
}

Routes::Joins Routes::JoinsOf(const ContextValues& context, bool areFreeUsed) const {
    Joins joins;
    for (ElementId join : context.joins) joins.push_back(universe.Joins().Find(join));
    if (!areFreeUsed) return joins;
    // A join is free if no context has it, so none is added twice. With contexts {1, 2} and {3}
    // and a further join 4, the first context gets 1, 2 and 4, but not 3.
    std::set<ElementId> bound;
    for (const Context* other : universe.Contexts())
        bound.insert((*other)->joins.begin(), (*other)->joins.end());
    for (const Join* join : universe.Joins()) {
        if (!bound.contains(join->Id())) joins.push_back(join);
    }
    return joins;
}

// All that count as much; none: these joins leave two tables apart.
std::vector<Route> Routes::Within(const Joins& joins, const std::vector<ElementId>& tables,
                                  const std::vector<ElementId>& counted) const {
    std::vector<TableLink> links = linksOf(universe, joins);
    Trees trees;
    // Different starts may lead to the same tree, which is then kept once.
    for (const Start& start : startsOf(universe, links, tables, counted)) {
        for (std::vector<std::size_t>& tree : treesFrom(universe, links, start, tables)) {
            if (std::ranges::find(trees, tree) == trees.end()) trees.push_back(std::move(tree));
        }
    }
    std::vector<Route> routes;
    for (const std::vector<std::size_t>& tree : trees) routes.push_back(routeOver(tables, links, tree));
    return WithoutImplied(routes);
}

// Keys that repeat others make ways that find the same rows as another, or more that don't belong together.
std::vector<Route> Routes::WithoutImplied(const std::vector<Route>& routes) const {
    auto implies = [&](const Route& route, const Route& other) {
        return std::ranges::all_of(other.links,
                                   [&](const TableLink& link) { return imply(universe, route.links, link); });
    };
    std::vector<Route> left;
    for (const Route& route : routes) {
        // Of two routes that imply each other, the earlier stays: the later one sees it at a lower
        // address and goes. The comparison of addresses works because both are elements of the
        // same vector. A route implied one way goes wherever it stands.
        bool isImplied = std::ranges::any_of(routes, [&](const Route& other) {
            return &other != &route && implies(other, route) && (&other < &route || !implies(route, other));
        });
        if (!isImplied) left.push_back(route);
    }
    return left;
}

Route Routes::Chosen(const std::vector<InContext>& found) const {
    std::vector<std::string> names;
    for (const InContext& way : found) {
        for (const std::string& context : way.contexts) {
            if (std::ranges::find(names, context) == names.end()) names.push_back(context);
        }
    }
    std::optional<std::vector<std::string>> wanted = chosen ? chosen(contextVariable) : std::nullopt;
    // A single context needs no choice, so the variable is then ignored, even if it names another.
    // Otherwise case doesn't matter.
    auto isWanted = [&](const std::string& context) {
        return names.size() == 1 ||
               (wanted && std::ranges::any_of(*wanted, [&](const std::string& name) {
                    return platform::toLowerUnicode(name) == platform::toLowerUnicode(context);
                }));
    };
    // If the variable names several of these contexts, the one found first counts, not the one
    // named first.
    auto context = std::ranges::find_if(names, isWanted);
    if (context == names.end())
        throw QueryError("This can be asked in several contexts: " + listed(names) +
                         ". Give the variable \"" + contextVariable + "\" the name of one.");
    const Route* only = nullptr;
    for (const InContext& way : found) {
        if (std::ranges::find(way.contexts, *context) == way.contexts.end()) continue;
        // A context chosen but still left with two ways has a loop, which another value of the
        // variable can't resolve for it.
        if (only) failAtLoop(universe, *only, way.route);
        only = &way.route;
    }
    return *only;
}

// Throws in any case, with the closest reason it can find. With contexts, it adds the free joins
// to each, as the last attempt of Find did, so a pair counts as apart just if that fails too.
void Routes::FailApart(const std::vector<ElementId>& tables) const {
    auto nameOf = [&](ElementId table) { return (*universe.Tables().Find(table))->name; };
    Joins all(universe.Joins().begin(), universe.Joins().end());
    bool hasContexts = universe.Contexts().Count() > 0;
    auto areApart = [&](ElementId one, ElementId other) {
        if (!hasContexts) return Within(all, {one, other}, {}).empty();
        return std::ranges::none_of(universe.Contexts(), [&](const Context* context) {
            return !Within(JoinsOf(**context, true), {one, other}, {}).empty();
        });
    };
    for (std::size_t one = 0; one < tables.size(); ++one) {
        for (std::size_t other = one + 1; other < tables.size(); ++other) {
            if (!areApart(tables[one], tables[other])) continue;
            if (!hasContexts)
                throw QueryError("No join leads from the table \"" + nameOf(tables[one]) + "\" to \"" +
                                 nameOf(tables[other]) + "\".");
            auto first = objects.find(tables[one]), second = objects.find(tables[other]);
            // Without names for both objects the pair is passed over, and a later pair or the
            // general message at the end must do.
            if (first == objects.end() || second == objects.end()) continue;
            if (first->second == second->second)
                throw QueryError("The tables of \"" + first->second + "\" have no common context.");
            throw QueryError('"' + first->second + "\" and \"" + second->second +
                             "\" have no common context.");
        }
    }
    // Reached when no pair could be blamed, for instance when each two tables share a context but
    // all together don't.
    std::vector<std::string> names;
    for (ElementId table : tables) names.push_back(nameOf(table));
    throw QueryError("No context has all of these tables: " + listed(names) + '.');
}

}  // namespace reporting
