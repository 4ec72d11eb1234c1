/*
 * Words the errors for queries that the joins of a universe can't serve, with advice on what to
 * ask or change instead. The two refusals always throw: they try particular causes first and end
 * with a general message. requireNoAliasInPlace is a check that returns when it finds nothing to
 * object to. The causes are found by comparing the links of two trees, or the tables that keys
 * lead to.
 */
#include "reporting/databases/query/refused_routes.h"

#include <algorithm>
#include <iterator>

#include "reporting/databases/query/query_error.h"
#include "reporting/databases/query/quoted_names.h"
#include "reporting/databases/query/routes.h"
#include "reporting/universe/element_ids.h"
#include "reporting/universe/table_roles.h"

namespace reporting {

namespace {

std::vector<TableLink> linksOnlyIn(const JoinTree& tree, const JoinTree& other) {
    std::vector<TableLink> links;
    std::ranges::copy_if(tree.links, std::back_inserter(links), [&](const TableLink& link) {
        // Links of two trees are the same when they consist of the same joins.
        return std::ranges::find(other.links, link.joins, &TableLink::joins) == other.links.end();
    });
    return links;
}

// That stand for asked tables at the end of these joins: coach_town for the town of a coach.
std::vector<ElementId> aliasesBeside(const Universe& universe, const std::vector<TableLink>& links,
                                     const AskedTables& asked) {
    std::vector<ElementId> aliases;
    for (const TableLink& link : links) {
        for (ElementId table : link.tables) {
            // Looks from the far end of the link for other roles of the asked table. Counted
            // tables get no such suggestion.
            if (has(asked.all, table) && !has(asked.counted, table))
                addMissing(aliases, rolesAt(universe, endBeside(link, table), table));
        }
    }
    return aliases;
}

std::string describe(const Universe& universe, const JoinTree& one, const JoinTree& other) {
    const std::vector<TableLink> links = linksOnlyIn(one, other), others = linksOnlyIn(other, one);
    // Naming one join for each way needs a link that only this tree has, on both sides. Otherwise,
    // or when the trees start from different tables, the starts tell the difference.
    if (one.start != other.start || links.empty() || others.empty())
        return "as rows of " + quotedNames(universe, {one.start, other.start}, ", or of ");
    return "one by " + (*links.front().joins.front())->text + ", the other by " +
           (*others.front().joins.front())->text;
}

}  // namespace

// Tries each ordered pair of asked tables. If the keys of orders lead to supplier_country, an
// alias of country, but not to country, a query for orders and country is refused and
// supplier_country suggested.
void requireNoAliasInPlace(const Universe& universe, const AskedTables& asked) {
    const std::vector<TableLink> links = linksOf(universe);
    for (ElementId rows : asked.all) {
        const std::vector<ElementId> above = tablesAbove(links, {rows});
        for (ElementId table : asked.all) {
            auto isRole = [&](ElementId other) {
                // An alias that the table's own keys lead to is left out: it stands beside the
                // table, as the manager does beside an employee, and not in its place.
                return other != rows && other != table && sourceOfAlias(universe, other) == table &&
                       !has(tablesAbove(links, {table}), other);
            };
            auto role = std::ranges::find_if(above, isRole);
            // When the rows lead to the table itself too, the alias does no harm.
            if (role == above.end() || has(above, table)) continue;
            throw QueryError("The rows of " + quotedName(universe, rows) + " don't lead to " +
                             quotedName(universe, table) + ", but to " + quotedName(universe, *role) +
                             ", which is the same table in another role. Ask for objects of " +
                             quotedName(universe, *role) + " in their place.");
        }
    }
}

void refuseApart(const Universe& universe, const QuestionJoins& joins, const AskedTables& asked,
                 const std::map<ElementId, std::string>& objects) {
    // Needs at least one asked table, since each is tried with the first, over the joins of all
    // contexts.
    for (ElementId table : asked.all) {
        if (joins.FindInAll({{asked.all.front(), table}}).empty())
            throw QueryError("No join leads from the table " + quotedName(universe, asked.all.front()) +
                             " to " + quotedName(universe, table) + '.');
    }
    const std::vector<JoinTree> all = joins.FindInAll(asked);
    // With no spreads, keys alone lead from the start to the others, so a context with these joins
    // would serve the query. With spreads, joins go from one row to several, and that advice isn't
    // given.
    if (!all.empty() && all[0].distance.spreads == 0) {
        std::vector<ElementId> others = asked.all;
        // The start would otherwise be listed among the tables it leads to.
        std::erase(others, all[0].start);
        throw QueryError("No context has all joins that lead from " + quotedName(universe, all[0].start) +
                         " to " + quotedNames(universe, others) + ". In the universe, put them into one.");
    }
    // Visits each pair once: for three tables first-second, first-third and second-third.
    for (auto one = asked.all.begin(); one != asked.all.end(); ++one) {
        for (auto other = one + 1; other != asked.all.end(); ++other) {
            // Tables without an object are passed over, as at() throws for a missing key.
            if (!objects.contains(*one) || !objects.contains(*other) || !joins.Find({{*one, *other}}).empty())
                continue;
            throw QueryError(objects.at(*one) + " and " + objects.at(*other) +
                             " have no common context. Ask for each in a query of its own.");
        }
    }
    // Left for cases such as three tables that share a context in pairs, but not all together.
    throw QueryError("No context has all of these tables: " + quotedNames(universe, asked.all) +
                     ". Ask for fewer objects at once.");
}

void refuseAmbiguous(const Universe& universe, const AskedTables& asked, const std::vector<JoinTree>& trees) {
    // Trees that differ by context come first, as the user can settle that with the variable. Past
    // this point, at least two trees are needed.
    if (std::vector<ElementId> contexts = contextsApart(trees); !contexts.empty())
        throw QueryError("This can be asked in several contexts: " + quotedContexts(universe, contexts) +
                         ". Give the variable \"" + contextVariable + "\" the name of one.");
    // Only the first two trees are compared, even if there are more. The links of both are
    // gathered, as an alias may replace the table on either way.
    std::vector<TableLink> apart = linksOnlyIn(trees[0], trees[1]);
    std::ranges::move(linksOnlyIn(trees[1], trees[0]), std::back_inserter(apart));
    const std::vector<ElementId> aliases = aliasesBeside(universe, apart, asked);
    throw QueryError("Two ways lead between the tables of this query, and they find other rows: " +
                     describe(universe, trees[0], trees[1]) +
                     (aliases.empty() ? ". In the universe, an alias or a context tells which is meant."
                                      : ". Ask for objects of " + quotedNames(universe, aliases, " or ") +
                                            " in their place."));
}

}  // namespace reporting
