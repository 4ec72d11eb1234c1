#include "reporting/databases/query/refused_routes.h"

#include <algorithm>
#include <iterator>
#include <set>

#include "reporting/databases/query/query_error.h"
#include "reporting/universe/open_loops.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/table_roles.h"

namespace reporting {

namespace {

bool has(const std::vector<ElementId>& ids, ElementId id) {
    return std::ranges::find(ids, id) != ids.end();
}

std::string nameOf(const Universe& universe, ElementId table) {
    return '"' + (*universe.Tables().Find(table))->name + '"';
}

// "a", "b" or "c"
std::string listed(const std::vector<std::string>& names, const char* lastSeparator = ", ") {
    std::string list;
    for (std::size_t i = 0; i < names.size(); ++i)
        list += (i == 0 ? "" : i + 1 < names.size() ? ", " : lastSeparator) + names[i];
    return list;
}

std::string listed(const Universe& universe, const std::vector<ElementId>& tables, ElementId without = 0,
                   const char* lastSeparator = ", ") {
    std::vector<std::string> names;
    for (ElementId table : tables) {
        if (table != without) names.push_back(nameOf(universe, table));
    }
    return listed(names, lastSeparator);
}

ElementId sourceOf(const Universe& universe, ElementId table) {
    const TableValues& values = **universe.Tables().Find(table);
    return values.IsAlias() ? values.aliasOf : table;
}

// The keys of these rows may lead to an alias in place of one of the tables. Whoever asks for objects of an
// alias means it. Those that a table leads to itself, as employees do to the managers of their departments,
// stand beside it, not in its place.
void requireNoAliasInPlace(const Universe& universe, const std::vector<TableLink>& links, ElementId rows,
                           const std::vector<ElementId>& tables) {
    const std::vector<ElementId> above = tablesAbove(links, {rows});
    for (ElementId table : tables) {
        auto alias = std::ranges::find_if(above, [&](ElementId other) {
            return other != rows && other != table && sourceOf(universe, other) == table;
        });
        if (alias == above.end() || has(above, table) || has(tablesAbove(links, {table}), *alias)) continue;
        throw QueryError("The rows of " + nameOf(universe, rows) + " don't lead to " +
                         nameOf(universe, table) + ", but to " + nameOf(universe, *alias) +
                         ", which is the same table in another role. Ask for objects of " +
                         nameOf(universe, *alias) + " in their place.");
    }
}

std::vector<std::string> contextsOf(const Universe& universe, const std::vector<JoinTree>& trees) {
    std::vector<std::string> names;
    for (const Context* context : universe.Contexts()) {
        auto isIn = [&](const JoinTree& tree) { return has(tree.contexts, context->Id()); };
        if (std::ranges::any_of(trees, isIn)) names.push_back('"' + (*context)->name + '"');
    }
    return names;
}

std::vector<TableLink> linksOnlyIn(const JoinTree& tree, const JoinTree& other) {
    std::vector<TableLink> links;
    std::ranges::copy_if(tree.links, std::back_inserter(links), [&](const TableLink& link) {
        return std::ranges::find(other.links, link.joins, &TableLink::joins) == other.links.end();
    });
    return links;
}

// Aliases of the asked tables that tell these keys apart from others: library_town for the town, and for the
// county library_county, which that leads to. Measures have none.
std::vector<ElementId> rolesOf(const Universe& universe, const std::vector<TableLink>& links,
                               const AskedTables& asked) {
    const std::vector<TableLink> allLinks = linksOf(universe);
    std::vector<ElementId> roles;
    for (const TableLink& link : links) {
        for (ElementId table : link.tables) {
            if (link.isKnown && !link.LeadsToOne(table)) continue;
            for (ElementId role : rolesAt(universe, endBeside(link, table), table)) {
                for (ElementId other : tablesAbove(allLinks, {role})) {
                    bool isRole = (*universe.Tables().Find(other))->IsAlias() && !has(asked.all, other);
                    ElementId source = sourceOf(universe, other);
                    if (isRole && has(asked.all, source) && !has(asked.counted, source) && !has(roles, other))
                        roles.push_back(other);
                }
            }
        }
    }
    return roles;
}

// Contexts tell apart which rows are meant. For two keys of the same rows there are aliases, though some
// context may lack one of these keys.
bool haveRoles(const Universe& universe, const AskedTables& asked, const JoinTree& one,
               const JoinTree& other) {
    return one.start == other.start && !rolesOf(universe, linksOnlyIn(one, other), asked).empty() &&
           !rolesOf(universe, linksOnlyIn(other, one), asked).empty();
}

const std::string twoWays = "Two ways lead between the tables of this query, and they find other rows: ";

// What ends the loop, if the windows of the universe propose something for it.
std::string adviceForUniverse(const Universe& universe, const JoinTree& one, const JoinTree& other) {
    const std::vector<TableLink> links = linksOnlyIn(one, other), others = linksOnlyIn(other, one);
    for (const std::vector<TableLink>* some : {&links, &others}) {
        if (!std::ranges::all_of(*some, &TableLink::isKnown))
            return " In the universe, these joins need cardinalities, which may tell what is meant.";
    }
    const std::vector<OpenLoop> loops = findOpenLoops(universe);
    auto haveLoop = [&](const std::vector<TableLink>& some, bool hasAliases) {
        return std::ranges::any_of(loops, [&](const OpenLoop& loop) {
            return loop.aliases.empty() != hasAliases &&
                   std::ranges::any_of(some, [&](const TableLink& link) {
                       return has(loop.joins, link.joins.front()->Id());
                   });
        });
    };
    if (haveLoop(links, true) && haveLoop(others, true)) return " In the universe, an alias ends this loop.";
    if (haveLoop(links, false) && haveLoop(others, false))
        return " In the universe, contexts tell them apart.";
    return "";
}

// Tables that leave a single way if they are asked for as well.
std::string adviceToAskFor(const Universe& universe, const QuestionJoins& joins, const AskedTables& asked,
                           const std::vector<TableLink>& links) {
    std::vector<std::string> names;
    std::set<ElementId> tried(asked.all.begin(), asked.all.end());
    for (const TableLink& link : links) {
        for (ElementId table : link.tables) {
            AskedTables more = asked;
            more.all.push_back(table);
            if (!more.shown.empty()) more.shown.push_back(table);
            if (tried.insert(table).second && joins.Find(more).size() == 1)
                names.push_back(nameOf(universe, table));
        }
    }
    return names.empty() ? "" : " Ask for an object of " + listed(names, " or ") + " as well.";
}

[[noreturn]] void refuseLoop(const Universe& universe, const QuestionJoins& joins, const AskedTables& asked,
                             const JoinTree& one, const JoinTree& other) {
    const std::vector<TableLink> links = linksOnlyIn(one, other), others = linksOnlyIn(other, one);
    const std::string &text = (*links[0].joins[0])->text, &otherText = (*others[0].joins[0])->text;
    std::string ways = twoWays + "one by " + text + ", the other by " + otherText + '.';
    if (links[0].HasSameTables(others[0]))
        ways = "Two joins connect " + nameOf(universe, links[0].tables[0]) + " and " +
               nameOf(universe, links[0].tables[1]) + " in different roles: " + text + " and " + otherText +
               '.';
    std::vector<TableLink> all = links;
    all.insert(all.end(), others.begin(), others.end());
    std::vector<ElementId> roles = rolesOf(universe, all, asked);
    std::erase_if(roles, [&](ElementId role) {
        AskedTables instead = asked;
        std::ranges::replace(instead.all, sourceOf(universe, role), role);
        std::ranges::replace(instead.shown, sourceOf(universe, role), role);
        return joins.Find(instead).size() != 1;
    });
    if (!roles.empty())
        throw QueryError(ways + " Ask for objects of " + listed(universe, roles, 0, " or ") +
                         " in their place.");
    std::string advice =
        adviceToAskFor(universe, joins, asked, all) + adviceForUniverse(universe, one, other);
    throw QueryError(ways + (advice.empty() ? " Ask for fewer objects at once." : advice));
}

}  // namespace

void requireNoOversight(const Universe& universe, const AskedTables& asked,
                        const std::vector<JoinTree>& trees, bool hasTotals) {
    const std::vector<TableLink> links = linksOf(universe);
    JoinTrees allTrees(universe, links);
    for (ElementId table : asked.all) {
        if (trees.empty() && allTrees.Find({{asked.all.front(), table}}).empty())
            throw QueryError("No join leads from the table " + nameOf(universe, asked.all.front()) + " to " +
                             nameOf(universe, table) + '.');
    }
    std::vector<JoinTree> all = allTrees.Find(asked);
    if (all.front().distance.spreads == 0) {
        throw QueryError("No context has all joins that lead from " + nameOf(universe, all.front().start) +
                         " to " + listed(universe, asked.all, all.front().start) +
                         ". In the universe, put them into one.");
    }
    if (!hasTotals && !trees.empty()) return;
    std::vector<ElementId> onTheWay = asked.all;
    if (!trees.empty()) {
        for (const TableLink& link : trees.front().links)
            onTheWay.insert(onTheWay.end(), link.tables.begin(), link.tables.end());
    }
    for (ElementId rows : asked.all) requireNoAliasInPlace(universe, links, rows, onTheWay);
}

void requireNoDetour(const Universe& universe, const AskedTables& asked, const JoinTree& tree) {
    auto textOf = [&](const JoinEnd& end) {
        return nameInSql(universe, **universe.Tables().Find(end.table), end.columns.front());
    };
    const std::vector<ElementId> above = tablesAbove(tree.links, {tree.start});
    for (const TableLink& link : tree.links) {
        for (const TableLink& next : tree.links) {
            auto isBetween = [&](ElementId table) {
                // The rows in question lead there by their own keys, which join all of them.
                const bool hasRow = table != tree.start && (tree.distance.spreads == 0 || has(above, table));
                return link.joins != next.joins && next.Touches(table) && !has(asked.all, table) && !hasRow &&
                       link.isKnown && !link.LeadsToOne(table);
            };
            auto between = std::ranges::find_if(link.tables, isBetween);
            if (between == link.tables.end() || link.joins.size() > 1 || next.joins.size() > 1) continue;
            const JoinEnd &from = endBeside(link, *between), &to = endBeside(next, *between);
            // An alias for the key of these rows means what they lead to, and nothing else.
            if (sourceOf(universe, from.table) == sourceOf(universe, to.table)) continue;
            const JoinEnd &key = endBeside(link, from.table), &nextKey = endBeside(next, to.table);
            if (key != nextKey || key.columns.size() != 1 || from.columns.size() != 1 ||
                to.columns.size() != 1)
                continue;
            throw QueryError("Only rows of " + nameOf(universe, *between) + " join " +
                             nameOf(universe, from.table) + " and " + nameOf(universe, to.table) +
                             ", and what has none would be missing. In the universe, add the join " +
                             textOf(from) + '=' + textOf(to) + '.');
        }
    }
}

void refuseApart(const Universe& universe, const QuestionJoins& joins, const AskedTables& asked,
                 const std::map<ElementId, std::string>& objects) {
    for (std::size_t i = 0; i < asked.all.size(); ++i) {
        for (std::size_t j = i + 1; j < asked.all.size(); ++j) {
            auto one = objects.find(asked.all[i]), other = objects.find(asked.all[j]);
            bool areNamed = one != objects.end() && other != objects.end();
            if (!areNamed || !joins.Find({{asked.all[i], asked.all[j]}}).empty()) continue;
            if (one->second == other->second)
                throw QueryError("The tables of \"" + one->second + "\" have no common context.");
            throw QueryError('"' + one->second + "\" and \"" + other->second + "\" have no common context.");
        }
    }
    throw QueryError("No context has all of these tables: " + listed(universe, asked.all) + '.');
}

void refuseAmbiguous(const Universe& universe, const QuestionJoins& joins, const AskedTables& asked,
                     const std::vector<JoinTree>& trees) {
    const JoinTree &one = trees[0], &other = trees[1];
    if (!haveRoles(universe, asked, one, other) && canChooseContext(trees)) {
        throw QueryError("This can be asked in several contexts: " + listed(contextsOf(universe, trees)) +
                         ". Give the variable \"" + contextVariable + "\" the name of one.");
    }
    if (one.start == other.start || has(asked.all, one.start) || has(asked.all, other.start))
        refuseLoop(universe, joins, asked, one, other);
    throw QueryError(twoWays + "as rows of " + nameOf(universe, one.start) + ", or of " +
                     nameOf(universe, other.start) + ". Ask for an object of one of them as well." +
                     adviceForUniverse(universe, one, other));
}

}  // namespace reporting
